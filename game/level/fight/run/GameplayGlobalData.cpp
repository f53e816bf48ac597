/*
 * Calculates prices and refunds from the settings of all levels and registers these settings with
 * the type system. The lookups only read the data, so they depend on its form, such as refunds
 * sorted by level. Checks next to the registration report settings that would make runs free by
 * mistake or leave them without a reward.
 */
#include "game/level/fight/run/GameplayGlobalData.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"
#include "game/level/fight/run/BoostAbilityConfig.h"
#include "game/level/fight/towers/grid/BonusHexPricingDefinition.h"

namespace Entities::Level {

int StageEnergyCostConfig::GetEnergyCostForStage(int stageIndex) const {
    // Also prevents a division by zero. A price that doesn't rise ignores MaxCost.
    if (IncrementEveryNStages <= 0 || Increment <= 0) return BaseCost;
    // The integer division raises the price in steps. With a base of 5, an increment of 2 every 3
    // stages and a maximum of 10, stage index 7 costs 5 + 2 * 2 = 9, and index 9 would cost 11 but
    // is limited to 10.
    return std::min(std::max(BaseCost + stageIndex / IncrementEveryNStages * Increment, 0), MaxCost);
}

const Orvo::Rewards::ARewardGenerator* GameplayGlobalData::GetRunRewardGenerator(StageDiffMode mode) const {
    return mode == StageDiffMode::Hard ? HardRunRewardGenerator.Get() : NormalRunRewardGenerator.Get();
}

Orvo::Currencies::CurrencyAmount GameplayGlobalData::GetRefundForLevel(int level) const {
    // Without this check, the line below would dereference the end of an empty list.
    if (TowerLevelRefund.empty()) return {};
    auto next = std::ranges::find_if(TowerLevelRefund, [level](const auto& refund) { return refund.Index > level; });
    // The entry before the first one that is too high is the last one reached. With indices 1, 5
    // and 10, level 7 finds 10 and steps back to 5; level 12 finds the end and steps back to 10;
    // level 0 finds 1, which has no predecessor, and keeps it.
    return (next == TowerLevelRefund.begin() ? next : std::prev(next))->RefundValue;
}

void LevelCostRangeListElement::Describe(Engine::TypeBuilder<LevelCostRangeListElement>& type) {
    type.Field<&LevelCostRangeListElement::Index>();
    type.Field<&LevelCostRangeListElement::RefundValue>().FormerName("cost");
}

void StageEnergyCostConfig::Describe(Engine::TypeBuilder<StageEnergyCostConfig>& type) {
    type.Fields<&StageEnergyCostConfig::BaseCost, &StageEnergyCostConfig::IncrementEveryNStages, &StageEnergyCostConfig::Increment,
                &StageEnergyCostConfig::MaxCost>();
    type.Check([](const StageEnergyCostConfig& energy) {
        // MaxCost is only used if the price rises, so its default of 0 is fine for a constant
        // price.
        bool grows = energy.IncrementEveryNStages > 0 && energy.Increment > 0;
        return grows && energy.MaxCost < energy.BaseCost ? "maxCost limits the cost of all nights. Set at least the baseCost." : "";
    });
}

void GameplayGlobalData::Describe(Engine::TypeBuilder<GameplayGlobalData>& type) {
    using Self = GameplayGlobalData;
    type.Fields<&Self::PlayerLayerMask, &Self::GroundEnemyLayerMask, &Self::FlyingEnemyLayerMask, &Self::EnvironmentLayerMask,
                &Self::ReflectionLayerMask, &Self::SpawnDefaultTowerCondition>();
    // The same member is registered under a second key with an underscore, as are the hero's
    // values below.
    type.Saved("_SpawnDefaultTowerCondition", &Self::SpawnDefaultTowerCondition);
    type.Field<&Self::BaseHeroPower>();
    type.Saved("_BaseHeroPower", &Self::BaseHeroPower);
    type.Field<&Self::BasePlayerMaxHealth>().AtLeast(1);
    type.Saved("_BasePlayerMaxHealth", &Self::BasePlayerMaxHealth);
    type.Field<&Self::BasePlayerCriticalChance>();
    type.Saved("_BasePlayerCriticalChance", &Self::BasePlayerCriticalChance);
    type.Field<&Self::BasePlayerCriticalMultiplier>();
    type.Saved("_BasePlayerCriticalMultiplier", &Self::BasePlayerCriticalMultiplier);
    type.Field<&Self::BasePlayerMaxShield>();
    type.Saved("_BasePlayerMaxShield", &Self::BasePlayerMaxShield);
    type.Field<&Self::BasePlayerDodgeChance>();
    type.Saved("_BasePlayerDodgeChance", &Self::BasePlayerDodgeChance);
    // The key is written out because it differs from the member's name.
    type.Field("defeatMinSurvivedTime", &Self::DefeatRewardMinSurvivedTime);
    type.Saved("_DefeatMinSurvivedTime", &Self::DefeatRewardMinSurvivedTime);
    type.Field("bonusHexPricing", &Self::BonusHexPricingDefinition).FormerName("bonusHexPricingDefinition");
    type.Fields<&Self::DefaultBoostAbility, &Self::HardRunRewardGenerator, &Self::TowerLevelRefund, &Self::SpawnGrid, &Self::ManualAimTargetPrefab,
                &Self::StageEnergyCostConfig, &Self::Spoils>();
    type.Field<&Self::NormalRunRewardGenerator>();
}

static const Engine::Reviewed<GameplayGlobalData> reviewedSettings([](const GameplayGlobalData& settings, Engine::AssetReview& review) {
    if (!settings.NormalRunRewardGenerator) review.Report("Nights pay nothing. Set a reward.", "normalRunRewardGenerator");
});

}  // namespace Entities::Level
