/*
 * Gives hits effects beyond their own damage: explosions at once or after a delay, pushes, and
 * area effects. Explosions and area effects start at the point found by HitPoint, and explosions
 * go through Splash, which begins a new attack on the targets in range. A delayed explosion runs
 * as a coroutine on a copy of the modifier, which stays registered for bonuses until the task
 * ends. Each ApplyAttributeCore must call that of its base class first, or the attributes handled
 * there are lost.
 */
#include "game/level/fight/hit_modifiers/AreaHitModifiers.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Random.h"
#include "engine/physics/Rigidbody.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/numbers/VectorExtensionMethods.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/hit_modifiers/TargetList.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

using Engine::Vector3;
using Orvo::Core::AGame;
using Vectors = Orvo::Core::VectorExtensionMethods;
using A = GlobalAttributes;

namespace {

// Prefers the projectile's position, so that the effect starts where the projectile is and not at
// the target's own position.
Vector3 HitPoint(const IDamageable& target, const AttackInfo& attack) {
    const AProjectile* projectile = attack.Source.Projectile.Get();
    return projectile ? projectile->GetTransform().Position() : target.Position();
}

}  // namespace

void ASplashHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::SplashRadius(), attribute, value, SplashRadius());
    SetBase(A::SplashRadiusMultiplier(), attribute, value, SplashRadiusMultiplier());
    SetBase(A::Damage(), attribute, value, Damage());
    SetBase(A::SplashDamageMultiplier(), attribute, value, SplashDamageMultiplier());
}

void ASplashHitModifier::Splash(const Vector3& centre, float radius, float damage, const AttackInfo& attack, const IDamageable* except) {
    AttackInfo splash = attack.CopyWithSource(attack.Source.As(DamageSource::Type::Splash));
    splash.BaseDamage = damage;
    TargetList targets;
    CombatUtility::GetTargetsInRange(centre, radius, attack.CollisionMask, *targets);
    for (std::size_t i = 0; i < targets->size(); ++i) {
        if ((*targets)[i] != except) Hits::InitiateAttack(nullptr, *(*targets)[i], splash, centre);
    }
}

void ASplashHitModifier::SplashNow(IDamageable& target, const AttackInfo& attack) const {
    Vector3 centre = HitPoint(target, attack);
    HitParticles::Spawn(_splashPrefab.Get(), centre, CurrentRadius());
    // The hit target is left out, because it takes the damage of the hit itself.
    Splash(centre, CurrentRadius(), CurrentDamage(), attack, &target);
}

void NthAttackExplodeHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    // With a number of 3, the attacks with index 0, 3 and 6 explode, while index 4 leaves a
    // remainder of 1. A number of 0 turns the effect off.
    bool isNthAttack = _projectileNumber != 0 && std::fmod(static_cast<float>(attack.AttackIndex), _projectileNumber) == 0;
    if (isNthAttack && CurrentRadius() > 0) SplashNow(target, attack);
}

bool NthAttackExplodeHitModifier::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const NthAttackExplodeHitModifier>(&other);
    // Radius and damage are not compared, so two modifiers that differ just in these are equal.
    return same && AreFiltersEqual(other) && _projectileNumber == same->_projectileNumber;
}

void DelayedExplosionHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    if (MaxDelayedExplosions() <= 0) return;
    // Uses a copy, because the explosion must also happen if the weapon or the projectile ends before.
    Explode(std::static_pointer_cast<DelayedExplosionHitModifier>(CreateCopy()), attack, HitPoint(target, attack), CurrentDamage());
}

namespace {

// Applies current bonuses to a modifier that is still active after its hit. The bonuses end with this object.
class KeptUpToDate {
public:
    KeptUpToDate(AHitModifier& modifier, const AttackInfo& attack) : _modifier(&modifier) {
        TowerController* tower = attack.Source.ParentTower.Get();
        // The filters are set before the registration, so that the manager receives a modifier
        // whose filters are complete. Without a tower, the empty owner filter is skipped, and at
        // most the scope ID remains.
        modifier.SetOwnerModifierFilters(tower ? tower->KindID() : "");
        if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>()) modifiers->AddReceiver(modifier);
    }
    // A copy would remove the same receiver a second time.
    KeptUpToDate(const KeptUpToDate&) = delete;
    ~KeptUpToDate() {
        // Looks the manager up again instead of keeping a pointer, because the waits of the
        // coroutine lie in between and the service may be gone by then.
        if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>()) modifiers->RemoveReceiver(*_modifier);
    }

private:
    // Not owned. The coroutine's parameter self keeps the modifier alive, and parameters are
    // destroyed after the local object that holds this pointer.
    AHitModifier* _modifier;
};

}  // namespace

