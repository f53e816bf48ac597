#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// A reward that the player may have already, such as a skin or a membership.
class IOwnableReward {
public:
    virtual ~IOwnableReward() = default;
    // Also when he can have it for nothing, or when a second one would change nothing.
    virtual bool IsOwned() const = 0;
};

// Whether it holds anything that the player hasn't got. Nobody sells what doesn't, be it for money, gems or a video.
bool IsWorthBuying(const Reward& reward);

}  // namespace Orvo::Rewards
