#pragma once

#include "game/level/fight/attachments/WeaponSounds.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"

namespace Engine {
class ParticleSystem;
}

namespace Entities::Level {

class LaserBeamController;

// What beams and sprays have in common: a range, a target, and time to turn.
class ABeamWeaponConfig : public WeaponConfig, public ITargetingTowerConfig, public IWeaponWithRangeConfig {
public:
    const std::shared_ptr<ITargetResolver>& TargetResolver() const override { return _targetResolver; }
    float WeaponRelativeRange() const override { return _relativeRange; }
    float WeaponRelativeMinimalRange() const override { return _weaponRelativeMinimalRange; }
    Level::WeaponRangeAreaType WeaponRangeAreaType() const override { return _weaponRangeAreaType; }
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    float RotationDurationPer180Degrees = 1;
    float RotationAccelerationDuration = 0.1f;
    float DamageFrequency = 0.5f;  // seconds between two ticks of a laser; those of a spray as well

protected:
    static void DescribeBeam(auto& type);

private:
    float _relativeRange = 5;
    float _weaponRelativeMinimalRange = 0;
    Level::WeaponRangeAreaType _weaponRangeAreaType = Level::WeaponRangeAreaType::Radius;
    std::shared_ptr<ITargetResolver> _targetResolver;
};

class ABaseLaserWeaponConfig : public ABeamWeaponConfig, public WeaponSoundConfig {
public:
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float GetWeaponDps(const AttributeFields& fields, int level) const override;

    Engine::Ref<LaserBeamController> LaserBeamPrefab;
    Engine::Ref<LaserBeamController> ConcurrentLaserBeamPrefabOverride;
    float LaserWidth = 0.2f;
    int ConcurrentLaserCount = 1;
    float SecondaryLaserSizeMultiplier = 1;
    float SecondaryLaserDamageMultiplier = 0.5f;
    int ReflectionCount = 0;
    bool ReflectSecondaryLasers = false;
    float LaserFadeInDuration = 0.15f;
    float LaserFadeOutDuration = 0.3f;

protected:
    static void DescribeLaser(auto& type);
};

// Straight beams: fixed, sweeping, or held on a target.
class DirectionalLaserWeaponConfig : public ABaseLaserWeaponConfig {
public:
    enum class Type { Static = 0, Sweeping = 1, TargetingStatic = 2 };
    static void Describe(Engine::TypeBuilder<DirectionalLaserWeaponConfig>& type);
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    Type LaserType = Type::TargetingStatic;
    int TotalHits = 10;
    float Duration = 1;
    float SweepingAngleRange = 45;
    int SweepCount = 1;
    bool Piercing = false;
    bool UnlimitedLaserLength = true;
    std::vector<float> ConcurrentLaserArcAngles{12};  // for two, for three...
};

// Holds on to one enemy and jumps on to others.
class TrackingLaserWeaponConfig : public ABaseLaserWeaponConfig {
public:
    enum class BounceType { Chain = 0, Split = 1 };
    enum class BounceVisualType { Sharp = 0, Curve = 1 };
    static void Describe(Engine::TypeBuilder<TrackingLaserWeaponConfig>& type);
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    int TotalHits = 10;
    int BounceCount = 0;
    float BounceRelativeRange = 0.3f;
    float DamageBonusPerBounce = 0;
    float BounceDelay = 0;
    BounceType LaserBounceType = BounceType::Chain;
    BounceVisualType LaserBounceVisualType = BounceVisualType::Sharp;
    int BounceCurveResolutionPerSegment = 3;
    bool RetargetDuringAttack = true;
    bool RetargetToClosestEnemies = true;
    float RetargetRangeMultiplier = 1;
    bool HideEachBounceIndividually = false;
    float LoopSoundStopDelay = 0.2f;  // how long it may be dark before it falls silent
};

enum class SprayWeaponType { Static = 0, Sweeping = 1, Tracking = 2 };

// Cones of fire or gas.
class SprayWeaponConfig : public ABeamWeaponConfig {
public:
    static void Describe(Engine::TypeBuilder<SprayWeaponConfig>& type);
    SprayWeaponConfig() { DamageFrequency = 2; }
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float GetWeaponDps(const AttributeFields& fields, int level) const override;

    SprayWeaponType WeaponType = SprayWeaponType::Static;
    float Duration = 2;
    float ConeAngle = 45;
    float SweepingAngleRange = 0;
    int SweepCount = 1;
};

// Hits the first that it touches.
class TouchWeaponConfig : public WeaponConfig {
public:
    static void Describe(Engine::TypeBuilder<TouchWeaponConfig>& type);
    bool TerminateOnHit = true;
    Engine::Ref<Engine::ParticleSystem> HitParticles;
};

}  // namespace Entities::Level
