#pragma once

#include "framework/core/game/AServiceManager.h"
#include "game/level/fight/units/IUnit.h"

namespace Engine {
struct RaycastHit;
enum class TriggerQuery : std::uint8_t;
}  // namespace Engine

namespace Entities::Level {

enum class WeaponRangeAreaType;

// Searches for colliders in a level. The results are in a shared buffer that the next search overwrites. Callers must copy them before
// they start a hit, because hits may search too.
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
    static Hits SphereCastSorted(const Engine::Vector3& origin, const Engine::Vector3& direction, float radius, float maxDistance, std::uint32_t mask,
                                 Engine::TriggerQuery triggers);

    // Replaces the content of results by the units that weapons can aim at, each once. The caller can start hits while it reads the list.
    static void GetTargetsInRange(const Engine::Vector3& centre, float range, std::uint32_t mask, std::vector<IDamageable*>& results);
    // Returns whether weapons can aim at the target. Returns true for null.
    static bool IsWeaponTarget(const IDamageable* target) { return !target || target->Targetability() == TargetabilityState::Targetable; }
    static IDamageable* TryGetDamageableFromCollider(const Engine::Collider& collider);
    static IDamageable* TryGetWeaponTargetFromCollider(const Engine::Collider& collider);

    static Engine::Vector3 GetRangeRoot(WeaponRangeAreaType rangeType, const IUnit* owner, const Engine::Vector3& weaponPosition);
    static float CalculateRealRange(float relative);
    // Returns the point at which a projectile with this speed meets the moving target.
    static Engine::Vector3 GetInterceptPosition(const IUnit& target, const Engine::Vector3& root, float projectileSpeed);
};

}  // namespace Entities::Level
