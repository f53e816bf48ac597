#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/economy/rewards/CurrencyRewards.h"

namespace Orvo::Rewards {

// Defines how an amount is distributed if it is larger than the number of buckets: linearly, randomly, or one portion linearly and the rest randomly.
enum class AbundanceDistribution { Linear = 0, Random = 1, LinearWithRandom = 2 };
// Defines which buckets get one unit if the amount is smaller than the number of buckets. With Random, a bucket can get several units. With
// FlatRandom, a bucket gets at most one.
enum class ShortageDistribution { Random = 0, FlatRandom = 1, FillFromLeft = 2, FillFromRight = 3, Equidistant = 4 };

// Splits one type of reward into buckets, such as the days of a week.
class ARewardTypeDivider : public Core::EnhancedDataSheet {
public:
    // Divides the parts of `reward` that this divider supports, and adds the shares to the buckets. Marks the divided parts of `reward` as claimed.
    // Buckets without a share stay null.
    virtual void DivideToInstances(const Reward& reward, RewardList& buckets) const = 0;
};

class IntCurrencyDivider : public ARewardTypeDivider {
public:
    enum class CurrencyFilterMode { NoFilter = 0, Whitelist = 1, Blacklist = 2 };

    static void Describe(Engine::TypeBuilder<IntCurrencyDivider>& type);
    void DivideToInstances(const Reward& reward, RewardList& buckets) const override;

private:
    bool ShouldApply(ABaseCurrencyDefinition* currency) const;
    std::vector<int> Divide(int amount, int count) const;
    std::vector<int> DivideAbundance(int amount, int count) const;
    std::vector<int> LinearDistribution(int amount, int count) const;

    Rewards::ShortageDistribution _shortageDistribution = ShortageDistribution::Equidistant;
    Rewards::AbundanceDistribution _abundanceDistribution = AbundanceDistribution::Linear;
    float _steepness = 1;  // if above 1, later buckets get more than earlier ones
    float _randomPortion = 0.5f;
    CurrencyFilterMode _filterMode = CurrencyFilterMode::NoFilter;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> _currencies;
};

class RewardDivider : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<RewardDivider>& type);
    RewardList DivideToInstances(const Reward& reward, int count) const;
    RewardList DivideToInstances(ARewardDefinition& definition, int count) const { return DivideToInstances(definition.TryCreateReward(), count); }

private:
    std::vector<Engine::Ref<ARewardTypeDivider>> _singleTypeDividers;
};

}  // namespace Orvo::Rewards
