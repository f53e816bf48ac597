#pragma once

#include <string>

#include "engine/Fwd.h"

namespace Entities::Level {

class SpawnZoneSelection;

// Reports zones that mean the whole field by mistake, and cells that a grid doesn't have.
void FindMistakesInZones(const SpawnZoneSelection& zones, const std::string& path, Engine::AssetReview& review);

}  // namespace Entities::Level
