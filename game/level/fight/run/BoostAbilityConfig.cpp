#include "game/level/fight/run/BoostAbilityConfig.h"

#include "engine/types/Type.h"
#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Entities::Level {

void BoostAbilityConfig::Describe(Engine::TypeBuilder<BoostAbilityConfig>& type) {
    type.Field("totalDuration", &BoostAbilityConfig::TotalDuration).FormerName("baseDuration");
    type.Field("towerCooldownResetCooldown", &BoostAbilityConfig::TowerCooldownResetCooldown);
    type.Field("fullRefillDuration", &BoostAbilityConfig::FullRefillDuration).FormerName("fullRefreshDuration");
    type.Field("unlockRequirement", &BoostAbilityConfig::UnlockRequirement);
    type.Field("modifiableVariables", &BoostAbilityConfig::ModifiableVariables);
}
static const Engine::Described<BoostAbilityConfig> described;

}  // namespace Entities::Level
