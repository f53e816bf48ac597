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
    float RotationAccelerationDuration = 0.1f;  // seconds until a turn reaches its full speed
    float DamageFrequency = 0.5f;               // seconds between two hits on the same enemy; 0 means one hit per frame

protected:
    static void DescribeBeam(auto& type);

private:
    float _relativeRange = 5;               // fraction of the arena's depth; the attribute relativeRange replaces it
    float _weaponRelativeMinimalRange = 0;  // targets nearer than this fraction of the arena's depth can't be hit
    Level::WeaponRangeAreaType _weaponRangeAreaType = Level::WeaponRangeAreaType::Radius;  // shape of the range: a circle, or a band across the arena
    std::shared_ptr<ITargetResolver> _targetResolver;                                      // chooses the target
};

class ABaseLaserWeaponConfig : public ABeamWeaponConfig, public WeaponSoundConfig {
public:
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float GetWeaponDps(const AttributeFields& fields, int level) const override;

    Engine::Ref<LaserBeamController> LaserBeamPrefab;                    // template of the beam
    Engine::Ref<LaserBeamController> ConcurrentLaserBeamPrefabOverride;  // template of all concurrent beams but the first
    float LaserWidth = 0.2f;
    int ConcurrentLaserCount = 1;                 // number of beams at the same time; the attribute concurrentProjectileGain replaces it
    float SecondaryLaserSizeMultiplier = 1;       // factor of the width of all concurrent beams but the first
    float SecondaryLaserDamageMultiplier = 0.5f;  // factor of the damage of all concurrent beams but the first
    int ReflectionCount = 0;                      // number of times that walls reflect a beam; the attribute reflectionCount replaces it
    bool ReflectSecondaryLasers = false;          // if false, walls only reflect the first of several concurrent beams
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

    // Whether the beam keeps its direction, swings, or aims at an enemy first and then keeps its direction.
    Type LaserType = Type::TargetingStatic;
    int TotalHits = 10;                // number of hits after which a beam that doesn't sweep ends
    float Duration = 1;                // seconds until a sweeping beam ends
    float SweepingAngleRange = 45;     // degrees from one side to the other
    int SweepCount = 1;                // passes from side to side while the beam lasts
    bool Piercing = false;             // if false, the beam ends at the first enemy on its line
    bool UnlimitedLaserLength = true;  // if false, the beam ends at the weapon's range
    // Degrees between two neighboring beams; the first entry is for two concurrent beams, the second for three, and so on.
    std::vector<float> ConcurrentLaserArcAngles{12};
};

// The settings of a beam that follows one enemy and bounces from it to others.
class TrackingLaserWeaponConfig : public ABaseLaserWeaponConfig {
public:
    enum class BounceType { Chain = 0, Split = 1 };
    enum class BounceVisualType { Sharp = 0, Curve = 1 };
    static void Describe(Engine::TypeBuilder<TrackingLaserWeaponConfig>& type);
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;

    int TotalHits = 10;  // number of hits on each enemy after which the beam ends
    // Number of further enemies that the beam reaches; the attribute laserBounceCount replaces it.
    int BounceCount = 0;
    float BounceRelativeRange = 0.3f;  // farthest bounce, as a fraction of the arena's depth
    float DamageBonusPerBounce = 0;    // bonus on the damage for each bounce: 0.1 adds 10%
    float BounceDelay = 0;             // seconds between two bounces
    // Chain bounces from enemy to enemy, Split bounces from the first enemy to all others.
    BounceType LaserBounceType = BounceType::Chain;
    BounceVisualType LaserBounceVisualType = BounceVisualType::Sharp;  // Curve draws a chain as one smooth line
    int BounceCurveResolutionPerSegment = 3;                           // number of points between two enemies in the mode Curve
    // If true, the beam follows another enemy when its target dies. If false, only the bounces to other enemies continue.
    bool RetargetDuringAttack = true;
    bool RetargetToClosestEnemies = true;  // if true, the next target is the enemy nearest to the last one; if false, targetResolver chooses it
    float RetargetRangeMultiplier = 1;     // factor of the weapon's range within which the next target must be
    // If true, each part of the beam disappears after the last hit on its enemy; if false, all parts disappear together.
    bool HideEachBounceIndividually = false;
    float LoopSoundStopDelay = 0.2f;  // seconds without a visible beam until the sound stops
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
    float Duration = 2;                                    // seconds that one spray lasts
    float ConeAngle = 45;                                  // degrees from side to side
    float SweepingAngleRange = 0;                          // degrees that a sweeping spray swings
    int SweepCount = 1;                                    // passes from side to side during one spray
};

// The settings of a weapon that damages the first unit that its collider touches.
class TouchWeaponConfig : public WeaponConfig {
public:
    static void Describe(Engine::TypeBuilder<TouchWeaponConfig>& type);
    bool TerminateOnHit = true;                        // if true, the owner of the weapon is removed after the hit
    Engine::Ref<Engine::ParticleSystem> HitParticles;  // shown at the point where the collider touched the unit
};

}  // namespace Entities::Level
