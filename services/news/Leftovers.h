#pragma once

#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::News {

// Sends the player a letter with a reward that was earned, but not claimed in time:
//
//     ladder.TryClaim(goals, [&] { return TrySendLeftovers(UniqueID(), reward); });
//
// The letter says where the reward comes from: `source` is the term of that text, such as "Quests/Title".
// Returns false if there is no service for letters. If the reward is empty, sends nothing and returns true.
bool TrySendLeftovers(const std::string& from, const Rewards::Reward& reward, const char* source = "News/LeftoversShort");

}  // namespace Orvo::News
