#pragma once

#include "framework/core/game/AServiceManager.h"
#include "game/level/fight/units/IUnit.h"

namespace Engine {
class Collider;
struct RaycastHit;
enum class TriggerQuery : std::uint8_t;
}  // namespace Engine

namespace Entities::Level {

enum class WeaponRangeAreaType;

// What weapons, projectiles and areas ask of the bodies in a level. An answer lies in a shared buffer until the next
// question of its kind: whoever starts a hit while reading it copies it first.
class CombatUtility : public Orvo::Core::AServiceManager<CombatUtility> {
public:
    static constexpr int MaxColliders = 128;
    static constexpr int MaxHits = 64;
    using Colliders = std::span<Engine::Collider* const>;
    using Hits = std::span<const Engine::RaycastHit>;

    static Colliders OverlapSphere(const Engine::Vector3& centre, float radius, std::uint32_t mask, Engine::TriggerQuery triggers);
    static Colliders OverlapCapsule(const Engine::Vector3& from, const Engine::Vector3& to, float radius, std::uint32_t mask,
                                    Engine::TriggerQuery triggers);
    static Hits Raycast(const Engine::Vector3& origin, const Engine::Vector3& direction, float maxDistance, std::uint32_t mask,
                        Engine::TriggerQuery triggers);
    static Hits SphereCastSorted(const Engine::Vector3& origin, const Engine::Vector3& direction, float radius, float maxDistance,
                                 std::uint32_t mask, Engine::TriggerQuery triggers);

    // Each unit once. The list is the caller's, so hits may follow.
    static void GetTargetsInRange(const Engine::Vector3& centre, float range, std::uint32_t mask, std::vector<IDamageable*>& results);
    // Whether weapons may aim at it; true for none.
    static bool IsWeaponTarget(const IDamageable* target) { return !target || target->Targetability() == TargetabilityState::Targetable; }
    static IDamageable* TryGetDamageableFromCollider(const Engine::Collider& collider);
    static IDamageable* TryGetWeaponTargetFromCollider(const Engine::Collider& collider);

    static Engine::Vector3 GetRangeRoot(WeaponRangeAreaType rangeType, const IUnit* owner,
                                        const Engine::Vector3& weaponPosition);
    static float CalculateRealRange(float relative);
    // Where to shoot so that a projectile of this speed and the target meet.
    static Engine::Vector3 GetInterceptPosition(const IUnit& target, const Engine::Vector3& root, float projectileSpeed);
};

}  // namespace Entities::Level
