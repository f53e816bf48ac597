#include "engine/Time.h"
#include "engine/math/Rect.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/GraphicRaycaster.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/tutorials/TutorialBubble.h"
#include "framework/ui/tutorials/TutorialController.h"
#include "framework/ui/tutorials/TutorialUtils.h"
#include "framework/ui/window/WindowDetail.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Tutorials {

using Engine::Vector2;
using Engine::Vector3;

// An animated hand that shows the player what to tap, swipe or drag. It is visible only while the target can be touched. Touches reach the target
// through the hand, but no other element below it. Without a _tutorialController, it points at the target that designers set.
class TutorialHand : public Engine::Component, public Engine::IRaycastFilter {
public:
    static void Describe(Engine::TypeBuilder<TutorialHand>& type);
    bool IsRaycastValid(const Engine::Vector2& screenPoint, const Engine::Camera*) const override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;

private:
    void OnStepEntered(TutorialStep& step, int index);
    void OnWillExitStep(TutorialStep& step, int index);
    // Returns whether a touch at this point would reach the target. Returns false if another part of the game covers the target there.
    bool CanBeTouched(const Engine::StageObject& target, const Engine::Vector2& point) const;
    // Returns true if a window covers the text of a step without a target. Ignores windows that were open when the step began, or that its actions
    // have opened.
    bool IsBehindNewWindow();
    // The durations of the phases of the animations, in seconds.
    struct DragTimes {
        static void Describe(Engine::TypeBuilder<DragTimes>& type);
        float Appear = 0.4f, Press = 0.27f, Move = 0.64f, Hold = 0.28f, Release = 0.12f, HoldReleased = 0.73f, Disappear = 0.37f, Pause = 0.1f;
    };
    struct SwipeTimes {
        static void Describe(Engine::TypeBuilder<SwipeTimes>& type);
        float Appear = 0.35f, Press = 0.4f;
        float Swipe = 0.45f;  // from the middle to a side
        float Release = 0.2f, Disappear = 0.3f, Pause = 0.5f;
        float BandFadeIn = 0.5f, BandPulse = 1.2f;  // of the band that shows the area of the swipe
    };
    // The hand at one moment of its animation.
    struct Pose {
        float Alpha = 1;
        float Press = 0;  // 0 if the hand is above the screen, 1 if it touches the screen
        float Way = 0;    // the part of the way that the hand has moved
    };
    static Pose Tap(float time);
    Pose Drag(float time) const;
    Pose Swipe(float time) const;
    float BandAlpha(float time) const;
    void Show();

    Engine::Ref<TutorialController> _tutorialController;
    Engine::Ref<TutorialBubbleController> _bubble;  // hidden while something covers the target of the step
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::RectTransform> _hand;
    Engine::Ref<StateControls::AToggleableBehaviour> _pressed;  // on while the hand touches the screen
    Engine::Ref<Engine::CanvasGroup> _touchCircle;
    Engine::Ref<Engine::CanvasGroup> _swipeBand;  // shows the area of a swipe
    float _length = 230;                          // length of the hand; if there is less space below the target, the hand points from the side
    float _travelDistance = 180;
    DragTimes _dragTimes;
    SwipeTimes _swipeTimes;

    Engine::Ref<Engine::StageObject> _target;       // the object to touch
    Engine::Ref<Engine::StageObject> _dragTarget;   // the object to which the player should drag _target; null if it should be tapped or swiped
    Engine::Ref<View::WindowDetail> _windowOfStep;  // the top window in the first moments of the step, or null
    double _stepTime = 0;        // seconds since the step began; a frame adds at most 0.1, because windows need several frames to open
    Engine::Rect _targetArea;    // the area of the target on the screen, in pixels
    Engine::Vector2 _way{0, 0};  // the vector from the target to the drag target; zero if the step has no drag target
    HandGesture _gesture = HandGesture::Tap;
    bool _isTargetTouchable = false;
    bool _stepTakesTouches = false;
    int _side = 0;  // 0 if the hand points from below, 1 from the right, -1 from the left
    double _nextCheck = 0;
    float _time = 0;                          // since the step began, while the hand is visible
    Engine::Quaternion _upright{1, 0, 0, 0};  // the rotation of a hand that points from below
};

void TutorialHand::OnCreate() {
    if (_hand) _upright = _hand->LocalRotation();
    if (!_tutorialController) return;
    _tutorialController->SignalOnStepEntered.AddListener({this, &TutorialHand::OnStepEntered});
    _tutorialController->SignalOnWillExitStep.AddListener({this, &TutorialHand::OnWillExitStep});
}

