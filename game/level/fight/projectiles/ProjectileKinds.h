#pragma once

#include "game/level/fight/area_effects/AAreaEffect.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/units/xp_orbs/XpOrb.h"

namespace Entities::Level {

class AStraightPathProjectile : public AProjectile {
protected:
    void Fly() override { MoveForward(ProjectileSpeed()); }
};

class SimpleProjectile : public AStraightPathProjectile {};
// Flies straight on. Its splash damage is a hit modifier, not a part of this class.
class SplashDamageProjectile : public AStraightPathProjectile {};

// A ring that grows while it flies.
class ExpandingProjectile : public AStraightPathProjectile {
public:
    static void Describe(Engine::TypeBuilder<ExpandingProjectile>& type);

protected:
    void OnInitialize() override;
    void OnFixedStep() override;

private:
    float _expandingSpeed = 2;  // growth of the scale per second
    float _maxSize = 4;
    float _currentSize = 1;
};

// A bar at a right angle to the direction of its flight. Its width depends on the size of the projectile.
class LineProjectile : public AStraightPathProjectile {
public:
    static void Describe(Engine::TypeBuilder<LineProjectile>& type);
    Engine::Vector3 CurrentProjectileDimensions() const;

protected:
    void ApplyProjectileSize(float size) override;

private:
    Engine::Transform& Scaled() const { return _customModifyTransform ? *_customModifyTransform : GetTransform(); }

    bool _modifyScaleX = false, _modifyScaleY = false, _modifyScaleZ = false;
    // If true, the scale along this axis is the size of the projectile divided by projectileBaseDimensions.
    bool _modifySizeX = false, _modifySizeY = false, _modifySizeZ = false;
    Engine::Ref<Engine::Transform> _customModifyTransform;
    Engine::Vector3 _projectileBaseDimensions{1, 1, 1};
};

// The base of projectiles that follow a target. They can choose another one when the target is lost.
class AGuidedProjectile : public AProjectile {
public:
    static constexpr float RETARGET_SEARCH_INTERVAL = 0.2f;
    void OnSpawned() override;

protected:
    static void DescribeGuided(auto& type);
    bool HasValidTarget() const;
    bool FindTarget() { return HasValidTarget() || TryRetarget(); }
    virtual void OnRetargeted() {}

private:
    bool TryRetarget();

    bool _retargetOnTargetLost = false;  // if true, chooses another target when the current one is lost
    bool _limitRetargetRange = true;     // if true, the next target must be within retargetRange
    float _retargetRange = 10;
    bool _canRetargetHitEnemies = false;  // if true, the next target may be an enemy that this projectile has already hit
    float _nextSearch = 0;
    std::vector<IDamageable*> _candidates;
};

// Starts slowly, then turns towards its target and accelerates.
class GuidedArcProjectile : public AGuidedProjectile {
public:
    static void Describe(Engine::TypeBuilder<GuidedArcProjectile>& type);

protected:
    void OnInitialize() override;
    void Fly() override;
    void OnRetargeted() override { _hasTurnedOnTarget = false; }

private:
    float _initialSpeedMultiplier = 0.5f;
    float _initialAcceleration = 1;
    float _headingAcceleration = 5;
    Engine::Vector2 _guidanceStartDelayMinMax{0.2f, 0.5f};  // least and greatest number of seconds before the projectile turns towards its target
    float _guidanceStrength = 100;
    float _delay = 0;
    float _currentSpeed = 0;
    float _currentStrength = 0;
    Engine::Vector3 _lastTargetPosition{0, 0, 0};
    bool _hasTurnedOnTarget = false;
};

// Flies on a random winding path. It gets straighter near the target.
class GuidedNoiseProjectile : public AGuidedProjectile {
public:
    static void Describe(Engine::TypeBuilder<GuidedNoiseProjectile>& type);

protected:
    void OnInitialize() override;
    void Fly() override;

private:
    float _distanceToStartShrinkingNoise = 5;
    float _noiseMaxSize = 3;
    float _noiseSpeed = 0.5f;
    float _noiseTime = 0;
    Engine::Vector2 _seed{0, 0};
};

// Flies in an arc over other enemies and only hits where it lands.
class BallisticProjectile : public AProjectile {
public:
    static void Describe(Engine::TypeBuilder<BallisticProjectile>& type);
    void OnDespawned() override;

protected:
    void OnInitialize() override;
    void Fly() override;
    bool HitsOnContact() const override { return false; }

private:
    bool _scaleHeightWithDistance = true;  // if true, the height of the arc is the distance times heightPerDistance; if false, it is arcHeight
    float _arcHeight = 3;
    float _heightPerDistance = 0.3f;
    float _minFlightDuration = 0.5f;       // least duration of the flight in seconds
    float _perspectiveScaleAtPeak = 0.5f;  // growth at the highest point: 0.5 is 50% larger
    Engine::Vector3 _start{0, 0, 0};
    Engine::Vector3 _landingPoint{0, 0, 0};  // point at which the projectile was aimed when it was fired
    Engine::Vector3 _aimOffset{0, 0, 0};
    Engine::Vector3 _end{0, 0, 0};  // current position of the target, or its last position if it has died
    float _lastSeen = 0;            // fraction of the flight (0 to 1) at which the target was last alive
    std::optional<Engine::Vector3> _baseScale;
    float _flightDuration = 0;
    float _elapsed = 0;
};

// A projectile that areas move with. It can stop at its greatest distance and stay there until its lifetime ends.
class AreaEffectCarrierProjectile : public AProjectile {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectCarrierProjectile>& type);
    void OnSpawned() override;
    bool IsStopped() const { return _isStopped; }

protected:
    void OnInitialize() override;
    void Fly() override;
    bool EndsAtMaxDistance() override;
    void ApplyProjectileSize(float size) override;

private:
    void ApplyScale();
    void AttachAreaEffects();

    bool _stopAtMaxDistance = false;  // if true, stays at its greatest distance until its lifetime ends; if false, ends there
    Engine::Vector3 _stretchSpeed{0, 0, 0};
    Engine::Vector3 _maxStretch{0, 0, 0};
    std::optional<Engine::Vector3> _baseScale;
    Engine::Vector3 _stretch{0, 0, 0};
    float _sizeMultiplier = 1;
    bool _isStopped = false;
    bool _hasWarned = false;
};

// Shows a shadow on the ground below the projectile.
class ProjectileShadow : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProjectileShadow>& type);

protected:
    void OnCreate() override { _shadow.Initialize(GetTransform()); }
    void OnLateFrame() override { _shadow.Tick(GetTransform().Position(), _groundY); }

private:
    GroundShadow _shadow{5, 0.5f, 0.3f};
    float _groundY = 0.01f;
};

}  // namespace Entities::Level
