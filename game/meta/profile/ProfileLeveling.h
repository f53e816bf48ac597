#pragma once

#include "framework/core/numbers/AFunction.h"
#include "framework/economy/rewards/ARewardGenerator.h"

// What designers set of the player's levels.
namespace Entities::Profile {

// How much experience each level costs.
class ProfileLvlUpCost : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ProfileLvlUpCost>& type);
    // Of reaching that level from the one before. Below 1 there is none to be reached.
    int GetPrice(int level) const;

private:
    float _roundToNearest = 5;
    std::shared_ptr<Utils::AFunction> _priceFunction;
};

// What each level brings, beside the towers that it unlocks. The generators find the level as the tier of their context.
class ProfileLvlUpRewardsConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<ProfileLvlUpRewardsConfig>& type);
    Orvo::Rewards::Reward GenerateRewards(int level) const;

private:
    std::vector<Engine::Ref<Orvo::Rewards::ARewardGenerator>> _rewardGenerators;
};

}  // namespace Entities::Profile
