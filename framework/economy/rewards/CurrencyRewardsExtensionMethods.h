#pragma once

#include "framework/economy/rewards/CurrencyRewards.h"

namespace Orvo::Rewards {

// Finds, sums up and modifies the currencies in a reward and in its nested parts. Rewards inside an IRewardInstanceHolder, such as an offer, are
// included only by functions that flatten the reward.
class CurrencyRewardsExtensionMethods {
public:
    using CurrencyAmount = Currencies::CurrencyAmount;
    using CurrencyReward = std::shared_ptr<ACurrencyRewardInstance>;
    using CurrencyRewardList = std::vector<CurrencyReward>;
    using CurrencyFilter = std::function<bool(ABaseCurrencyDefinition*)>;  // an empty function accepts all currencies

    // Creates a reward with this amount of the currency. Returns null if definition is null.
    static CurrencyReward CreateCurrencyRewardInstance(ABaseCurrencyDefinition* definition, std::int64_t amount);
    // Creates a reward of whole numbers or of fractions, as the currency requires.
    static CurrencyReward ToRewardInstance(const CurrencyAmount& amount);

    static bool ContainsCurrency(const Reward& reward, const ABaseCurrencyDefinition* definition) {
        return TryExtractCurrencyRewardInstance(reward, definition) != nullptr;
    }
    // Returns the first part of the reward that grants this currency, or null.
    static CurrencyReward TryExtractCurrencyRewardInstance(const Reward& reward, const ABaseCurrencyDefinition* definition);
    // ExtractCurrencyDefinitions returns the currency of each currency reward. ExtractSpecificCurrencyRewards returns the rewards whose currency is
    // in searchFor. Both keep the order and include duplicates. If searchFor contains a currency twice, its rewards are also returned twice.
    static std::vector<ABaseCurrencyDefinition*> ExtractCurrencyDefinitions(const Reward& reward);
    static CurrencyRewardList ExtractSpecificCurrencyRewards(const Reward& reward, std::span<ABaseCurrencyDefinition* const> searchFor);
    // Adds up the amounts of each currency in the reward. Returns one new reward per currency. If markAsClaimed is true, marks the currencies in the
    // original reward as claimed.
    static CurrencyRewardList ExtractAndSumUpCurrencyInstances(const Reward& reward, bool markAsClaimed = false);
    // Adds up the amounts of each currency in the reward. Returns one sum per currency. Used for analytics.
    static std::vector<CurrencyAmount> CollectCurrencyRewards(const Reward& reward);

    // Removes the given currencies from the reward and returns the rest. With returnEmptyReward, each removed part is replaced by an empty reward.
    // Without it, returns null if nothing is left.
    static Reward RemoveCurrencyDefinitions(const Reward& reward, std::span<ABaseCurrencyDefinition* const> toRemove, bool returnEmptyReward,
                                            CurrencyRewardList* removed = nullptr);
    static void MultiplyCurrencies(const Reward& reward, float multiplier, bool includeNestedCurrencies, const CurrencyFilter& filter = {});

    // Adds the amount of `other` to `target`, including its pending update of the displayed balance. Returns false and changes nothing if the
    // currencies differ.
    static bool TrySumUp(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& other);
    static void SumUpCurrencyRewardInstances(RewardList& rewards);
    // Return copies of all nested parts of the reward. Amounts of the same currency are added up to one part. The original reward isn't changed.
    static RewardList FlattenAndSimplifyCurrenciesToList(const Reward& reward);
    static Reward FlattenAndSimplifyCurrencies(const Reward& reward);
    static void AddOrSumUpCurrencyReward(MultiRewardInstance& multiReward, const CurrencyAmount& amount);
    // Adds all parts of `reward` to multiReward. Amounts of the same currency are added up, and amounts of 0 are left out.
    static void SimplifyAndAdd(MultiRewardInstance& multiReward, const Reward& reward);

    template <class T>
    static RewardList FilterOutRewardOfType(RewardList rewards) {
        std::erase_if(rewards, [](const Reward& reward) { return Engine::Is<T>(reward.get()); });
        return rewards;
    }
    static RewardList FilterOutEmptyRewards(RewardList rewards) { return FilterOutRewardOfType<IEmptyRewardInstance>(std::move(rewards)); }
    static RewardList FilterOutHiddenRewards(RewardList rewards) { return FilterOutRewardOfType<IHiddenRewardInstance>(std::move(rewards)); }

    // Animates silently claimed currencies from a position on the topmost UI canvas, once per currency.
    static void AnimateClaimedCurrencies(const Reward& reward, const Engine::Vector3& fromPosition);
};

}  // namespace Orvo::Rewards
