/*
 * Applies attributes to the numbers a shooting weapon works with, and registers its settings with
 * the type system. An attribute goes to the base class, then to the carried areas, and last to at
 * most one field of this class. The areas are changed through pointers, so CopyAreas has to give a
 * config its own area objects before attributes are applied, or the values would also reach other
 * configs that point to the same areas.
 */
#include "game/level/fight/towers/configs/RangedWeaponConfig.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/hit_modifiers/ProjectileSpawners.h"
#include "game/level/fight/projectiles/AProjectile.h"

namespace Entities::Level {

// The index is the count minus 2: with the list {12, 8}, two projectiles get 12, three get 8, and
// six also get 8, because index 4 is cut to the last index 1. The check comes first because the
// index is unsigned: a count of 1 would wrap to a huge number and pick the last entry, and an
// empty list has no last entry.
float EntryForCount(const std::vector<float>& list, int count) {
    return count <= 1 || list.empty() ? 0 : list[std::min<std::size_t>(count - 2, list.size() - 1)];
}

// The header only declares AProjectileSpawner, so this default is created here, where the spawner
// classes are complete. A new config thus has a spawner from the start.
RangedWeaponConfig::RangedWeaponConfig() : ProjectileSpawner(std::make_shared<AttachmentProjectileSpawner>()) {}

void RangedWeaponConfig::CopyAreas() {
    // One context serves the whole loop, so the copies of all areas are made as one operation and
    // not as unrelated ones.
    Engine::CopyContext sameReferences;
    for (CarriedAreaEffect& carried : _carriedAreaEffects) {
        // Holds the old object while the field is overwritten, so that the source of the copy
        // stays alive and separate from its destination.
        std::shared_ptr<AAreaEffectConfig> shared = carried.AreaEffect.Config;
        Engine::KindOf<std::shared_ptr<AAreaEffectConfig>>().Copy(&shared, &carried.AreaEffect.Config, sameReferences);
    }
}

void RangedWeaponConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    using A = GlobalAttributes;
    WeaponConfig::ApplyAttribute(attribute, value);
    // The areas get the attribute even if the weapon uses it too, since the early return comes
    // only after this loop.
    for (const CarriedAreaEffect& carried : _carriedAreaEffects) {
        if (carried.AreaEffect.Config) carried.AreaEffect.Config->ApplyAttribute(attribute, value);
    }
    // The chain stops at the first match. The two limits at its end are stored even while their
    // switches are off; their getters then still return 0.
    if (ApplyIfSame(A::ProjectileSpeed(), attribute, value, ProjectileSpeed) || ApplyIfSame(A::ProjectileSize(), attribute, value, ProjectileSize) ||
        ApplyIfSame(A::ShotgunProjectileCount(), attribute, value, ShotgunConfig.ProjectilesCount) ||
        ApplyIfSame(A::BurstProjectileGain(), attribute, value, BurstProjectiles) ||
        ApplyIfSame(A::ConcurrentProjectileGain(), attribute, value, ConcurrentProjectiles) ||
        ApplyIfSame(A::DispersionAngle(), attribute, value, DispersionAngle) ||
        ApplyIfSame(A::ConcurrentProjectilesDamageMultiplier(), attribute, value, ConcurrentProjectileDamageMultiplier) ||
        ApplyIfSame(A::RelativeRange(), attribute, value, _weaponRelativeRange) ||
        ApplyIfSame(A::MaxRelativeProjectileDistance(), attribute, value, _maxRelativeProjectileDistance) ||
        ApplyIfSame(A::MaxProjectileLifetime(), attribute, value, _maxProjectileLifetime)) {
        return;
    }
    // Both values are cut at zero after they are replaced: a magazine size of -2 becomes 0, which
    // means that the weapon never reloads.
    if (ApplyIfSame(A::MagazineSize(), attribute, value, MagazineSize)) MagazineSize = std::max(MagazineSize, 0);
    else if (ApplyIfSame(A::ReloadTime(), attribute, value, ReloadTime)) ReloadTime = std::max(ReloadTime, 0.0f);
}

void RangedWeaponConfig::ApplyAttributeScopes(const AttributeScopes& scopes, int level) {
    // Each area resolves the same scopes and level for itself; entries without a config are
    // skipped.
    for (const CarriedAreaEffect& carried : _carriedAreaEffects) {
        if (carried.AreaEffect.Config) carried.AreaEffect.Config->ApplyAttributeScopes(scopes, level);
    }
    WeaponConfig::ApplyAttributeScopes(scopes, level);
}