void TutorialHand::OnEnable() {
    if (_canvasGroup) _canvasGroup->SetAlpha(0);
    _time = 0;
}

static View::WindowDetail* TopWindow() {
    auto* windows = Core::AGame::Service<View::WindowManager>();
    return windows ? windows->GetTopWindow() : nullptr;
}

void TutorialHand::OnStepEntered(TutorialStep& step, int) {
    bool isDrag = step.StepType == TutorialStepType::Drag;
    const auto& target = isDrag ? step.DragFrom : step.HandTarget;
    _target = target ? target->GetValue() : nullptr;
    _dragTarget = isDrag && step.DragTo ? step.DragTo->GetValue() : nullptr;
    _stepTime = 0;
    _way = {};
    _gesture = step.HandGesture;
    _stepTakesTouches = step.TakesTouches();
    _nextCheck = 0;
    _time = 0;
}

void TutorialHand::OnWillExitStep(TutorialStep&, int) {
    _target = {};
    if (_bubble) _bubble->SetSuppressed(false);
}

bool TutorialHand::IsBehindNewWindow() {
    constexpr double TimeToOpen = 0.3;  // a window that the step opens appears some frames later
    View::WindowDetail* window = TopWindow();
    if (_stepTime < TimeToOpen) _windowOfStep = window;
    _stepTime += std::min(Engine::Time::UnscaledDelta(), 0.1);
    return window && window != _windowOfStep.Get();
}

bool TutorialHand::CanBeTouched(const Engine::StageObject& target, const Vector2& point) const {
    bool isElement = Engine::Is<Engine::RectTransform>(&target.GetTransform());
    const Engine::StageObject& ignored = _tutorialController ? _tutorialController->GetObject() : GetObject();
    for (const Engine::StageObject* hit : Engine::CanvasOrder::HitsAt(point)) {
        if (!hit->IsUnder(ignored)) return isElement && hit->IsUnder(target);
    }
    return !isElement;
}

// Blocks touches beside the target. If the target is an object in the world, nothing is blocked, because a touch near it may be meant for it.
bool TutorialHand::IsRaycastValid(const Vector2& screenPoint, const Engine::Camera*) const {
    bool isElement = _target && Engine::Is<Engine::RectTransform>(&_target->GetTransform());
    return isElement && _isTargetTouchable && !_stepTakesTouches && !_targetArea.Contains(screenPoint);
}

// Returns the middle of the target. If the target is a wide button, returns a point at its lower right corner, so that the hand doesn't cover the
// labels of this button and the next one below.
static Vector2 TouchPoint(const Engine::Rect& target) {
    bool isWide = target.size.x > 3 * target.size.y;
    return isWide ? target.min + target.size * Vector2(0.88f, 0.2f) : target.Center();
}

void TutorialHand::OnFrame() {
    if (_bubble && !_target.WasSet()) _bubble->SetSuppressed(IsBehindNewWindow());
    if (!_canvasGroup || !_hand) return;
    auto delta = static_cast<float>(Engine::Time::UnscaledDelta());
    std::optional<Engine::Rect> area = _target && _target->IsActiveInHierarchy() ? TutorialUtils::GetScreenRect(*_target) : std::nullopt;
    _targetArea = area.value_or(Engine::Rect());
    if (area && Engine::Time::UnscaledNow() >= _nextCheck) {
        _isTargetTouchable = CanBeTouched(*_target, area->Center());
        _nextCheck = Engine::Time::UnscaledNow() + 0.1;
        if (_bubble) _bubble->SetSuppressed(!_isTargetTouchable);
    }
    // Hides the bubble, too, if its target has disappeared.
    if (_bubble && _target.WasSet() && !area) _bubble->SetSuppressed(true);
    bool isShown = area && _isTargetTouchable;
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
    Show();
}

namespace {

// Divides the time of a loop into phases. Each call returns the fraction (0 to 1) of the next phase that has passed.
class Phases {
public:
    Phases(float time, float loop) : _time(loop > 0 ? std::fmod(time, loop) : 0) {}
    float Next(float duration) {
        float part = duration > 0 ? glm::smoothstep(0.f, duration, _time) : glm::step(0.f, _time);
        _time -= duration;
        return part;
    }

private:
    float _time;
};

}  // namespace

TutorialHand::Pose TutorialHand::Tap(float time) {
    constexpr float loop = 1.5f;
    float part = std::fmod(time, loop) / loop;
    return {.Press = glm::smoothstep(0.15f, 0.3f, part) * (1 - glm::smoothstep(0.75f, 0.9f, part))};
}

