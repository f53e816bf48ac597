#pragma once

#include "game/level/fight/area_effects/AAreaEffect.h"

namespace Entities::Level {

class AProjectile;

// Brings an area into the level that goes where its carrier goes, until either ends.
AAreaEffect* AttachAreaEffect(const CarriedAreaEffect& carried, AProjectile& carrier);

}  // namespace Entities::Level
