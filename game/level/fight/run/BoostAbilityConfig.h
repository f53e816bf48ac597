#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/stats/modifiers/IModifierProvider.h"

namespace Orvo::Unlockables {
class IRequirement;
}

namespace Entities::Level {

// How long the player can make his towers better by holding a button, and by how much.
class BoostAbilityConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<BoostAbilityConfig>& type);

    float TotalDuration = 0;               // seconds of boost
    float TowerCooldownResetCooldown = 0;  // seconds between two presses that reset the towers' cooldowns
    float FullRefillDuration = 30;         // seconds from nothing to all of it
    std::shared_ptr<Orvo::Unlockables::IRequirement> UnlockRequirement;
    Orvo::Modifiers::ModifierList ModifiableVariables;  // in force while it lasts
};

}  // namespace Entities::Level
