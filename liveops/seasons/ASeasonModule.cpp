/*
 * Implements the parts of season modules that depend on their run: the check for save data, and
 * the time frame of modules with their own start and end. A timed module resolves its frame from
 * the run's anchor dates, then updates a timer for views, a private timer for the next boundary,
 * and its active flag. All of this happens in RefreshState, which is triggered by Initialize, by
 * changes of the season's state and by the private timer. It does nothing before Initialize or
 * after Terminate, because the private timer is missing then.
 */
#include "liveops/seasons/ASeasonModule.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

bool ASeasonModule::IsInProgress() const { return _parentSeason && _parentSeason->CurrentState() == SeasonState::InProgress; }

bool UniqueSeasonModule::HasPlaceForData() const {
    if (!ParentSeason()) Debug::LogError("Parent season is null, cannot get save data. Maybe the module is not initialized yet?", nullptr);
    // The ID is required because modules without one all return the same UniqueID, which can't
    // tell their data apart.
    return ParentSeason() && _ID;
}

// With an anchor at 10:00, a distance of -2 hours gives 08:00.
DateTime TimedSeasonModule::AnchoredTimeSpan::MomentIn(const SeasonInstance& season) const { return season.GetAnchorDate(Anchor) + Distance; }

void TimedSeasonModule::ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const {
    start = _start.MomentIn(season);
    end = _end.MomentIn(season);
}

void TimedSeasonModule::Initialize() {
    // Contains the run's timer ID, so each run of the same module has its own timer for changes,
    // unlike the timer for views.
    _nextChange = std::make_shared<Timer::TimerHandler>(ParentSeason()->TimerID() + "/" + UniqueID());
    _nextChange->Enable();
    _nextChange->SignalOnTimerStateChange.AddListener({this, &TimedSeasonModule::OnTimer});
    RefreshState();
}

void TimedSeasonModule::Terminate() {
    // The member is cleared before the timer is disposed of, so a RefreshState that is triggered
    // meanwhile returns early.
    if (auto timer = std::exchange(_nextChange, nullptr)) timer->Dispose();
}

void TimedSeasonModule::OnTimer(Timer::TimerState state) {
    // RefreshState starts and removes this timer itself, so only its expiry may trigger another
    // refresh.
    if (state == Timer::TimerState::Expired) RefreshState();
}

// Starts no timer for the start and end of the run, because the run notifies its modules of those.
void TimedSeasonModule::StartTimerFor(const DateTime& now, const DateTime& boundary) {
    bool isBoundaryOfRun = boundary == ParentSeason()->StartDate() || boundary == ParentSeason()->EndDate();
    // A boundary that has passed also removes the timer, so nothing is left running after the
    // module's end.
    if (boundary > now && !isBoundaryOfRun) _nextChange->StartTimer(boundary - now);
    else _nextChange->RemoveTimer();
}

bool TimedSeasonModule::IsActiveInAnotherRun() const {
    return std::ranges::any_of(ParentSeason()->AllSeasons(), [this](const auto& season) {
        // Skips the module's own run, whose flag may be outdated in the middle of a refresh.
        auto* other = season && season.get() != ParentSeason() ? season->template TryGetModule<TimedSeasonModule>(ID()) : nullptr;
        return other && other->IsActive();
    });
}

void TimedSeasonModule::RefreshState() {
    auto* timers = Core::AGame::Service<Timer::ITimerManager>();
    if (!_nextChange || !timers || !ParentSeason()) return;
    DateTime start, end, now = Timer::TimerUtils::UtcNow();
    ResolveTimeFrame(*ParentSeason(), start, end);
    // The end is exclusive. For 10:00 to 12:00, the module is active at 10:00 but no longer at
    // 12:00, exactly when the timer for the end is due.
    bool isActive = start <= now && now < end;
    // Views find the timer by the module's ID, so all runs share it. Don't remove it while the module is active in another run.
    if (isActive || !IsActiveInAnotherRun()) timers->RemoveTimer(UniqueID());
    // The previous timer was removed above, so the new one runs to the end as resolved now: at
    // 11:30 with an end of 12:00, it gets 30 minutes.
    if (isActive) timers->CreateTimer(UniqueID(), end - now);
    if (!_nextChange) return;  // a listener of the timer has terminated the run
    StartTimerFor(now, now < start ? start : end);
    // Stores the new flag before notifying, so listeners that call IsActive get the new value. A
    // refresh without a change sends nothing.
    if (std::exchange(_isActive, isActive) != isActive) OnStateChanged(isActive);
}

void UniqueSeasonModule::Describe(Engine::TypeBuilder<UniqueSeasonModule>& type) {
    type.SaveName("UniqueSeasonModule").Base<ASeasonModule>();
    type.Field("id", &UniqueSeasonModule::_ID);
    type.Saved("ID", &UniqueSeasonModule::_ID);
}
void TimedSeasonModule::AnchoredTimeSpan::Describe(Engine::TypeBuilder<AnchoredTimeSpan>& type) {
    type.Fields<&AnchoredTimeSpan::Anchor, &AnchoredTimeSpan::Distance>();
    type.Saved("Anchor", &AnchoredTimeSpan::Anchor);
    // Saved under another name than the member's, so keep the string when renaming the member.
    type.Saved("TimeSpan", &AnchoredTimeSpan::Distance);
}
void TimedSeasonModule::Describe(Engine::TypeBuilder<TimedSeasonModule>& type) {
    type.SaveName("TimedSeasonModule").Base<UniqueSeasonModule>();
    type.BothCapitalized<&TimedSeasonModule::_start, &TimedSeasonModule::_end>();
}
static const Engine::Described<SeasonModuleID, SeasonModuleIDTranslator> described;

}  // namespace Orvo::Seasonality
