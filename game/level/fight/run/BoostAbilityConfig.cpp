/*
 * Registers the boost's settings with the type system, so that they can be filled from data.
 */
#include "game/level/fight/run/BoostAbilityConfig.h"

#include "engine/types/Type.h"
#include "framework/stats/modifiers/IModifier.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Entities::Level {

void BoostAbilityConfig::Describe(Engine::TypeBuilder<BoostAbilityConfig>& type) {
    using Self = BoostAbilityConfig;
    // Data that still uses the earlier name baseDuration keeps filling this field.
    type.Field<&Self::TotalDuration>().FormerName("baseDuration");
    type.Field<&Self::TowerCooldownResetCooldown>();
    type.Field<&Self::FullRefillDuration>().FormerName("fullRefreshDuration");
    type.Fields<&Self::UnlockRequirement, &Self::ModifiableVariables>();
}

}  // namespace Entities::Level
