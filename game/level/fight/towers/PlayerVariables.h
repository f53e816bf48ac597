#pragma once

#include "game/level/fight/attributes/StatOwners.h"

namespace Entities::Level {

// Stats of the player that don't belong to a unit or a tower.
class PlayerVariables : public WithStats<Engine::Tracked,
                                         Stat<IBuildAreaVariableOwner>,   // number of cells under rubble that are unlocked at the start
                                         Stat<IFreeRerollVariableOwner>,  // additional free rerolls of cards in each run
                                         Stat<IRunCoinGainVariableOwner, 1>> {
public:
    // Multiplies amount by the player's bonus for coins. Returns a whole number, and adds the fraction to the result of the next call.
    int MultiplyRunCoins(int amount) {
        float gain = RunCoinGain() * static_cast<float>(amount) + std::exchange(_excessCoins, 0);
        float wholeCoins = std::floor(gain);
        _excessCoins = gain - wholeCoins;
        return static_cast<int>(wholeCoins);
    }

private:
    float _excessCoins = 0;
};

}  // namespace Entities::Level
