/*
 * Implements the rules by which weapons choose a target. Most resolvers give each enemy in the
 * run's EnemyField a score and let FindBest return the lowest one that passes the filter; the
 * random and distributing resolvers walk the field themselves. Others return the player, a fixed
 * point or the choice of a nested resolver. Nearly all of them hold only settings, but
 * DistributeEnemyResolver remembers the enemies fired at until the burst ends, so it depends on
 * HandleTargetFiredAt and HandleBurstEnded being called. TargetClaimRegistry separately records
 * which weapon has claimed which target.
 */
#include "game/level/fight/targeting/TargetResolvers.h"

#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/objects/Fetch.h"
#include "engine/physics/Physics.h"
#include "engine/types/Type.h"
#include "framework/saving/variables/AVariable.h"
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/targeting/ManualAimTarget.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

using Engine::Vector3;

namespace {

// A first check that uses only the field's data and the filter's reach and centre. Passing it
// isn't final: IsAccepted still runs the filter itself. Without a filter, being targetable is
// enough.
bool MayBeAccepted(const EnemyField& field, int i, const TargetFilter* filter) {
    return field.Entries()[i].IsTargetable() && (!filter || field.MayBeWithin(i, filter->reach, filter->centre));
}
bool IsAccepted(const EnemyField& field, int i, const TargetFilter* filter) {
    return MayBeAccepted(field, i, filter) && (!filter || (*filter)(*field.Enemies()[i]));
}

// Returns the targetable enemy with the lowest score. If several have the same score, returns the one that spawned first.
template <class Score>
IUnit* FindBest(RunInstance& run, const TargetFilter* filter, Score score) {
    // Entries and Enemies are parallel: index i means the same enemy in both.
    const EnemyField& field = run.Enemies();
    std::span entries = field.Entries();
    EnemyController* best = nullptr;
    float bestScore = std::numeric_limits<float>::infinity();
    for (int i = 0; i < std::ssize(entries); ++i) {
        // Compares the scores first, because it's the fastest check and excludes most enemies.
        float enemyScore = score(entries[i], *field.Enemies()[i]);
        // With >=, a later enemy with an equal score can't replace the earlier one. It also
        // rejects a score of infinity, because bestScore starts there, so a score function can
        // return infinity to exclude an enemy.
        if (enemyScore >= bestScore || !IsAccepted(field, i, filter)) continue;
        best = field.Enemies()[i];
        bestScore = enemyScore;
    }
    return best;
}

// Saves the square root. The order stays the same, as distances 3 and 4 become 9 and 16, but sums
// with other values must be scaled for squares.
float SquaredDistance(const Vector3& a, const Vector3& b) { return glm::dot(a - b, a - b); }

template <class List>
auto PickRandom(const List& list) {
    // The upper bound is exclusive: a list of 3 gives an index from 0 to 2. An empty list gives a
    // default value, which is null for pointers.
    return list.empty() ? typename List::value_type() : list[Engine::Random::Range(0, static_cast<int>(list.size()))];
}

}  // namespace

IUnit* ClosestEnemyResolver::GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) {
    Vector3 position = owner.GetTransform().Position();
    return FindBest(run, filter, [&](const EnemyField::Entry& entry, auto&) { return SquaredDistance(entry.position, position); });
}

IUnit* FurthestEnemyResolver::GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) {
    Vector3 position = owner.GetTransform().Position();
    // Negated because FindBest looks for the lowest score: distances 3 and 5 give -9 and -25, so
    // the enemy at 5 wins.
    return FindBest(run, filter, [&](const EnemyField::Entry& entry, auto&) { return -SquaredDistance(entry.position, position); });
}

IUnit* ClosestPriorityEnemyResolver::GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) {
    // Each priority step is worth 1000 units of squared distance. Priority 2 at distance 20 scores
    // 400 - 2000 = -1600 and beats priority 1 at distance 5 with 25 - 1000 = -975.
    constexpr float PriorityBase = -1000;
    Vector3 position = owner.GetTransform().Position();
    return FindBest(run, filter,
                    [&](const EnemyField::Entry& entry, auto&) { return SquaredDistance(entry.position, position) + PriorityBase * entry.priority; });
}

