/*
 * Turns one shot of a weapon into damage, either as a direct hit on the current target or as one
 * or more pooled projectiles. Initialize loads the hit modifiers of the config, and
 * UpdateOverrideModifiers adds those of active overrides to the same set. Fire then works out a
 * start pose for each projectile, records it in the origins and passes target, speed and damage
 * factors to CreateProjectile. Continue creates successors in the same way, but leaves the origins
 * of the last shot untouched.
 */
#include "game/level/fight/attachments/Shot.h"

#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/hit_modifiers/ProjectileSpawners.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"

namespace Entities::Level {

using Engine::Quaternion;
using Engine::Vector3;

// The pattern angle is kept apart from the rotation, because NextSpawnPose overwrites the whole
// base part with the data of a spawner.
struct Shot::SpawnPose : ProjectileSpawnData {
    float patternAngle = 0;
};

static Quaternion Yaw(float degrees) { return Engine::FromEuler({0, degrees, 0}); }

// Forgets the applied overrides as well, so that the next UpdateOverrideModifiers adds the
// modifiers of active overrides again to the freshly initialized set.
void Shot::Initialize() {
    _overrideHitModifiers.clear();
    _appliedOverrides.clear();
    _hitModifiers.Initialize(_weapon.Config().RuntimeHitModifiers(), _weapon.OwnerFilter(), _weapon);
}

// Collects the overrides that add hit modifiers and compares them with those applied last. If they
// are equal, nothing is touched; otherwise the earlier additions are removed and the new ones are
// added from scratch.
void Shot::UpdateOverrideModifiers() {
    AttachmentConfigOverrides adding;
    for (const auto& change : _weapon.Overrides()) {
        if (Engine::Is<AttachmentConfigAddHitModifiersOverride>(change.get())) adding.push_back(change);
    }
    if (adding == _appliedOverrides) return;
    // Only modifiers that an earlier call added are removed here, the ones from the config stay.
    for (const auto& modifier : _overrideHitModifiers) {
        if (modifier) _hitModifiers.Remove(*modifier);
    }
    _overrideHitModifiers.clear();
    _appliedOverrides = adding;
    ATowerDefinition* tower = _weapon.ParentTower() ? _weapon.ParentTower()->Definition() : nullptr;
    // The level scales the attributes of the added modifiers. A weapon without a tower or
    // definition counts as level 1.
    int level = tower ? tower->CurrentLoadoutLevel() : 1;
    for (const auto& change : adding) {
        // The cast needs no check, since the first loop let only this type through.
        auto& added = static_cast<AttachmentConfigAddHitModifiersOverride&>(*change);
        for (const auto& original : added.HitModifiers) {
            if (!original) continue;
            AHitModifier& modifier = _hitModifiers.Add(*original, _weapon.OwnerFilter());
            ApplyAttributes(modifier, added.AttributeSet.Attributes(), level);
            modifier.ApplyAttributeScopes(added.AttributeScopes, level);
            // Remembers the modifier that Add returned and not the original, because that is the
            // one to remove when the overrides change.
            _overrideHitModifiers.emplace_back(&modifier);
        }
    }
}

// Empties the origins first, so that they describe this shot only.
void Shot::Fire(float speedMultiplier) {
    _origins.clear();
    _weapon.Config().InstantHit ? HitInstantly() : FireProjectiles(speedMultiplier);
}

// Called once per instant hit or concurrent projectile, so each takes its own angle from the
// shooting pattern. The caller has to add patternAngle to the rotation.
Shot::SpawnPose Shot::NextSpawnPose() {
    SpawnPose pose;
    pose.patternAngle = _weapon.NextPatternAngle(_weapon.Config().ShootingAnglePattern);
    IUnit* target = _weapon.Target();
    if (const auto& spawner = _weapon.Config().ProjectileSpawner; spawner && target) {
        // Assigns only the base part of the pose, so the pattern angle set above survives. A
        // spawner needs a target; without one, the shoot origin of the weapon is used.
        static_cast<ProjectileSpawnData&>(pose) = spawner->GetProjectileSpawnData(MainPrefab(), _weapon, *target);
    } else {
        pose.Position = _weapon.GetShootOrigin(true)->Position();
        pose.Rotation = _weapon.RotationObject()->Rotation();
    }
    return pose;
}

// Returns the template of the concurrent projectile with this index. A card that replaces the projectiles replaces all of them.
AProjectile* Shot::PrefabOf(int index) const {
    // An override wins over both prefabs of the config. Without it, index 0 gets the normal
    // projectile, and higher ones get the concurrent override if there is one.
    if (auto* configOverride = _weapon.TryGetAttachmentConfigOverride<AttachmentConfigProjectileOverride>())
        return configOverride->ProjectilePrefab.Get();
    const auto& config = _weapon.Config();
    return (index > 0 && config.ConcurrentProjectileOverride ? config.ConcurrentProjectileOverride : config.Projectile).Get();
}

// Returns the point at which a hit from this position lands. Enemies hit the wall in front of the hero.
static Vector3 HitPoint(const IUnit& target, const Vector3& from) {
    if (target.Kind() != UnitKind::Hero) return target.GetRandomTargetPosition(from);
    // Keeps x and y of the shooter and takes only the depth of the hero. A shot from (3, 1, 20) at
    // a hero whose front is at z = 2 lands at (3, 1, 2).
    return {from.x, from.y, target.GetFrontPosition().z};
}

void Shot::HitInstantly() {
    if (_weapon.ConcurrentProjectiles() > 1) {
        Debug::LogError("Instant hit is enabled, but the weapon has more than 1 concurrent projectile. Instant hit will only hit the first target.",
                        &_weapon);
    }
    SpawnPose pose = NextSpawnPose();
    _origins.push_back({pose.Position, pose.Rotation * Yaw(pose.patternAngle)});
    UnitRef target = _weapon.Target();
    Engine::ParticleSystem* particles = target && target->IsAlive() ? _weapon.Config().InstantHitParticle.Get() : nullptr;
    // The hit point is worked out before the hit below, while the target is known to be alive.
    // Without particles the point has no meaning, so the start position stands in.
    Vector3 hitPoint = particles ? HitPoint(*target, pose.Position) : pose.Position;
    AttackInfo attack = _weapon.GetAttackInfo();
    // The attack info is taken before the attack is counted, as in CreateProjectile. The attack
    // counts even if there is no target.
    _weapon.CountAttack();
    if (target) WeaponHitModifiers::Hit(_hitModifiers.All(), _weapon.OwnerUnit(), *target, attack, target->Position());
    HitParticles::Spawn(particles, hitPoint);
}

// Fills the list of targets for a shot with count projectiles. The first projectile gets the target of the weapon, each other one a different target
// if there are enough.
void Shot::FindTargets(int count) {
    _targets.clear();
    if (IUnit* target = _weapon.Target()) _targets.emplace_back(target);
    // Refuses aim targets, units out of range and units already in the list. It reads the list at
    // each call, so every target found narrows the next search.
    auto isNewTarget = [this](IUnit& unit) {
        return unit.Kind() != UnitKind::AimTarget && _weapon.IsTargetInRange(&unit) && std::ranges::find(_targets, UnitRef(&unit)) == _targets.end();
    };
    for (int i = 1; i < count; ++i) {
        TargetFilter filter = isNewTarget;
        IUnit* nextTarget = _weapon.ResolveTarget(filter);
        // Leaves the list shorter than count. FireProjectiles gives the remaining projectiles the
        // target of the weapon.
        if (!nextTarget) return;
        _targets.emplace_back(nextTarget);
    }
}

void Shot::FireProjectiles(float speedMultiplier) {
    const RangedWeaponConfig& config = _weapon.Config();
    int count = _weapon.ConcurrentProjectiles();
    float arc = EntryForCount(config.ConcurrentProjectileArcAngles, count), offset = EntryForCount(config.ConcurrentProjectileCenterOffset, count);
    IUnit* aimedAt = _weapon.Target();
    // The side on which the target stands, or the weapon itself if it has no target: 1 for x >= 0,
    // otherwise -1. It decides to which side the fan opens first.
    float side = (aimedAt ? aimedAt->Position() : _weapon.RotationObject()->Position()).x >= 0 ? 1.0f : -1.0f;
    FindTargets(count);
    for (int i = 0; i < count; ++i) {
        SpawnPose pose = NextSpawnPose();
        float ownSide = i % 2 == 0 ? side : -side;
        // Fans the projectiles out in turn to both sides. With an arc of 10 and side 1, the
        // indices 0 to 4 get 0, -10, 10, -20 and 20 degrees, each plus the pattern angle.
        Quaternion rotation = pose.Rotation * Yaw(arc * ownSide * static_cast<float>((i + 1) / 2) + pose.patternAngle);
        // The offset is sideways relative to the turned projectile. The main one stays in the
        // centre unless the config says otherwise.
        if (i > 0 || config.CenterOffsetAffectsMain) pose.Position += rotation * Vector3(offset * ownSide, 0, 0);
        _origins.push_back({pose.Position, rotation});
        CreateProjectile(PrefabOf(i), pose.Position, rotation,
                         {.target = i < static_cast<int>(_targets.size()) ? _targets[i] : UnitRef(_weapon.Target()),
                          .speedMultiplier = speedMultiplier * (i == 0 ? 1 : config.ConcurrentProjectilesSpeedMultiplier),
                          .damageMultiplier = i == 0 ? 1 : _weapon.ConcurrentProjectilesDamageMultiplier().CurrentValue(),
                          .isMain = i == 0});
    }
}

// Returns null if the weapon has no pools or the pool yields no instance; then no attack is
// counted and no signal is sent.
AProjectile* Shot::CreateProjectile(AProjectile* prefab, const Vector3& position, const Quaternion& rotation, const ProjectileSettings& settings) {
    LevelScene* scene = CurrentLevel::Scene();
    LevelPools* pools = _weapon.LevelPools();
    AProjectile* projectile = pools ? pools->GetInstance(prefab, position, rotation, scene ? scene->ProjectileRoot() : nullptr) : nullptr;
    if (!projectile) return nullptr;
    AttackInfo attack = _weapon.GetAttackInfo(settings.damageMultiplier);
    attack.Source = {
        .Kind = DamageSource::Type::Projectile, .IsMainProjectile = settings.isMain, .ParentTower = _weapon.ParentTower(), .Projectile = projectile};
    _weapon.CountAttack();
    projectile->Initialize(_weapon, settings.target.Get(), attack, _weapon.ProjectileSpeed() * settings.speedMultiplier, _hitModifiers.ForShot());
    projectile->SetProjectileSize(_weapon.ProjectileSize());
    float distance = _weapon.MaxRelativeProjectileDistance(), spread = _weapon.Config().MaxProjectileDistanceVariability;
    // Varies the distance per projectile. A range of 10 with a variability of 0.1 gives 9 to 11.
    // If the distance is 0 or less, MaxDistance is not set here.
    if (distance > 0) projectile->MaxDistance = _weapon.CalculateRealRange(distance) * (1 + Engine::Random::Range(-spread, spread));
    projectile->MaxLifetime = _weapon.MaxProjectileLifetime();
    projectile->OnRequestNewProjectileSignal().AddListener({&_weapon, &RangedWeaponController::ContinueProjectile});
    // The signals come last, so listeners get a projectile whose size, limits and modifiers are
    // already set.
    _weapon._projectileSpawned.Dispatch(*projectile);
    AProjectile::SpawnedSignal().Dispatch(*projectile);
    return projectile;
}

void Shot::Continue(const NewProjectileRequestData& request) {
    AProjectile& originalProjectile = *request.OriginalProjectile;
    float speed = _weapon.ProjectileSpeed();
    AProjectile* projectile = CreateProjectile(request.ProjectileOverride ? request.ProjectileOverride : MainPrefab(),
                                               originalProjectile.GetTransform().Position(), request.NewProjectileRotation,
                                               {.target = request.NewTarget,
                                                .speedMultiplier = speed > 0 ? originalProjectile.ProjectileSpeed() / speed : 1,
                                                .damageMultiplier = request.BaseDamagePct});
    if (projectile) projectile->ContinueFrom(originalProjectile, request);
}

}  // namespace Entities::Level
