#pragma once

#include "framework/core/numbers/AFunction.h"
#include "framework/economy/rewards/ARewardGenerator.h"

// The data of player levels.
namespace Entities::Profile {

// Defines the price of each level in experience.
class ProfileLvlUpCost : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ProfileLvlUpCost>& type);
    // Returns the price of the step from the previous level to this one. 0 means that the level can't be reached.
    int GetPrice(int level) const;

private:
    float _roundToNearest = 5;
    std::shared_ptr<Utils::AFunction> _priceFunction;
};

// Defines the rewards of each level, in addition to unlocked towers. The reward generators get the player's level as the tier, so that rewards can
// grow with it.
class ProfileLvlUpRewardsConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ProfileLvlUpRewardsConfig>& type);
    Orvo::Rewards::Reward GenerateRewards(int level) const;

private:
    std::vector<Engine::Ref<Orvo::Rewards::ARewardGenerator>> _rewardGenerators;
};

}  // namespace Entities::Profile
