#pragma once

#include "engine/math/AnimationCurve.h"
#include "framework/core/definitions/ToggleableField.h"
#include "game/level/fight/area_effects/AAreaEffect.h"
#include "game/level/fight/attachments/WeaponSounds.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"

namespace Entities::Level {

class AProjectileSpawner;

// Defines when a weapon looks for a new target. With OnTargetLost, it keeps the target until the target dies or leaves the range.
enum class RetargetingType { OnTargetLost = 0, AlwaysAfterShot = 1, AlwaysBeforeShot = 2, Always = 3 };

// Fires several pellets with each shot, at slightly different times and speeds.
struct ShotgunBehaviourConfig {
    static void Describe(Engine::TypeBuilder<ShotgunBehaviourConfig>& type);
    int ProjectilesCount = 0;                             // number of pellets; the attribute shotgunProjectileCount replaces it
    float ProjectileDelayMax = 0;                         // greatest delay of a pellet in seconds
    Engine::AnimationCurve ProjectileDelayCurve;          // maps a random number to the fraction of projectileDelayMax, both 0 to 1
    Engine::Vector2 ProjectileSpeedVariance{0.9f, 1.1f};  // least and greatest random factor of a pellet's speed
};

// The settings of weapons that shoot projectiles or hit at once. Angles are in degrees, times in seconds.
class RangedWeaponConfig : public WeaponConfig,
                           public ITargetingTowerConfig,
                           public IWeaponWithRangeConfig,
                           public IAreaEffectCarrierConfig,
                           public WeaponSoundConfig {
public:
    static void Describe(Engine::TypeBuilder<RangedWeaponConfig>& type);
    RangedWeaponConfig();
    void CopyAreas() override;
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level) override;
    float GetWeaponDps(const AttributeFields& fields, int level) const override;

    const std::shared_ptr<ITargetResolver>& TargetResolver() const override { return _targetResolver; }
    float WeaponRelativeRange() const override { return _weaponRelativeRange; }
    float WeaponRelativeMinimalRange() const override { return _weaponRelativeMinimalRange; }
    Level::WeaponRangeAreaType WeaponRangeAreaType() const override { return _weaponRangeAreaType; }
    const std::vector<CarriedAreaEffect>& CarriedAreaEffects() const override { return _carriedAreaEffects; }

    RetargetingType Retargeting = RetargetingType::OnTargetLost;  // when the weapon looks for a new target
    // If false, the weapon doesn't turn, but projectileSpawner may still aim the projectiles.
    bool RotateTowardsEnemy = true;
    float RotationDurationPer180Degrees = 1;                        // seconds for half a turn
    float RotationAccelerationDuration = 0.1f;                      // seconds until a turn reaches its full speed
    Orvo::Utils::ToggleableField<float> FirstShotCooldownOverride;  // seconds until the first shot, in place of a full cooldown

    bool InstantHit = false;                                 // if true, a shot hits the target at once, without a projectile
    Engine::Ref<Engine::ParticleSystem> InstantHitParticle;  // shown at the target of an instant hit
    Engine::Ref<Engine::ParticleSystem> AimParticle;         // marks the target before an instant hit
    float MinAimDuration = 0;                                // least number of seconds between aiming and an instant hit

    Engine::Ref<AProjectile> Projectile;                    // template of the projectile
    std::shared_ptr<AProjectileSpawner> ProjectileSpawner;  // where projectiles start: at the muzzle, or somewhere near the target
    float ProjectileSpeed = 10;                             // units per second; the attribute projectileSpeed replaces it
    // Only used by some classes of projectiles, such as LineProjectile; the attribute projectileSize replaces it.
    float ProjectileSize = 1;
    float DispersionAngle = 0;                // greatest random deviation in degrees; the attribute dispersionAngle replaces it
    std::vector<float> ShootingAnglePattern;  // degrees added to each shot of a burst, in this order

