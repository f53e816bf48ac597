/*
 * Changes what becomes of a projectile when it hits: it can fly on, turn to another enemy, bounce
 * off a wall or give rise to new projectiles. The modifiers hold only limits and settings; the
 * counters PiercingCount, RedirectCount, ReflectionCount and SplitCount live on the AProjectile.
 * Pierce and redirect keep the projectile by clearing ShouldDestroy, so the order in which they
 * run on one hit matters. ProjectileHitModifiers.h declares the same classes, and the members in
 * both places must stay the same.
 */
#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "engine/types/Type.h"
#include "framework/core/scene/LayerExtensions.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/hit_modifiers/AHitModifier.h"
#include "game/level/fight/hit_modifiers/TargetList.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "game/level/fight/towers/configs/RangedWeaponConfig.h"
#include "game/level/fight/units/EnemyController.h"

// Hit modifiers for projectiles. They can keep a projectile from ending with its hit.
namespace Entities::Level {

using Engine::Vector3;

// Lets a projectile fly through enemies.
class PierceHitModifier : public WithStats<HitModifierOf<PierceHitModifier>,
                                           // Number of enemies that a projectile pierces; a negative number means no limit.
                                           Stat<IProjectileMaxPiercesVariableOwner>> {
public:
    static void Describe(Engine::TypeBuilder<PierceHitModifier>& type);
    // Compares identity, so two pierce modifiers with the same limit still count as different.
    bool operator==(const AHitModifier& other) const override { return this == &other; }

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;
};

// Redirects a projectile to another enemy after a hit.
class RedirectHitModifier : public HitModifierOf<RedirectHitModifier> {
public:
    static void Describe(Engine::TypeBuilder<RedirectHitModifier>& type);
    bool operator==(const AHitModifier& other) const override;

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    int _redirectCount = 1;    // times that one projectile can be redirected
    float _redirectRange = 5;  // greatest distance to the next enemy
    bool _canRehit = false;    // if true, a projectile can be redirected to an enemy that it has already hit
};

// Reflects a projectile from walls on the reflection layers.
class ReflectionHitModifier
    // Number of reflections for each projectile; a negative number means no limit.
    : public WithStats<HitModifierOf<ReflectionHitModifier>, Stat<IReflectionCountVariableOwner, 1>> {
public:
    static void Describe(Engine::TypeBuilder<ReflectionHitModifier>& type);
    ReflectionHitModifier() { _reactsToColliders = true; }
    // A negative count has no limit and therefore gives true here; only 0 gives false.
    bool ThrowsBackOffWalls() const override { return ReflectionCount() != 0; }

protected:
    // Empty because the reflection happens in the collider overload; a hit on a unit neither turns
    // the projectile nor uses up a reflection.
    void ModifyHitCore(IDamageable&, const AttackInfo&) override {}
    void ModifyHitCore(Engine::Collider& collider, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    bool _enableReflectionForSecondaryProjectiles = false;  // if false, reflects only the first projectile of each shot
};

// Splits a projectile into several weaker ones when it hits.
class SplitHitModifier
    : public WithStats<HitModifierOf<SplitHitModifier>, Stat<ISplitSpawnProjectileCountVariableOwner>, Stat<IMaxSplitActivationsVariableOwner>,
                       Stat<ISplitDamageKeptPctVariableOwner>> {  // fraction of the damage that is kept with each split
public:
    static constexpr float SAME_TARGET_IGNORE_DUR = 0.5f;
    static void Describe(Engine::TypeBuilder<SplitHitModifier>& type);

protected:
    void ModifyHitCore(IDamageable& target, const AttackInfo& attack) override;
    void ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) override;

private:
    float GetAngleOffsetForIndex(const IDamageable& target, int index, int count) const;

    // Degrees between two neighboring projectiles; the first entry is for two projectiles, the second for three, and so on.
    std::vector<float> _concurrentProjectileArcAngles;
    bool _skipCenterProjectile = false;            // if true, no new projectile continues in the direction of the old one
    bool _retargetProjectiles = false;             // if true, each new projectile flies towards a different enemy, the nearest ones first
    Engine::Ref<AProjectile> _projectileOverride;  // template of the new projectiles; if null, the template of the weapon's projectiles
};

using A = GlobalAttributes;

namespace {

// Returns null after logging an error if the hit has no projectile, so callers must check the
// result.
AProjectile* ProjectileOf(const AttackInfo& attack, std::string_view modifier) {
    AProjectile* projectile = attack.Source.Projectile.Get();
    if (!projectile) Debug::LogError(fmt::format("Trying to modify hit with {} modifier, but source is not a projectile!", modifier));
    return projectile;
}

}  // namespace

void PierceHitModifier::ModifyHitCore(IDamageable&, const AttackInfo& attack) {
    AProjectile* projectile = ProjectileOf(attack, "pierce");
    if (!projectile) return;
    // The count rises before the test. With a limit of 2, the first and second hit give 1 and 2
    // and the projectile flies on; the third gives 3 and returns with ShouldDestroy untouched.
    ++projectile->PiercingCount;
    if (MaxPierces() >= 0 && projectile->PiercingCount > MaxPierces()) return;
    projectile->ShouldDestroy = false;
    HitParticles::Spawn(projectile->HitParticle(), projectile->GetTransform().Position());
}

void PierceHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::PierceCount(), attribute, value, MaxPierces());
}

