#pragma once

#include "engine/draw/SpriteRenderer.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/hero/Followers.h"

namespace Entities::Level {

// Animates the legs of a model while its body is moved.
class ILegsAnimator {
public:
    virtual ~ILegsAnimator() = default;
    virtual bool IsInitialized() const = 0;
    virtual float ScaleReference() const = 0;  // length of a leg in world units
    virtual void SetIsMoving(bool moving) = 0;
    virtual void SetDesiredMovementDirection(const Engine::Vector3& velocity) = 0;
    virtual void ClearDesiredMovementDirection() = 0;
};

// A sprite that follows a bone of the hero's model.
struct HeroUnitIndicator {
    static void Describe(Engine::TypeBuilder<HeroUnitIndicator>& type);
    std::string BoneName = "Spine2";  // name of the bone, or a part of it
    Engine::Ref<FollowTargetPosition> Follower;
    bool FadeAlpha = false;  // if true, the sprite is only visible while the player drags the hero
    Engine::Ref<Engine::SpriteRenderer> Renderer;

    Engine::Ref<Engine::Transform> Bone;
    float BaseAlpha = 1;
};

// Moves the hero sideways with the finger of the player during manual aim.
class HeroUnitHorizontalMovement : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HeroUnitHorizontalMovement>& type);
    // Returns the newest instance, or null.
    static HeroUnitHorizontalMovement* Find() { return Newest.Get(); }

    void Initialize(LevelScene& scene);
    Engine::Transform* MovedTransform() const { return _movedTransform.Get(); }

protected:
    void OnCreate() override;
    void OnLateFrame() override;
    void OnDisable() override;

private:
    static constexpr float SETTLE_SPEED_THRESHOLD = 0.001f;
    static constexpr float MIN_SCALE_REFERENCE = 0.0001f;
    static inline Engine::Ref<HeroUnitHorizontalMovement> Newest;

    void OnSceneReady(Engine::Ref<LevelScene> scene);
    void OnAimPressed();
    void OnAimPointUpdated(const Engine::Vector3& point);
    void OnAimReleased();
    void CancelPendingMovement();
    void StopLegs();
    void MoveLegs(float wantedSpeed, float deltaTime);
    void MoveBody(float deltaTime);
    void BindIndicators();
    void ToggleIndicators(bool visible, bool immediate = false);

    Engine::Ref<Engine::Transform> _movedTransform;
    float _dragSensitivity = 1;
    float _minOffsetX = -3;
    float _maxOffsetX = 3;
    float _smoothTime = 0.08f;
    float _maxSpeed = 12;
    float _legsLeadMultiplier = 1.5f;  // factor of the speed of the legs; above 1, the feet move ahead of the body
    float _legsMaxLeadSpeed = 2;       // greatest speed of the legs, in leg lengths per second
    float _legsMovingThreshold = 0.15f;
    float _legsResponseTime = 0.03f;
    std::vector<HeroUnitIndicator> _indicators;
    float _indicatorFadeDuration = 0.25f;

    Engine::Ref<ManualAimInputDetection> _aimInput;
    Engine::Ref<ILegsAnimator> _legs;
    std::optional<float> _baselineX;  // x position of the hero before the first drag
    std::optional<float> _previousPointerX;
    float _targetOffset = 0;
    float _currentOffset = 0;
    float _velocity = 0;
    float _legsSpeed = 0;
    float _legsSpeedVelocity = 0;
    bool _areIndicatorsBound = false;
    bool _areIndicatorsVisible = false;
};

// Replaces the leg animation for models without legs. The body leans in the direction of the movement and rocks with each step.
class StrideAnimator : public Engine::Component, public ILegsAnimator {
public:
    static void Describe(Engine::TypeBuilder<StrideAnimator>& type);
    bool IsInitialized() const override { return true; }
    float ScaleReference() const override { return _legLength; }
    void SetIsMoving(bool moving) override { _isMoving = moving; }
    void SetDesiredMovementDirection(const Engine::Vector3& velocity) override { _desired = velocity; }
    void ClearDesiredMovementDirection() override { _desired = {0, 0, 0}; }

protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    float _legLength = 0.35f;
    float _maxLean = 6;    // degrees
    float _rockAngle = 3;  // degrees
    float _bobHeight = 0.04f;
    float _smoothTime = 0.08f;

    bool _isMoving = false;
    Engine::Vector3 _desired{0, 0, 0};
    float _lean = 0, _leanVelocity = 0;
    float _stride = 0, _strideVelocity = 0;  // strength of the steps, 0 to 1
    float _phase = 0;
    Engine::Vector3 _basePosition{0, 0, 0};
    Engine::Quaternion _baseRotation{1, 0, 0, 0};
};

}  // namespace Entities::Level
