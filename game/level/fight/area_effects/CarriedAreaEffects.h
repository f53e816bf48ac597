#pragma once

#include "game/level/fight/area_effects/AAreaEffect.h"

namespace Entities::Level {

class AProjectile;

// Creates an area that moves with the projectile. carried defines whether the area ends with the projectile or stays where it ended.
AAreaEffect* AttachAreaEffect(const CarriedAreaEffect& carried, AProjectile& carrier);

}  // namespace Entities::Level
