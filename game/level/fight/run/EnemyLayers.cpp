/*
 * Searches the reviewed assets for the settings that define the enemy layers and combines both
 * masks into one.
 */
#include "game/level/fight/run/EnemyLayers.h"

#include "engine/content/AssetReview.h"
#include "engine/content/Assets.h"
#include "framework/core/scene/GlobalLayerMask.h"
#include "game/level/fight/run/GameplayGlobalData.h"

namespace Entities::Level {

std::uint32_t EnemyLayers(const Engine::AssetReview& review) {
    for (const auto& [asset, name] : review.All()) {
        auto* rules = Engine::AssetAs<GameplayGlobalData>(asset);
        // Settings with only one of the masks are skipped, since their result would lack a kind of
        // enemy.
        if (rules && rules->GroundEnemyLayerMask && rules->FlyingEnemyLayerMask)
            return rules->GroundEnemyLayerMask->Mask() | rules->FlyingEnemyLayerMask->Mask();
    }
    return ~0u;
}

}  // namespace Entities::Level
