#pragma once

#include "framework/economy/rewards/CurrencyRewards.h"

namespace Orvo::Rewards {

// Finds, sums up and modifies the currencies in a reward and in its nested parts. Rewards inside an IRewardInstanceHolder, such as an offer, are
// included only by functions that flatten the reward.
namespace CurrencyRewardsExtensionMethods {

using CurrencyAmount = Currencies::CurrencyAmount;
using CurrencyReward = std::shared_ptr<ACurrencyRewardInstance>;
using CurrencyRewardList = std::vector<CurrencyReward>;
using CurrencyFilter = std::function<bool(ABaseCurrencyDefinition*)>;  // an empty function accepts all currencies

// Creates a reward with this amount of the currency. Returns null if definition is null.
CurrencyReward CreateCurrencyRewardInstance(ABaseCurrencyDefinition* definition, std::int64_t amount);
// Creates a reward of whole numbers or of fractions, as the currency requires.
CurrencyReward ToRewardInstance(const CurrencyAmount& amount);

// Returns the first part of the reward that grants this currency, or null.
CurrencyReward TryExtractCurrencyRewardInstance(const Reward& reward, const ABaseCurrencyDefinition* definition);
inline bool ContainsCurrency(const Reward& reward, const ABaseCurrencyDefinition* definition) {
    return TryExtractCurrencyRewardInstance(reward, definition) != nullptr;
}
// ExtractCurrencyDefinitions returns the currency of each currency reward. ExtractSpecificCurrencyRewards returns the rewards whose currency is
// in searchFor. Both keep the order and include duplicates. If searchFor contains a currency twice, its rewards are also returned twice.
std::vector<ABaseCurrencyDefinition*> ExtractCurrencyDefinitions(const Reward& reward);
CurrencyRewardList ExtractSpecificCurrencyRewards(const Reward& reward, std::span<ABaseCurrencyDefinition* const> searchFor);
// Adds up the amounts of each currency in the reward. Returns one new reward per currency. If markAsClaimed is true, marks the currencies in the
// original reward as claimed.
CurrencyRewardList ExtractAndSumUpCurrencyInstances(const Reward& reward, bool markAsClaimed = false);
// Adds up the amounts of each currency in the reward. Returns one sum per currency. Used for analytics.
std::vector<CurrencyAmount> CollectCurrencyRewards(const Reward& reward);

// Removes the given currencies from the reward and returns the rest. With returnEmptyReward, each removed part is replaced by an empty reward.
// Without it, returns null if nothing is left.
Reward RemoveCurrencyDefinitions(const Reward& reward, std::span<ABaseCurrencyDefinition* const> toRemove, bool returnEmptyReward,
                                 CurrencyRewardList* removed = nullptr);
void MultiplyCurrencies(const Reward& reward, float multiplier, bool includeNestedCurrencies, const CurrencyFilter& filter = {});

// Adds the amount of `other` to `target`, including its pending update of the displayed balance. Returns false and changes nothing if the
// currencies differ.
bool TrySumUp(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& other);
void SumUpCurrencyRewardInstances(RewardList& rewards);
// Return copies of all nested parts of the reward. Amounts of the same currency are added up to one part. The original reward isn't changed.
RewardList FlattenAndSimplifyCurrenciesToList(const Reward& reward);
Reward FlattenAndSimplifyCurrencies(const Reward& reward);
void AddOrSumUpCurrencyReward(MultiRewardInstance& multiReward, const CurrencyAmount& amount);
// Adds all parts of `reward` to multiReward. Amounts of the same currency are added up, and amounts of 0 are left out.
void SimplifyAndAdd(MultiRewardInstance& multiReward, const Reward& reward);

template <class T>
RewardList FilterOutRewardOfType(RewardList rewards) {
    std::erase_if(rewards, [](const Reward& reward) { return Engine::Is<T>(reward.get()); });
    return rewards;
}
inline RewardList FilterOutEmptyRewards(RewardList rewards) { return FilterOutRewardOfType<IEmptyRewardInstance>(std::move(rewards)); }
inline RewardList FilterOutHiddenRewards(RewardList rewards) { return FilterOutRewardOfType<IHiddenRewardInstance>(std::move(rewards)); }

// Animates silently claimed currencies from a position on the topmost UI canvas, once per currency.
void AnimateClaimedCurrencies(const Reward& reward, const Engine::Vector3& fromPosition);

}  // namespace CurrencyRewardsExtensionMethods

}  // namespace Orvo::Rewards
