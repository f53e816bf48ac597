#pragma once

#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

// One number by which players compare towers: what its weapon deals in ten seconds, and more of it at higher tiers.
int TowerPower(ATowerDefinition& tower, int tier);

}  // namespace Entities::Level
