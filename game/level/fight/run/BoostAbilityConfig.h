#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/stats/Fwd.h"
#include "framework/stats/modifiers/IModifierProvider.h"

namespace Entities::Level {

// The settings of the boost: the player holds a button to strengthen all towers for some seconds.
class BoostAbilityConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<BoostAbilityConfig>& type);

    float TotalDuration = 0;               // seconds of boost
    float TowerCooldownResetCooldown = 0;  // pressing the button also resets the cooldowns of all towers, but at most once in this number of seconds
    float FullRefillDuration = 30;         // seconds until an empty boost is full again
    std::shared_ptr<Orvo::Unlockables::IRequirement> UnlockRequirement;
    Orvo::Modifiers::ModifierList ModifiableVariables;  // bonuses while the button is held
};

}  // namespace Entities::Level