IUnit* StrongestEnemyResolver::GetTargetByFilter(RunInstance& run, AAttachmentController&, const TargetFilter* filter) {
    // Compares the health stored in the entry, not its share of the maximum: 80 of 400 beats 50 of
    // 50.
    return FindBest(run, filter, [](const EnemyField::Entry& entry, auto&) { return -entry.health; });
}

// Scores by the share of health that is left: 30 of 120 gives 0.25 and is chosen before 20 of 40
// with 0.5, although 20 is less.
IUnit* WeakestEnemyResolver::GetTargetByFilter(RunInstance& run, AAttachmentController&, const TargetFilter* filter) {
    const EnemyField& field = run.Enemies();
    return FindBest(run, filter, [&](const EnemyField::Entry& entry, EnemyController& enemy) {
        // Recovers the index from the entry's address. This works only because FindBest passes a
        // reference into the field's own array; a copied entry would give a meaningless index.
        auto i = static_cast<int>(&entry - field.Entries().data());
        // Only the maximum health of near enemies is loaded, because it isn't stored in the field.
        if (!MayBeAccepted(field, i, filter)) return std::numeric_limits<float>::infinity();
        // Index of an enemy that the loop reaches 8 steps later; its data are already loaded into the CPU cache.
        int next = i + 8;
        // The last 8 enemies have no enemy 8 steps ahead, so the index is checked before it's
        // used.
        if (next < field.Count())
            Engine::Prefetch(&field.Enemies()[next]->AUnitController::MaxHealth(), sizeof(Orvo::Modifiers::FloatModifiableVariable));
        // The qualified name calls this implementation directly, without virtual dispatch.
        return entry.health / enemy.AUnitController::MaxHealth();
    });
}

IUnit* ClosestEnemyOnAxisResolver::GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) {
    auto axis = static_cast<int>(AxisToCheck);
    // AxisToCheck is filled from data and may hold a number outside the enum, which must not be
    // used as a vector index.
    if (axis < 0 || axis > 2) return nullptr;
    float position = owner.GetTransform().Position()[axis];
    // Enemies on both sides count alike: from position 4, an enemy at 6 (distance 2) wins over one
    // at 1 (distance 3).
    return FindBest(run, filter, [&](const EnemyField::Entry& entry, auto&) { return std::abs(entry.position[axis] - position); });
}

IUnit* RandomEnemyResolver::GetTargetByFilter(RunInstance& run, AAttachmentController&, const TargetFilter* filter) {
    const EnemyField& field = run.Enemies();
    EnemyController* picked = nullptr;
    int count = 0;
    for (int i = 0; i < field.Count(); ++i) {
        if (!IsAccepted(field, i, filter)) continue;
        // Picks evenly in one pass without a list: the k-th accepted enemy replaces the pick with
        // a chance of 1/k. Of three enemies, the first stays with 1/2 * 2/3 = 1/3, like the
        // others. The first accepted enemy is always taken, so the result is null only if none is
        // accepted.
        if (Engine::Random::Range(0, ++count) == 0) picked = field.Enemies()[i];
    }
    return picked;
}

IUnit* RandomEnemyWithEffectResolver::GetTargetByFilter(RunInstance& run, AAttachmentController&, const TargetFilter* filter) {
    // The lists are members so that their memory is reused between calls; they hold nothing that
    // the next call needs.
    _withEffect.clear();
    _withoutEffect.clear();
    const EnemyField& field = run.Enemies();
    for (int i = 0; i < field.Count(); ++i) {
        EnemyController* enemy = field.Enemies()[i];
        if (!IsAccepted(field, i, filter)) continue;
        // An enemy without an effects controller counts as not having the effect. If no effect
        // type is set, this goes for all enemies, and OnlyWith then finds none.
        EffectsController* effects = enemy->EffectsController();
        (effects && _effectType && effects->IsEffectActive(*_effectType) ? _withEffect : _withoutEffect).push_back(enemy);
    }
    switch (_effectRule) {
        case EffectRule::PreferWith: return PickRandom(_withEffect.empty() ? _withoutEffect : _withEffect);
        case EffectRule::PreferWithout: return PickRandom(_withoutEffect.empty() ? _withEffect : _withoutEffect);
        case EffectRule::OnlyWith: return PickRandom(_withEffect);
        case EffectRule::OnlyWithout: return PickRandom(_withoutEffect);
    }
    // Reached only if _effectRule holds a number outside the enum.
    return nullptr;
}

