/*
 * Keeps the saved runs of all seasons in step with the clock: drops old runs, lets definitions and
 * generators plan new ones, and starts those that are valid and enabled. Loading and a replaced
 * save both go through Start, which removes runs, refreshes the rest and then clears leftover
 * timers. Started runs stay in _started, and their state changes lead back to another refresh at
 * the end of the frame. _isRefreshing marks the stretches in which a nested refresh has to wait.
 */
#include "liveops/seasons/SeasonalityManager.h"

#include "engine/Log.h"
#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/seasons/SeasonGenerators.h"

namespace Orvo::Seasonality {

namespace TimerUtils = Timer::TimerUtils;

bool SeasonIDRemovalFilter::ShouldRemove(const SeasonInstance& season) const {
    if (!season.ID()) return false;
    bool isListed = std::ranges::any_of(_ids, [&](const auto& id) { return id && *id == *season.ID(); });
    return isListed && (_requiredStates.empty() || std::ranges::find(_requiredStates, season.CurrentState()) != _requiredStates.end());
}

// Sorts runs by start date. If one season ends when another begins, the end must be handled first, because both may use the same currency.
static SeasonRuns::Runs EarliestFirst(SeasonRuns::Runs runs) {
    // Null entries go first, because the sort reads the date of each run. The list is a copy, so
    // callers can loop over it while the original changes. Equal dates keep their order.
    std::erase(runs, nullptr);
    std::ranges::stable_sort(runs, {}, [](const auto& run) { return run->StartDate(); });
    return runs;
}

void SeasonalityManager::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    if (!SeasonDefinitionTranslator::HasInstance()) return;
    for (const auto& definition : SeasonDefinitionTranslator::Instance()->GetDefinitions()) {
        if (definition) definition->PopulateDependencies(dependencies);
    }
}

Engine::Task<> SeasonalityManager::LoadRoutine(Loader::ProgressCallback) {
    Start();
    _saveDataContainer->Replaced.AddListener({this, &SeasonalityManager::OnSaveReplaced});
    co_return;
}

void SeasonalityManager::OnSaveReplaced() {
    // The flag puts off a refresh that a terminating season asks for. It is released before Start,
    // whose own refresh would otherwise be delayed too.
    if (Engine::Busy busy(_isRefreshing); true) TerminateSeasons();
    Start();
}

void SeasonalityManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    TerminateSeasons();
}

void SeasonalityManager::Start() {
    // Removal comes before the refresh, so that filtered runs are never started. The timers come
    // last, when the list shows which runs remain.
    Engine::Guarded("Removing old seasons", [this] { RemoveOldSeasons(); });
    RefreshSeasons(false);
    RemoveOldTimers();
}

// Removes expired timers of runs that no longer exist. Each run has a timer of its own.
void SeasonalityManager::RemoveOldTimers() const {
    auto* timers = Core::AGame::Service<Timer::ITimerManager>();
    if (!timers) return;
    // Begins with the expired timers and strikes out those that a run still owns: with a, b and c
    // expired and a run owning b, a and c are removed.
    std::set<std::string> unusedTimerIDs;
    for (const auto& timer : timers->GetExpiredTimersWithPrefix(SeasonInstance::TimerPrefix)) unusedTimerIDs.insert(timer->ID);
    for (const auto& season : Seasons()) {
        if (season) unusedTimerIDs.erase(season->TimerID());
    }
    for (const std::string& timer : unusedTimerIDs) timers->RemoveTimer(timer);
}

void SeasonalityManager::RemoveOldSeasons() {
    DateTime now = TimerUtils::UtcNow();
    _saveDataContainer->GetValue()->RemoveSeasons([&](const SeasonInstance& season) {
        SeasonState state = season.CurrentState();
        // Broken runs count as over too, but they still have to exceed the maximum age. With a
        // limit of 30 days, a run that ended exactly 30 days ago stays.
        bool isOver = state == SeasonState::Undefined || state == SeasonState::Ended || state == SeasonState::Invalid || !season.IsValid();
        if (_clearOldSeasons && isOver && season.TimeSinceEnd(now) > _clearMaxAge) return true;
        // Filters apply even if _clearOldSeasons is off, and one match is enough.
        return std::ranges::any_of(_removalFilters, [&](const auto& filter) { return filter && filter->ShouldRemove(season); });
    });
}

