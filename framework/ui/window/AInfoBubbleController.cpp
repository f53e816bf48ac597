#include "framework/ui/window/AInfoBubbleController.h"

#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/draw/Camera.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Layout.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/scene/RectTransformExtensions.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/core/scene/TransformExtensions.h"
#include "framework/ui/screen/ScreenManager.h"

namespace Orvo::InfoBubbles {

namespace SceneComponentExtensions = Core::SceneComponentExtensions;
namespace TransformExtensions = Core::TransformExtensions;
using Engine::RectTransform;
using Engine::Vector2;

namespace {

// How far a rectangle extends beyond the safe area, as a fraction of the screen.
struct Overflow {
    Vector2 low{0, 0};   // beyond the left and the lower edge
    Vector2 high{0, 0};  // beyond the right and the upper edge

    // sideMargin is the free space that must remain at the left and the right edge, as a fraction of the screen's width.
    explicit Overflow(const RectTransform& rect, float sideMargin = 0) {
        const Engine::Camera* camera = Engine::Canvas::CameraOf(rect.GetObject());
        Engine::Rect safe = Engine::Screen::SafeArea();
        Vector2 margin(sideMargin, 0);
        Vector2 min = safe.min / Engine::Screen::Size() + margin, max = safe.Max() / Engine::Screen::Size() - margin;
        for (const Engine::Vector3& corner : rect.WorldCorners()) {
            Vector2 position = camera ? Vector2(camera->WorldToViewport(corner)) : Vector2(corner) / Engine::Screen::Size();
            low = glm::max(low, min - position);
            high = glm::max(high, position - max);
        }
    }
    bool IsNone(int axis) const { return low[axis] == 0 && high[axis] == 0; }
};

InfoBubblePlacement PlacementFor(const Overflow& overflow, InfoBubblePlacement preferred) {
    bool onTop = overflow.IsNone(1) ? InfoBubblePlacementExtensions::IsTop(preferred) : overflow.low.y >= overflow.high.y;
    if (overflow.low.x > overflow.high.x) return onTop ? InfoBubblePlacement::TopRight : InfoBubblePlacement::BottomRight;
    if (overflow.low.x < overflow.high.x) return onTop ? InfoBubblePlacement::TopLeft : InfoBubblePlacement::BottomLeft;
    return onTop ? InfoBubblePlacement::TopMiddle : InfoBubblePlacement::BottomMiddle;
}

// Disables the content while the bubble fades out, so that it doesn't react to further taps.
void SetTouchable(const Engine::StageObject& bubble, bool touchable) {
    auto* group = bubble.GetComponent<Engine::CanvasGroup>();
    if (!group) return;
    group->SetShowsLock(false);
    group->SetInteractable(touchable);
}

bool IsAnythingPressed() { return !Engine::Input::Touches().empty() || Engine::Input::IsMouseHeld(); }

}  // namespace

RectTransform& ABaseInfoBubbleController::Rect() const { return RectTransform::Of(GetObject()); }

InfoBubbleCloseOnDeselectTiming ABaseInfoBubbleController::CloseTiming() const {
    return _definition ? _definition->CloseOnDeselect() : InfoBubbleCloseOnDeselectTiming::Immediately;
}

void ABaseInfoBubbleController::SetTakesBackKey(bool isTaken) {
    if (auto* screens = Core::AGame::Service<View::ScreenManager>()) screens->SetTakesBackKey(*this, isTaken);
}

void ABaseInfoBubbleController::SetDefaultState() {
    SetTakesBackKey(false);
    StopFollowing();
    Rect().SetLocalScale({1, 1, 1});
    Rect().SetPivot({0.5f, 0.5f});
    Engine::Layout::RebuildNow(GetObject());
    GetObject().SetActive(false);
    _isVisible = false;
}

bool ABaseInfoBubbleController::ShowBubble(const Vector3& position, const InfoBubbleDefinitionRef& definition,
                                           InfoBubblePlacement preferredPlacement) {
    if (_isVisible || !definition || !CanShowDefinition(*definition)) return false;
    _definition = definition;
    OnDefinitionChanged(*definition);
    Rect().SetLocalScale({1, 1, 1});
    _targetPosition = position;
    UpdatePlacement(preferredPlacement);

    SetTouchable(GetObject(), true);
    Engine::EventSystem::Select(&GetObject());
    _isVisible = true;
    SetTakesBackKey(CloseTiming() != InfoBubbleCloseOnDeselectTiming::None);
    VisibilityChanged.Dispatch(true);
    SceneComponentExtensions::InvokeOnEndOfFrame(*this, {this, &ABaseInfoBubbleController::AdjustPivot});
    _hideAnimation.SetToEnd();
    _showAnimation.Play();
    if (_definition->HideAfterTime()) StartRoutine(HideAfter(_definition->ShowDuration()));
    return true;
}

// Uses real time, because players need the same time to read the bubble in a fast battle. Doesn't count the time while the game is paused, so that
// players can read about a card for as long as they want before they choose it.
Engine::Task<> ABaseInfoBubbleController::HideAfter(double seconds) {
    while (seconds > 0) {
        co_await Engine::NextFrame();
        if (Engine::Time::Scale() > 0) seconds -= Engine::Time::UnscaledDelta();
    }
    HideBubble();
}

void ABaseInfoBubbleController::UpdatePlacement(InfoBubblePlacement preferred) {
    GetObject().SetActive(true);
    if (_arrowStatePresetBehaviour) _arrowStatePresetBehaviour->ApplyState(preferred);
    Engine::Layout::RebuildNow(GetObject());
    AdjustPivot();

    Overflow overflow(Rect());
    if (overflow.IsNone(0) && overflow.IsNone(1)) return;
    if (_arrowStatePresetBehaviour) _arrowStatePresetBehaviour->ApplyState(PlacementFor(overflow, preferred));
    AdjustPivot();
    MoveOntoScreen();
}

// Moves a wide bubble that fits into none of the placements. The arrow moves within the bubble, so that it still points at the target.
void ABaseInfoBubbleController::MoveOntoScreen() {
    constexpr float SideMargin = 0.02f;
    Overflow overflow(Rect(), SideMargin);
    if (!_pivot || overflow.IsNone(0)) return;
    const Engine::Camera* camera = Engine::Canvas::CameraOf(GetObject());
    auto corners = Rect().WorldCorners();
    auto screenX = [&](const Vector3& corner) { return camera ? camera->WorldToViewport(corner).x : corner.x / Engine::Screen::Size().x; };
    float width = screenX(corners[3]) - screenX(corners[0]);
    if (width <= 0) return;
    _pivot->SetPosition(_pivot->Position() - (corners[3] - corners[0]) * ((overflow.low.x - overflow.high.x) / width));
    AdjustPivot();
}

// Sets the pivot to the tip of the arrow, so that the position of the bubble is the point it refers to.
void ABaseInfoBubbleController::AdjustPivot() {
    if (_pivot) Core::RectTransformExtensions::SetPivotInWorldSpace(Rect(), _pivot->Position());
    UpdatePosition();
}

void ABaseInfoBubbleController::UpdatePosition() {
    if (_target && _cameraTransform) _targetPosition = _translatePosition(_target->Position());
    GetTransform().SetPosition(_targetPosition);
}

void ABaseInfoBubbleController::FollowTransform(Engine::Transform& target, Engine::Transform& cameraTransform, Translation translatePosition) {
    StopFollowing();
    _target = &target;
    _cameraTransform = &cameraTransform;
    _translatePosition = std::move(translatePosition);
    for (Engine::Transform* moving : {&target, &cameraTransform}) {
        TransformExtensions::RegisterChangeSignalListener(moving->GetObject(), {this, &ABaseInfoBubbleController::OnMoved});
    }
}

void ABaseInfoBubbleController::StopFollowing() {
    for (Engine::Ref<Engine::Transform>* moving : {&_target, &_cameraTransform}) {
        Engine::Ref<Engine::Transform> followed = std::exchange(*moving, nullptr);
        if (followed) TransformExtensions::UnregisterChangeSignalListener(followed->GetObject(), {this, &ABaseInfoBubbleController::OnMoved});
    }
}

void ABaseInfoBubbleController::HideBubble() {
    if (!_isVisible || _hideAnimation.IsPlaying()) return;
    SetTouchable(GetObject(), false);
    SetTakesBackKey(false);
    _showAnimation.Kill();
    Engine::Tween& hiding = _hideAnimation.Play().OnKill({this, &ABaseInfoBubbleController::FinishHiding});
    if (hiding.FullDuration() == 0) hiding.Complete();
}

void ABaseInfoBubbleController::FinishHiding() {
    GetObject().SetActive(false);  // before it is moved, because taps are blocked for a moment where it disappears
    SetDefaultState();
    VisibilityChanged.Dispatch(false);
}

void ABaseInfoBubbleController::OnDeselect(Engine::PointerEvent* event) {
    auto timing = CloseTiming();
    if (timing == InfoBubbleCloseOnDeselectTiming::None) return;
    if (timing == InfoBubbleCloseOnDeselectTiming::OnPointerUp && event) StartRoutine(HideOnRelease());
    else HideBubble();
}

Engine::Task<> ABaseInfoBubbleController::HideOnRelease() {
    co_await Engine::While(IsAnythingPressed, Engine::FramePhase::PostLateUpdate);
    HideBubble();
}

void ABaseInfoBubbleController::Describe(Engine::TypeBuilder<ABaseInfoBubbleController>& type) {
    type.Fields<&ABaseInfoBubbleController::_pivot, &ABaseInfoBubbleController::_arrowStatePresetBehaviour,
                &ABaseInfoBubbleController::_showAnimation, &ABaseInfoBubbleController::_hideAnimation>();
}

}  // namespace Orvo::InfoBubbles