IUnit* PlayerTargetResolver::GetTargetByFilter(RunInstance& run, AAttachmentController&, const TargetFilter* filter) {
    PlayerController* player = run.Player();
    // Only the filter is asked here; there is no check for being targetable, unlike for enemies.
    return player && (!filter || (*filter)(*player)) ? player : nullptr;
}

std::shared_ptr<ITargetResolver> DistributeEnemyResolver::GetCopy() const {
    auto copy = std::make_shared<DistributeEnemyResolver>(*this);
    // The copy is for another user, so it must not skip enemies that this resolver has already
    // hit.
    copy->_hitEnemies.clear();
    copy->_candidates.clear();
    return copy;
}

IUnit* DistributeEnemyResolver::GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) {
    auto* ranged = Engine::As<RangedWeaponController>(&owner);
    const Engine::Transform& aiming = ranged ? *ranged->RotationObject() : owner.GetTransform();
    // With equal orderings, the second sort would change nothing, so a burst is then treated like
    // a single shot.
    bool isInBurst = ranged && ranged->IsBurstInProgress() && _orderingDuringBurst != _initialOrdering;
    // Angles and lines of sight cost a raycast per enemy, so they are computed only if the
    // ordering that is applied last uses them.
    bool needsAngles = (isInBurst ? _orderingDuringBurst : _initialOrdering) == TargetPriorityOrdering::ClosestByAngle;
    Vector3 position = owner.GetTransform().Position(), ahead = aiming.Forward();
    Vector3 muzzle(0);  // relative to the weapon's position and direction
    // Turning the offset back by the weapon's rotation makes it independent of where the weapon
    // points now. Below, it's turned towards each enemy, which gives the place of the muzzle if
    // the weapon were aiming at that enemy.
    if (ranged) muzzle = glm::inverse(aiming.Rotation()) * (ranged->ShootOriginAt(0)->Position() - aiming.Position());
    _candidates.clear();
    const EnemyField& field = run.Enemies();
    for (int i = 0; i < field.Count(); ++i) {
        const EnemyField::Entry& entry = field.Entries()[i];
        EnemyController* enemy = field.Enemies()[i];
        if (!IsAccepted(field, i, filter)) continue;
        Vector3 offset = entry.position - position;
        float length = glm::length(offset);
        PotentialTarget candidate{enemy, length, 0, true};
        if (needsAngles) {
            // Rounding can push the dot product slightly above 1, where acos gives NaN, and NaN
            // would break the sort's ordering. An enemy at the weapon's own position keeps the
            // angle 0, which avoids a division by zero.
            if (length > 1e-5f) candidate.angle = std::acos(std::clamp(glm::dot(ahead, offset / length), -1.0f, 1.0f));
            if (_requireLineOfSight)
                candidate.hasLineOfSight = HasLineOfSight(aiming.Position() + Engine::LookRotation(offset) * muzzle, *enemy, run.ArenaSize);
        }
        _candidates.push_back(candidate);
    }
    if (_candidates.empty()) return nullptr;
    Sort(_initialOrdering);
    // The sort is stable, so the initial ordering still decides between equal candidates. With the
    // defaults, the nearer of two enemies at the same angle comes first.
    if (isInBurst) Sort(_orderingDuringBurst);
    auto isNew = [this](const PotentialTarget& candidate) { return std::ranges::find(_hitEnemies, UnitRef(candidate.target)) == _hitEnemies.end(); };
    auto picked = std::ranges::find_if(_candidates, isNew);
    if (picked != _candidates.end()) return picked->target;
    // All candidates have been hit, so a new round begins. With enemies A and B in this order,
    // three shots go to A, B and A again, provided that each shot is reported through
    // HandleTargetFiredAt.
    _hitEnemies.clear();
    return _candidates.front().target;
}

