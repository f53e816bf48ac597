#pragma once

#include "game/level/fight/attachments/WeaponSounds.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"

namespace Entities::Level {

class LaserBeamController;

// The settings that lasers and sprays share. Angles are in degrees, times in seconds.
class ABeamWeaponConfig : public WeaponConfig, public ITargetingTowerConfig, public IWeaponWithRangeConfig {
public:
    const std::shared_ptr<ITargetResolver>& TargetResolver() const override { return _targetResolver; }
    float WeaponRelativeRange() const override { return _relativeRange; }
    float WeaponRelativeMinimalRange() const override { return _weaponRelativeMinimalRange; }
    Level::WeaponRangeAreaType WeaponRangeAreaType() const override { return _weaponRangeAreaType; }
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    float RotationDurationPer180Degrees = 1;    // seconds for half a turn
    float RotationAccelerationDuration = 0.1f;  // seconds until it turns at full speed
    float DamageFrequency = 0.5f;               // seconds between two hits on the same enemy

protected:
    static void DescribeBeam(auto& type);

private:
    float _relativeRange = 5;               // fraction of the arena's depth, set by an attribute
    float _weaponRelativeMinimalRange = 0;  // targets nearer than this fraction of the arena's depth can't be hit
    Level::WeaponRangeAreaType _weaponRangeAreaType = Level::WeaponRangeAreaType::Radius;  // Rectangle only counts the distance along the arena
    std::shared_ptr<ITargetResolver> _targetResolver;                                      // chooses the target
};

class ABaseLaserWeaponConfig : public ABeamWeaponConfig, public WeaponSoundConfig {
public:
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float GetWeaponDps(const AttributeFields& fields, int level) const override;

    Engine::Ref<LaserBeamController> LaserBeamPrefab;                    // template of the beam
    Engine::Ref<LaserBeamController> ConcurrentLaserBeamPrefabOverride;  // template of all concurrent beams but the first
    float LaserWidth = 0.2f;
    int ConcurrentLaserCount = 1;                 // number of beams at the same time, set by an attribute
    float SecondaryLaserSizeMultiplier = 1;       // factor of the width of all concurrent beams but the first
    float SecondaryLaserDamageMultiplier = 0.5f;  // factor of the damage of all concurrent beams but the first
    int ReflectionCount = 0;                      // times that a beam is reflected by walls, set by an attribute
    bool ReflectSecondaryLasers = false;          // false only reflects the first of concurrent beams
    float LaserFadeInDuration = 0.15f;            // seconds
    float LaserFadeOutDuration = 0.3f;            // seconds

protected:
    static void DescribeLaser(auto& type);
};

// The settings of straight beams. Static beams stay in one direction, sweeping ones swing to and fro, targeting ones aim at an enemy first.
class DirectionalLaserWeaponConfig : public ABaseLaserWeaponConfig {
public:
    enum class Type { Static = 0, Sweeping = 1, TargetingStatic = 2 };
    static void Describe(Engine::TypeBuilder<DirectionalLaserWeaponConfig>& type);
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    Type LaserType = Type::TargetingStatic;           // whether the beam stays, swings, or stays after it has aimed
    int TotalHits = 10;                               // hits until a beam that doesn't sweep ends
    float Duration = 1;                               // seconds until a sweeping beam ends
    float SweepingAngleRange = 45;                    // degrees from one side to the other
    int SweepCount = 1;                               // passes from side to side while the beam lasts
    bool Piercing = false;                            // false ends the beam at the first enemy on its line
    bool UnlimitedLaserLength = true;                 // false ends the beam at the weapon's range
    std::vector<float> ConcurrentLaserArcAngles{12};  // degrees between concurrent beams: for two, for three, and so on
};

// The settings of a beam that follows one enemy and bounces from it to others.
class TrackingLaserWeaponConfig : public ABaseLaserWeaponConfig {
public:
    enum class BounceType { Chain = 0, Split = 1 };
    enum class BounceVisualType { Sharp = 0, Curve = 1 };
    static void Describe(Engine::TypeBuilder<TrackingLaserWeaponConfig>& type);
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    int TotalHits = 10;                                                // hits on each enemy until the beam ends
    int BounceCount = 0;                                               // further enemies that the beam reaches, set by an attribute
    float BounceRelativeRange = 0.3f;                                  // farthest bounce, as a fraction of the arena's depth
    float DamageBonusPerBounce = 0;                                    // 0.1 adds 10% of the damage with each bounce
    float BounceDelay = 0;                                             // seconds between two bounces
    BounceType LaserBounceType = BounceType::Chain;                    // Chain bounces from enemy to enemy, Split always from the first
    BounceVisualType LaserBounceVisualType = BounceVisualType::Sharp;  // Curve draws a chain as one smooth line
    int BounceCurveResolutionPerSegment = 3;                           // points of a curve between two enemies
    // If the target dies, the beam follows another one; false only continues the bounces.
    bool RetargetDuringAttack = true;
    bool RetargetToClosestEnemies = true;     // the next target is the enemy nearest to the last one; false asks targetResolver
    float RetargetRangeMultiplier = 1;        // factor of the range for the next target
    bool HideEachBounceIndividually = false;  // hides each part of the beam after its hits, not all parts together
    float LoopSoundStopDelay = 0.2f;          // seconds without a visible beam until the sound stops
};

// Static sprays keep their direction, sweeping ones swing to and fro, tracking ones follow the target.
enum class SprayWeaponType { Static = 0, Sweeping = 1, Tracking = 2 };

// The settings of weapons that spray fire or gas in a cone.
class SprayWeaponConfig : public ABeamWeaponConfig {
public:
    static void Describe(Engine::TypeBuilder<SprayWeaponConfig>& type);
    SprayWeaponConfig() { DamageFrequency = 2; }
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float GetWeaponDps(const AttributeFields& fields, int level) const override;

    SprayWeaponType WeaponType = SprayWeaponType::Static;  // whether the spray stays, swings or follows the target
    float Duration = 2;            // seconds that one spray lasts
    float ConeAngle = 45;          // degrees from side to side
    float SweepingAngleRange = 0;  // degrees that a sweeping spray swings
    int SweepCount = 1;            // passes from side to side during one spray
};

// The settings of a weapon that damages the first unit that its collider touches.
class TouchWeaponConfig : public WeaponConfig {
public:
    static void Describe(Engine::TypeBuilder<TouchWeaponConfig>& type);
    bool TerminateOnHit = true;                        // removes the owner after the hit
    Engine::Ref<Engine::ParticleSystem> HitParticles;  // shown where it touched
};

}  // namespace Entities::Level