// Turns the projectile towards a random enemy near the target. If ShouldDestroy is already false,
// the projectile was kept before this modifier ran, and one pierce is given back: a PiercingCount
// of 2 returns to 1. A pierce modifier that runs later on the same hit is still counted.
void RedirectHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    AProjectile* projectile = ProjectileOf(attack, "redirect");
    // The count rises even if no other enemy is found below. With _redirectCount 1, the first hit
    // gives 1 and may redirect; the second gives 2 and stops.
    if (!projectile || ++projectile->RedirectCount > _redirectCount) return;
    TargetList otherTargets;
    CombatUtility::GetTargetsInRange(target.Position(), _redirectRange, projectile->CollisionMask, *otherTargets);
    // The search is centered on the target and may return it, so it is removed in any case;
    // _canRehit only decides about other enemies.
    std::erase_if(*otherTargets, [&](IDamageable* other) { return other == &target || (!_canRehit && projectile->HasHit(*other)); });
    if (otherTargets->empty()) return;
    // Gives back the pierce of this hit, so that a projectile can use all its jumps and all its pierces.
    if (!std::exchange(projectile->ShouldDestroy, false)) --projectile->PiercingCount;
    // The size is the upper bound, so this relies on Range never returning that bound and on the
    // check for an empty list above.
    IDamageable& nextTarget = *(*otherTargets)[Engine::Random::Range(0, static_cast<int>(otherTargets->size()))];
    Vector3 from = projectile->GetTransform().Position();
    Vector3 aim = CombatUtility::GetInterceptPosition(nextTarget.Unit(), from, projectile->ProjectileSpeed());
    projectile->GetTransform().SetRotation(Engine::LookRotation(aim - from));
}

void RedirectHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    ApplyIfSame(A::RedirectCount(), attribute, value, _redirectCount);
}

bool RedirectHitModifier::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const RedirectHitModifier>(&other);
    return same && AreFiltersEqual(other) &&
           std::tie(_redirectCount, _redirectRange, _canRehit) == std::tie(same->_redirectCount, same->_redirectRange, same->_canRehit);
}

void ReflectionHitModifier::ModifyHitCore(Engine::Collider& collider, const AttackInfo& attack) {
    AProjectile* projectile = attack.Source.Projectile.Get();
    if (!projectile || (!attack.Source.IsMainProjectile && !_enableReflectionForSecondaryProjectiles)) return;
    // With a limit of 1, a count of 0 passes and a count of 1 stops. A negative limit skips the
    // test.
    if (ReflectionCount() >= 0 && projectile->ReflectionCount >= ReflectionCount()) return;
    bool isWall = Orvo::Utils::LayerExtensions::IsInLayerMask(collider, GameplayGlobalData::ReflectionLayers());
    Engine::Collider* body = projectile->ProjectileCollider();
    if (!isWall || !body || projectile->SpawnedInsideReflectionBound(collider)) return;
    auto contact = Engine::FindPenetration(body->GetShape(), collider.GetShape());
    Vector3 forward = projectile->GetTransform().Forward();
    // Only a projectile that moves against the contact direction is turned. After a bounce the
    // shapes may still overlap, but the dot product is then positive, so the projectile is not
    // sent back into the wall.
    if (!contact || glm::dot(forward, contact->direction) >= 0) return;
    // Forward (0.6, 0, 0.8) and contact direction (-1, 0, 0) have the dot product -0.6 and give
    // (-0.6, 0, 0.8): the part along the wall stays, and the part into it is reversed.
    projectile->Reflect(glm::reflect(forward, contact->direction));
    ++projectile->ReflectionCount;
}

void ReflectionHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::ReflectionCount(), attribute, value, ReflectionCount());
}

void SplitHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    AProjectile* projectile = ProjectileOf(attack, "split");
    // A negative limit does not mean unlimited here: with a limit of 0 or less, a projectile that
    // has not split yet already fails the test.
    if (!projectile || projectile->SplitCount >= MaxSplitActivations()) return;
    ++projectile->SplitCount;
    int count = SplitSpawnProjectileCount();
    Vector3 from = projectile->GetTransform().Position();
    TargetList otherTargets;
    // Without retargeting, or without a battlefield, the list stays empty and all new projectiles
    // use the angles.
    if (Battlefield* field = _retargetProjectiles ? CurrentLevel::Battlefield() : nullptr) {
        for (EnemyController* enemy : field->Enemies().Enemies()) {
            if (static_cast<IDamageable*>(enemy) != &target && Orvo::Utils::LayerExtensions::IsInLayerMask(*enemy, attack.CollisionMask))
                otherTargets->push_back(enemy);
        }
        std::ranges::stable_sort(*otherTargets, {}, [&](IDamageable* other) { return glm::distance(other->Position(), from); });
    }
    // The exponent is the count after the increment above. If 0.5 of the damage is kept,
    // BaseDamagePct is 0.5 for a count of 1 and 0.25 for a count of 2.
    NewProjectileRequestData request{.OriginalProjectile = projectile,
                                     .IgnoredEnemy = &target,
                                     .IgnoreUntil = Now() + SAME_TARGET_IGNORE_DUR,
                                     .BaseDamagePct = std::pow(SplitDamageKeptPct().CurrentValue(), static_cast<float>(projectile->SplitCount)),
                                     .ProjectileOverride = _projectileOverride.Get()};
    for (int i = 0; i < count; ++i) {
        // Enemies go to the first indexes. With three projectiles and one enemy, index 0 gets the
        // enemy, while 1 and 2 keep the angles of their index.
        bool hasTarget = i < static_cast<int>(otherTargets->size());
        // The request is reused in each round, so the target must be reset when there is none;
        // otherwise the last enemy would carry over.
        request.NewTarget = hasTarget ? UnitRef((*otherTargets)[i]) : UnitRef();
        request.NewProjectileRotation =
            hasTarget ? Engine::LookRotation((*otherTargets)[i]->Position() - from)
                      : projectile->GetTransform().Rotation() * Engine::FromEuler({0, GetAngleOffsetForIndex(target, i, count), 0});
        projectile->RequestNewProjectile(request);
    }
}

// Spreads the new projectiles to alternating sides of the old direction. With three projectiles,
// an entry of 20 and a target at x = 2, indexes 0, 1 and 2 give 0, -20 and 20 degrees. With
// _skipCenterProjectile they give 20, -20 and 40.
float SplitHitModifier::GetAngleOffsetForIndex(const IDamageable& target, int index, int count) const {
    // If one side gets a projectile more than the other, this sign decides which; it flips with
    // the side of x = 0 on which the target stands.
    float side = target.Position().x >= 0 ? -1.0f : 1.0f;
    int steps = (index + (_skipCenterProjectile ? 1 : 0) + 1) / 2;
    return EntryForCount(_concurrentProjectileArcAngles, count) * (index % 2 == 1 ? side : -side) * static_cast<float>(steps);
}

void SplitHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::SplitActivationCount(), attribute, value, MaxSplitActivations());
    SetBase(A::SplitSpawnProjectileCount(), attribute, value, SplitSpawnProjectileCount());
    SetBase(A::SplitDamageKept(), attribute, value, SplitDamageKeptPct());
}

void PierceHitModifier::Describe(Engine::TypeBuilder<PierceHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("maxPierces", &StatOf<IProjectileMaxPiercesVariableOwner>::Variable);
}
void RedirectHitModifier::Describe(Engine::TypeBuilder<RedirectHitModifier>& type) {
    type.Base<AHitModifier>();
    // With 0 the projectile is never redirected, since its count is at least 1 when it is tested.
    type.Both<&RedirectHitModifier::_redirectCount>().AtLeast(0);
    type.Both<&RedirectHitModifier::_redirectRange, &RedirectHitModifier::_canRehit>();
}
void ReflectionHitModifier::Describe(Engine::TypeBuilder<ReflectionHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("reflectionCount", &StatOf<IReflectionCountVariableOwner>::Variable);
    type.Field<&ReflectionHitModifier::_enableReflectionForSecondaryProjectiles>();
}
void SplitHitModifier::Describe(Engine::TypeBuilder<SplitHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("maxSplitActivations", &StatOf<IMaxSplitActivationsVariableOwner>::Variable);
    // This name differs from that of the stat, which is the number of projectiles made by one
    // split, not a limit on how many fly at a time.
    type.Both("maxConcurrentProjectiles", &StatOf<ISplitSpawnProjectileCountVariableOwner>::Variable);
    // With a fraction from 0 to 1, the power in ModifyHitCore cannot grow with the number of
    // splits.
    type.Both("splitDamageKeptPct", &StatOf<ISplitDamageKeptPctVariableOwner>::Variable).Between(0, 1);
    type.Both<&SplitHitModifier::_concurrentProjectileArcAngles, &SplitHitModifier::_skipCenterProjectile, &SplitHitModifier::_retargetProjectiles>();
    type.Field<&SplitHitModifier::_projectileOverride>();
}

}  // namespace Entities::Level