// The parameters are taken by value, because references to the caller's objects could dangle after
// the first wait. The damage is fixed at the time of the hit, while radius and count are read from
// self in each round, so bonuses can still change them.
Engine::Task<> DelayedExplosionHitModifier::Explode(std::shared_ptr<DelayedExplosionHitModifier> self, AttackInfo attack, Vector3 centre,
                                                    float damage) {
    Engine::Ref<LevelScene> scene = CurrentLevel::Scene();
    Engine::Ref<LevelPools> pools = CurrentLevel::Get<LevelPools>();
    KeptUpToDate bonuses(*self, attack);
    // With a count of 3 and a delay of 0.5 seconds, the explosions follow 0.5, 1 and 1.5 seconds
    // after the start.
    for (int i = 0; i < self->MaxDelayedExplosions() && scene; ++i) {
        auto* warning = self->_explosionWarningPrefab.Get();
        Engine::Ref<Engine::Transform> marker =
            pools && warning ? pools->GetInstance(&warning->GetTransform(), centre, Engine::Quaternion(1, 0, 0, 0)) : nullptr;
        co_await Engine::Seconds(self->_delaySeconds);
        // The level has ended.
        if (!scene || !pools) co_return;
        // No target is excepted here: the one that was hit takes damage too if it is still in
        // range.
        Splash(centre, self->CurrentRadius(), damage, attack, nullptr);
        if (marker && pools) pools->ReturnInstance(marker.Get());
        HitParticles::Spawn(self->_splashPrefab.Get(), centre, self->CurrentRadius());
    }
}

void DelayedExplosionHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    ASplashHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::MaxDelayedExplosionCount(), attribute, value, MaxDelayedExplosions());
}

bool DelayedExplosionHitModifier::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const DelayedExplosionHitModifier>(&other);
    return same && AreFiltersEqual(other) && _delaySeconds == same->_delaySeconds && _baseDamageMultiplier == same->_baseDamageMultiplier &&
           _splashPrefab == same->_splashPrefab && _explosionWarningPrefab == same->_explosionWarningPrefab;
}

void RangeTargetModifier::GetTargets(const IDamageable& target, const AttackInfo& attack, std::vector<IDamageable*>& targets) const {
    CombatUtility::GetTargetsInRange(target.Position(), _radius, attack.CollisionMask, targets);
}

bool RangeTargetModifier::operator==(const ATargetModifier& other) const {
    auto* same = Engine::As<const RangeTargetModifier>(&other);
    return same && same->_radius == _radius;
}

void KnockBackHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    // Without a target modifier, the hit target alone is pushed. With one, the returned list
    // decides, so the hit target must be in it to be pushed.
    if (!_targetModifier) return Push(target, attack);
    TargetList targets;
    _targetModifier->GetTargets(target, attack, *targets);
    for (IDamageable* pushed : *targets) Push(*pushed, attack);
}

void KnockBackHitModifier::Push(IDamageable& target, const AttackInfo& attack) const {
    auto* enemy = target.Kind() == UnitKind::Enemy ? Engine::As<EnemyController>(&target) : nullptr;
    if (!enemy) return;
    // An empty list allows the default rank alone. A filled list replaces this rule, so the
    // default rank must then be listed as well to be pushed.
    bool isKnockable =
        _knockableEnemies.empty() ? enemy->SpawnRank() == EnemyClassDefinition::Default() : Engine::Holds(_knockableEnemies, enemy->SpawnRank());
    if (!isKnockable) return;
    if (!enemy->Rigidbody()) return Debug::LogError("Trying to modify hit with KnockBack modifier, but target does not have rigidbody!");
    // A multiplier of 1.5, a force of 10 and a resistance of 0.4 give 1.5 * 10 * 0.6 = 9. A
    // resistance of 1 cancels the push.
    enemy->Throw(FindDirection(target, attack), KnockBackForceMultiplier() * _force * (1 - enemy->Definition().UnitKnockbackResistance()));
}

