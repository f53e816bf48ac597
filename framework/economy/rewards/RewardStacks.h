#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// So many of one thing. Two rewards of the same class and thing may be given as one.
class IStackableReward : public IHasAmount {
public:
    virtual const void* StackedThing() const = 0;  // none for one that stands alone
    virtual void SetAmount(int amount) = 0;
};

// The parts of a reward, of which no two give the same thing. The reward itself stays as it is.
Reward StackRewards(const Reward& reward);

}  // namespace Orvo::Rewards