// Appears, presses, moves to the drag target, releases and disappears.
TutorialHand::Pose TutorialHand::Drag(float time) const {
    const auto& [appear, press, move, hold, release, holdReleased, disappear, pause] = _dragTimes;
    Phases phases(time, appear + press + move + hold + release + holdReleased + disappear + pause);
    float appears = phases.Next(appear), presses = phases.Next(press), moves = phases.Next(move);
    phases.Next(hold);
    float releases = phases.Next(release);
    phases.Next(holdReleased);
    return {.Alpha = appears - phases.Next(disappear), .Press = presses - releases, .Way = moves};
}

// Appears, presses, moves to the left, to the right and back, releases and disappears. Way is the distance from the middle, from -1 to 1.
TutorialHand::Pose TutorialHand::Swipe(float time) const {
    const SwipeTimes& times = _swipeTimes;
    Phases phases(time, times.Appear + times.Press + 4 * times.Swipe + times.Release + times.Disappear + times.Pause);
    float appears = phases.Next(times.Appear), presses = phases.Next(times.Press);
    float left = phases.Next(times.Swipe), right = phases.Next(2 * times.Swipe), back = phases.Next(times.Swipe);
    float releases = phases.Next(times.Release);
    return {.Alpha = appears - phases.Next(times.Disappear), .Press = presses - releases, .Way = 2 * right - left - back};
}

void TutorialHand::Show() {
    bool isSwipe = _gesture == HandGesture::Swipe;
    Pose pose = isSwipe ? Swipe(_time) : _dragTarget ? Drag(_time) : Tap(_time);
    Vector2 position = isSwipe ? Vector2(pose.Way * _travelDistance, 0) : _way * pose.Way;
    constexpr float quarterTurn = std::numbers::pi_v<float> / 2;
    Vector2 liftedOffset = _side == 0 ? Vector2(30, -40) : Vector2(50.f * static_cast<float>(_side), 0);
    _hand->SetLocalPosition(Vector3(position + liftedOffset * (1 - pose.Press), 0));
    _hand->SetLocalRotation(_side == 0 ? _upright : glm::angleAxis(quarterTurn * static_cast<float>(_side), Vector3(0, 0, 1)));
    _hand->SetLocalScale(Vector3(_side > 0 ? -1 : 1, 1, 1) * (1.1f - 0.1f * pose.Press));
    if (auto* group = _hand->GetObject().GetComponent<Engine::CanvasGroup>()) group->SetAlpha(pose.Alpha);
    bool isPressed = pose.Press > 0.5f;
    if (_pressed && _pressed->State() != isPressed) _pressed->SetState(isPressed, true);
    if (_swipeBand) _swipeBand->SetAlpha(isSwipe ? BandAlpha(_time) : 0);
    if (!_touchCircle) return;
    _touchCircle->SetAlpha(pose.Press * pose.Alpha);
    _touchCircle->GetTransform().SetLocalPosition(Vector3(position, 0));
    _touchCircle->GetTransform().SetLocalScale(Vector3(0.6f + 0.4f * pose.Press));
}

// Fades in, and then pulsates.
float TutorialHand::BandAlpha(float time) const {
    constexpr float lowest = 0.55f;
    float pulse = std::cos(time / _swipeTimes.BandPulse * std::numbers::pi_v<float>) / 2 + 0.5f;
    return std::min(time / _swipeTimes.BandFadeIn, 1.f) * (lowest + (1 - lowest) * pulse);
}

void TutorialHand::DragTimes::Describe(Engine::TypeBuilder<DragTimes>& type) {
    type.Fields<&DragTimes::Appear, &DragTimes::Press, &DragTimes::Move, &DragTimes::Hold, &DragTimes::Release, &DragTimes::HoldReleased,
                &DragTimes::Disappear, &DragTimes::Pause>();
}
void TutorialHand::SwipeTimes::Describe(Engine::TypeBuilder<SwipeTimes>& type) {
    using Self = SwipeTimes;
    type.Fields<&Self::Appear, &Self::Press, &Self::Swipe, &Self::Release, &Self::Disappear, &Self::Pause>();
    type.Field<&Self::BandFadeIn>().AtLeast(0.01f);
    type.Field<&Self::BandPulse>().AtLeast(0.01f);
}

void TutorialHand::Describe(Engine::TypeBuilder<TutorialHand>& type) {
    using Self = TutorialHand;
    type.Fields<&Self::_tutorialController, &Self::_bubble, &Self::_canvasGroup, &Self::_hand, &Self::_pressed, &Self::_touchCircle,
                &Self::_swipeBand, &Self::_length, &Self::_travelDistance, &Self::_dragTimes, &Self::_swipeTimes, &Self::_target, &Self::_dragTarget,
                &Self::_gesture>();
}

}  // namespace Orvo::Tutorials
