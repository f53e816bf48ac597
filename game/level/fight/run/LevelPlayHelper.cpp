/*
 * Answers what a level costs and which level can follow it, using its context, the global data and
 * the services. Prices are only compared with the player's balance, and nothing is charged.
 * HasNextStage is the gate for both CanPlayNextStage and NextStage. Without a currency manager the
 * payment checks answer no, while a missing price configuration gives a cost of 0.
 */
#include "game/level/fight/run/LevelPlayHelper.h"

#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/stages/IWorldProgress.h"

namespace Entities::Level {

using Orvo::Core::AGame;

LevelPlayHelper::CurrencyAmount LevelPlayHelper::GetCostOfStage(int stageIndex) {
    auto* currencies = Orvo::Currencies::CurrencyGlobalData::Instance();
    auto* settings = GameplayGlobalData::Instance();
    int cost = settings ? settings->StageEnergyCostConfig.GetEnergyCostForStage(stageIndex) : 0;
    return {currencies ? currencies->Energy.Get() : nullptr, static_cast<double>(cost)};
}

LevelPlayHelper::CurrencyAmount LevelPlayHelper::CostOf(const ALevelContext& context, int stageIndex) {
    CurrencyAmount cost = GetCostOfStage(stageIndex);
    // Outside the campaign only the amount becomes 0, so free levels take the same path through
    // HasEnough.
    return context.CampaignMode() ? cost : cost.CopyWithValue(0);
}

bool LevelPlayHelper::HasNextStage(const ALevelContext& context) {
    // The context created for this test is dropped again, and NextStage creates another one.
    if (context.IsChallenge()) return context.CreateNextContext() != nullptr;
    auto* world = context.CampaignMode() && !context.IsTest() ? AGame::Service<IWorldProgress>() : nullptr;
    int next = context.CampaignStageIndex() + 1;
    // After stage index 4, index 5 must be unlocked in the same mode and also have a stage.
    return world && world->IsStageDiffModeUnlocked(*context.CampaignMode(), next) && world->GetStageInstance(next);
}

static bool HasEnough(const LevelPlayHelper::CurrencyAmount& cost) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    return currencies && currencies->HasEnoughCurrency(cost);
}

bool LevelPlayHelper::CanPay(const ALevelContext& context) { return HasEnough(GetPlayCost(context)); }

bool LevelPlayHelper::CanPlayNextStage(const ALevelContext& context) { return HasNextStage(context) && HasEnough(GetPlayCostForNextStage(context)); }

bool LevelPlayHelper::CanPlayAgain(const ALevelContext& context) { return context.CampaignMode() && !context.IsTest() && CanPay(context); }

std::shared_ptr<ALevelContext> LevelPlayHelper::NextStage(const ALevelContext& finished) {
    return HasNextStage(finished) ? finished.CreateNextContext() : nullptr;
}

std::shared_ptr<ALevelContext> LevelPlayHelper::SameStage(const ALevelContext& finished) {
    if (!finished.CampaignMode() || finished.IsTest()) return nullptr;
    // The finished context keeps the wave index it reached, so another try gets a new context.
    return std::make_shared<StageLevelContext>(finished.StageDefinition(), finished.CampaignStageIndex(), *finished.CampaignMode());
}

}  // namespace Entities::Level
