/*
 * Registers the prices as "shards" with a minimum of 0, which keeps them apart from the -1
 * returned for an invalid level.
 */
#include "game/meta/skins/HeroUpgradingConfig.h"

#include "engine/types/Type.h"

namespace Entities::Skins {

void HeroUpgradingConfig::Describe(Engine::TypeBuilder<HeroUpgradingConfig>& type) {
    type.Field("shards", &HeroUpgradingConfig::_currencyCosts).AtLeast(0);
}

}  // namespace Entities::Skins
