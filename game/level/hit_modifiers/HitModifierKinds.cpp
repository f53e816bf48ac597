/*
 * Implements what a hit does besides its plain damage: the projectile flies on, turns, bounces or
 * splits, explosions strike the surroundings, enemies are pushed and effects are applied. A hit
 * enters through the ModifyHitCore of a kind. The projectile kinds keep their counters on the
 * projectile, so their limits hold per projectile and not per modifier. Splashes go back into
 * LevelManager::InitiateAttack and can start further hits, which is why target lists come from
 * TargetList. ApplyAttributeCore feeds attribute values into the variables that ModifyHitCore
 * reads, and the Describe methods tie the fields to their names in the data.
 */
#include "game/level/hit_modifiers/HitModifierKinds.h"

#include <deque>

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/attributes/GlobalAttributes.h"
#include "game/level/lifecycle/CombatUtility.h"
#include "game/level/lifecycle/GameplayGlobalData.h"
#include "game/level/lifecycle/LevelManager.h"
#include "game/level/lifecycle/LevelSceneHandler.h"
#include "game/level/pooling/LevelPools.h"
#include "game/level/projectiles/AProjectile.h"
#include "game/level/run/RunInstance.h"
#include "game/level/towers/TowerController.h"
#include "game/level/towers/configs/RangedWeaponConfig.h"
#include "game/level/units/EnemyController.h"
#include "game/level/units/EnemyDefinition.h"

namespace Entities::Level {

using Engine::Vector3;
using Orvo::Core::AGame;
using A = GlobalAttributes;

namespace {

// Logs an error and returns null if the attack has no projectile, so callers must check the
// result. Kinds that also work without a projectile read the source directly instead.
AProjectile* ProjectileOf(const AttackInfo& attack, std::string_view modifier) {
    AProjectile* projectile = attack.Source.Projectile.Get();
    if (!projectile) Engine::Log::Error(fmt::format("Trying to modify hit with {} modifier, but source is not a projectile!", modifier));
    return projectile;
}

Vector3 HitPoint(const IDamageable& target, const AttackInfo& attack) {
    const AProjectile* projectile = attack.Source.Projectile.Get();
    return projectile ? projectile->GetTransform().Position() : target.Position();
}

// Lists of targets for hits that may start further hits: each depth has its own, so nothing is allocated once warm.
class TargetList {
public:
    // Takes the list of the current depth and creates it on first use; clear() keeps its capacity
    // for reuse. The destructor gives the depth back, so instances must end in the reverse order
    // of their creation: use them as local variables, don't copy them and don't hold one across a
    // co_await.
    TargetList() {
        if (_depth == _lists.size()) _lists.emplace_back();
        _list = &_lists[_depth++];
        _list->clear();
    }
    ~TargetList() { --_depth; }
    std::vector<IDamageable*>& operator*() { return *_list; }
    std::vector<IDamageable*>* operator->() { return _list; }

private:
    // A deque, because adding a list at its end leaves references to the existing ones valid. A
    // vector could move the lists that outer hits are still using.
    static inline std::deque<std::vector<IDamageable*>> _lists;
    static inline std::size_t _depth = 0;
    std::vector<IDamageable*>* _list;
};

}  // namespace

// Pierce

void PierceHitModifier::ModifyHitCore(IDamageable&, const AttackInfo& attack) {
    AProjectile* projectile = ProjectileOf(attack, "pierce");
    if (!projectile) return;
    ++projectile->PiercingCount;
    // A negative limit means no limit. With a limit of 2, the first two hits let the projectile
    // fly on; the third raises the count to 3 and leaves ShouldDestroy as it is.
    if (_maxPierces >= 0 && projectile->PiercingCount > _maxPierces) return;
    projectile->ShouldDestroy = false;
    HitParticles::Spawn(projectile->HitParticle(), projectile->GetTransform().Position());
}

// The other kinds follow the same pattern: the base class gets the attribute first, then each line
// pairs one attribute with the variable it sets. A new variable needs its own line to be reached
// by an attribute.
void PierceHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::PierceCount(), attribute, value, _maxPierces);
}

// Redirect

void RedirectHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    AProjectile* projectile = ProjectileOf(attack, "redirect");
    // The count rises even if no new target is found below, so such a hit uses up a redirect too.
    // With a redirectCount of 2, the third hit is past the limit.
    if (!projectile || ++projectile->RedirectCount > _redirectCount) return;
    TargetList others;
    CombatUtility::GetTargetsInRange(target.Position(), _redirectRange, projectile->CollisionMask, *others);
    // Removes the target just hit, so that the projectile doesn't aim at it again, and unless
    // canRehit is set, also everything that the projectile has hit before.
    std::erase_if(*others, [&](IDamageable* other) { return other == &target || (!_canRehit && projectile->HasHit(*other)); });
    if (others->empty()) return;
    projectile->ShouldDestroy = false;
    IDamageable& next = *(*others)[Engine::Random::Range(0, static_cast<int>(others->size()))];
    Vector3 from = projectile->GetTransform().Position();
    Vector3 aim = CombatUtility::GetInterceptPosition(next.Unit(), from, projectile->ProjectileSpeed());
    projectile->GetTransform().SetRotation(Engine::LookRotation(aim - from));
}

void RedirectHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    TakeFor(A::RedirectCount(), attribute, value, _redirectCount);
}

bool RedirectHitModifier::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const RedirectHitModifier>(&other);
    return same && AreFiltersEqual(other) &&
           std::tie(_redirectCount, _redirectRange, _canRehit) == std::tie(same->_redirectCount, same->_redirectRange, same->_canRehit);
}

// Reflection

void ReflectionHitModifier::ModifyHitCore(Engine::Collider& collider, const AttackInfo& attack) {
    AProjectile* projectile = attack.Source.Projectile.Get();
    if (!projectile || (!attack.Source.IsMainProjectile && !_enableReflectionForSecondaryProjectiles)) return;
    // A negative limit means no limit. The count rises only after a real bounce, so contacts that
    // are rejected below cost nothing.
    if (_reflectionCount >= 0 && projectile->ReflectionCount >= _reflectionCount) return;
    // Tests the bit of the collider's layer in the mask. For layer 3 and mask 8, 8 >> 3 & 1 is 1,
    // so the collider is a wall; the shift is done before the &.
    bool isWall = GameplayGlobalData::ReflectionLayers() >> collider.GetObject().Layer() & 1;
    Engine::Collider* own = projectile->ProjectileCollider();
    if (!isWall || !own || projectile->SpawnedInsideReflectionBound(collider)) return;
    auto contact = Engine::FindPenetration(own->GetShape(), collider.GetShape());
    Vector3 forward = projectile->GetTransform().Forward();
    // A dot product of 0 or more means that the projectile moves along the wall or already away
    // from it. Without this check, a projectile that still overlaps the wall after a bounce could
    // be turned back into it.
    if (!contact || glm::dot(forward, contact->direction) >= 0) return;
    // For the forward direction (0.6, 0, 0.8) and the contact direction (0, 0, -1), the dot
    // product is -0.8 and the new direction is (0.6, 0, -0.8).
    projectile->Reflect(glm::reflect(forward, contact->direction));
    ++projectile->ReflectionCount;
}

void ReflectionHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::ReflectionCount(), attribute, value, _reflectionCount);
}

// Split

void SplitHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    AProjectile* projectile = ProjectileOf(attack, "split");
    // The count is compared before it rises, so a maximum of 1 allows one split and 0 allows none.
    if (!projectile || projectile->SplitCount >= _maxSplitActivations) return;
    ++projectile->SplitCount;
    int count = _splitSpawnProjectileCount;
    Vector3 from = projectile->GetTransform().Position();
    TargetList others;
    // Without retargeting, a level or a run, the list stays empty and all new projectiles fan out
    // by angle.
    auto* level = _retargetProjectiles ? AGame::Service<LevelManager>() : nullptr;
    if (RunInstance* run = level ? level->CurrentRunInstance() : nullptr) {
        for (EnemyController* enemy : run->Enemies().Enemies()) {
            if (static_cast<IDamageable*>(enemy) != &target && attack.CollisionMask >> enemy->GetObject().Layer() & 1) others->push_back(enemy);
        }
        // Nearest first, since the loop below gives the projectile with index i the enemy with
        // index i.
        std::ranges::stable_sort(*others, {}, [&](IDamageable* other) { return glm::distance(other->Position(), from); });
    }
    // The damage shrinks with the number of splits: if 0.5 is kept, a SplitCount of 1 gives 0.5
    // and 2 gives 0.25. The target just hit is ignored for a while, because the new projectiles
    // come from the place where it was hit.
    NewProjectileRequestData request{.OriginalProjectile = projectile,
                                     .IgnoredEnemy = &target,
                                     .IgnoreUntil = static_cast<float>(Engine::Time::Now()) + SAME_TARGET_IGNORE_DUR,
                                     .BaseDamagePct = std::pow(_splitDamageKeptPct.CurrentValue(), static_cast<float>(projectile->SplitCount)),
                                     .ProjectileOverride = _projectileOverride.Get()};
    for (int i = 0; i < count; ++i) {
        bool hasTarget = i < static_cast<int>(others->size());
        request.NewTarget = hasTarget ? UnitRef((*others)[i]) : UnitRef();
        request.NewProjectileRotation =
            hasTarget ? Engine::LookRotation((*others)[i]->Position() - from)
                      : projectile->GetTransform().Rotation() * Engine::FromEuler({0, GetAngleOffsetForIndex(target, i, count), 0});
        projectile->RequestNewProjectile(request);
    }
}

// Alternates between the two sides in growing steps. With an arc angle of 10 and a target at x >=
// 0, side is -1, and the indices 0 to 4 give 0, -10, 10, -20 and 20. If the centre is skipped, the
// steps start at 1, and the indices 0 to 3 give 10, -10, 20 and -20.
float SplitHitModifier::GetAngleOffsetForIndex(const IDamageable& target, int index, int count) const {
    float side = target.Position().x >= 0 ? -1.0f : 1.0f;
    int steps = (index + (_skipCenterProjectile ? 1 : 0) + 1) / 2;
    return EntryForCount(_concurrentProjectileArcAngles, count) * (index % 2 == 1 ? side : -side) * static_cast<float>(steps);
}

void SplitHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::SplitActivationCount(), attribute, value, _maxSplitActivations);
    SetBase(A::SplitSpawnProjectileCount(), attribute, value, _splitSpawnProjectileCount);
    SetBase(A::SplitDamageKept(), attribute, value, _splitDamageKeptPct);
}

// Splashes

void ASplashHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::SplashRadius(), attribute, value, _splashRadius);
    SetBase(A::SplashRadiusMultiplier(), attribute, value, _splashRadiusMultiplier);
    SetBase(A::Damage(), attribute, value, _damage);
    SetBase(A::SplashDamageMultiplier(), attribute, value, _splashDamageMultiplier);
}

// Starts a separate attack on each target in range except one. It works on a copy of the attack,
// marked as a splash and with its own base damage, so the original hit stays unchanged. If except
// is null, nobody is spared.
void ASplashHitModifier::Splash(const Vector3& centre, float radius, float damage, const AttackInfo& attack, const IDamageable* except) {
    auto* level = AGame::Service<LevelManager>();
    if (!level) return;
    AttackInfo splash = attack.CopyWithSource(attack.Source.As(DamageSource::Type::Splash));
    splash.BaseDamage = damage;
    TargetList targets;
    CombatUtility::GetTargetsInRange(centre, radius, attack.CollisionMask, *targets);
    for (std::size_t i = 0; i < targets->size(); ++i) {
        if ((*targets)[i] != except) level->InitiateAttack(nullptr, *(*targets)[i], splash, centre);
    }
}

// Leaves out the target that was hit directly, as the original attack already deals with it.
void ASplashHitModifier::SplashNow(IDamageable& target, const AttackInfo& attack) const {
    Vector3 centre = HitPoint(target, attack);
    HitParticles::Spawn(_splashPrefab.Get(), centre, CurrentRadius());
    Splash(centre, CurrentRadius(), CurrentDamage(), attack, &target);
}

void NthAttackExplodeHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    // A projectileNumber of 0 turns the explosions off, as fmod has no usable result for a divisor
    // of 0. With 3, attack index 6 leaves 0 and explodes, while 7 leaves 1 and doesn't.
    bool isItsTurn = _projectileNumber != 0 && std::fmod(static_cast<float>(attack.AttackIndex), _projectileNumber) == 0;
    if (isItsTurn && CurrentRadius() > 0) SplashNow(target, attack);
}

bool NthAttackExplodeHitModifier::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const NthAttackExplodeHitModifier>(&other);
    return same && AreFiltersEqual(other) && _projectileNumber == same->_projectileNumber;
}

// Starts the series and returns without waiting for it. Damage and centre are fixed at the moment
// of the hit, whereas Explode reads radius, delay and count from the copy in each round, so later
// changes to those still take effect.
void DelayedExplosionHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    if (_maxDelayedExplosions <= 0) return;
    // It goes on by itself, whatever becomes of the weapon and the projectile.
    Explode(std::static_pointer_cast<DelayedExplosionHitModifier>(CreateCopy()), attack, HitPoint(target, attack), CurrentDamage());
}

namespace {

// As long as it is held, bonuses reach what a hit has begun and not yet finished.
class KeptUpToDate {
public:
    // The owner filters are set before the modifier is registered, so the manager receives it
    // already tied to the kind of its tower.
    KeptUpToDate(AHitModifier& modifier, const AttackInfo& attack) : _modifier(&modifier) {
        TowerController* tower = attack.Source.ParentTower.Get();
        modifier.SetOwnerModifierFilters(tower ? tower->KindID() : "");
        if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>()) modifiers->AddReceiver(modifier);
    }
    // A copy would remove the receiver a second time, and possibly while it is still needed.
    KeptUpToDate(const KeptUpToDate&) = delete;
    ~KeptUpToDate() {
        // The service is looked up again, because it may be gone by the time a waiting series
        // ends.
        if (auto* modifiers = AGame::Service<Orvo::Modifiers::ModifierManager>()) modifiers->RemoveReceiver(*_modifier);
    }

private:
    AHitModifier* _modifier;
};

}  // namespace

// Each round shows a warning, waits and explodes: with a delay of 0.5 and a count of 3, the
// explosions come about 0.5, 1 and 1.5 seconds after the hit. The parameters are taken by value
// because the coroutine outlives the call that started it; references could dangle after the first
// wait.
Engine::Task<> DelayedExplosionHitModifier::Explode(std::shared_ptr<DelayedExplosionHitModifier> self, AttackInfo attack, Vector3 centre,
                                                    float damage) {
    auto* level = AGame::Service<LevelManager>();
    Engine::Ref<LevelSceneHandler> scene = level ? level->SceneHandler() : nullptr;
    Engine::Ref<LevelPools> pools = scene ? scene->LevelPoolController() : nullptr;
    // As a local object it is destroyed before the parameter self, so the modifier is unregistered
    // while it still exists, also on the early co_return.
    KeptUpToDate bonuses(*self, attack);
    for (int i = 0; i < self->_maxDelayedExplosions && scene; ++i) {
        auto* warning = self->_explosionWarningPrefab.Get();
        Engine::Ref<Engine::Transform> marker =
            pools && warning ? pools->GetInstance(&warning->GetTransform(), centre, Engine::Quaternion(1, 0, 0, 0)) : nullptr;
        co_await Engine::Seconds(self->_delaySeconds);
        // With the level its explosions are over.
        if (!scene || !pools) co_return;
        // Nobody is spared here: whoever is in range when the time is up gets hit, even the target
        // that set off the series.
        Splash(centre, self->CurrentRadius(), damage, attack, nullptr);
        // The pools are checked again, because the attacks of the splash run other code that may
        // end the level.
        if (marker && pools) pools->ReturnInstance(marker.Get());
        HitParticles::Spawn(self->_splashPrefab.Get(), centre, self->CurrentRadius());
    }
}

void DelayedExplosionHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    ASplashHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::MaxDelayedExplosionCount(), attribute, value, _maxDelayedExplosions);
}

