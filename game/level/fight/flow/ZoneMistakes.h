#pragma once

#include <string>

#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// Reports a selection in which one direction has no zones, because it would allow the whole field. Also reports selected cells that a grid doesn't
// have.
void FindMistakesInZones(const SpawnZoneSelection& zones, const std::string& path, Engine::AssetReview& review);

}  // namespace Entities::Level
