#include "engine/input/EventSystem.h"

#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/input/InputGate.h"
#include "engine/input/RepeatedTaps.h"
#include "engine/input/WorldRaycaster.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/LiftedCovers.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

namespace {

// The distance in inches that a finger must move before it drags, because fingers are never quite still.
constexpr float DragThreshold = 0.03f;

// A tap counts as repeated if it follows another one within this number of seconds. It also does if it follows within a few frames, because taps during
// a long frame arrive late, and the player hasn't seen what this frame has changed.
constexpr double PauseBetweenTaps = 0.8;
constexpr double PauseOnSameButton = 0.3;
constexpr int FramesBetweenTaps = 5;
constexpr float SamePlace = 0.3f;  // in inches

struct Moment {
    double time = Time::UnscaledNow();
    std::int64_t frame = Time::FrameCount();

    bool IsWithin(double pause, const Moment& previous) const { return time - previous.time < pause || frame - previous.frame < FramesBetweenTaps; }
};

struct PreviousTap {
    Vector2 position{0, 0};
    Moment end;
};
std::optional<PreviousTap> previousTap;

// The last tap that had an effect. Taps that were ignored don't count, so that quick tapping on a button still has an effect several times.
struct PreviousClick {
    Ref<StageObject> target;
    Ref<IRepeatedTapFilter> filter;  // the filter that protected the target before the tap; null if there was none
    Moment end;
};
std::optional<PreviousClick> previousClick;

struct PointerState {
    PointerEvent event;
    Moment pressed;
    bool isUnseen = false;  // true if the pressed element had just appeared, so that the tap doesn't count
    Ref<StageObject> clickTarget;
    std::vector<Ref<StageObject>> entered;  // the object under the pointer and all its ancestors
};

std::map<int, std::unique_ptr<PointerState>> pointers;
Ref<StageObject> selected;
bool isHandlingTap = false;

PointerState& StateOf(int id) {
    std::unique_ptr<PointerState>& state = pointers[id];
    if (!state) {
        state = std::make_unique<PointerState>();
        state->event.pointerId = id;
    }
    return *state;
}

// Calls a method of all handlers of one kind on an object, if the object still exists.
template <class Handler>
void Notify(const Ref<StageObject>& object, void (Handler::*method)(PointerEvent&), PointerEvent& event) {
    if (object) EventSystem::Send<Handler>(*object, [&](Handler& handler) { (handler.*method)(event); });
}

void Hover(PointerState& pointer, StageObject* object) {
    if (pointer.event.hovered == object && (object || pointer.entered.empty())) return;
    pointer.event.hovered = object;
    std::vector<Ref<StageObject>> previous = std::exchange(pointer.entered, {});
    for (StageObject* ancestor = object; ancestor; ancestor = ancestor->Parent()) pointer.entered.emplace_back(ancestor);
    std::vector<Ref<StageObject>> entered = pointer.entered;

    auto contains = [](const auto& list, const Ref<StageObject>& object) { return std::find(list.begin(), list.end(), object) != list.end(); };
    for (const Ref<StageObject>& object : previous) {
        if (!contains(entered, object)) Notify(object, &IPointerExitHandler::OnPointerExit, pointer.event);
    }
    for (const Ref<StageObject>& object : entered) {
        if (!contains(previous, object)) Notify(object, &IPointerEnterHandler::OnPointerEnter, pointer.event);
    }
}

void MoveTo(PointerState& pointer, const Vector2& position) {
    pointer.event.delta = position - pointer.event.position;
    pointer.event.position = position;
    Hover(pointer, EventSystem::ObjectAt(position));
}

// Returns the filter that protects the target for the longest time. Returns null if the target isn't protected.
IRepeatedTapFilter* FilterOf(StageObject& target) {
    IRepeatedTapFilter* strictest = nullptr;
    TapPause longest = TapPause::None;
    target.ForEachInChildren<IRepeatedTapFilter>(false, [&](IRepeatedTapFilter& filter) {
        bool isOnTarget = EventSystem::FindHandler<IPointerClickHandler>(&As<Component>(&filter)->GetObject()) == &target;
        if (!isOnTarget || filter.PauseAfterTap() <= longest) return;
        longest = filter.PauseAfterTap();
        strictest = &filter;
    });
    return strictest;
}

StageObject* FindClickTarget(const PointerState& pointer, const Vector2& position) {
    StageObject* target = pointer.isUnseen ? nullptr : EventSystem::FindHandler<IPointerClickHandler>(pointer.event.hovered.Get());
    bool isTooEarly = target && LiftedCovers::IgnoresTap(*target, position, true) && FilterOf(*target);
    return isTooEarly ? nullptr : target;
}

// Returns true if the target ignores the tap that ends now. A tap also counts as repeated if it began before the previous one ended, with another finger.
bool IsRepeated(const PointerState& pointer, StageObject& target) {
    IRepeatedTapFilter* filter = FilterOf(target);
    if (!filter) return false;
    bool isSameButton = previousClick && previousClick->target == &target;
    if (isSameButton && pointer.pressed.time <= previousClick->end.time) return true;
    if (isSameButton && filter->PauseAfterTap() == TapPause::Short) {
        // If another filter protects the button now, the player may not have seen yet that the next tap has a price.
        return previousClick->filter == filter ? Moment().IsWithin(PauseOnSameButton, previousClick->end)
                                               : pointer.pressed.IsWithin(PauseBetweenTaps, previousClick->end);
    }
    return previousTap && glm::distance(previousTap->position, pointer.event.pressPosition) < SamePlace * Screen::Dpi() &&
           pointer.pressed.IsWithin(PauseBetweenTaps, previousTap->end);
}

void Release(PointerEvent& event) { Notify(event.pressed, &IPointerUpHandler::OnPointerUp, event); }

void BeginDrag(PointerEvent& event) {
    event.isDragging = true;
    if (event.pressed != event.dragged) {
        Release(event);
        event.pressed = nullptr;
        event.canClick = false;
    }
    Notify(event.dragged, &IBeginDragHandler::OnBeginDrag, event);
}

// Pressed buttons become smaller, so a finger that has hardly moved at the edge of a button may now be on the element behind it.
bool IsStillOnTarget(const PointerState& pointer) {
    const PointerEvent& event = pointer.event;
    StageObject *target = pointer.clickTarget.Get(), *hovered = event.hovered.Get();
    if (!target || target == EventSystem::FindHandler<IPointerClickHandler>(hovered)) return target;
    bool hasMoved = glm::distance(event.position, event.pressPosition) >= DragThreshold * Screen::Dpi();
    return !hasMoved && (!hovered || target->IsUnder(*hovered));
}

void EndPress(PointerState& pointer, bool completed) {
    PointerEvent& event = pointer.event;
    bool isClick = completed && event.canClick && IsStillOnTarget(pointer) && !IsRepeated(pointer, *pointer.clickTarget);
    if (completed && !event.isDragging && !pointer.isUnseen) previousTap = {event.position, {}};
    if (isClick) previousClick = {pointer.clickTarget, FilterOf(*pointer.clickTarget), {}};
    Release(event);
    StageObject* hovered = event.hovered.Get();
    if (isClick) {
        isHandlingTap = true;
        Notify(pointer.clickTarget, &IPointerClickHandler::OnPointerClick, event);
        isHandlingTap = false;
    } else if (completed && event.isDragging) {
        Notify(EventSystem::FindHandler<IDropHandler>(hovered), &IDropHandler::OnDrop, event);
    }
    if (event.isDragging) Notify(event.dragged, &IEndDragHandler::OnEndDrag, event);
    event.isDragging = event.canClick = false;
    event.pressed = event.dragged = pointer.clickTarget = nullptr;
}

}  // namespace

