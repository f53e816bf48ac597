#include "framework/ui/tutorials/TutorialHand.h"

#include "engine/Time.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasOrder.h"
#include "framework/ui/tutorials/TutorialBubble.h"
#include "framework/ui/tutorials/TutorialUtils.h"

namespace Orvo::Tutorials {

using Engine::Vector2;
using Engine::Vector3;

void TutorialHand::OnCreate() {
    if (_canvasGroup) _canvasGroup->SetAlpha(0);
    if (_hand) _upright = _hand->LocalRotation();
    if (!_tutorialController) return;
    _tutorialController->SignalOnStepEntered.AddListener({this, &TutorialHand::OnStepEntered});
    _tutorialController->SignalOnWillExitStep.AddListener({this, &TutorialHand::OnWillExitStep});
}

void TutorialHand::OnStepEntered(TutorialStep& step, int) {
    bool isDrag = step.StepType == TutorialStepType::Drag;
    const auto& target = isDrag ? step.DragFrom : step.HandTarget;
    _target = target ? target->GetValue() : nullptr;
    _dragTarget = isDrag && step.DragTo ? step.DragTo->GetValue() : nullptr;
    _way = {};
    _gesture = step.HandGesture;
    _stepTakesTouches = step.TakesTouches();
    _nextLook = 0;
    _time = 0;
}

void TutorialHand::OnWillExitStep(TutorialStep&, int) {
    _target = {};
    if (_bubble) _bubble->SetHeldBack(false);
}

bool TutorialHand::CanBeTouched(const Engine::StageObject& target, const Vector2& point) const {
    bool isElement = Engine::Is<Engine::RectTransform>(&target.GetTransform());
    for (const Engine::StageObject* hit : Engine::CanvasOrder::HitsAt(point)) {
        if (!hit->IsUnder(_tutorialController->GetObject())) return isElement && hit->IsUnder(target);
    }
    return !isElement;
}

// Blocks touches beside the target. If the target is an object in the world, nothing is blocked, because a touch near it may be meant for it.
bool TutorialHand::IsRaycastValid(const Vector2& screenPoint, const Engine::Camera*) const {
    bool isElement = _target && Engine::Is<Engine::RectTransform>(&_target->GetTransform());
    return isElement && _isFree && !_stepTakesTouches && !_targetArea.Contains(screenPoint);
}

// Returns the middle of the target. If the target is a wide button, returns a point at its lower right corner, so that the hand doesn't cover the
// labels of this button and the next one below.
static Vector2 TouchPoint(const Engine::Rect& target) {
    bool isWide = target.size.x > 3 * target.size.y;
    return isWide ? target.min + target.size * Vector2(0.88f, 0.2f) : target.Center();
}

void TutorialHand::OnFrame() {
    if (!_canvasGroup || !_hand) return;
    auto delta = static_cast<float>(Engine::Time::UnscaledDelta());
    std::optional<Engine::Rect> area = _target && _target->IsActiveInHierarchy() ? TutorialUtils::GetScreenRect(*_target) : std::nullopt;
    _targetArea = area.value_or(Engine::Rect());
    if (area && Engine::Time::UnscaledNow() >= _nextLook) {
        _isFree = CanBeTouched(*_target, area->Center());
        _nextLook = Engine::Time::UnscaledNow() + 0.1;
        if (_bubble) _bubble->SetHeldBack(!_isFree);
    }
    // Hides the bubble, too, if its target has disappeared.
    if (_bubble && _target.WasSet() && !area) _bubble->SetHeldBack(true);
    bool isShown = area && _isFree;
    if (!isShown && _canvasGroup->Alpha() <= 0) return;
    _canvasGroup->SetAlpha(glm::clamp(_canvasGroup->Alpha() + delta * (isShown ? 4 : -6), 0.f, 1.f));
    const auto* parent = GetObject().Parent() ? Engine::As<Engine::RectTransform>(&GetObject().Parent()->GetTransform()) : nullptr;
    if (!isShown || !parent) return;
    auto place = [parent](const Engine::Rect& onScreen) {
        std::optional<Engine::Rect> local = TutorialUtils::ScreenRectToLocal(*parent, onScreen);
        return local ? std::optional(TouchPoint(*local)) : std::nullopt;
    };
    std::optional<Engine::Rect> end = _dragTarget ? TutorialUtils::GetScreenRect(*_dragTarget) : std::nullopt;
    if (auto start = place(*area)) {
        GetTransform().SetLocalPosition(Vector3(*start, 0));
        bool hasRoomBelow = start->y - parent->GetRect().min.y >= _length;
        _side = hasRoomBelow ? 0 : start->x < parent->GetRect().Center().x ? 1 : -1;
        _way = end ? place(*end).value_or(*start) - *start : Vector2(0);
    }
    _time += delta;
    Show(std::fmod(_time, _loopDuration) / _loopDuration);
}

// Animates the hand at part (0 to 1) of a loop: it approaches, presses, moves to the drag target if there is one, and releases. For a swipe, it
// stays pressed and moves from side to side.
void TutorialHand::Show(float part) {
    float press = glm::smoothstep(0.15f, 0.3f, part) * (1 - glm::smoothstep(0.75f, 0.9f, part));
    Vector2 aside = _way * glm::smoothstep(0.3f, 0.7f, part);
    if (_gesture == HandGesture::Swipe) aside.x = std::sin(_time / _loopDuration * 2 * std::numbers::pi_v<float>) * _travelDistance;
    if (_gesture == HandGesture::Swipe) press = 1;
    constexpr float quarterTurn = std::numbers::pi_v<float> / 2;
    Vector2 away = _side == 0 ? Vector2(30, -40) : Vector2(50.f * static_cast<float>(_side), 0);
    _hand->SetLocalPosition(Vector3(aside + away * (1 - press), 0));
    _hand->SetLocalRotation(_side == 0 ? _upright : glm::angleAxis(quarterTurn * static_cast<float>(_side), Vector3(0, 0, 1)));
    _hand->SetLocalScale(Vector3(_side > 0 ? -1 : 1, 1, 1) * (1.1f - 0.1f * press));
    if (!_touchCircle) return;
    _touchCircle->SetAlpha(press);
    _touchCircle->GetTransform().SetLocalPosition(Vector3(aside, 0));
    _touchCircle->GetTransform().SetLocalScale(Vector3(0.6f + 0.4f * press));
}

void TutorialHand::Describe(Engine::TypeBuilder<TutorialHand>& type) {
    using Self = TutorialHand;
    type.Fields<&Self::_tutorialController, &Self::_bubble, &Self::_canvasGroup, &Self::_hand, &Self::_touchCircle, &Self::_length,
                &Self::_travelDistance, &Self::_loopDuration>();
}

}  // namespace Orvo::Tutorials
