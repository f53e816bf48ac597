#pragma once

#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

// Returns a number that players use to compare towers: the damage of the tower's weapon in ten seconds with all bonuses, multiplied at
// higher tiers. A tower without a weapon has a fixed number instead of the damage.
int TowerPower(ATowerDefinition& tower, int tier);

}  // namespace Entities::Level
