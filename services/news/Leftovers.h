#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::News {

// What the player had earned and not taken when its time was over. It waits for him among his letters:
//
//     ladder.TryClaim(goals, [&] { return TrySendLeftovers(UniqueID(), reward); });
//
// False when nobody takes letters. Where there is nothing to give, none is written, and all is well.
bool TrySendLeftovers(const std::string& from, const Rewards::Reward& reward);

}  // namespace Orvo::News
