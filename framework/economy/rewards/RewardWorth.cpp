#include "framework/economy/rewards/RewardWorth.h"

#include "framework/economy/rewards/RewardUtils.h"

namespace Orvo::Rewards {

static bool AddsSomething(const Reward& part) {
    auto* ownable = Engine::As<IOwnableReward>(part.get());
    return !Engine::Is<IEmptyRewardInstance>(part.get()) && (!ownable || !ownable->IsOwned());
}

bool IsWorthBuying(const Reward& reward) { return reward && std::ranges::any_of(RewardUtils::FlattenRewardInstanceToList(reward), AddsSomething); }

}  // namespace Orvo::Rewards
