/*
 * Works out when a reminder about a season is due and what it says. SeasonalityNotificationPreset
 * asks its scheduler for a time on each reschedule request and passes a nullopt on as no schedule.
 * The schedulers keep nothing but settings and search the runs of SeasonalityManager anew each
 * time, so their answer follows the state of the seasons. Without the manager there is no reminder
 * time.
 */
#include "liveops/seasons/SeasonNotifications.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"

namespace Orvo::Seasonality {

using Core::AGame;

bool EndOfSeasonNotificationScheduler::SeasonFilter(const SeasonInstance& season) const {
    bool isRunning = season.Initialized() && season.CurrentState() == SeasonState::InProgress;  // a closed season isn't initialised
    return isRunning && (!_seasonFilter || _seasonFilter->Filter(season));
}

std::optional<DateTime> EndOfSeasonNotificationScheduler::GetNextNotificationTime() const {
    auto* seasons = AGame::Service<SeasonalityManager>();
    auto* season = seasons ? seasons->TryGetSeason([this](const SeasonInstance& season) { return SeasonFilter(season); }) : nullptr;
    if (!season) return {};
    // The end is converted because the result must be in local time. With the default of two days,
    // a run that ends on 10 March at 18:00 gives 8 March at 18:00, and nullopt once that has
    // passed.
    DateTime time = season->EndDate().ToLocal() - _timeBeforeEndOfSeason;
    return time < Timer::TimerUtils::Now() ? std::nullopt : std::optional(time);
}

std::optional<DateTime> TimedSeasonModuleNotificationScheduler::GetNextNotificationTime() const {
    std::optional<DateTime> next;
    auto* seasons = AGame::Service<SeasonalityManager>();
    if (!seasons || !_timedSeasonModuleID) return next;
    for (const auto& season : seasons->Seasons()) {
        auto* module = season ? season->TryGetModule<TimedSeasonModule>(_timedSeasonModuleID.Get()) : nullptr;
        if (!module) continue;
        DateTime start, end;
        module->ResolveTimeFrame(*season, start, end);
        // The start is compared in UTC, while next holds local time. Modules that have already
        // begun are skipped; if several seasons contain the module, the earliest start wins.
        if (start >= Timer::TimerUtils::UtcNow() && (!next || start.ToLocal() < *next)) next = start.ToLocal();
    }
    return next;
}

std::optional<Notifications::ScheduleSetup> SeasonalityNotificationPreset::OnRescheduleRequest(CustomData& customData) const {
    // The result of the base class is dropped, because the scheduler alone decides the time.
    LocalNotificationPreset::OnRescheduleRequest(customData);
    auto time = _scheduler ? _scheduler->GetNextNotificationTime() : std::nullopt;
    return time ? std::optional(Notifications::ScheduleSetup(*time)) : std::nullopt;
}

std::string SeasonalityNotificationPreset::Text() const {
    auto* seasons = AGame::Service<SeasonalityManager>();
    auto* pass = seasons && !_textWithRewards.IsEmpty() ? seasons->TryGetActiveModule<BattlePassSeasonModule>() : nullptr;
    int rewards = 0;
    if (pass) {
        // The active pass only leads to its season. The rewards of all passes in it are added up,
        // such as 3 + 2 = 5, and a sum of 0 falls back to the normal text.
        for (const auto* module : pass->ParentSeason()->GetModulesImplementing<BattlePassSeasonModule>())
            rewards += module->GetNumberOfUnclaimedRewards();
    }
    if (rewards == 0) return LocalNotificationPreset::Text();
    auto text = _textWithRewards;
    text.SetParameterValue("VALUE", rewards);
    return text;
}

void EndOfSeasonNotificationScheduler::Describe(Engine::TypeBuilder<EndOfSeasonNotificationScheduler>& type) {
    type.Field<&EndOfSeasonNotificationScheduler::_seasonFilter>();
    type.Field("timeBeforeEnd", &EndOfSeasonNotificationScheduler::_timeBeforeEndOfSeason);
}
void TimedSeasonModuleNotificationScheduler::Describe(Engine::TypeBuilder<TimedSeasonModuleNotificationScheduler>& type) {
    type.Field("moduleID", &TimedSeasonModuleNotificationScheduler::_timedSeasonModuleID).Needed();
}
void SeasonalityNotificationPreset::Describe(Engine::TypeBuilder<SeasonalityNotificationPreset>& type) {
    type.Base<LocalNotificationPreset>().Field("scheduler", &SeasonalityNotificationPreset::_scheduler).Needed();
    // Must be the same name that Text() fills in.
    type.Field<&SeasonalityNotificationPreset::_textWithRewards>().Placeholders({"VALUE"});
}

}  // namespace Orvo::Seasonality
