/*
 * Splits the currencies of a reward into a fixed number of buckets. RewardDivider creates the
 * buckets and passes them through its dividers in order, so that each divider adds to what the
 * earlier ones left there. IntCurrencyDivider computes whole shares for each currency: Divide
 * handles amounts up to the number of buckets, and DivideAbundance handles larger ones. The source
 * reward isn't reduced; its divided parts are marked as claimed instead.
 */
#include "framework/economy/rewards/RewardDividers.h"

#include "engine/types/Type.h"
#include "framework/core/numbers/MathHelper.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardUtils.h"

namespace Orvo::Rewards {

namespace Methods = CurrencyRewardsExtensionMethods;
namespace MathHelper = Utils::MathHelper;
using Utils::RandomHelper;

bool IntCurrencyDivider::ShouldApply(ABaseCurrencyDefinition* currency) const {
    // The shares are whole numbers, so a currency that counts in fractions can't be divided here.
    if (!currency || currency->CountsInFractions()) return false;
    bool isListed = std::ranges::find(_currencies, currency) != _currencies.end();
    // With Whitelist a currency must be listed, with Blacklist it must not be. An empty whitelist
    // therefore accepts nothing, and an empty blacklist accepts everything that passed the check
    // above.
    return _filterMode == CurrencyFilterMode::NoFilter || isListed == (_filterMode == CurrencyFilterMode::Whitelist);
}

void IntCurrencyDivider::DivideToInstances(const Reward& reward, RewardList& buckets) const {
    for (const auto& currency : Methods::ExtractAndSumUpCurrencyInstances(reward)) {
        // Divide needs at least one bucket and a positive amount. Skipped currencies are not
        // marked as claimed, so they stay in the source reward.
        if (buckets.empty() || currency->Amount() <= 0 || !ShouldApply(currency->CurrencyDefinition())) continue;
        std::vector<int> amounts = Divide(currency->Amount(), static_cast<int>(buckets.size()));
        for (std::size_t i = 0; i < buckets.size(); ++i) {
            // Without this check, a bucket with no share would get a reward of 0 instead of
            // staying null.
            if (amounts[i] == 0) continue;
            // The bucket may already hold shares of other currencies. They are taken over into the
            // new content, and a single reward is stored without a wrapper.
            MultiRewardInstance content(buckets[i]);
            Methods::AddOrSumUpCurrencyReward(content, {currency->CurrencyDefinition(), static_cast<double>(amounts[i])});
            buckets[i] = content.Rewards().size() == 1 ? content.Rewards().front() : std::make_shared<MultiRewardInstance>(content);
        }
        for (const auto& divided : Methods::ExtractSpecificCurrencyRewards(reward, std::array{currency->CurrencyDefinition()}))
            divided->SetClaimed(true);
    }
    // Runs after the loop, when the divided parts already carry their claimed flags.
    RewardUtils::MarkClaimedCombinations(reward);
}

std::vector<int> IntCurrencyDivider::Divide(int amount, int count) const {
    if (amount > count) return DivideAbundance(amount, count);
    // The comparison serves as the start value: 1 in each bucket if the amount matches exactly,
    // otherwise 0.
    std::vector<int> buckets(count, amount == count);
    if (amount == count) return buckets;
    if (_shortageDistribution == ShortageDistribution::FlatRandom) {
        for (int bucket : RandomHelper::RandomSortedUniqueRangedArray(amount, 0, count)) buckets[bucket] = 1;
        return buckets;
    }
    // One unit has no distance to a next one, so the step is 0 and the division by amount - 1 is
    // avoided.
    float step = amount > 1 ? static_cast<float>(count) / static_cast<float>(amount - 1) : 0;
    for (int i = 0; i < amount; ++i) {
        switch (_shortageDistribution) {
            case ShortageDistribution::Random: ++buckets[RandomHelper::GlobalRng().NextInt(0, count)]; break;
            case ShortageDistribution::FillFromLeft: ++buckets[i]; break;
            case ShortageDistribution::FillFromRight: ++buckets[count - 1 - i]; break;
            // Equidistant places units from the last bucket backwards. With 3 units and 7 buckets,
            // the step is 3.5 and the offsets are 0, 3 and 7, which gives buckets 6, 3 and, after
            // clamping -1, 0. A single unit goes to the last bucket.
            default: ++buckets[std::clamp(count - 1 - static_cast<int>(static_cast<float>(i) * step), 0, count - 1)];
        }
    }
    return buckets;
}

std::vector<int> IntCurrencyDivider::DivideAbundance(int amount, int count) const {
    if (_abundanceDistribution == AbundanceDistribution::Random) return RandomHelper::RandomValueDistribution(amount, count);
    if (_abundanceDistribution == AbundanceDistribution::Linear) return LinearDistribution(amount, count);
    // The linear part is at least count, so that LinearDistribution can give each bucket 1. With
    // amount 10, 4 buckets and a random portion of 0.5, 5 units are linear and 5 random; if
    // rounding gave 2 linear units, they would be raised to 4.
    int linear = std::clamp(MathHelper::RoundToInt((1 - _randomPortion) * static_cast<float>(amount)), count, amount);
    std::vector<int> buckets = LinearDistribution(linear, count), random = RandomHelper::RandomValueDistribution(amount - linear, count);
    for (int i = 0; i < count; ++i) buckets[i] += random[i];
    return buckets;
}

// Divides the amount, so that the share of each bucket depends linearly on its index. Each bucket gets at least 1, and the shares always add up to
// the amount, regardless of the steepness.
std::vector<int> IntCurrencyDivider::LinearDistribution(int amount, int count) const {
    std::vector<int> buckets;
    int remaining = amount;
    // Needs amount >= count, otherwise the clamp below would have its bounds in the wrong order.
    // With one bucket, the loop is skipped and so is the division by count - 1.
    for (int i = 0; i < count - 1; ++i) {
        float slope = (_steepness - 1) * static_cast<float>(i) / static_cast<float>(count - 1) + 1;
        // The slope runs from 1 to _steepness, and its mean is (_steepness + 1) / 2, which this
        // factor cancels out. Amount 12, 3 buckets and steepness 3 give shares of 2 and 4, and the
        // last bucket gets the remaining 6.
        float share = static_cast<float>(amount) / static_cast<float>(count) * 2 / (_steepness + 1) * slope;
        // The upper bound keeps one unit for each later bucket.
        buckets.push_back(std::clamp(MathHelper::RoundToInt(share), 1, remaining - (count - 1 - i)));
        remaining -= buckets.back();
    }
    buckets.push_back(remaining);
    return buckets;
}

void IntCurrencyDivider::Describe(Engine::TypeBuilder<IntCurrencyDivider>& type) {
    using Self = IntCurrencyDivider;
    type.Fields<&Self::_shortageDistribution, &Self::_abundanceDistribution, &Self::_steepness>();
    // Matters only for LinearWithRandom. Even at 1, one unit per bucket is still distributed
    // linearly.
    type.Field<&Self::_randomPortion>().Between(0, 1);
    type.Fields<&Self::_filterMode, &Self::_currencies>();
}

RewardList RewardDivider::DivideToInstances(const Reward& reward, int count) const {
    RewardList buckets(count);
    for (const auto& divider : _singleTypeDividers) {
        if (divider) divider->DivideToInstances(reward, buckets);
    }
    return buckets;
}

void RewardDivider::Describe(Engine::TypeBuilder<RewardDivider>& type) { type.Field<&RewardDivider::_singleTypeDividers>(); }

}  // namespace Orvo::Rewards
