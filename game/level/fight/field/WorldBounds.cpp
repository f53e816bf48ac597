/*
 * Handles contacts with the colliders at the edge of the arena. Projectiles end on first contact,
 * while enemies are examined again in each stay callback. Both enemy handlers go through
 * LivingEnemy, so dead enemies are ignored.
 */
#include "game/level/fight/field/WorldBounds.h"

#include "engine/physics/Rigidbody.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

void WorldProjectileBound::OnTriggerEnter(Engine::Collider&, Engine::Collider& other) {
    if (auto* projectile = other.GetComponent<AProjectile>()) projectile->DestroyProjectile(false);
}

static EnemyController* LivingEnemy(const Engine::Collider& collider) {
    Engine::Rigidbody* body = collider.AttachedBody();
    // Searches the attached body, not the collider itself, so a hit on a child collider also leads
    // to the enemy.
    auto* enemy = body ? body->GetComponent<EnemyController>() : nullptr;
    return enemy && enemy->IsAlive() ? enemy : nullptr;
}

void WorldEnemyBlocker::OnTriggerStay(Engine::Collider& ownCollider, Engine::Collider& other) {
    auto overlap = LivingEnemy(other) ? Engine::FindPenetration(other.GetShape(), ownCollider.GetShape()) : std::nullopt;
    if (!overlap) return;
    Engine::Vector3 outwards(overlap->direction.x, 0, overlap->direction.z);
    float length = glm::length(outwards);
    if (length <= 1e-5f) return;  // the enemy overlaps only vertically, so there is no direction along the ground
    outwards /= length;
    Engine::Rigidbody& body = *other.AttachedBody();
    // Moves by the full depth even if the direction was tilted: for (0.6, 0.8, 0) and a depth of
    // 0.5, the enemy moves 0.5 along x.
    body.SetPosition(body.Position() + outwards * overlap->depth);
    float outwardSpeed = glm::dot(body.Velocity, outwards);
    // Removes only the inward part: with outwards (1, 0, 0), a velocity of (-3, 0, 2) becomes (0,
    // 0, 2).
    if (outwardSpeed < 0) body.Velocity -= outwards * outwardSpeed;
}

void WorldEnemyBound::OnTriggerStay(Engine::Collider& ownCollider, Engine::Collider& other) {
    EnemyController* enemy = LivingEnemy(other);
    if (!enemy) return;
    Engine::Vector3 offset = glm::abs(enemy->Position() - ownCollider.GetShape().centre), half = ownCollider.Extent();
    // Tests the enemy's position, so an enemy whose collider merely touches the bound survives.
    if (offset.x > half.x || offset.y > half.y || offset.z > half.z) return;
    Debug::LogError(fmt::format("Enemy '{}' has reached world boundary and will be destroyed.", enemy->Definition().UniqueID()), enemy);
    enemy->TakeFinalDamage(enemy->CurrentHealth());
}

static const Engine::Described<WorldProjectileBound, WorldEnemyBound, WorldEnemyBlocker> described;

}  // namespace Entities::Level
