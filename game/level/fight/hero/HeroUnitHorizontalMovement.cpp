/*
 * Turns the sideways motion of the player's aiming finger into a smoothed movement of the hero.
 * Aim signals set a target offset from a baseline position, and the late frame moves the body
 * towards it and tells the legs animator how fast to step. While time is stopped, the pending
 * movement is dropped. Legs and bones are looked up at a press, because the model doesn't exist
 * earlier. StrideAnimator is a legs animator that shows the received speed as lean, bob and
 * rocking.
 */
#include "game/level/fight/hero/HeroUnitHorizontalMovement.h"

#include <deque>

#include "engine/math/Angles.h"
#include "engine/math/SmoothDamp.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/targeting/ManualAimInputDetection.h"

namespace Entities::Level {

using Orvo::Core::AGame;

static bool IsTimeRunning() {
    auto* time = AGame::Service<TimeScaleManager>();
    return !time || time->IsTimeRunning();
}

static float Limited(float value, float limit) { return limit > 0 ? std::clamp(value, -limit, limit) : value; }

void HeroUnitHorizontalMovement::OnCreate() {
    Newest = this;
    if (!_movedTransform) _movedTransform = &GetTransform();
    for (HeroUnitIndicator& indicator : _indicators) {
        if (!indicator.FadeAlpha || !indicator.Renderer) continue;
        // Must be read before the next line hides the sprite; otherwise 0 would be stored as the
        // alpha to restore.
        indicator.BaseAlpha = indicator.Renderer->GetColor().a;
        indicator.Renderer->SetColor(indicator.Renderer->GetColor().WithAlpha(0));
    }
    CurrentLevel::WhenSceneReady().Then({this, &HeroUnitHorizontalMovement::OnSceneReady});
}

void HeroUnitHorizontalMovement::OnSceneReady(Engine::Ref<LevelScene> scene) {
    if (scene) Initialize(*scene);
}

void HeroUnitHorizontalMovement::Initialize(LevelScene& scene) {
    // A second call has no effect, so the listeners are added once. If the input was not found, a
    // later call tries again.
    if (_aimInput) return;
    _aimInput = scene.Get<ManualAimInputDetection>();
    if (!_aimInput) return Debug::LogWarning(fmt::format("HeroUnitHorizontalMovement on '{}' could not resolve the aim input.", Name()), this);
    _aimInput->SignalAimPressed.AddListener({this, &HeroUnitHorizontalMovement::OnAimPressed});
    _aimInput->SignalAimPointUpdated.AddListener({this, &HeroUnitHorizontalMovement::OnAimPointUpdated});
    _aimInput->SignalAimReleased.AddListener({this, &HeroUnitHorizontalMovement::OnAimReleased});
}

void HeroUnitHorizontalMovement::OnAimPressed() {
    _previousPointerX.reset();
    if (!_legs) _legs = GetObject().GetComponentInChildren<ILegsAnimator>(true);  // the model is created after the level
    BindIndicators();
    ToggleIndicators(IsTimeRunning());
}

void HeroUnitHorizontalMovement::OnAimPointUpdated(const Engine::Vector3& point) {
    if (!IsActiveAndEnabled() || !_movedTransform) return;
    if (!IsTimeRunning()) return _previousPointerX.reset();
    // Stores the new position and takes the old one. The first point after a press has no
    // predecessor and just marks the start, so the hero doesn't jump to the finger.
    std::optional<float> previousX = std::exchange(_previousPointerX, point.x);
    if (!previousX) return;
    if (!_baselineX) _baselineX = _movedTransform->Position().x;
    // With a sensitivity of 1 and limits of -3 and 3, a target of 2.8 and a finger step from 1.0
    // to 1.5 give 3.3, limited to 3. The inner max keeps the upper limit from falling below the
    // lower one, for which std::clamp is undefined.
    _targetOffset = std::clamp(_targetOffset + (point.x - *previousX) * _dragSensitivity, _minOffsetX, std::max(_minOffsetX, _maxOffsetX));
}

void HeroUnitHorizontalMovement::OnAimReleased() {
    _previousPointerX.reset();
    ToggleIndicators(false);
}

void HeroUnitHorizontalMovement::OnLateFrame() {
    if (!_baselineX || !_movedTransform) return;
    if (!IsTimeRunning()) return CancelPendingMovement();
    float deltaTime = FrameSeconds();
    // The speed that closes the gap within the smooth time. With the default 0.08 seconds, a gap
    // of 0.4 gives 5 units per second, and a gap of 2 gives 25, limited to 12.
    float wantedSpeed = deltaTime > 0 ? Limited((_targetOffset - _currentOffset) / std::max(deltaTime, _smoothTime), _maxSpeed) : 0;
    bool isSettled = true;
    // Checking the wanted speed alone would freeze the body and the legs at the target while their
    // smoothed speeds are still running down.
    for (float speed : {wantedSpeed, _velocity, _legsSpeed}) isSettled = isSettled && std::abs(speed) < SETTLE_SPEED_THRESHOLD;
    if (isSettled) return;
    MoveLegs(wantedSpeed, deltaTime);
    MoveBody(deltaTime);
}

void HeroUnitHorizontalMovement::MoveLegs(float wantedSpeed, float deltaTime) {
    if (!_legs || !_legs->IsInitialized()) return;
    _legsSpeed = _legsResponseTime > 0 ? Engine::SmoothDamp(_legsSpeed, wantedSpeed, _legsSpeedVelocity, _legsResponseTime,
                                                            std::numeric_limits<float>::infinity(), deltaTime)
                                       : wantedSpeed;
    // At a leg length of 0.35, the legs count as moving above 0.0525 units per second, and a speed
    // of 5 becomes 7.5 by the lead multiplier, then 0.7 by the limit of 2 leg lengths per second.
    // The minimum length matters, because Limited takes a limit of 0 as no limit.
    float legLength = std::max(_legs->ScaleReference(), MIN_SCALE_REFERENCE);
    _legs->SetIsMoving(std::abs(_legsSpeed) > legLength * _legsMovingThreshold);
    _legs->SetDesiredMovementDirection({Limited(_legsSpeed * _legsLeadMultiplier, legLength * _legsMaxLeadSpeed), 0, 0});
}

void HeroUnitHorizontalMovement::MoveBody(float deltaTime) {
    if (_smoothTime > 0) {
        float maxSpeed = _maxSpeed > 0 ? _maxSpeed : std::numeric_limits<float>::infinity();
        _currentOffset = Engine::SmoothDamp(_currentOffset, _targetOffset, _velocity, _smoothTime, maxSpeed, deltaTime);
    } else {
        _currentOffset = _targetOffset;
        _velocity = 0;
    }
    Engine::Vector3 position = _movedTransform->Position();
    _movedTransform->SetPosition({*_baselineX + _currentOffset, position.y, position.z});
}

void HeroUnitHorizontalMovement::CancelPendingMovement() {
    ToggleIndicators(false);
    _velocity = 0;
    // Makes the present position the target, so that the hero stays where it is when time runs
    // again.
    _targetOffset = _currentOffset;
    _previousPointerX.reset();
    StopLegs();
}

void HeroUnitHorizontalMovement::StopLegs() {
    _legsSpeed = _legsSpeedVelocity = 0;
    if (!_legs) return;
    _legs->SetIsMoving(false);
    _legs->ClearDesiredMovementDirection();
}

void HeroUnitHorizontalMovement::OnDisable() {
    ToggleIndicators(false, true);
    _velocity = 0;
    _previousPointerX.reset();
    StopLegs();
}

// Searches breadth-first below the root, which is not tested itself, so a match closer to the root
// wins. Case is ignored, and a part of the name is enough: "Spine2" finds "Rig_SPINE2".
static Engine::Transform* FindBone(const Engine::StageObject& root, std::string_view name) {
    std::deque<Engine::StageObject*> uncheckedObjects;
    auto addChildren = [&](const Engine::StageObject& object) {
        for (const auto& child : object.Children()) uncheckedObjects.push_back(child.get());
    };
    for (addChildren(root); !uncheckedObjects.empty(); uncheckedObjects.pop_front()) {
        if (Orvo::Core::StringExtensions::Contains(uncheckedObjects.front()->Name(), name, Orvo::Core::StringComparison::OrdinalIgnoreCase))
            return &uncheckedObjects.front()->GetTransform();
        addChildren(*uncheckedObjects.front());
    }
    return nullptr;
}

void HeroUnitHorizontalMovement::BindIndicators() {
    // The flag is set before the search, so a missing bone is reported once and not searched again
    // at the next press.
    if (std::exchange(_areIndicatorsBound, true)) return;
    for (HeroUnitIndicator& indicator : _indicators) {
        if (indicator.Bone || !indicator.Follower || Orvo::Core::StringExtensions::IsNullEmptyOrWhitespace(indicator.BoneName)) continue;
        indicator.Bone = FindBone(GetObject(), indicator.BoneName);
        if (indicator.Bone) indicator.Follower->Follow(indicator.Bone.Get());
        else
            Debug::LogWarning(fmt::format("HeroUnitHorizontalMovement on '{}' found no bone containing '{}' in name", Name(), indicator.BoneName),
                              this);
    }
}

void HeroUnitHorizontalMovement::ToggleIndicators(bool visible, bool immediate) {
    // The late frame calls this repeatedly while time is stopped, so an unchanged state must
    // return here; otherwise the fade would restart each time.
    if (std::exchange(_areIndicatorsVisible, visible) == visible && !immediate) return;
    for (HeroUnitIndicator& indicator : _indicators) {
        Engine::SpriteRenderer* sprite = indicator.Renderer.Get();
        if (!indicator.FadeAlpha || !sprite) continue;
        Engine::Tweens::KillTarget(sprite);
        auto show = [sprite](float alpha) { sprite->SetColor(sprite->GetColor().WithAlpha(alpha)); };
        float alpha = visible ? indicator.BaseAlpha : 0;
        if (immediate) show(alpha);
        else Engine::Animate(sprite->GetColor().a, alpha, _indicatorFadeDuration, show).SetUnscaled().SetSubject(*sprite);
    }
}

void StrideAnimator::OnCreate() {
    _basePosition = GetTransform().LocalPosition();
    _baseRotation = GetTransform().LocalRotation();
}

void StrideAnimator::OnLateFrame() {
    constexpr float AtRest = 0.001f;
    constexpr float Unlimited = std::numeric_limits<float>::infinity();
    float deltaTime = FrameSeconds();
    // Speed in leg lengths per second. A desired 0.7 units per second at a leg length of 0.35
    // gives 2, which means the full lean of -6 degrees; 1 gives half of it.
    float speed = _desired.x / std::max(_legLength, AtRest);
    float wantedLean = -std::clamp(speed / 2, -1.0f, 1.0f) * _maxLean;
    // Goes on after the movement ends until lean and stride have faded, so that the model returns
    // smoothly to its rest pose.
    bool isMoving = _isMoving || std::abs(_lean - wantedLean) > AtRest || _stride > AtRest;
    if (!isMoving || deltaTime <= 0) return;
    _lean = Engine::SmoothDamp(_lean, wantedLean, _leanVelocity, _smoothTime, Unlimited, deltaTime);
    _stride = Engine::SmoothDamp(_stride, _isMoving ? 1.0f : 0.0f, _strideVelocity, _smoothTime, Unlimited, deltaTime);
    // Advances by one sine cycle per leg length covered, but at least one per second. The phase is
    // frozen when the legs stop, so the last step fades out instead of further steps following.
    _phase = _isMoving ? _phase + std::max(std::abs(speed), 1.0f) * 2 * std::numbers::pi_v<float> * deltaTime : _phase;
    float step = std::sin(_phase) * _stride;
    // Both halves of the sine lift the body, so one cycle has two bobs. Starting from the stored
    // base keeps the offsets from adding up.
    GetTransform().SetLocalPosition(_basePosition + Engine::Vector3(0, std::abs(step) * _bobHeight, 0));
    GetTransform().SetLocalRotation(Engine::FromEuler({0, 0, _lean + step * _rockAngle}) * _baseRotation);
}

void HeroUnitIndicator::Describe(Engine::TypeBuilder<HeroUnitIndicator>& type) {
    type.Fields<&HeroUnitIndicator::BoneName, &HeroUnitIndicator::Follower, &HeroUnitIndicator::FadeAlpha, &HeroUnitIndicator::Renderer>();
}

void HeroUnitHorizontalMovement::Describe(Engine::TypeBuilder<HeroUnitHorizontalMovement>& type) {
    using Self = HeroUnitHorizontalMovement;
    type.Fields<&Self::_movedTransform, &Self::_dragSensitivity, &Self::_minOffsetX, &Self::_maxOffsetX, &Self::_smoothTime, &Self::_maxSpeed,
                &Self::_legsLeadMultiplier, &Self::_legsMaxLeadSpeed, &Self::_legsMovingThreshold, &Self::_legsResponseTime, &Self::_indicators,
                &Self::_indicatorFadeDuration>();
}

void StrideAnimator::Describe(Engine::TypeBuilder<StrideAnimator>& type) {
    using Self = StrideAnimator;
    type.Fields<&Self::_legLength, &Self::_maxLean, &Self::_rockAngle, &Self::_bobHeight, &Self::_smoothTime>();
}

}  // namespace Entities::Level