// Divides the damage of one hit by the cooldown: 30 damage every 1.5 seconds gives 20. Bursts,
// concurrent projectiles, pellets and reloading don't enter into the result. It is 0 if the values
// aren't found or the cooldown isn't positive, which also avoids a division by zero.
float RangedWeaponConfig::GetWeaponDps(const AttributeFields& fields, int level) const {
    auto found = FindForDps(fields, level, {GlobalAttributes::Damage(), GlobalAttributes::Cooldown()}, "Damage or Cooldown");
    if (!found) return 0;
    if ((*found)[1] > 0) return (*found)[0] / (*found)[1];
    Debug::LogError(fmt::format("Cooldown for {} must be greater than zero", Engine::Type::NameOf(*this)));
    return 0;
}

// ProjectilesCount isn't registered here; RangedWeaponConfig::ApplyAttribute sets it.
void ShotgunBehaviourConfig::Describe(Engine::TypeBuilder<ShotgunBehaviourConfig>& type) {
    type.Both<&ShotgunBehaviourConfig::ProjectileDelayMax, &ShotgunBehaviourConfig::ProjectileDelayCurve,
              &ShotgunBehaviourConfig::ProjectileSpeedVariance>();
}

void RangedWeaponConfig::Describe(Engine::TypeBuilder<RangedWeaponConfig>& type) {
    using C = RangedWeaponConfig;
    type.SaveName("RangedWeaponConfig").Base<WeaponConfig>();
    type.BothCapitalized<&C::_targetResolver>().field.FormerName("targetFilter");
    type.Fields<&C::RotateTowardsEnemy, &C::RotationDurationPer180Degrees, &C::RotationAccelerationDuration, &C::InstantHitParticle,
                &C::AimParticle>();
    type.BothCapitalized<&C::Retargeting, &C::FirstShotCooldownOverride, &C::_weaponRangeAreaType, &C::InstantHit, &C::ProjectileSpawner,
                         &C::ShootingAnglePattern, &C::ConcurrentProjectileArcAngles, &C::ConcurrentProjectileCenterOffset,
                         &C::_limitProjectileDistance, &C::MaxProjectileDistanceVariability, &C::_limitProjectileLifetime,
                         &C::BurstKeepsAimOnTargetLost, &C::AnticipateBeforeEveryShot, &C::ShotgunBehaviourEnabled, &C::ShotgunConfig>();
    type.Field<&C::_weaponRelativeRange>().Between(0, 1);
    type.Field<&C::_weaponRelativeMinimalRange>().Between(0, 1);
    type.BothCapitalized<&C::MinAimDuration>().AtLeast(0);
    type.Fields<&C::Projectile, &C::CenterOffsetAffectsMain>();
    type.Field<&C::ConcurrentProjectilesSpeedMultiplier>();
    type.Fields<&C::ConcurrentProjectileDamageMultiplier, &C::ConcurrentProjectileOverride>();
    type.Field<&C::BurstShotCooldown>().Between(0, 10);
    type.Fields<&C::_carriedAreaEffects, &C::RotationLoopSoundStopThreshold>();
    DescribeSounds(type);

    // These keys are separate from the names of the members, so renaming a member must leave its
    // key alone.
    type.Saved("RotToEnemy", &C::RotateTowardsEnemy);
    // Despite its key, this is a duration: a larger number means a slower turn.
    type.Saved("RotSpd", &C::RotationDurationPer180Degrees);
    type.Saved("RotAccDur", &C::RotationAccelerationDuration);
    type.Saved("RelativeRange", &C::_weaponRelativeRange);
    type.Saved("MinRelativeRange", &C::_weaponRelativeMinimalRange);
    type.Saved("ProjectileSpeed", &C::ProjectileSpeed);
    type.Saved("ProjectileSize", &C::ProjectileSize);
    type.Saved("DispersionAngle", &C::DispersionAngle);
    type.Saved("ConcurrentProjectiles", &C::ConcurrentProjectiles);
    type.Saved("ConcurrentProjectileSpeedMult", &C::ConcurrentProjectilesSpeedMultiplier);
    type.Saved("MaxRelativeProjectileDistance", &C::_maxRelativeProjectileDistance);
    type.Saved("MaxProjectileLifetime", &C::_maxProjectileLifetime);
    type.Saved("BurstProjectiles", &C::BurstProjectiles);
    type.Saved("BurstShotCooldown", &C::BurstShotCooldown);
    type.Saved("MagazineSize", &C::MagazineSize);
    type.Saved("ReloadTime", &C::ReloadTime);
}

void AttachmentConfigProjectileOverride::Describe(Engine::TypeBuilder<AttachmentConfigProjectileOverride>& type) {
    type.Field<&AttachmentConfigProjectileOverride::ProjectilePrefab>();
}
void AttachmentConfigBurstKeepsAimOverride::Describe(Engine::TypeBuilder<AttachmentConfigBurstKeepsAimOverride>& type) {
    type.Field<&AttachmentConfigBurstKeepsAimOverride::KeepsAimOnTargetLost>();
}
// The class has no fields and no Describe of its own, so this object registers it; its mere
// presence on a weapon is the setting.
static const Engine::Described<AttachmentConfigUnlimitedBurstOverride> described;

}  // namespace Entities::Level