// Adds to what the base class lists, so the splash variables stay included. The pointers lead into
// this object and hold only as long as it lives.
void DelayedExplosionHitModifier::AppendOwnModifiableVariables(std::vector<Orvo::Modifiers::AModifiableVariable*>& into) {
    ASplashHitModifier::AppendOwnModifiableVariables(into);
    into.push_back(&_maxDelayedExplosions);
}

bool DelayedExplosionHitModifier::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const DelayedExplosionHitModifier>(&other);
    return same && AreFiltersEqual(other) && _delaySeconds == same->_delaySeconds && _baseDamageMultiplier == same->_baseDamageMultiplier &&
           _splashPrefab == same->_splashPrefab && _explosionWarningPrefab == same->_explosionWarningPrefab;
}

// Knock back

void KnockBackHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    // Without a target modifier, the hit target alone is pushed. Otherwise the list decides, and
    // the hit target is pushed only if it is in there.
    if (!_targetModifier) return Push(target, attack);
    TargetList targets;
    _targetModifier->GetTargets(target, attack, *targets);
    for (IDamageable* pushed : *targets) Push(*pushed, attack);
}

void KnockBackHitModifier::Push(IDamageable& target, const AttackInfo& attack) const {
    auto* enemy = target.Kind() == UnitKind::Enemy ? Engine::As<EnemyController>(&target) : nullptr;
    if (!enemy) return;
    // An empty list doesn't mean that every enemy can be pushed: in that case only those of the
    // default rank can.
    bool isKnockable = _knockableEnemies.empty() ? enemy->SpawnRank() == EnemyClassDefinition::Default()
                                                 : std::ranges::find(_knockableEnemies, enemy->SpawnRank()) != _knockableEnemies.end();
    if (!isKnockable) return;
    Engine::Rigidbody* body = enemy->Rigidbody();
    if (!body) return Engine::Log::Error("Trying to modify hit with KnockBack modifier, but target does not have rigidbody!");
    // Resistance takes away a fraction of the push: force 10, multiplier 1.5 and resistance 0.2
    // give an impulse of 12, and resistance 1 gives none.
    body->AddImpulse(FindDirection(target, attack) * (_knockBackForceMultiplier * _force * (1 - enemy->Definition().UnitKnockbackResistance())));
}

Vector3 KnockBackHitModifier::FindDirection(const IDamageable& target, const AttackInfo& attack) const {
    // Drops the height, so that pushes stay level, and scales the rest to length 1. A vector that
    // is too short for this becomes zero, which means no push, instead of being divided by almost
    // nothing.
    auto flat = [](Vector3 way) {
        way.y = 0;
        float length = glm::length(way);
        return length > 1e-5f ? way / length : Vector3(0, 0, 0);
    };
    AProjectile* projectile = attack.Source.Projectile.Get();
    switch (_mode) {
        case KnockBackMode::None: return {0, 0, 0};
        case KnockBackMode::ProjectileDirection:
            if (projectile) return flat(projectile->GetTransform().Forward());
            Engine::Log::Error("Trying to modify hit with KnockBack modifier and in ProjectileDirection, but source is not a projectile!");
            return {0, 0, 0};
        // Up and down run along the z axis, not along y, which is the height.
        case KnockBackMode::UpDirection: return {0, 0, 1};
        case KnockBackMode::DownDirection: return {0, 0, -1};
        case KnockBackMode::LeftDirection: return {-1, 0, 0};
        case KnockBackMode::RightDirection: return {1, 0, 0};
        case KnockBackMode::RandomDirection: {
            Engine::Vector2 way = Engine::Random::OnUnitCircle();
            return {way.x, 0, way.y};
        }
        // These three modes share one rule: the push goes from the projectile towards the target,
        // or along positive z if there is no projectile.
        case KnockBackMode::TargetDirection:
        case KnockBackMode::ExplosionAtTarget:
        case KnockBackMode::ExplosionAtProjectile:
            return projectile ? flat(target.Position() - projectile->GetTransform().Position()) : Vector3(0, 0, 1);
    }
    return {0, 0, 0};
}

void KnockBackHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::KnockBackForceMultiplier(), attribute, value, _knockBackForceMultiplier);
}

void SpawnAreaEffectHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    if (auto* areas = AGame::Service<AreaEffectSpawner>()) areas->SpawnAreaEffect(_areaEffect, HitPoint(target, attack), &attack);
}

// Status effects

namespace {

// Works on a copy of the configuration, so whatever ProcessEffectData writes for this attack
// doesn't carry over to the next hit or the next target. The copy is then handed over to the
// controller.
void ApplyEffect(const EffectWithConfig& effect, EffectsController& effects, const AttackInfo& attack) {
    if (!effect.Effect() || !effect.Config()) return;
    std::shared_ptr<AEffectConfig> config = effect.Config()->GetCopy();
    effect.Effect()->ProcessEffectData(*config, attack);
    effects.ApplyEffect(*effect.Effect(), std::move(config));
}

// Compares across kinds: an ApplyEffectHitModifier and an ApplyEffectOnMultiHIt with the same
// effect conflict as well, since both are an IEffectHitModifier.
bool HaveSameEffect(const IEffectHitModifier& one, const AHitModifier& other) {
    auto* same = Engine::As<const IEffectHitModifier>(&other);
    return same && same->Effect() == one.Effect();
}

}  // namespace

// Lets the other methods treat one effect and several alike. The span points into this object, so
// it must outlive neither the object nor a change of _effects.
std::span<const EffectWithConfig> ApplyEffectHitModifier::Effects() const {
    return _applyMultipleEffects ? std::span<const EffectWithConfig>(_effects) : std::span<const EffectWithConfig>(&_effect, 1);
}

void ApplyEffectHitModifier::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    if (!target.EffectsController()) return Engine::Log::Error("Missing effects controller");
    // A radius of 0 stands for the hit target alone. With splash, a radius of 2 and a multiplier
    // of 1.5 give a range of 3.
    float radius = _useSplashRadius ? _splashRadius * _splashRadiusMultiplier : 0;
    TargetList targets;
    if (radius > 0) CombatUtility::GetTargetsInRange(target.Position(), radius, attack.CollisionMask, *targets);
    else targets->push_back(&target);
    for (std::size_t i = 0; i < targets->size(); ++i) {
        EffectsController* effects = (*targets)[i]->EffectsController();
        for (const EffectWithConfig& effect : Effects()) {
            // Checked again before each effect, as an earlier one may have killed the target.
            if (effects && (*targets)[i]->IsAlive()) ApplyEffect(effect, *effects, attack);
        }
    }
}

std::vector<Orvo::Modifiers::IModifierReceiverFilter*> ApplyEffectHitModifier::GetAdditionalModifierReceivers() {
    std::vector<Orvo::Modifiers::IModifierReceiverFilter*> receivers;
    for (const EffectWithConfig& effect : Effects()) {
        if (effect.Config()) receivers.push_back(effect.Config().get());
    }
    return receivers;
}

// Gives the copy its own configurations, so that attributes applied to it don't change those of
// the original. The single effect and the list are both copied, whichever is in use.
std::shared_ptr<AHitModifier> ApplyEffectHitModifier::CreateCopy() const {
    auto copy = std::make_shared<ApplyEffectHitModifier>(*this);
    copy->_effect = _effect.GetCopy();
    for (EffectWithConfig& effect : copy->_effects) effect = effect.GetCopy();
    return copy;
}

void ApplyEffectHitModifier::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    SetBase(A::SplashRadius(), attribute, value, _splashRadius);
    SetBase(A::SplashRadiusMultiplier(), attribute, value, _splashRadiusMultiplier);
    for (const EffectWithConfig& effect : Effects()) {
        if (effect.Config()) effect.Config()->ApplyAttribute(attribute, value);
    }
}

bool ApplyEffectHitModifier::IsConflictingWith(const AHitModifier& other) const { return HaveSameEffect(*this, other); }

bool ApplyEffectHitModifier::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const ApplyEffectHitModifier>(&other);
    return same && AreFiltersEqual(other) && _applyMultipleEffects == same->_applyMultipleEffects && _useSplashRadius == same->_useSplashRadius &&
           std::ranges::equal(Effects(), same->Effects());
}