bool DistributeEnemyResolver::HasLineOfSight(const Vector3& muzzle, const EnemyController& enemy, float range) const {
    Vector3 offset = enemy.Position() - muzzle;
    // The check is flat: the ray runs at the enemy's height, so a difference in height between
    // muzzle and enemy doesn't matter.
    offset.y = 0;
    float length = glm::length(offset);
    if (length < 1e-5f) return true;
    Vector3 from(muzzle.x, enemy.Position().y, muzzle.z);
    // Only the enemy's own layer is tested, so objects on other layers don't block the view. Layer
    // 3, for example, gives the mask 8.
    auto hit = Engine::Physics::RaycastNearest(from, offset / length, range, 1u << enemy.GetObject().Layer(), Engine::TriggerQuery::Collide);
    // The view is blocked only if the nearest hit belongs to something else. Hitting nothing
    // within the range counts as a clear view.
    return !hit || hit->Collider->GetObject().IsUnder(enemy.GetObject());
}

void DistributeEnemyResolver::Sort(TargetPriorityOrdering ordering) {
    std::ranges::stable_sort(_candidates, [&](const PotentialTarget& a, const PotentialTarget& b) {
        if (ordering == TargetPriorityOrdering::Closest) return a.distance < b.distance;
        if (ordering == TargetPriorityOrdering::Furthest) return a.distance > b.distance;
        // A blocked enemy is moved back, not excluded: one at 10 degrees without a clear view
        // comes after one at 90 degrees with it, but can still be chosen if it's the only one.
        return a.hasLineOfSight != b.hasLineOfSight ? a.hasLineOfSight : a.angle < b.angle;
    });
}

void StaticTargetResolver::Initialize(RunInstance&, AAttachmentController& owner) {
    // Made a child of the weapon's object, which is what ties the point to the weapon.
    auto& object = Engine::StageObject::Create(owner.Name() + "_StaticTarget", &owner.GetObject());
    object.GetTransform().SetPosition(owner.GetTransform().Position() + _targetOffset);
    // FollowStraightAheadOf is never called on it, so its aim point is simply its own position.
    _currentTarget = &object.AddComponent<ManualAimTarget>();
}

void StaticTargetResolver::Terminate() {
    if (_currentTarget) Engine::Destroy(&_currentTarget->GetObject());
}

// The filter is ignored, so the point is returned even if it's out of reach.
IUnit* StaticTargetResolver::GetTargetByFilter(RunInstance&, AAttachmentController&, const TargetFilter*) { return _currentTarget.Get(); }

ITargetResolver* ToggledTargetResolver::Active() const {
    // Read again on each call, so a changed setting takes effect with the next request. Without a
    // variable, the off resolver is used; the result is null if the chosen resolver isn't set.
    return (_toggleVariable && _toggleVariable->GetValue() ? _resolverWhenOn : _resolverWhenOff).get();
}

void ToggledTargetResolver::Initialize(RunInstance& run, AAttachmentController& owner) {
    // Both are initialized, not only the active one, because the setting can change while the
    // weapon is in use.
    if (_resolverWhenOff) _resolverWhenOff->Initialize(run, owner);
    if (_resolverWhenOn) _resolverWhenOn->Initialize(run, owner);
}
void ToggledTargetResolver::Terminate() {
    if (_resolverWhenOff) _resolverWhenOff->Terminate();
    if (_resolverWhenOn) _resolverWhenOn->Terminate();
}
IUnit* ToggledTargetResolver::GetTargetByFilter(RunInstance& run, AAttachmentController& owner, const TargetFilter* filter) {
    return Active() ? Active()->GetTargetByFilter(run, owner, filter) : nullptr;
}
void ToggledTargetResolver::HandleTargetFiredAt(RunInstance& run, AAttachmentController& owner, IDamageable& target) {
    if (Active()) Active()->HandleTargetFiredAt(run, owner, target);
}
void ToggledTargetResolver::HandleBurstEnded(RunInstance& run, AAttachmentController& owner) {
    if (Active()) Active()->HandleBurstEnded(run, owner);
}
bool ToggledTargetResolver::IsReadyToDisplayAimPreview() const { return Active() && Active()->IsReadyToDisplayAimPreview(); }
bool ToggledTargetResolver::ShouldRotateTowardsTargetInstantly() const { return Active() && Active()->ShouldRotateTowardsTargetInstantly(); }

