/*
 * Wraps the physics queries of a fight and turns the colliders they find into units that can be
 * damaged. Each query writes into one of two static buffers, one for overlaps and one for casts,
 * and returns a view of it, so a result is valid until the next query of the same kind.
 * GetTargetsInRange copies its units into the caller's list instead. The remaining functions
 * calculate ranges and aim points from the current level, the weapon's owner or the target.
 */
#include "game/level/fight/targeting/CombatUtility.h"

#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Entities::Level {

namespace {

// Shared by both overlap functions. Being static, the buffers spare an allocation per query, but
// also rule out queries from several threads at once.
Engine::Collider* Overlaps[CombatUtility::MaxColliders];
Engine::RaycastHit Casts[CombatUtility::MaxHits];

// Passes the result through unchanged. Debug builds also log an error if the buffer is full, which
// is the only sign that hits may be lost.
template <class Found>
Found Checked(Found targets, std::string_view query, std::size_t capacity) {
#ifndef NDEBUG
    if (targets.size() == capacity) {
        Debug::LogError(fmt::format("{} filled its {} hit buffer, further hits were dropped - raise the buffer size", query, capacity));
    }
#endif
    return targets;
}

CombatUtility::Colliders Overlap(const Engine::ColliderShape& shape, std::uint32_t mask, Engine::TriggerQuery triggers, std::string_view query) {
    return Checked(Engine::Physics::Overlap(shape, mask, Overlaps, triggers), query, std::size(Overlaps));
}

// A radius of 0 serves as a plain ray. The elements are mutable, unlike those of the public Hits,
// so that SphereCastSorted can reorder them.
std::span<Engine::RaycastHit> Cast(const Engine::Vector3& origin, const Engine::Vector3& direction, float radius, float maxDistance,
                                   std::uint32_t mask, Engine::TriggerQuery triggers, std::string_view query) {
    return Checked(Engine::Physics::SphereCast(origin, direction, radius, maxDistance, mask, Casts, triggers), query, std::size(Casts));
}

// Returns the unit on the collider's own object. Uses the stored owner if there is one, which is faster.
IDamageable* OwnDamageable(const Engine::Collider& collider) {
    if (auto* owner = collider.Owner<IDamageable>()) return owner;
    return collider.GetComponent<IDamageable>();
}

}  // namespace

CombatUtility::Colliders CombatUtility::OverlapSphere(const Engine::Vector3& centre, float radius, std::uint32_t mask,
                                                      Engine::TriggerQuery triggers) {
    return Overlap(Engine::ColliderShape::Sphere(centre, radius), mask, triggers, "OverlapSphere");
}

CombatUtility::Colliders CombatUtility::OverlapCapsule(const Engine::Vector3& from, const Engine::Vector3& to, float radius, std::uint32_t mask,
                                                       Engine::TriggerQuery triggers) {
    return Overlap(Engine::ColliderShape::Capsule(from, to, radius), mask, triggers, "OverlapCapsule");
}

CombatUtility::Hits CombatUtility::Raycast(const Engine::Vector3& origin, const Engine::Vector3& direction, float maxDistance, std::uint32_t mask,
                                           Engine::TriggerQuery triggers) {
    return Cast(origin, direction, 0, maxDistance, mask, triggers, "Raycast");
}

CombatUtility::Hits CombatUtility::SphereCastSorted(const Engine::Vector3& origin, const Engine::Vector3& direction, float radius, float maxDistance,
                                                    std::uint32_t mask, Engine::TriggerQuery triggers) {
    auto hits = Cast(origin, direction, radius, maxDistance, mask, triggers, "SphereCastSorted");
    // Sorts the shared buffer in place, nearest hit first.
    std::ranges::sort(hits, {}, &Engine::RaycastHit::Distance);
    return hits;
}

// Considers only the collider's own object or stored owner, and doesn't fall back to the rigidbody
// as TryGetDamageableFromCollider does.
void CombatUtility::GetTargetsInRange(const Engine::Vector3& centre, float range, std::uint32_t mask, std::vector<IDamageable*>& results) {
    results.clear();
    for (Engine::Collider* collider : OverlapSphere(centre, range, mask, Engine::TriggerQuery::Collide)) {
        IDamageable* target = OwnDamageable(*collider);
        // The null check must come first, because IsWeaponTarget accepts null. A unit with several
        // colliders in range is found several times, so duplicates are skipped.
        if (target && IsWeaponTarget(target) && !Engine::Holds(results, target)) results.push_back(target);
    }
}

// Tries the collider itself first, then the rigidbody it belongs to, which finds the unit if the
// collider is on a child object. Returns null if neither has one.
IDamageable* CombatUtility::TryGetDamageableFromCollider(const Engine::Collider& collider) {
    if (IDamageable* damageable = OwnDamageable(collider)) return damageable;
    Engine::Rigidbody* body = collider.AttachedBody();
    return body ? body->GetComponent<IDamageable>() : nullptr;
}

IDamageable* CombatUtility::TryGetWeaponTargetFromCollider(const Engine::Collider& collider) {
    IDamageable* target = TryGetDamageableFromCollider(collider);
    // IsWeaponTarget returns true for null, so a missing target also comes out as null here.
    return IsWeaponTarget(target) ? target : nullptr;
}

// A circle starts at the weapon, and so does a band without an owner. For a hero, a band starts at
// the scene's start point if there is one. In all other cases it starts at the front of the owner.
Engine::Vector3 CombatUtility::GetRangeRoot(WeaponRangeAreaType rangeType, const IUnit* owner, const Engine::Vector3& weaponPosition) {
    if (rangeType != WeaponRangeAreaType::Rectangle || !owner) return weaponPosition;
    LevelScene* scene = owner->Kind() == UnitKind::Hero ? CurrentLevel::Scene() : nullptr;
    if (Engine::Transform* start = scene ? scene->RectangleRangeStartPoint() : nullptr) return start->Position();
    return owner->GetFrontPosition();
}

// Scales a fraction of the arena to world units: 0.5 in an arena of size 20 gives 10. Without a
// battlefield the range is 0.
float CombatUtility::CalculateRealRange(float relative) {
    const Battlefield* field = CurrentLevel::Battlefield();
    return field ? field->ArenaSize * relative : 0;
}

// The flight time depends on the aim point and the aim point on the flight time, so both are
// refined in turns. At speed 10, a point 20 away takes 2 seconds. If the target will then be 24
// away, the next round uses 2.4 seconds.
Engine::Vector3 CombatUtility::GetInterceptPosition(const IUnit& target, const Engine::Vector3& root, float projectileSpeed) {
    constexpr int Iterations = 4;
    Engine::Vector3 aim = target.GetRandomTargetPosition(root);
    // Avoids a division by zero, and doesn't predict the movement of a dead target.
    if (projectileSpeed <= 0 || !target.IsAlive()) return aim;
    for (int i = 0; i < Iterations; ++i) aim = target.GetRandomTargetPositionInTime(root, glm::distance(root, aim) / projectileSpeed);
    return aim;
}

static const Engine::Described<CombatUtility> described;

}  // namespace Entities::Level