// Counts the hits of one tower within a sliding window, with the records kept on the enemy. With
// hitCount 3 and hitDuration 2, hits at 0, 1 and 1.5 seconds apply the effect. With hits at 0, 1
// and 2.5, the first one has expired at 2, so only two count.
void ApplyEffectOnMultiHIt::ModifyHitCore(IDamageable& target, const AttackInfo& attack) {
    auto* enemy = target.Kind() == UnitKind::Enemy ? Engine::As<EnemyController>(&target) : nullptr;
    if (!enemy) return;
    auto now = static_cast<float>(Engine::Time::Now());
    std::erase_if(enemy->HitValueRecords, [&](const HitValueRecord& record) { return record.ExpireTime <= now; });
    enemy->HitValueRecords.push_back({now + _hitDuration, attack.Source.ParentTower});
    auto hits =
        std::ranges::count_if(enemy->HitValueRecords, [&](const HitValueRecord& record) { return record.AttackTower == attack.Source.ParentTower; });
    if (!enemy->EffectsController()) return Engine::Log::Error("Missing effects controller");
    if (hits < _hitCount) return;
    ApplyEffect(_effect, *enemy->EffectsController(), attack);
    // Removes the records of all towers, so counting on this enemy starts from zero again.
    enemy->HitValueRecords.clear();
}

void ApplyEffectOnMultiHIt::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    AHitModifier::ApplyAttributeCore(attribute, value);
    if (_effect.Config()) _effect.Config()->ApplyAttribute(attribute, value);
}

bool ApplyEffectOnMultiHIt::IsConflictingWith(const AHitModifier& other) const { return HaveSameEffect(*this, other); }

bool ApplyEffectOnMultiHIt::operator==(const AHitModifier& other) const {
    auto* same = Engine::As<const ApplyEffectOnMultiHIt>(&other);
    return same && AreFiltersEqual(other) && _effect == same->_effect && _hitDuration == same->_hitDuration && _hitCount == same->_hitCount;
}

// Their data

