#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// So many of one thing. Two rewards of the same class and thing may be given as one.
class IStackableReward : public IHasAmount {
public:
    // What makes it that thing and no other. None for one that stands alone.
    using Thing = std::vector<const void*>;
    virtual Thing StackedThing() const = 0;
    virtual void SetAmount(int amount) = 0;
};

// The parts of a reward, of which no two give the same thing. The reward itself stays as it is.
Reward StackRewards(const Reward& reward);

}  // namespace Orvo::Rewards
