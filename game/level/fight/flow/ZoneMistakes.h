#pragma once

#include <string>

#include "engine/Fwd.h"

namespace Entities::Level {

class SpawnZoneSelection;

// Reports a selection in which one direction has no zones, because it would allow the whole field. Also reports selected cells that a grid doesn't
// have.
void FindMistakesInZones(const SpawnZoneSelection& zones, const std::string& path, Engine::AssetReview& review);

}  // namespace Entities::Level
