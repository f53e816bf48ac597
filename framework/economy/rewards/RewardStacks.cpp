/*
 * Flattens a reward, merges its stackable parts by class and item, and passes the result on to
 * have its currencies combined.
 */
#include "framework/economy/rewards/RewardStacks.h"

#include <map>
#include <typeindex>

#include "engine/math/Truncate.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardUtils.h"

namespace Orvo::Rewards {

Reward StackRewards(const Reward& reward) {
    RewardList parts;
    std::map<std::pair<std::type_index, IStackableReward::Thing>, IStackableReward*> stacks;
    for (const Reward& part : RewardUtils::FlattenRewardInstanceToList(reward)) {
        auto* added = Engine::As<IStackableReward>(part.get());
        if (!added || added->StackedThing().empty()) {
            parts.push_back(part);
            continue;
        }
        IStackableReward*& stack = stacks[{typeid(*added), added->StackedThing()}];
        // The first part of a stack is copied, because SetAmount would otherwise change the
        // original reward. `parts` owns the copy, so the pointer stays valid while the list grows.
        if (!stack) stack = Engine::As<IStackableReward>(parts.emplace_back(part->GetCopy()).get());
        else stack->SetAmount(Engine::Truncate<int>(double(stack->Amount()) + added->Amount()));
    }
    return CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(RewardUtils::FromList(std::move(parts)));
}

}  // namespace Orvo::Rewards