void SeasonalityManager::RefreshSeasons(bool terminateExisting) {
    // Remembers the wish to terminate, because the delayed call goes through PlanSeasons, which
    // passes false.
    _endsSeasonsFirst |= terminateExisting;
    if (_isRefreshing) return Core::AGame::AddEOFCallback({this, &SeasonalityManager::PlanSeasons});
    Engine::Busy busy(_isRefreshing);
    // Clears the flag before terminating, so that a request made during this refresh still counts
    // for the next one.
    if (std::exchange(_endsSeasonsFirst, false)) TerminateSeasons();
    UpdateRuns();
    for (const auto& season : EarliestFirst(Seasons())) {
        if (!season->Validate() || season->Initialized()) continue;
        Engine::Guarded("Starting the season " + season->IDText(), [&] { season->Definition()->Enabled() ? StartSeason(*season) : season->Rest(); });
    }
    SeasonsRefreshed.Dispatch();
}

// Guards each schedule, so that a faulty one doesn't stop the others.
void SeasonalityManager::UpdateRuns() {
    DateTime now = TimerUtils::UtcNow();
    // The schedules share one set of runs and one time, so generators work on what the definitions
    // have left. The save is updated once, at the end.
    SeasonRuns runs(Seasons());
    auto update = [&](ISeasonUpdater* schedule) {
        if (schedule) Engine::Guarded("Updating a schedule of seasons", [&] { schedule->UpdateInstances(runs, now); });
    };
    if (SeasonDefinitionTranslator::HasInstance()) {
        for (const auto& definition : SeasonDefinitionTranslator::Instance()->GetDefinitions()) update(definition.Get());
    }
    if (SeasonGeneratorProvider::HasInstance()) {
        for (const auto& generator : SeasonGeneratorProvider::Instance()->GetDefinitions()) update(generator.Get());
    }
    _saveDataContainer->GetValue()->RefreshSeasons(runs.All());
}

void SeasonalityManager::StartSeason(SeasonInstance& season) {
    // Has to be read before Initialize, which may move the run to Ended. A run that was active
    // when the game closed and ended meanwhile then gets its offline end.
    bool couldBeSeen = season.IsActive();
    season.Initialize();
    if (season.CurrentState() == SeasonState::Ended) {
        if (couldBeSeen) season.HandleOfflineSeasonEnd();
        return;
    }
    season.StateChanged.AddListener({this, &SeasonalityManager::OnSeasonStateChanged});
    season.TimeIsUp.AddListener({this, &SeasonalityManager::RefreshStates});
    // Shared ownership keeps the run alive for TerminateSeasons even if a refresh or a new save
    // drops it.
    _started.push_back(season.shared_from_this());
}

void SeasonalityManager::RefreshStates() {
    for (const auto& season : EarliestFirst(_started)) {
        // Skips a run that was terminated while an earlier one in this loop changed its state.
        if (season->Initialized()) Engine::Guarded(season->IDText(), [&] { season->RefreshCurrentState(); });
    }
}

// Checks the time after a pause, because timers use the local clock and the player may have changed the time zone.
void SeasonalityManager::OnApplicationPause(bool paused) {
    if (!paused && std::ranges::any_of(_started, [](const auto& season) { return season->Initialized() && season->IsTimeUp(); })) RefreshStates();
}

// Plans new runs after each start and end, because schedules generate only the next run, and the game may stay open for weeks.
void SeasonalityManager::OnSeasonStateChanged(SeasonInstance& season, SeasonState state) {
    SeasonStateChanged.Dispatch(season, state);
    if (state == SeasonState::InProgress || state == SeasonState::Ended) Core::AGame::AddEOFCallback({this, &SeasonalityManager::PlanSeasons});
}

void SeasonalityManager::TerminateSeasons() {
    // Empties _started first, so that code set off by Terminate doesn't meet the old runs there.
    for (const auto& season : std::exchange(_started, {})) season->Terminate();
}

void SeasonalityManager::FindSeason(Engine::FunctionRef<bool(SeasonInstance&)> isWanted) const {
    // Asks the runs in progress first, then the others. With an upcoming run A listed before a
    // running B, B is asked first and A only if B isn't wanted.
    for (bool isInProgress : {true, false}) {
        for (const auto& season : Seasons()) {
            if (!season || !season->IsValid() || !season->Definition()->Enabled()) continue;
            if ((season->CurrentState() == SeasonState::InProgress) == isInProgress && isWanted(*season)) return;
        }
    }
}

void SeasonIDRemovalFilter::Describe(Engine::TypeBuilder<SeasonIDRemovalFilter>& type) {
    type.Fields<&SeasonIDRemovalFilter::_ids, &SeasonIDRemovalFilter::_requiredStates>();
}
void SeasonalityManager::Describe(Engine::TypeBuilder<SeasonalityManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&SeasonalityManager::_clearOldSeasons, &SeasonalityManager::_clearMaxAge>();
    type.Field("data", &SeasonalityManager::_saveDataContainer).Needed();
    type.Field<&SeasonalityManager::_removalFilters>();
}

}  // namespace Orvo::Seasonality