std::optional<Vector2> LastTapPosition() { return previousTap ? std::optional(previousTap->position) : std::nullopt; }

std::vector<StageObject*> EventSystem::RaycastAll(const Vector2& position) { return CanvasOrder::HitsAt(position); }

StageObject* EventSystem::ObjectAt(const Vector2& position) {
    std::vector<StageObject*> hits = RaycastAll(position);
    return hits.empty() ? WorldRaycaster::HitAt(position) : hits.front();
}

bool EventSystem::IsPointerOverUi(int pointerId) {
    auto found = pointers.find(pointerId);
    const StageObject* hovered = found != pointers.end() ? found->second->event.hovered.Get() : nullptr;
    return hovered && Is<RectTransform>(&hovered->GetTransform());
}

bool EventSystem::IsHandlingTap() { return isHandlingTap; }

StageObject* EventSystem::Selected() { return selected.Get(); }

void EventSystem::Select(StageObject* object, PointerEvent* event) {
    if (selected == object) return;
    Ref<StageObject> previous = std::exchange(selected, object);
    if (previous) Send<IDeselectHandler>(*previous, [&](IDeselectHandler& handler) { handler.OnDeselect(event); });
    if (object && selected == object) Send<ISelectHandler>(*object, [&](ISelectHandler& handler) { handler.OnSelect(event); });
}

