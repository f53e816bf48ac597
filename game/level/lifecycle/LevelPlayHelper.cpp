/*
 * Answers whether a finished level can be repeated or followed by another, builds the context for
 * it, and starts a level against payment. The questions and the start price a level through the
 * same kind of cost, a currency with an amount. PlayAsync is the only one here that changes
 * anything: it checks, takes the price, starts the level and waits, and gives the price back if
 * the start fails.
 */
#include "game/level/lifecycle/LevelPlayHelper.h"

#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "game/level/lifecycle/GameplayGlobalData.h"
#include "game/level/lifecycle/LevelManager.h"
#include "game/level/run/StageLevelContext.h"
#include "game/level/stages/IWorldProgress.h"

namespace Entities::Level {

using Orvo::Core::AGame;

LevelPlayHelper::CurrencyAmount LevelPlayHelper::CostOf(const ALevelContext& context, int stageIndex) {
    auto* currencies = Orvo::Currencies::CurrencyGlobalData::Instance();
    auto* settings = GameplayGlobalData::Instance();
    // Without a campaign mode or without settings the price is 0, so a challenge outside the
    // campaign costs no energy.
    int cost = settings && context.CampaignMode() ? settings->StageEnergyCostConfig.GetEnergyCostForStage(stageIndex) : 0;
    return {currencies ? currencies->Energy.Get() : nullptr, static_cast<double>(cost)};
}

bool LevelPlayHelper::HasNextStage(const ALevelContext& context) {
    // A challenge knows its successor only by building it, so the context made here is just a test
    // and NextStage builds another. In the campaign, finishing index 4 asks for index 5, which
    // must be unlocked in the same mode and also exist.
    if (context.IsChallenge()) return context.CreateNextContext() != nullptr;
    auto* world = context.CampaignMode() ? AGame::Service<IWorldProgress>() : nullptr;
    int next = context.CampaignStageIndex() + 1;
    return world && world->IsStageDiffModeUnlocked(*context.CampaignMode(), next) && world->GetStageInstance(next);
}

bool LevelPlayHelper::CanPlayNextStage(const ALevelContext& context) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    return HasNextStage(context) && currencies && currencies->HasEnoughCurrency(GetPlayCostForNextStage(context));
}

bool LevelPlayHelper::CanPlayAgain(const ALevelContext& context) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    return context.CampaignMode() && !context.IsTest() && currencies && currencies->HasEnoughCurrency(GetPlayCost(context));
}

std::shared_ptr<ALevelContext> LevelPlayHelper::NextStage(const ALevelContext& finished) {
    return HasNextStage(finished) ? finished.CreateNextContext() : nullptr;
}

std::shared_ptr<ALevelContext> LevelPlayHelper::SameStage(const ALevelContext& finished) {
    if (!finished.CampaignMode() || finished.IsTest()) return nullptr;
    return std::make_shared<StageLevelContext>(finished.StageDefinition(), finished.CampaignStageIndex(), *finished.CampaignMode());
}

Engine::Task<DealResult> LevelPlayHelper::PlayAsync(std::shared_ptr<ALevelContext> level, Orvo::View::ScreenDefinition* returnScreen) {
    Engine::Ref<LevelManager> levels = AGame::Service<LevelManager>();
    // A second tap while a level comes up must not cost anything.
    if (!level || !levels || !levels->CanStartLevel()) co_return DealResult::Refused;
    // Taken before the context is moved into the start, and kept so that a refund returns exactly
    // what was charged.
    CurrencyAmount price = GetPlayCost(*level);
    DealResult result = Orvo::Currencies::MakeDeal({.Prices = {price}});
    if (result != DealResult::Done) co_return result;
    // Remembered for the failure path: if another level has started meanwhile, its unfinished
    // record must not be forgotten there.
    bool begins = levels && levels->CanStartLevel();  // whoever has heard of the payment may have started another
    try {
        // Joins the path of a failed start, so the refund below covers both cases.
        if (!begins) throw std::runtime_error("there is another one");
        Engine::Task<> start = levels->StartLevelAsync(std::move(level), returnScreen);
        // Must come before the wait, which may last until well after the payment has been saved.
        levels->RememberUnfinishedLevel();  // in one save with the price
        co_await start;
        co_return DealResult::Done;
    } catch (const std::exception& error) {
        Engine::Log::Error(fmt::format("The level didn't start: {}", error.what()));
    }
    // Reached only after an exception. With a price of 5, the deal took 5, the record of this
    // start is dropped, 5 are added again and the caller gets Refused.
    if (begins && levels) levels->ForgetUnfinishedLevel();
    if (auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>()) currencies->AddCurrency(price);
    co_return DealResult::Refused;
}

}  // namespace Entities::Level
