#pragma once

#include "game/level/fight/attributes/StatOwners.h"

namespace Entities::Level {

// Stats of the player that belong to no unit and no tower.
class PlayerVariables : public Engine::Tracked, public IBuildAreaVariableOwner, public IRunCoinGainVariableOwner, public IFreeRerollVariableOwner {
public:
    // So many of the places that lie under rubble are clear for him.
    Orvo::Modifiers::IntModifiableVariable& BuildArea() override { return _buildArea; }
    // How many second looks at his cards cost nothing, beside those of every night.
    Orvo::Modifiers::IntModifiableVariable& FreeReroll() override { return _freeReroll; }
    Orvo::Modifiers::FloatModifiableVariable& RunCoinGain() override { return _runCoinGain; }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {&_buildArea, &_runCoinGain, &_freeReroll}; }

    // Parts of a coin add up until they are a whole one.
    int MultiplyRunCoins(int amount) {
        float gain = _runCoinGain * static_cast<float>(amount) + std::exchange(_excessCoins, 0);
        float whole = std::floor(gain);
        _excessCoins = gain - whole;
        return static_cast<int>(whole);
    }

private:
    Orvo::Modifiers::IntModifiableVariable _buildArea{0};
    Orvo::Modifiers::FloatModifiableVariable _runCoinGain{1};
    Orvo::Modifiers::IntModifiableVariable _freeReroll{0};
    float _excessCoins = 0;
};

}  // namespace Entities::Level
