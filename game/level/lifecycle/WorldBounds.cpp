/*
 * Removes what reaches the edges of the world: projectiles at first touch, living enemies once
 * their position lies inside the bound.
 */
#include "game/level/lifecycle/WorldBounds.h"

#include "engine/Log.h"
#include "engine/physics/Rigidbody.h"
#include "engine/types/Type.h"
#include "game/level/projectiles/AProjectile.h"
#include "game/level/units/EnemyController.h"
#include "game/level/units/EnemyDefinition.h"

namespace Entities::Level {

void WorldProjectileBound::OnTriggerEnter(Engine::Collider&, Engine::Collider& other) {
    if (auto* projectile = other.GetComponent<AProjectile>()) projectile->DestroyProjectile(false);
}

// Checked while the contact lasts, since an enemy's collider touches the bound before its position
// is within it.
void WorldEnemyBound::OnTriggerStay(Engine::Collider& own, Engine::Collider& other) {
    Engine::Rigidbody* body = other.AttachedBody();
    auto* enemy = body ? body->GetComponent<EnemyController>() : nullptr;
    if (!enemy || !enemy->IsAlive()) return;
    // With a half extent of 10 on x, an enemy 12 from the centre is left alone, and at 9 it passes
    // this axis.
    Engine::Vector3 way = glm::abs(enemy->Position() - own.GetShape().centre), half = own.Extent();
    if (way.x > half.x || way.y > half.y || way.z > half.z) return;
    Engine::Log::Error(fmt::format("Enemy '{}' has reached world boundary and will be destroyed.", enemy->Definition().UniqueID()), enemy);
    enemy->TakeFinalDamage(enemy->CurrentHealth());
}

static const Engine::Described<WorldProjectileBound> projectiles;
static const Engine::Described<WorldEnemyBound> enemies;

}  // namespace Entities::Level
