#pragma once

#include "framework/core/scene/GlobalLayerMask.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/saving/GlobalData.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::Level {

class BonusHexPricingDefinition;
class SpawnGridDefinition;

// The price of a run: a base price that rises every few stages.
struct StageEnergyCostConfig {
    static void Describe(Engine::TypeBuilder<StageEnergyCostConfig>& type);
    int GetEnergyCostForStage(int stageIndex) const;

    int BaseCost = 5;
    int IncrementEveryNStages = 0;  // number of stages after which the price rises
    int Increment = 0;              // amount by which the price rises each time
    int MaxCost = 0;
};

// The refund for a tower whose level is at least Index.
struct LevelCostRangeListElement {
    static void Describe(Engine::TypeBuilder<LevelCostRangeListElement>& type);
    int Index = 0;  // lowest tower level with this refund
    Orvo::Currencies::CurrencyAmount RefundValue;
};

// The settings of all levels.
class GameplayGlobalData : public Orvo::Data::AGlobalDataObject<GameplayGlobalData> {
public:
    static void Describe(Engine::TypeBuilder<GameplayGlobalData>& type);
    using Mask = Orvo::Utils::GlobalLayerMask;

    // Return the bits of a layer mask, or 0 if it isn't set.
    static std::uint32_t PlayerLayers() { return Layers(&GameplayGlobalData::PlayerLayerMask); }
    static std::uint32_t GroundEnemyLayers() { return Layers(&GameplayGlobalData::GroundEnemyLayerMask); }
    static std::uint32_t FlyingEnemyLayers() { return Layers(&GameplayGlobalData::FlyingEnemyLayerMask); }
    static std::uint32_t EnvironmentLayers() { return Layers(&GameplayGlobalData::EnvironmentLayerMask); }
    static std::uint32_t ReflectionLayers() { return Layers(&GameplayGlobalData::ReflectionLayerMask); }
    const Orvo::Rewards::ARewardGenerator* GetRunRewardGenerator(StageDiffMode mode) const;
    // Returns the refund for a tower of this level: the last entry of TowerLevelRefund that the level has reached. Levels below the first entry get
    // the refund of the first entry.
    Orvo::Currencies::CurrencyAmount GetRefundForLevel(int level) const;

    Engine::Ref<Mask> PlayerLayerMask;
    Engine::Ref<Mask> GroundEnemyLayerMask;
    Engine::Ref<Mask> FlyingEnemyLayerMask;
    Engine::Ref<Mask> EnvironmentLayerMask;                                    // scenery that stops projectiles
    Engine::Ref<Mask> ReflectionLayerMask;                                     // walls that reflect projectiles
    std::shared_ptr<Orvo::Conditions::ICondition> SpawnDefaultTowerCondition;  // must be true for the hero's weapon to be placed at the start
    int BaseHeroPower = 0;
    int BasePlayerMaxHealth = 100;
    float BasePlayerCriticalChance = 0;
    float BasePlayerCriticalMultiplier = 0;
    float BasePlayerMaxShield = 0;
    float BasePlayerDodgeChance = 0;
    Engine::Ref<BoostAbilityConfig> DefaultBoostAbility;
    Engine::Ref<Level::BonusHexPricingDefinition> BonusHexPricingDefinition;
    Engine::Ref<Orvo::Rewards::ARewardGenerator> NormalRunRewardGenerator;
    Engine::Ref<Orvo::Rewards::ARewardGenerator> HardRunRewardGenerator;
    // Coins in a chest for each stage; a chest contains coins instead of cards if the level is nearly over.
    Engine::Ref<Orvo::Currencies::ALevelPricingDefinition> Spoils;
    Orvo::DataStructures::UTimeSpan DefeatRewardMinSurvivedTime{std::chrono::seconds(1)};  // shortest run that earns a reward without a victory
    Engine::Ref<SpawnGridDefinition> SpawnGrid;                                            // the cells in which enemies spawn
    LevelPools::TemplateReference ManualAimTargetPrefab;
    Level::StageEnergyCostConfig StageEnergyCostConfig;
    std::vector<LevelCostRangeListElement> TowerLevelRefund;  // by ascending level

private:
    static std::uint32_t Layers(Engine::Ref<Mask> GameplayGlobalData::* mask) {
        GameplayGlobalData* data = Instance();
        return data && data->*mask ? (data->*mask)->Mask() : 0;
    }
};

}  // namespace Entities::Level
