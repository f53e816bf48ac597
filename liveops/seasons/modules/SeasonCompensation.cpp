/*
 * Pays the player for season currencies that are left after a season has ended, by two routes. The
 * letter module puts the reward into a news entry, while the queued task gathers the ended runs
 * that wait for manual clearing, claims one merged reward and opens a window for it. Both build
 * the reward with GenerateCompensationReward and set the compensated mark in the run's save data.
 * The pockets are reset only after the payment: by the base class once the letter is sent, and by
 * TryClearCurrencies(false) in the task. The window controller just displays what was already
 * granted.
 */
#include "liveops/seasons/modules/SeasonCompensation.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/seasons/SeasonController.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"

namespace Orvo::Seasonality {

using Core::AGame;
using Rewards::IGlobalRewardClaimer;
using Rewards::Reward;

// Returning false makes the caller keep the currencies, so without the news service the amounts
// stay in the pockets. An empty reward returns true without a letter or a mark, and the caller
// then resets the pockets.
bool ResetCurrencyWithNewsOnSeasonEndModule::ProcessCompensation(const CurrencyAmounts& currenciesBeforeReset) {
    auto* news = AGame::Service<News::INewsFeed>();
    if (!news) return false;
    Reward reward = GenerateCompensationReward(currenciesBeforeReset);
    if (Engine::Is<Rewards::IEmptyRewardInstance>(reward.get())) return true;

    // If the end is noticed late, the time to claim the letter begins now, so that every player has the same time.
    DateTime start = std::max(ParentSeason()->EndDate(), Timer::TimerUtils::UtcNow());
    // With the default duration of 7 days, a season that ended on day 30 and is noticed on day 33
    // gets a letter that is valid from day 33 to day 40.
    News::NewsInterval interval{start, start + CompensationAvailableDuration()};
    // ClearLateAmounts calls this method with WasReset already true, while Clear sets it only
    // after this method has returned.
    const char* suffix = SaveData()->WasReset() ? "_late" : "";  // another ID, so that the letter doesn't replace the first one
    news->AddPersistentNewsEntry({.ID = ParentSeason()->LetterID(*this) + suffix,
                                  .Text = _newsText,
                                  .Time = {interval, interval},
                                  .IsPopup = true,
                                  .Components = {std::make_shared<News::RewardInstanceNewsComponent>(reward)}});
    // If Clear runs again for this run, it sees the mark and skips a second payment.
    MarkAsCompensated();
    return true;
}

// Adds no overtime, because only the letter is left after the end.
void ResetCurrencyWithNewsOnSeasonEndModule::ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const {
    start = season.StartDate();
    end = season.EndDate();
}

void ResetCurrencyWithNewsOnSeasonEndModule::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    // Extends the services of the base class instead of replacing them, since resetting the
    // pockets still needs the currency manager.
    AResetCurrencyOnSeasonEndModule::PopulateDependencies(dependencies);
    dependencies.insert(typeid(News::INewsFeed));
}

Engine::Task<> TryClearSeasonCurrenciesAndCompensate::Execute(std::stop_token) {
    // There is no co_await here, so the task doesn't pause between claiming the reward and
    // clearing the pockets.
    PayCompensation();
    co_return;
}

void TryClearSeasonCurrenciesAndCompensate::PayCompensation() const {
    auto* seasons = AGame::Service<SeasonalityManager>();
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (!_compensationWindow || !seasons || !claimer) return;

    const SeasonRuns::Runs runs = seasons->Seasons();  // a copy, because a listener of the reward may remove runs
    std::vector<ResetCurrencyOnSeasonEndModule*> modules;
    Rewards::MultiRewardInstance compensation;
    for (const auto& season : runs) {
        if (!season || !season->IsValid() || season->CurrentState() != SeasonState::Ended) continue;
        auto* module = season->TryGetModule<ResetCurrencyOnSeasonEndModule>();
        // IsOpen also keeps a pocket from being counted twice: if two ended runs with past start
        // dates share the module and neither has reset, the earlier one fails here.
        if (!module || !module->ClearManually() || module->SaveData()->WasCompensated() || !module->IsOpen()) continue;
        modules.push_back(module);
        compensation.AddReward(module->GenerateCompensationReward(module->GetCurrenciesBeforeReset()));
    }
    // CurrenciesBeforeReset and ParentSeason stay unset, because the reward may combine several
    // seasons.
    SeasonCompensationWindowContext context;
    context.CompensationReward = Rewards::CurrencyRewardsExtensionMethods::FlattenAndSimplifyCurrencies(compensation.GetCopy());
    if (Engine::Is<Rewards::IEmptyRewardInstance>(context.CompensationReward.get())) return;
    // Marks the modules first, because a listener of the reward may start this task again.
    for (auto* module : modules) module->MarkAsCompensated();
    if (!claimer->TryClaimSilently(context.CompensationReward, context.ClaimResultContext)) {
        // Plain false restores the old value, because the loop above collected only modules that
        // weren't compensated yet. This method hasn't reset their pockets at this point, so the
        // task can try again.
        for (auto* module : modules) module->SaveData()->SetWasCompensated(false);
        return;
    }
    // Passes false because the reward has just been claimed. If a listener has already reset a
    // run, IsOpen fails and only the reset mark is set again.
    for (auto* module : modules) module->TryClearCurrencies(false);
    _compensationWindow->OpenWindow(context);
}

void SeasonCurrencyCompensationWindowController::PrepareToOpenWindow(const SeasonCompensationWindowContext& context) {
    // The season is set when a single module opens the window; the merged reward of the task comes
    // without one.
    if (_seasonController && context.ParentSeason) _seasonController->SetSeason(context.ParentSeason.Get());
    ShowReward(_compensatedRewardDisplay, context.CompensationReward);
}

void SeasonCurrencyCompensationWindowController::OnWindowClosing() {
    WindowController::OnWindowClosing();
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    // The reward was claimed silently before the window opened, so only the visuals of that claim
    // are left to play.
    if (claimer && HasContext() && CurrentContext().ClaimResultContext) claimer->PerformClaimVisuals(CurrentContext().ClaimResultContext);
}

void ResetCurrencyWithNewsOnSeasonEndModule::Describe(Engine::TypeBuilder<ResetCurrencyWithNewsOnSeasonEndModule>& type) {
    type.SaveName("ResetCurrencyWithNewsOnSeasonEndModule").Base<AResetCurrencyOnSeasonEndModule>();
    type.Both<&ResetCurrencyWithNewsOnSeasonEndModule::_newsText>();
}
void TryClearSeasonCurrenciesAndCompensate::Describe(Engine::TypeBuilder<TryClearSeasonCurrenciesAndCompensate>& type) {
    type.Base<AQueueableTask>().Field("compensationWindow", &TryClearSeasonCurrenciesAndCompensate::_compensationWindow);
}
void SeasonCurrencyCompensationWindowController::Describe(Engine::TypeBuilder<SeasonCurrencyCompensationWindowController>& type) {
    type.Base<BaseWindowController>();
    // Only the display is marked as needed. The season controller may be absent, which
    // PrepareToOpenWindow checks.
    type.Field("rewardDisplay", &SeasonCurrencyCompensationWindowController::_compensatedRewardDisplay).Needed();
    type.Field<&SeasonCurrencyCompensationWindowController::_seasonController>();
}

}  // namespace Orvo::Seasonality