void EventSystem::ForgetCoveredTaps() {
    for (auto& [id, pointer] : pointers) {
        StageObject* target = pointer->clickTarget.Get();
        if (target && LiftedCovers::IgnoresTap(*target, pointer->event.position)) pointer->clickTarget = nullptr;
    }
}

void EventSystem::PointerDown(int id, const Vector2& position, PointerButton button) {
    if (InputGate::TryDelay([=] { PointerDown(id, position, button); })) return;
    PointerState& pointer = StateOf(id);
    PointerEvent& event = pointer.event;
    event.button = button;
    MoveTo(pointer, position);
    event.delta = {0, 0};
    event.pressPosition = position;
    pointer.pressed = {};
    event.canClick = true;
    event.isDragging = false;  // because InputGate::Forget may have deleted the end of the previous drag
    StageObject* hovered = event.hovered.Get();

    if (FindHandler<ISelectHandler>(hovered) != Selected()) Select(nullptr, &event);
    pointer.isUnseen = hovered && LiftedCovers::IgnoresTap(*hovered, position);
    pointer.clickTarget = FindClickTarget(pointer, position);
    event.pressed = FindHandler<IPointerDownHandler>(hovered);
    if (event.pressed) {
        Notify(event.pressed, &IPointerDownHandler::OnPointerDown, event);
    } else {
        event.pressed = pointer.clickTarget;
    }
    event.dragged = FindHandler<IDragHandler>(hovered);
    Notify(event.dragged, &IDragInitHandler::OnInitializePotentialDrag, event);
}

void EventSystem::PointerMove(int id, const Vector2& position) {
    if (InputGate::TryDelay([=] { PointerMove(id, position); })) return;
    PointerState& pointer = StateOf(id);
    PointerEvent& event = pointer.event;
    MoveTo(pointer, position);
    if (!event.dragged) return;
    if (!event.isDragging && glm::distance(position, event.pressPosition) < DragThreshold * Screen::Dpi()) return;
    if (!event.isDragging) BeginDrag(event);
    Notify(event.dragged, &IDragHandler::OnDrag, event);
}

void EventSystem::PointerUp(int id, bool leavesScreen) {
    if (InputGate::TryDelay([=] { PointerUp(id, leavesScreen); })) return;
    PointerState& pointer = StateOf(id);
    EndPress(pointer, true);
    if (leavesScreen) Hover(pointer, nullptr);
}

void EventSystem::PointerCancel(int id) {
    if (InputGate::TryDelay([=] { PointerCancel(id); })) return;
    EndPress(StateOf(id), false);
    Hover(StateOf(id), nullptr);
}

void EventSystem::Scroll(const Vector2& position, const Vector2& amount) {
    PointerState& pointer = StateOf(-1);
    MoveTo(pointer, position);
    pointer.event.scroll = amount;
    Notify(EventSystem::FindHandler<IScrollHandler>(pointer.event.hovered.Get()), &IScrollHandler::OnScroll, pointer.event);
}

void EventSystem::Reset() {
    InputGate::Forget();
    pointers.clear();
    LiftedCovers::Forget();
    previousTap.reset();
    previousClick.reset();
    selected = nullptr;
}

}  // namespace Engine