Vector3 KnockBackHitModifier::FindDirection(const IDamageable& target, const AttackInfo& attack) const {
    // Dropping y keeps the push horizontal, so a projectile that comes from above doesn't press
    // enemies downwards.
    auto toHorizontalDirection = [](const Vector3& offset) { return Vectors::Normalize({offset.x, 0, offset.z}); };
    AProjectile* projectile = attack.Source.Projectile.Get();
    switch (_mode) {
        case KnockBackMode::None: return {0, 0, 0};
        case KnockBackMode::ProjectileDirection:
            if (projectile) return toHorizontalDirection(projectile->GetTransform().Forward());
            Debug::LogError("Trying to modify hit with KnockBack modifier and in ProjectileDirection, but source is not a projectile!");
            return {0, 0, 0};
        // Up and down mean the z axis, because pushes lie in the xz plane.
        case KnockBackMode::UpDirection: return {0, 0, 1};
        case KnockBackMode::DownDirection: return {0, 0, -1};
        case KnockBackMode::LeftDirection: return {-1, 0, 0};
        case KnockBackMode::RightDirection: return {1, 0, 0};
        case KnockBackMode::RandomDirection: {
            // Drawn for each pushed enemy, so one hit can scatter a group in different directions.
            Engine::Vector2 direction = Engine::Random::OnUnitCircle();
            return {direction.x, 0, direction.y};
        }
        case KnockBackMode::TargetDirection:
        case KnockBackMode::ExplosionAtTarget:
        case KnockBackMode::ExplosionAtProjectile:
            // Points away from the projectile. A target at (3, 1, 4) and a projectile at (0, 2, 0)
            // give (3, 0, 4) without y, normalized to (0.6, 0, 0.8). Without a projectile, the
            // push goes along positive z.
            return projectile ? toHorizontalDirection(target.Position() - projectile->GetTransform().Position()) : Vector3(0, 0, 1);
    }
    return {0, 0, 0};
}

void KnockBackHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::KnockBackForceMultiplier(), attribute, value, KnockBackForceMultiplier());
}

void SpawnAreaEffectHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    // Has no effect if there is no AreaEffectSpawner. The attack is lent by pointer and still
    // belongs to the caller.
    if (auto* areas = AGame::Service<AreaEffectSpawner>()) areas->SpawnAreaEffect(_areaEffect, HitPoint(target, attack), &attack);
}

void ASplashHitModifier::Describe(Engine::TypeBuilder<ASplashHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("splashRadius", &StatOf<ISplashRadiusVariableOwner>::Variable).Between(0, 20);
    type.Both("splashRadiusMultiplier", &StatOf<ISplashRadiusMultiplierVariableOwner>::Variable);
    type.Field("splashDamageMultiplier", &StatOf<ISplashDamageMultiplierVariableOwner>::Variable).Between(0, 100);
    type.Field<&ASplashHitModifier::_splashPrefab>().FormerName("explosionPrefab");
}
void NthAttackExplodeHitModifier::Describe(Engine::TypeBuilder<NthAttackExplodeHitModifier>& type) {
    type.Base<ASplashHitModifier>();
    type.Field<&NthAttackExplodeHitModifier::_projectileNumber>();
    // The saved names differ from the members: "force" stands for _projectileNumber, not for a
    // push, and "damageValue" for the splash damage multiplier.
    type.Saved("force", &NthAttackExplodeHitModifier::_projectileNumber);
    type.Saved("damageValue", &StatOf<ISplashDamageMultiplierVariableOwner>::Variable);
}
void DelayedExplosionHitModifier::Describe(Engine::TypeBuilder<DelayedExplosionHitModifier>& type) {
    type.Base<ASplashHitModifier>();
    type.Both("maxDelayedExplosions", &StatOf<IMaxDelayedExplosionsVariableOwner>::Variable).AtLeast(0);
    type.Both<&DelayedExplosionHitModifier::_delaySeconds>().AtLeast(0);
    // Separate from the splashDamageMultiplier that the base class describes.
    type.Both("damageMultiplier", &DelayedExplosionHitModifier::_baseDamageMultiplier);
    type.Field<&DelayedExplosionHitModifier::_explosionWarningPrefab>();
}
void RangeTargetModifier::Describe(Engine::TypeBuilder<RangeTargetModifier>& type) { type.Both<&RangeTargetModifier::_radius>().AtLeast(0); }

void KnockBackHitModifier::Describe(Engine::TypeBuilder<KnockBackHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("knockBackForceMultiplier", &StatOf<IKnockBackForceMultiplierVariableOwner>::Variable);
    type.Both<&KnockBackHitModifier::_targetModifier, &KnockBackHitModifier::_mode, &KnockBackHitModifier::_knockableEnemies>();
    type.Both<&KnockBackHitModifier::_force>().Between(0, 100);
}
void SpawnAreaEffectHitModifier::Describe(Engine::TypeBuilder<SpawnAreaEffectHitModifier>& type) {
    type.Base<AHitModifier>().SaveName("SpawnAreaEffectHitModifier").FormerName("SpawnAreaEffect");
    type.Field<&SpawnAreaEffectHitModifier::_areaEffect>();
}
static const Engine::Described<SplashDamageHitModifier> described;

}  // namespace Entities::Level