std::shared_ptr<ITargetResolver> ToggledTargetResolver::GetCopy() const {
    // The copy constructor shares the nested resolvers, so they are replaced by copies of their
    // own. Otherwise two weapons would share state such as the hit enemies of a
    // DistributeEnemyResolver.
    auto copy = std::make_shared<ToggledTargetResolver>(*this);
    if (_resolverWhenOff) copy->_resolverWhenOff = _resolverWhenOff->GetCopy();
    if (_resolverWhenOn) copy->_resolverWhenOn = _resolverWhenOn->GetCopy();
    return copy;
}

bool TargetClaimRegistry::IsClaimedByOther(const AAttachmentController& owner, const IUnit& target) const {
    // A weapon's own claim doesn't count, so it can keep its target.
    return IsClaimable(&target) && std::ranges::any_of(_claims, [&](const TargetClaim& claim) {
               return claim.owner && claim.owner.Get() != &owner && claim.target == &target;
           });
}

void TargetClaimRegistry::Claim(AAttachmentController& owner, IUnit* target) {
    // Releasing first leaves at most one claim per weapon. If the new target can't be claimed, the
    // weapon ends up with none.
    Release(owner);
    if (!IsClaimable(target)) return;
    // Claims of vanished weapons and dead targets are removed only here, so the list can hold
    // outdated ones between calls.
    std::erase_if(_claims, [](const TargetClaim& claim) { return !claim.owner || !claim.target || !claim.target->IsAlive(); });
    _claims.push_back({&owner, target});
}

void TargetClaimRegistry::Release(const AAttachmentController& owner) {
    std::erase_if(_claims, [&](const TargetClaim& claim) { return claim.owner == &owner; });
}

// The name passed to SaveName is the class name itself, so renaming a class in this list also
// changes that name.
#define SIMPLE_RESOLVER(name)                                                                                                                        \
    void name::Describe(Engine::TypeBuilder<name>& type) { type.SaveName(#name); }                                                                   \
    static const Engine::Described<name> described##name;
SIMPLE_RESOLVER(ClosestEnemyResolver)
SIMPLE_RESOLVER(FurthestEnemyResolver)
SIMPLE_RESOLVER(ClosestPriorityEnemyResolver)
SIMPLE_RESOLVER(StrongestEnemyResolver)
SIMPLE_RESOLVER(WeakestEnemyResolver)
SIMPLE_RESOLVER(RandomEnemyResolver)
SIMPLE_RESOLVER(PlayerTargetResolver)
#undef SIMPLE_RESOLVER

void ClosestEnemyOnAxisResolver::Describe(Engine::TypeBuilder<ClosestEnemyOnAxisResolver>& type) {
    type.Field<&ClosestEnemyOnAxisResolver::AxisToCheck>();
}
void RandomEnemyWithEffectResolver::Describe(Engine::TypeBuilder<RandomEnemyWithEffectResolver>& type) {
    type.SaveName("RandomEnemyWithEffectResolver");
    type.Fields<&RandomEnemyWithEffectResolver::_effectType, &RandomEnemyWithEffectResolver::_effectRule>();
}
void DistributeEnemyResolver::Describe(Engine::TypeBuilder<DistributeEnemyResolver>& type) {
    type.SaveName("DistributeEnemyResolver");
    type.Fields<&DistributeEnemyResolver::_requireLineOfSight, &DistributeEnemyResolver::_initialOrdering,
                &DistributeEnemyResolver::_orderingDuringBurst>();
}
void StaticTargetResolver::Describe(Engine::TypeBuilder<StaticTargetResolver>& type) { type.Field<&StaticTargetResolver::_targetOffset>(); }
void ToggledTargetResolver::Describe(Engine::TypeBuilder<ToggledTargetResolver>& type) {
    const char* message = "The weapon can't shoot in this state. Set a resolver, such as { \"$type\": \"ClosestEnemyResolver\" }.";
    type.Field<&ToggledTargetResolver::_resolverWhenOff>().Needed(message);
    type.Field<&ToggledTargetResolver::_resolverWhenOn>().Needed(message);
    // Carries no message, unlike the two resolvers, because Active treats a missing variable as
    // off.
    type.Field<&ToggledTargetResolver::_toggleVariable>();
}

}  // namespace Entities::Level
