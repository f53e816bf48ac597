#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// A reward with an amount. Two rewards of the same class with the same StackedThing can be combined into one.
class IStackableReward : public IHasAmount {
public:
    // Identifies the item, for example by the address of its definition. Empty if the reward can't be combined with others.
    using Thing = std::vector<const void*>;
    virtual Thing StackedThing() const = 0;
    virtual void SetAmount(int amount) = 0;
};

// Returns the parts of a reward, with equal items combined. The original reward isn't changed.
Reward StackRewards(const Reward& reward);

}  // namespace Orvo::Rewards
