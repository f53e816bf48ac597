#pragma once

#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/level/fight/run/GameplayGlobalData.h"

namespace Entities::Level {

// Among the receivers of modifiers it has the health that the player's hero would have in a level.
class HeroOnPaper : public WithStats<Engine::Tracked, Stat<IMaxHealthVariableOwner>>, public IPlayerVariableOwner {
public:
    HeroOnPaper() {
        if (auto* gameplay = GameplayGlobalData::Instance()) MaxHealth().SetBaseValue(static_cast<float>(gameplay->BasePlayerMaxHealth));
    }
};

}  // namespace Entities::Level
