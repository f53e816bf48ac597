#pragma once

#include "engine/math/AnimationCurve.h"
#include "framework/core/definitions/ToggleableField.h"
#include "game/level/fight/area_effects/AAreaEffect.h"
#include "game/level/fight/attachments/WeaponSounds.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"

namespace Engine {
class ParticleSystem;
}

namespace Entities::Level {

class AProjectileSpawner;

enum class RetargetingType { OnTargetLost = 0, AlwaysAfterShot = 1, AlwaysBeforeShot = 2, Always = 3 };

// Several pellets for each shot, none quite like the other.
struct ShotgunBehaviourConfig {
    static void Describe(Engine::TypeBuilder<ShotgunBehaviourConfig>& type);
    int ProjectilesCount = 0;
    float ProjectileDelayMax = 0;
    Engine::AnimationCurve ProjectileDelayCurve;  // how the delays are spread
    Engine::Vector2 ProjectileSpeedVariance{0.9f, 1.1f};
};

// Weapons that shoot projectiles.
class RangedWeaponConfig : public WeaponConfig,
                           public ITargetingTowerConfig,
                           public IWeaponWithRangeConfig,
                           public IAreaEffectCarrierConfig,
                           public WeaponSoundConfig {
public:
    static void Describe(Engine::TypeBuilder<RangedWeaponConfig>& type);
    RangedWeaponConfig();
    void TakeOwnAreas() override;
    ~RangedWeaponConfig() override;
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level) override;
    float GetWeaponDps(const AttributeFields& fields, int level) const override;

    const std::shared_ptr<ITargetResolver>& TargetResolver() const override { return _targetResolver; }
    float WeaponRelativeRange() const override { return _weaponRelativeRange; }
    float WeaponRelativeMinimalRange() const override { return _weaponRelativeMinimalRange; }
    Level::WeaponRangeAreaType WeaponRangeAreaType() const override { return _weaponRangeAreaType; }
    const std::vector<CarriedAreaEffect>& CarriedAreaEffects() const override { return _carriedAreaEffects; }

    RetargetingType Retargeting = RetargetingType::OnTargetLost;
    bool RotateTowardsEnemy = true;
    float RotationDurationPer180Degrees = 1;
    float RotationAccelerationDuration = 0.1f;
    Orvo::Utils::ToggleableField<float> FirstShotCooldownOverride;  // in place of a full cooldown

    bool InstantHit = false;
    Engine::Ref<Engine::ParticleSystem> InstantHitParticle;
    Engine::Ref<Engine::ParticleSystem> AimParticle;
    float MinAimDuration = 0;

    Engine::Ref<AProjectile> Projectile;
    std::shared_ptr<AProjectileSpawner> ProjectileSpawner;
    float ProjectileSpeed = 10;
    float ProjectileSize = 1;
    float DispersionAngle = 0;
    std::vector<float> ShootingAnglePattern;  // degrees, for one shot after another

    int ConcurrentProjectiles = 1;
    std::vector<float> ConcurrentProjectileArcAngles;     // for two, for three...
    std::vector<float> ConcurrentProjectileCenterOffset;  // the same
    bool CenterOffsetAffectsMain = true;
    float ConcurrentProjectileSpeedMultiplier = 1;
    float ConcurrentProjectileDamageMultiplier = 1;
    Engine::Ref<AProjectile> ConcurrentProjectileOverride;

    // 0 without a limit.
    float MaxRelativeProjectileDistance() const { return _limitProjectileDistance ? _maxRelativeProjectileDistance : 0; }
    float MaxProjectileDistanceVariability = 0.1f;
    float MaxProjectileLifetime() const { return _limitProjectileLifetime ? _maxProjectileLifetime : 0; }

    int BurstProjectiles = 1;
    float BurstShotCooldown = 0;
    bool BurstKeepsAimOnTargetLost = false;
    bool AnticipateBeforeEveryShot = false;
    bool ShotgunBehaviourEnabled = false;
    ShotgunBehaviourConfig ShotgunConfig;
    int MagazineSize = 0;  // none
    float ReloadTime = 1;

    float RotationLoopSoundStopThreshold = 0.1f;  // a turn that takes so many seconds ends the loop

private:
    std::shared_ptr<ITargetResolver> _targetResolver;
    Level::WeaponRangeAreaType _weaponRangeAreaType = Level::WeaponRangeAreaType::Radius;
    float _weaponRelativeRange = 1;
    float _weaponRelativeMinimalRange = 0;
    bool _limitProjectileDistance = false;
    float _maxRelativeProjectileDistance = 0;
    bool _limitProjectileLifetime = false;
    float _maxProjectileLifetime = 0;
    std::vector<CarriedAreaEffect> _carriedAreaEffects;
};

// What rules change of it.

class AttachmentConfigProjectileOverride : public AAttachmentConfigOverride {
public:
    static void Describe(Engine::TypeBuilder<AttachmentConfigProjectileOverride>& type);
    Engine::Ref<AProjectile> ProjectilePrefab;
};

class AttachmentConfigUnlimitedBurstOverride : public AAttachmentConfigOverride {};

class AttachmentConfigBurstKeepsAimOverride : public AAttachmentConfigOverride {
public:
    static void Describe(Engine::TypeBuilder<AttachmentConfigBurstKeepsAimOverride>& type);
    bool KeepsAimOnTargetLost = false;
};

// The entry of a list that begins with two projectiles: for more than it has, the last; for a single one, nothing.
float EntryForCount(const std::vector<float>& list, int count);

}  // namespace Entities::Level