    int ConcurrentProjectiles = 1;  // number of projectiles per shot; the attribute concurrentProjectileGain replaces it
    // Degrees between two neighboring projectiles of one shot; the first entry is for two projectiles, the second for three, and so on.
    std::vector<float> ConcurrentProjectileArcAngles;
    // Sideways distance between the muzzle and the start of each projectile; the first entry is for two projectiles, the second for three, and so on.
    std::vector<float> ConcurrentProjectileCenterOffset;
    bool CenterOffsetAffectsMain = true;                    // if false, the first projectile of a shot starts exactly at the muzzle
    float ConcurrentProjectilesSpeedMultiplier = 1;         // factor of the speed of all projectiles of a shot but the first
    float ConcurrentProjectileDamageMultiplier = 1;         // factor of the damage of all projectiles of a shot but the first
    Engine::Ref<AProjectile> ConcurrentProjectileOverride;  // template of all projectiles of a shot but the first

    // Returns the greatest distance as a fraction of the arena's depth, or 0 if there is no limit.
    float MaxRelativeProjectileDistance() const { return _limitProjectileDistance ? _maxRelativeProjectileDistance : 0; }
    float MaxProjectileDistanceVariability = 0.1f;  // random spread of the distance: 0.1 is 10% more or less
    float MaxProjectileLifetime() const { return _limitProjectileLifetime ? _maxProjectileLifetime : 0; }

    int BurstProjectiles = 1;                // number of shots between two cooldowns; the attribute burstProjectileGain replaces it
    float BurstShotCooldown = 0;             // seconds between two shots of a burst
    bool BurstKeepsAimOnTargetLost = false;  // if true, the weapon finishes a burst in the same direction when the target dies
    bool AnticipateBeforeEveryShot = false;  // if true, plays the aiming animation before each shot; if false, only before the first shot of a burst
    // If true, each shot fires the pellets of shotgunConfig; each pellet consists of all concurrent projectiles.
    bool ShotgunBehaviourEnabled = false;
    ShotgunBehaviourConfig ShotgunConfig;  // number and spread of the pellets
    int MagazineSize = 0;  // number of shots before the weapon reloads; 0 means that it never reloads; the attribute magazineSize replaces it
    float ReloadTime = 1;  // seconds of reloading; the attribute reloadTime replaces it

    float RotationLoopSoundStopThreshold = 0.1f;  // a turn that takes at least this many seconds stops the loop sound

private:
    std::shared_ptr<ITargetResolver> _targetResolver;                                      // chooses the target
    Level::WeaponRangeAreaType _weaponRangeAreaType = Level::WeaponRangeAreaType::Radius;  // shape of the range: a circle, or a band across the arena
    float _weaponRelativeRange = 1;         // fraction of the arena's depth; the attribute relativeRange replaces it
    float _weaponRelativeMinimalRange = 0;  // targets nearer than this fraction of the arena's depth can't be hit
    bool _limitProjectileDistance = false;  // if true, projectiles end after the distance in the attribute maxRelativeProjectileDistance
    float _maxRelativeProjectileDistance = 0;
    bool _limitProjectileLifetime = false;  // if true, projectiles end after the number of seconds in the attribute maxProjectileLifetime
    float _maxProjectileLifetime = 0;
    std::vector<CarriedAreaEffect> _carriedAreaEffects;  // areas that move with each projectile, such as a cloud of poison
};

// Replaces the projectiles of a weapon.
class AttachmentConfigProjectileOverride : public AAttachmentConfigOverride {
public:
    static void Describe(Engine::TypeBuilder<AttachmentConfigProjectileOverride>& type);
    Engine::Ref<AProjectile> ProjectilePrefab;  // template of the new projectiles
};

// Makes a weapon fire without cooldowns and without reloading.
class AttachmentConfigUnlimitedBurstOverride : public AAttachmentConfigOverride {};

// Changes burstKeepsAimOnTargetLost of a weapon.
class AttachmentConfigBurstKeepsAimOverride : public AAttachmentConfigOverride {
public:
    static void Describe(Engine::TypeBuilder<AttachmentConfigBurstKeepsAimOverride>& type);
    bool KeepsAimOnTargetLost = false;  // if true, the weapon finishes a burst in the same direction when the target dies
};

// Returns the entry for this number of projectiles from a list that begins with the entry for two. Returns the last entry for larger numbers,
// and 0 for a single projectile or an empty list.
float EntryForCount(const std::vector<float>& list, int count);

}  // namespace Entities::Level