void PierceHitModifier::Describe(Engine::TypeBuilder<PierceHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("maxPierces", &PierceHitModifier::_maxPierces);
}
void RedirectHitModifier::Describe(Engine::TypeBuilder<RedirectHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("redirectCount", &RedirectHitModifier::_redirectCount).AtLeast(0);
    type.Both("redirectRange", &RedirectHitModifier::_redirectRange);
    type.Both("canRehit", &RedirectHitModifier::_canRehit);
}
void ReflectionHitModifier::Describe(Engine::TypeBuilder<ReflectionHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("reflectionCount", &ReflectionHitModifier::_reflectionCount);
    type.Field("enableReflectionForSecondaryProjectiles", &ReflectionHitModifier::_enableReflectionForSecondaryProjectiles);
}
void SplitHitModifier::Describe(Engine::TypeBuilder<SplitHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("maxSplitActivations", &SplitHitModifier::_maxSplitActivations);
    type.Both("maxConcurrentProjectiles", &SplitHitModifier::_splitSpawnProjectileCount);
    type.Both("splitDamageKeptPct", &SplitHitModifier::_splitDamageKeptPct);
    type.Both("concurrentProjectileArcAngles", &SplitHitModifier::_concurrentProjectileArcAngles);
    type.Both("skipCenterProjectile", &SplitHitModifier::_skipCenterProjectile);
    type.Both("retargetProjectiles", &SplitHitModifier::_retargetProjectiles);
    type.Field("projectileOverride", &SplitHitModifier::_projectileOverride);
}
void ASplashHitModifier::Describe(Engine::TypeBuilder<ASplashHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("splashRadius", &ASplashHitModifier::_splashRadius).AtLeast(0);
    type.Both("splashRadiusMultiplier", &ASplashHitModifier::_splashRadiusMultiplier);
    type.Field("splashDamageMultiplier", &ASplashHitModifier::_splashDamageMultiplier);
    // Data that still uses the former name is meant to fill this field too, so the old name must
    // stay.
    type.Field("splashPrefab", &ASplashHitModifier::_splashPrefab).FormerName("explosionPrefab");
}
void SplashDamageHitModifier::Describe(Engine::TypeBuilder<SplashDamageHitModifier>& type) { type.Base<ASplashHitModifier>(); }
void NthAttackExplodeHitModifier::Describe(Engine::TypeBuilder<NthAttackExplodeHitModifier>& type) {
    type.Base<ASplashHitModifier>();
    type.Field("projectileNumber", &NthAttackExplodeHitModifier::_projectileNumber);
    // A second name for the same field: projectileNumber and force both lead to _projectileNumber.
    type.Saved("force", &NthAttackExplodeHitModifier::_projectileNumber);
}
void DelayedExplosionHitModifier::Describe(Engine::TypeBuilder<DelayedExplosionHitModifier>& type) {
    type.Base<ASplashHitModifier>();
    type.Both("maxDelayedExplosions", &DelayedExplosionHitModifier::_maxDelayedExplosions).AtLeast(0);
    type.Both("delaySeconds", &DelayedExplosionHitModifier::_delaySeconds).AtLeast(0);
    type.Both("damageMultiplier", &DelayedExplosionHitModifier::_baseDamageMultiplier);
    type.Field("explosionWarningPrefab", &DelayedExplosionHitModifier::_explosionWarningPrefab);
}
void KnockBackHitModifier::Describe(Engine::TypeBuilder<KnockBackHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("knockBackForceMultiplier", &KnockBackHitModifier::_knockBackForceMultiplier);
    type.Both("targetModifier", &KnockBackHitModifier::_targetModifier);
    type.Both("mode", &KnockBackHitModifier::_mode);
    type.Both("knockableEnemies", &KnockBackHitModifier::_knockableEnemies);
    type.Both("force", &KnockBackHitModifier::_force);
}
void SpawnAreaEffectHitModifier::Describe(Engine::TypeBuilder<SpawnAreaEffectHitModifier>& type) {
    type.Base<AHitModifier>().SaveName("SpawnAreaEffectHitModifier").FormerName("SpawnAreaEffect");
    type.Field("areaEffect", &SpawnAreaEffectHitModifier::_areaEffect);
}
void ApplyEffectHitModifier::Describe(Engine::TypeBuilder<ApplyEffectHitModifier>& type) {
    type.Base<AHitModifier>();
    type.Both("effect", &ApplyEffectHitModifier::_effect);
    type.Both("effects", &ApplyEffectHitModifier::_effects);
    type.Both("applyMultipleEffects", &ApplyEffectHitModifier::_applyMultipleEffects);
    type.Both("useSplashRadius", &ApplyEffectHitModifier::_useSplashRadius);
    type.Both("splashRadius", &ApplyEffectHitModifier::_splashRadius).AtLeast(0);
    type.Both("splashRadiusMultiplier", &ApplyEffectHitModifier::_splashRadiusMultiplier);
}
void ApplyEffectOnMultiHIt::Describe(Engine::TypeBuilder<ApplyEffectOnMultiHIt>& type) {
    type.Base<AHitModifier>();
    type.Both("effect", &ApplyEffectOnMultiHIt::_effect);
    type.Field("hitDuration", &ApplyEffectOnMultiHIt::_hitDuration).AtLeast(0);
    type.Field("hitCount", &ApplyEffectOnMultiHIt::_hitCount).AtLeast(0);
}
// These objects do their work by being constructed at program start, when each one makes its kind
// known. Nothing here refers to them by name, yet a new kind needs a line of its own.
// ASplashHitModifier has none, as it serves as a base for other kinds.
static const Engine::Described<PierceHitModifier> pierce;
static const Engine::Described<RedirectHitModifier> redirect;
static const Engine::Described<ReflectionHitModifier> reflection;
static const Engine::Described<SplitHitModifier> split;
static const Engine::Described<SplashDamageHitModifier> splash;
static const Engine::Described<NthAttackExplodeHitModifier> nthAttack;
static const Engine::Described<DelayedExplosionHitModifier> delayedExplosion;
static const Engine::Described<KnockBackHitModifier> knockBack;
static const Engine::Described<SpawnAreaEffectHitModifier> spawnArea;
static const Engine::Described<ApplyEffectHitModifier> applyEffect;
static const Engine::Described<ApplyEffectOnMultiHIt> multiHit;

}  // namespace Entities::Level
