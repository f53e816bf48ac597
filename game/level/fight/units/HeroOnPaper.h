#pragma once

#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/level/fight/run/GameplayGlobalData.h"

namespace Entities::Level {

// Calculates the health that the hero would have in a level, outside of a level. Must be registered as a receiver of modifiers.
class HeroOnPaper : public WithStats<Engine::Tracked, Stat<IMaxHealthVariableOwner>>, public IPlayerVariableOwner {
public:
    HeroOnPaper() {
        if (auto* gameplay = GameplayGlobalData::Instance()) MaxHealth().SetBaseValue(static_cast<float>(gameplay->BasePlayerMaxHealth));
    }
};

}  // namespace Entities::Level
