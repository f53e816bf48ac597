#pragma once

#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/level/fight/run/GameplayGlobalData.h"

namespace Entities::Level {

// Among the receivers of modifiers it has the health that the player's hero would have in a level.
class HeroOnPaper : public Engine::Tracked, public IMaxHealthVariableOwner, public IPlayerVariableOwner {
public:
    HeroOnPaper() {
        if (auto* gameplay = GameplayGlobalData::Instance()) _maxHealth.SetBaseValue(static_cast<float>(gameplay->BasePlayerMaxHealth));
    }
    Orvo::Modifiers::FloatModifiableVariable& MaxHealth() override { return _maxHealth; }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {&_maxHealth}; }

private:
    Orvo::Modifiers::FloatModifiableVariable _maxHealth;
};

}  // namespace Entities::Level
