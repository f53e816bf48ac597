/*
 * Converts between points and tiers, and hands out the sources of points. GetRequiredTierPoints
 * joins the list of track tiers to the bonus bank, and the other two calculations build on its
 * results. No progress is kept here, so a pass asks with its own points or tier.
 */
#include "liveops/seasons/battlepass/BattlePassSeasonTemplate.h"

#include "engine/types/Type.h"
#include "framework/core/json/JsonUtils.h"

namespace Orvo::Seasonality {

int BattlePassSeasonTemplate::GetRequiredTierPoints(int tier) const {
    if (tier >= TotalTiers()) return -1;
    // The list has one entry less than there are track tiers. With 3 entries, tiers 0 to 2 read
    // the list, and tier 3 already needs the points of a bonus tier, or 0 without a bonus bank.
    bool isTrackTier = tier < TotalTrackTiers() - 1;
    return isTrackTier ? _requiredTrackTierPoints[tier] : BonusBankRequiredTierPoints();
}

int BattlePassSeasonTemplate::CalculateTier(int points) const {
    int highest = TotalTiers() - 1;
    // Negative below the first threshold, which leaves the player at tier 0. With 10 first points
    // and the list {100, 200}, 150 points leave 140, then 40 after tier 0, so the result is tier
    // 1.
    int remainingPoints = points - _firstTierRequiredPoints;
    for (int tier = 0; tier < highest; ++tier) {
        int required = GetRequiredTierPoints(tier);
        if (remainingPoints < required) return tier;
        remainingPoints -= required;
    }
    return highest;
}

// Includes the first points even for tier 0, so a player's progress within tier 0 can be negative.
int BattlePassSeasonTemplate::GetCumulativeRequiredPoints(int tier) const {
    int points = _firstTierRequiredPoints;
    for (int lowerTier = 0; lowerTier < tier; ++lowerTier) points += GetRequiredTierPoints(lowerTier);
    return points;
}

BattlePassSeasonTemplate::PointsListeners BattlePassSeasonTemplate::GetPointsListeners() const {
    PointsListeners copies;
    for (const auto& listener : _pointsListeners) {
        // Each source has its own subscriptions and signal, so passes must not share one.
        if (listener) copies.push_back(Utils::JsonUtils::JsonCopy(*listener));
    }
    return copies;
}

void BattlePassSeasonTemplate::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    for (const auto& listener : _pointsListeners) {
        if (listener) listener->PopulateDependencies(dependencies);
    }
}

void BattlePassSeasonTemplate::Describe(Engine::TypeBuilder<BattlePassSeasonTemplate>& type) {
    using Self = BattlePassSeasonTemplate;
    type.Base<SavedDefinition>();
    type.Both("listeners", &Self::_pointsListeners);
    type.Both<&Self::_skipTierCost>();
    type.Both<&Self::_firstTierRequiredPoints>().AtLeast(0);
    type.Both("requiredTierPoints", &Self::_requiredTrackTierPoints).AtLeast(0);
    type.Both<&Self::_useBonusBank>();
    type.Both<&Self::_bonusBankTiers>().AtLeast(0);
    type.Both("bonusBankRequiredPoints", &Self::_bonusBankRequiredTierPoints).AtLeast(0);
    type.Fields<&Self::_claimMetaData, &Self::_rewardContext>();
}
void BattlePassTrackDefinition::Describe(Engine::TypeBuilder<BattlePassTrackDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Both<&BattlePassTrackDefinition::_index, &BattlePassTrackDefinition::_visual>();
}
static const Engine::Described<BattlePassSeasonTemplateTranslator, BattlePassTrackDefinitionTranslator> described;

}  // namespace Orvo::Seasonality
