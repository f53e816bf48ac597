#pragma once

#include <cstdint>

#include "engine/Fwd.h"

namespace Entities::Level {

// Returns the layers of all enemies as a mask, or a full mask if no GameplayGlobalData defines them.
std::uint32_t EnemyLayers(const Engine::AssetReview& review);

}  // namespace Entities::Level
