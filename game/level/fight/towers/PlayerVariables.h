#pragma once

#include "game/level/fight/attributes/StatOwners.h"

namespace Entities::Level {

// Stats of the player that belong to no unit and no tower.
class PlayerVariables : public WithStats<Engine::Tracked,
                                         Stat<IBuildAreaVariableOwner>,   // so many of the places that lie under rubble are clear for him
                                         Stat<IFreeRerollVariableOwner>,  // second looks at his cards that cost nothing, beside those of every night
                                         Stat<IRunCoinGainVariableOwner, 1>> {
public:
    // Parts of a coin add up until they are a whole one.
    int MultiplyRunCoins(int amount) {
        float gain = RunCoinGain() * static_cast<float>(amount) + std::exchange(_excessCoins, 0);
        float whole = std::floor(gain);
        _excessCoins = gain - whole;
        return static_cast<int>(whole);
    }

private:
    float _excessCoins = 0;
};

}  // namespace Entities::Level
