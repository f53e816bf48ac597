/*
 * Passes touches and drags from a covering object on to the object that the tutorial wants the
 * player to use. For touches, Forward stores a target and a gesture, the matching pointer callback
 * sends the event to the target, and Done then disarms the listener and reports back. For drags,
 * the subject receives the events while signals tell whether the drag ended over the target.
 */
#include "framework/ui/tutorials/TutorialInput.h"

#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasOrder.h"
#include "framework/ui/tutorials/TutorialUtils.h"

namespace Orvo::Tutorials {

using namespace Engine;

// Replaces the target, gesture and callback of an earlier call, so one gesture is awaited at a
// time.
void TutorialPointerEventListener::Forward(StageObject& target, TutorialPointerClickEvent gesture, Action<> onDone) {
    _target = &target;
    _gesture = gesture;
    _onDone = std::move(onDone);
}

void TutorialPointerEventListener::RemoveAllListeners() {
    _target = {};
    _onDone = {};
}

// Returns the event with a position on the target, even if the player touched the edge of the covering object.
static PointerEvent EventOn(StageObject& target, const PointerEvent& original) {
    PointerEvent event;
    event.pointerId = original.pointerId;
    event.button = original.button;
    std::optional<Rect> area = TutorialUtils::GetScreenRect(target);
    // A touch at the edge of a target that spans x 100 to 200 arrives at x 150. Press and current
    // position are equal, so the target sees no movement. Without a screen area the original
    // position is kept.
    event.position = event.pressPosition = area ? area->Center() : original.position;
    event.canClick = true;
    event.hovered = event.pressed = &target;
    return event;
}

// Sends the release to the target when the player lifts the finger. The listener can't do this, because the press ends the step, which hides or
// destroys the listener.
static Task<> ReleaseLater(Ref<StageObject> target, PointerEvent event) {
    // Waits until the mouse button and all fingers are up, so a second finger delays the release.
    // The parameters are taken by value because the coroutine outlives the call that started it.
    co_await While([] { return Input::IsMouseHeld() || !Input::Touches().empty(); });
    EventSystem::Bubble<IPointerUpHandler>(target.Get(), [&](IPointerUpHandler& handler) { handler.OnPointerUp(event); });
}

void TutorialPointerEventListener::OnPointerDown(PointerEvent& event) {
    // A local copy, because Done clears _target. Click steps ignore the press, Down steps finish
    // here, and Up steps finish in OnPointerUp.
    Ref<StageObject> target = _target;
    if (!target || _gesture == TutorialPointerClickEvent::Click) return;
    PointerEvent passed = EventOn(*target, event);
    EventSystem::Bubble<IPointerDownHandler>(target.Get(), [&](IPointerDownHandler& handler) { handler.OnPointerDown(passed); });
    if (_gesture == TutorialPointerClickEvent::Up) {
        _pressed = target;
        return;
    }
    ReleaseLater(target, passed);
    Done();
}

void TutorialPointerEventListener::OnPointerUp(PointerEvent& event) {
    StageObject* target = _pressed.Get();
    // Cleared first, so a press gets one release from here. It is null for the other gestures,
    // which makes this method return.
    _pressed = {};
    if (!target) return;
    PointerEvent passed = EventOn(*target, event);
    EventSystem::Bubble<IPointerUpHandler>(target, [&](IPointerUpHandler& handler) { handler.OnPointerUp(passed); });
    Done();
}

void TutorialPointerEventListener::OnPointerClick(PointerEvent& event) {
    StageObject* target = _target.Get();
    if (!target || _gesture != TutorialPointerClickEvent::Click) return;
    PointerEvent passed = EventOn(*target, event);
    EventSystem::Bubble<IPointerClickHandler>(target, [&](IPointerClickHandler& handler) { handler.OnPointerClick(passed); });
    Done();
}

void TutorialPointerEventListener::Done() {
    // The callback is copied and the members are cleared before the call. The callback may
    // therefore call Forward for the next step, and its new values are not wiped out afterwards.
    Action<> onDone = _onDone;
    RemoveAllListeners();
    onDone();
}

void TutorialDragHelper::AssignDragSubject(StageObject* subject, StageObject* target) {
    _dragSubject = subject;
    _dragTarget = target;
}

bool TutorialDragHelper::IsDragOverTarget(const PointerEvent& event) const {
    if (!_dragTarget) return false;
    // Any object hit at the point counts, not just the first one, so something lying above the
    // target does not make the drag fail.
    return std::ranges::any_of(CanvasOrder::HitsAt(event.position), [this](const StageObject* hit) { return hit->IsUnder(*_dragTarget); });
}

void TutorialDragHelper::OnBeginDrag(PointerEvent& event) {
    EventSystem::Bubble<IBeginDragHandler>(_dragSubject.Get(), [&](IBeginDragHandler& handler) { handler.OnBeginDrag(event); });
    OnDragStart.Dispatch();
}

void TutorialDragHelper::OnDrag(PointerEvent& event) {
    EventSystem::Bubble<IDragHandler>(_dragSubject.Get(), [&](IDragHandler& handler) { handler.OnDrag(event); });
}

void TutorialDragHelper::OnEndDrag(PointerEvent& event) {
    bool isOver = IsDragOverTarget(event);
    PointerEvent passed = event;
    passed.hovered = isOver ? _dragTarget : Ref<StageObject>();
    // A failed drag is reported as ending where it began, and with no hovered object.
    if (!isOver) passed.position = event.pressPosition;
    // Kept locally because the signal below runs before the subject gets its event, and a listener
    // may assign another subject.
    Ref<StageObject> subject = _dragSubject;
    (isOver ? OnDragSuccess : OnDragFailed).Dispatch();
    EventSystem::Bubble<IEndDragHandler>(subject.Get(), [&](IEndDragHandler& handler) { handler.OnEndDrag(passed); });
}

static const Described<TutorialPointerEventListener, TutorialDragHelper> described;

}  // namespace Orvo::Tutorials
