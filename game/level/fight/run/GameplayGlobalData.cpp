#include "game/level/fight/run/GameplayGlobalData.h"

#include "engine/types/Type.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/ui/screen/ScreenDefinition.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"
#include "game/level/fight/run/BoostAbilityConfig.h"
#include "game/level/fight/towers/grid/BonusHexPricingDefinition.h"

namespace Entities::Level {

int StageEnergyCostConfig::GetEnergyCostForStage(int stageIndex) const {
    if (IncrementEveryNStages <= 0 || Increment <= 0) return BaseCost;
    return std::min(std::max(BaseCost + stageIndex / IncrementEveryNStages * Increment, 0), MaxCost);
}

const Orvo::Rewards::ARewardGenerator* GameplayGlobalData::GetRunRewardGenerator(StageDiffMode mode) const {
    return mode == StageDiffMode::Hard ? HardRunRewardGenerator.Get() : NormalRunRewardGenerator.Get();
}

Orvo::Currencies::CurrencyAmount GameplayGlobalData::GetRefundForLevel(int level) const {
    if (TowerLevelRefund.empty()) return {};
    auto next = std::ranges::find_if(TowerLevelRefund, [level](const auto& refund) { return refund.Index > level; });
    return (next == TowerLevelRefund.begin() ? next : std::prev(next))->RefundValue;
}

void LevelCostRangeListElement::Describe(Engine::TypeBuilder<LevelCostRangeListElement>& type) {
    type.Field("index", &LevelCostRangeListElement::Index);
    type.Field("refundValue", &LevelCostRangeListElement::RefundValue).FormerName("cost");
}

void StageEnergyCostConfig::Describe(Engine::TypeBuilder<StageEnergyCostConfig>& type) {
    type.Field("baseCost", &StageEnergyCostConfig::BaseCost);
    type.Field("incrementEveryNStages", &StageEnergyCostConfig::IncrementEveryNStages);
    type.Field("increment", &StageEnergyCostConfig::Increment);
    type.Field("maxCost", &StageEnergyCostConfig::MaxCost);
}

void GameplayGlobalData::Describe(Engine::TypeBuilder<GameplayGlobalData>& type) {
    type.Field("playerLayerMask", &GameplayGlobalData::PlayerLayerMask);
    type.Field("groundEnemyLayerMask", &GameplayGlobalData::GroundEnemyLayerMask);
    type.Field("flyingEnemyLayerMask", &GameplayGlobalData::FlyingEnemyLayerMask);
    type.Field("environmentLayerMask", &GameplayGlobalData::EnvironmentLayerMask);
    type.Field("reflectionLayerMask", &GameplayGlobalData::ReflectionLayerMask);
    type.Field("spawnDefaultTowerCondition", &GameplayGlobalData::SpawnDefaultTowerCondition);
    type.Saved("_SpawnDefaultTowerCondition", &GameplayGlobalData::SpawnDefaultTowerCondition);
    type.Field("baseHeroPower", &GameplayGlobalData::BaseHeroPower);
    type.Saved("_BaseHeroPower", &GameplayGlobalData::BaseHeroPower);
    type.Field("basePlayerMaxHealth", &GameplayGlobalData::BasePlayerMaxHealth);
    type.Saved("_BasePlayerMaxHealth", &GameplayGlobalData::BasePlayerMaxHealth);
    type.Field("basePlayerCriticalChance", &GameplayGlobalData::BasePlayerCriticalChance);
    type.Saved("_BasePlayerCriticalChance", &GameplayGlobalData::BasePlayerCriticalChance);
    type.Field("basePlayerCriticalMultiplier", &GameplayGlobalData::BasePlayerCriticalMultiplier);
    type.Saved("_BasePlayerCriticalMultiplier", &GameplayGlobalData::BasePlayerCriticalMultiplier);
    type.Field("basePlayerMaxShield", &GameplayGlobalData::BasePlayerMaxShield);
    type.Saved("_BasePlayerMaxShield", &GameplayGlobalData::BasePlayerMaxShield);
    type.Field("basePlayerDodgeChance", &GameplayGlobalData::BasePlayerDodgeChance);
    type.Saved("_BasePlayerDodgeChance", &GameplayGlobalData::BasePlayerDodgeChance);
    type.Field("defeatMinSurvivedTime", &GameplayGlobalData::DefeatRewardMinSurvivedTime);
    type.Saved("_DefeatMinSurvivedTime", &GameplayGlobalData::DefeatRewardMinSurvivedTime);
    type.Field("bonusHexPricing", &GameplayGlobalData::BonusHexPricingDefinition).FormerName("bonusHexPricingDefinition");
    type.Field("defaultBoostAbility", &GameplayGlobalData::DefaultBoostAbility);
    type.Field("normalRunRewardGenerator", &GameplayGlobalData::NormalRunRewardGenerator);
    type.Field("hardRunRewardGenerator", &GameplayGlobalData::HardRunRewardGenerator);
    type.Field("towerLevelRefund", &GameplayGlobalData::TowerLevelRefund);
    type.Field("spawnGrid", &GameplayGlobalData::SpawnGrid);
    type.Field("manualAimTargetPrefab", &GameplayGlobalData::ManualAimTargetPrefab);
    type.Field("shopWindow", &GameplayGlobalData::ShopWindow);
    type.Field("hardCurrencyShopWindow", &GameplayGlobalData::HardCurrencyShopWindow);
    type.Field("energyCurrencyShopWindow", &GameplayGlobalData::EnergyCurrencyShopWindow);
    type.Field("rerollCurrencyShopWindow", &GameplayGlobalData::RerollCurrencyShopWindow);
    type.Field("shopScreen", &GameplayGlobalData::ShopScreen);
    type.Field("stageEnergyCostConfig", &GameplayGlobalData::StageEnergyCostConfig);
}
static const Engine::Described<GameplayGlobalData> described;

}  // namespace Entities::Level
