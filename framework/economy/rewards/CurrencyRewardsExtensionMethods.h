#pragma once

#include "framework/economy/rewards/CurrencyRewards.h"

namespace Orvo::Rewards {

// Finds, sums up and changes the currencies in a reward, at any depth of several in one. What an offer wraps is looked at only
// where it says flatten.
class CurrencyRewardsExtensionMethods {
public:
    using CurrencyAmount = Currencies::CurrencyAmount;
    using CurrencyReward = std::shared_ptr<ACurrencyRewardInstance>;
    using CurrencyRewardList = std::vector<CurrencyReward>;
    using CurrencyFilter = std::function<bool(ABaseCurrencyDefinition*)>;  // empty for all

    // None for no currency.
    static CurrencyReward CreateCurrencyRewardInstance(ABaseCurrencyDefinition* definition, std::int64_t amount);
    // Of whichever kind its currency is.
    static CurrencyReward ToRewardInstance(const CurrencyAmount& amount);

    static bool ContainsCurrency(const Reward& reward, const ABaseCurrencyDefinition* definition) {
        return TryExtractCurrencyRewardInstance(reward, definition) != nullptr;
    }
    // The first of that currency, or none.
    static CurrencyReward TryExtractCurrencyRewardInstance(const Reward& reward, const ABaseCurrencyDefinition* definition);
    // Every one as it comes, and one that names a currency twice comes twice.
    static std::vector<ABaseCurrencyDefinition*> ExtractCurrencyDefinitions(const Reward& reward);
    static CurrencyRewardList ExtractSpecificCurrencyRewards(const Reward& reward, std::span<ABaseCurrencyDefinition* const> searchFor);
    // One for each currency, independent of the reward. With markAsClaimed, all currencies in it count as claimed now.
    static CurrencyRewardList ExtractAndSumUpCurrencyInstances(const Reward& reward, bool markAsClaimed = false);
    // Amounts by currency, as analytics report them.
    static std::vector<CurrencyAmount> CollectCurrencyRewards(const Reward& reward);

    // Takes these currencies out of the reward's own lists. What is left of it; none for nothing, or an empty reward in each place.
    static Reward RemoveCurrencyDefinitions(const Reward& reward, std::span<ABaseCurrencyDefinition* const> toRemove, bool returnEmptyReward,
                                            CurrencyRewardList* removed = nullptr);
    static void MultiplyCurrencies(const Reward& reward, float multiplier, bool includeNestedCurrencies, const CurrencyFilter& filter = {});

    // False, and no change, for another currency. What both still have to show, the target shows.
    static bool TrySumUp(ACurrencyRewardInstance& target, const ACurrencyRewardInstance& other);
    static void SumUpCurrencyRewardInstances(RewardList& rewards);
    // New rewards without any in others, one for each currency. The reward itself stays as it is.
    static RewardList FlattenAndSimplifyCurrenciesToList(const Reward& reward);
    static Reward FlattenAndSimplifyCurrencies(const Reward& reward);
    static void AddOrSumUpCurrencyReward(MultiRewardInstance& multiReward, const CurrencyAmount& amount);
    // All of it but amounts of nothing.
    static void SimplifyAndAdd(MultiRewardInstance& multiReward, const Reward& reward);

    template <class T>
    static RewardList FilterOutRewardOfType(RewardList rewards) {
        std::erase_if(rewards, [](const Reward& reward) { return Engine::Is<T>(reward.get()); });
        return rewards;
    }
    static RewardList FilterOutEmptyRewards(RewardList rewards) { return FilterOutRewardOfType<IEmptyRewardInstance>(std::move(rewards)); }
    static RewardList FilterOutHiddenRewards(RewardList rewards) { return FilterOutRewardOfType<IHiddenRewardInstance>(std::move(rewards)); }

    // Shows what was claimed silently, from a place on the canvas above all windows; one fly-in for each currency.
    static void AnimateClaimedCurrencies(const Reward& reward, const Engine::Vector3& fromPosition);
};

}  // namespace Orvo::Rewards
