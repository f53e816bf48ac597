#pragma once

#include "game/level/fight/area_effects/AAreaEffect.h"

namespace Entities::Level {

class AProjectile;

// Creates an area that moves with the projectile until either of them ends.
AAreaEffect* AttachAreaEffect(const CarriedAreaEffect& carried, AProjectile& carrier);

}  // namespace Entities::Level
