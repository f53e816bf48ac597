#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"

namespace Entities::Level {

// Settings for everything that flies to the hero.
struct XpOrbFlightParams {
    static void Describe(Engine::TypeBuilder<XpOrbFlightParams>& type);
    float Acceleration = 22;
    float MaxSpeed = 16;
    float ReachDistance = 0.3f;  // distance from the hero at which the object has arrived
    // Distance from the hero at which finalApproachAcceleration and finalApproachMaxSpeed replace acceleration and maxSpeed.
    float FinalApproachDistance = 3;
    float FinalApproachAcceleration = 160;
    float FinalApproachMaxSpeed = 55;
    float MaxFlightDuration = 4;  // greatest duration of the flight in seconds, after which the object arrives in any case; 0 means no limit
};

// A shadow on the ground below a hopping object. It gets smaller and fainter with the height, and ignores the rotation and scale of its owner.
class GroundShadow {
public:
    static void Describe(Engine::TypeBuilder<GroundShadow>& type);
    GroundShadow() = default;
    GroundShadow(float heightRange, float minScale, float minAlpha) : _heightRange(heightRange), _minScale(minScale), _minAlpha(minAlpha) {}
    void Initialize(Engine::Transform& owner);
    void Tick(const Engine::Vector3& ownerPosition, float groundY);
    float Opacity = 1;

private:
    Engine::Ref<Engine::SpriteRenderer> _renderer;
    float _heightRange = 2.5f;
    float _minScale = 0.55f;
    float _minAlpha = 0.25f;
    Engine::Ref<Engine::Transform> _owner;
    Engine::Vector3 _offset{0, 0, 0};
    Engine::Quaternion _baseRotation{1, 0, 0, 0};
    Engine::Vector3 _baseScale{1, 1, 1};
    float _baseAlpha = 1;
};

// An orb of experience. It hops out of an enemy, lies on the ground, then flies to the hero.
class XpOrb : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<XpOrb>& type);

    // Starts the hop of the orb from spawnFrom to the ground. The orb must already be placed on the ground near the enemy. It lands there or a little
    // farther away.
    void Initialize(int xpValue, const Engine::Vector3& spawnFrom, float burstStrength, float startDelay, float scaleMultiplier = 1,
                    float ejectMultiplier = 1);
    void MergeXp(int xpValue);
    void StartCollecting(float startDelay, float initialSpeed, const Engine::Vector3& target);
    // Moves the orb towards the hero. Returns true in the frame in which the orb arrives.
    bool TickCollecting(const Engine::Vector3& target, float deltaTime, const XpOrbFlightParams& flight);

    int XpValue() const { return _xpValue; }
    bool IsCollecting() const { return _isCollecting; }

protected:
    void OnCreate() override;
    void OnLateFrame() override;
    void OnDisable() override;

private:
    using Range = Engine::Vector2;
    Engine::Transform& Visual() const;
    void StopAnimations();
    void Play(Engine::Sequence& sequence);
    void PlaySpawnBurst(const Engine::Vector3& from, float burst, float delay);
    void StartIdleLoop();
    void PlayMergePunch();
    void PlayChargeUp(float delay, const Engine::Vector3& target);
    void BeginFlight();
    float GetBurstValue(const Range& range, float burst) const;
    Engine::Vector3 TargetScale() const;
    Engine::Vector3 CurveOffset(const Engine::Vector3& offset, float distance) const;
    void SetTrail(bool emits);

    Engine::Ref<Engine::Transform> _visual;
    Engine::Ref<Engine::TrailRenderer> _trailRenderer;
    GroundShadow _shadow;
    bool _scaleByXpValue = true;  // if true, the size depends on the experience in the orb; if false, it is fixedScale
    float _fixedScale = 0.2f;
    Range _xpValueRange{10, 40};  // experience for the least and the greatest scale
    Range _scaleRange{0.05f, 0.4f};
    Range _spawnHopHeightRange{0.9f, 2.2f};
    Range _spawnHopDurationRange{0.28f, 0.45f};
    float _spawnRandomness = 0.25f;  // random fraction by which hops differ
    Range _spawnEjectRange{0.7f, 2.2f};
    bool _useSpawnOvershoot = false;
    Range _spawnOvershootRange{0.15f, 0.5f};
    Range _spawnSettleDurationRange{0.18f, 0.32f};
    float _extraBounceChance = 0.5f;  // chance of a second hop, 0 to 1
    float _extraBounceHeightFactor = 0.7f;
    float _extraBounceDurationFactor = 0.6f;
    float _extraBounceDistanceFactor = 1;
    float _extraBounceSpreadAngle = 0;
    Engine::Vector3 _landSquash{0.35f, -0.35f, 0.35f};
    float _landSquashBurstScale = 1.6f;
    float _landSquashDuration = 0.25f;
    float _idleBobHeight = 0.08f;
    float _idleBobDuration = 0.6f;
    float _idlePulseAmount = 0.12f;
    float _chargeDuration = 0.16f;
    float _chargeDistance = 0.35f;
    float _chargeScale = 0.75f;
    float _launchPopDuration = 0.25f;
    Engine::Vector3 _launchPunch{0.2f, 0.2f, 0.2f};
    float _flightCurveAmount = 0.9f;
    Engine::Vector3 _mergePunch{0.25f, 0.25f, 0.25f};
    float _mergePunchDuration = 0.3f;
    std::string _collectSound;  // name of the sound on arrival

    int _xpValue = 0;
    bool _isCollecting = false;
    float _speed = 0;
    float _countdown = 0;  // seconds until the orb starts to fly
    float _flightTime = 0;
    bool _isFinalApproach = false;
    Engine::Vector3 _linePosition{0, 0, 0};  // position on the straight line to the hero, without the curve
    Engine::Vector3 _restPosition{0, 0, 0};
    float _scaleMultiplier = 1;
    float _ejectMultiplier = 1;
    std::optional<float> _initialDistance;
    float _curveSide = 1;
    Engine::Ref<Engine::Sequence> _animation;
};

}  // namespace Entities::Level
