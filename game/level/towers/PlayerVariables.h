#pragma once

#include "game/level/attributes/StatOwners.h"

namespace Entities::Level {

// Stats of the player that belong to no unit and no tower.
class PlayerVariables : public Engine::Tracked, public IBuildAreaVariableOwner, public IRunCoinGainVariableOwner {
public:
    Orvo::Modifiers::IntModifiableVariable& BuildArea() override { return _buildArea; }
    Orvo::Modifiers::FloatModifiableVariable& RunCoinGain() override { return _runCoinGain; }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {&_buildArea, &_runCoinGain}; }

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
    float _excessCoins = 0;
};

}  // namespace Entities::Level
