#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/economy/rewards/CurrencyRewards.h"

namespace Orvo::Rewards {

// How more units than buckets are spread: evenly or by a slope, by chance, or a part of them each way.
enum class AbundanceDistribution { Linear = 0, Random = 1, LinearWithRandom = 2 };
// Which buckets get one when there are fewer units. Random may give one bucket several.
enum class ShortageDistribution { Random = 0, FlatRandom = 1, FillFromLeft = 2, FillFromRight = 3, Equidistant = 4 };

// Splits what it knows of a reward into buckets, such as the days of a week.
class ARewardTypeDivider : public Core::EnhancedDataSheet {
public:
    // Marks as claimed what it has split. A bucket may be none.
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
    float _steepness = 1;        // above 1 the buckets grow towards the end
    float _randomPortion = 0.5f;
    CurrencyFilterMode _filterMode = CurrencyFilterMode::NoFilter;
    std::vector<Engine::Ref<ABaseCurrencyDefinition>> _currencies;
};

class RewardDivider : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<RewardDivider>& type);
    RewardList DivideToInstances(const Reward& reward, int count) const;
    RewardList DivideToInstances(ARewardDefinition& definition, int count) const {
        return DivideToInstances(definition.TryCreateReward(), count);
    }

private:
    std::vector<Engine::Ref<ARewardTypeDivider>> _singleTypeDividers;
};

}  // namespace Orvo::Rewards
