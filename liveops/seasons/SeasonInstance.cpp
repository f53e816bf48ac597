/*
 * Drives one run of a season by the UTC clock and keeps the saved list of runs. Initialize builds
 * the timers and modules, then calculates the first state. An expired timer only sends TimeIsUp;
 * the state changes when RefreshCurrentState is called, which asks StateAt, passes the result
 * through SetState and restarts the timers. Runs noticed too late, or past their end while the
 * season is closed, go through EndMissedRun instead, which only lets the modules send their
 * leftovers.
 */
#include "liveops/seasons/SeasonInstance.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/UnknownObjects.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Seasonality {

using Saving::DirtyFlag;
namespace TimerUtils = Timer::TimerUtils;

SeasonInstance::SeasonInstance(const SeasonPrototype& prototype, SeasonDefinition* definition)
    : _id(prototype.ID), _definition(definition), _startDate(prototype.StartDate), _duration(prototype.Duration),
      _announceOffset(prototype.AnnounceOffset) {}

SeasonInstance::~SeasonInstance() {
    StopTimers();
    for (const auto& module : _modules) module->SetParentSeason(nullptr);  // other code may still own a module
}

DateTime SeasonInstance::GetAnchorDate(TimeAnchor anchor) const {
    if (anchor == TimeAnchor::Start) return StartDate();
    if (anchor == TimeAnchor::End) return EndDate();
    throw std::out_of_range("anchor");
}

// Iterates over a copy, because a module may terminate the run. Catches exceptions, so that one faulty module doesn't stop the others.
template <class Call>
void SeasonInstance::ForEachModule(Call&& call) {
    for (const auto& module : SeasonDefinition::Modules(_modules)) {
        try {
            call(*module);
        } catch (const std::exception& error) {
            Debug::LogError(fmt::format("[SeasonInstance] The module {} of {} failed: {}", module->UniqueID(), IDText(), error.what()), nullptr);
        }
    }
}

// With an EndDate of 12:00 and an end noticed at 15:00, the result at 16:00 is 1 hour. A noticed
// time of 20:00 would be ignored then, which gives 4 hours.
TimeSpan SeasonInstance::TimeSinceEnd(const DateTime& now) const {
    bool wasNoticed = _endNoticed && *_endNoticed <= now;  // a time in the future means that the clock was set back since
    return now - (wasNoticed ? std::max(EndDate(), *_endNoticed) : EndDate());
}

// A run of an unknown season keeps its state, so that a newer version of the game can continue it or pay its rewards.
bool SeasonInstance::Validate() {
    if (!IsComplete()) SetState(SeasonState::Invalid);
    return IsValid();
}

void SeasonInstance::Initialize() {
    if (_state == SeasonState::Invalid) return;
    if (TimerUtils::UtcNow() - EndDate() > LATE_TIME_INITIALIZATION) return EndMissedRun();
    // Listeners and modules called below may release the last other reference to this run, so this
    // one keeps it alive until the method returns.
    auto self = shared_from_this();

    _timer = MakeTimer(TimerID());
    _announcement = MakeTimer(TimerID() + "/announcement");
    MakeModules();
    // Needs the modules, because their time frames affect the state. As _initialized is still
    // false, SetState can't announce the start here; EnsureSeasonStarted does it below, also for a
    // run that was already saved as InProgress.
    RefreshCurrentState();
    _initialized = true;
    EnsureSeasonStarted();
    if (_state == SeasonState::Ended) return Terminate();
    ForEachModule([](ASeasonModule& module) { module.Initialize(); });
}

std::shared_ptr<Timer::TimerHandler> SeasonInstance::MakeTimer(const std::string& id) {
    auto timer = std::make_shared<Timer::TimerHandler>(id);
    timer->SignalOnTimerStateChange.AddListener({this, &SeasonInstance::OnTimerState});
    timer->Enable();
    return timer;
}

void SeasonInstance::StopTimers() {
    for (auto* timer : {&_timer, &_announcement}) {
        if (auto runningTimer = std::exchange(*timer, nullptr)) runningTimer->Dispose();
    }
}

void SeasonInstance::MakeModules() {
    _modules = _definition->GetModuleInstances();
    // The sort is stable, so modules of equal priority keep the order of the definition.
    // ForEachModule notifies them in this order.
    std::ranges::stable_sort(_modules, {}, [](const auto& module) { return module->InitPriority(); });
    for (const auto& module : _modules) module->SetParentSeason(this);
}

// A run that has started may be Upcoming again, because the clock was set back.
void SeasonInstance::EndMissedRun() {
    if (IsActive() || (_hasStarted && _state != SeasonState::Ended)) {
        MakeModules();
        ForEachModule([](ASeasonModule& module) { module.SendLeftovers(); });
        // Detaches the modules before SetState, so that they aren't notified of the Ended state
        // after sending their leftovers.
        for (const auto& module : std::exchange(_modules, {})) module->SetParentSeason(nullptr);
    }
    SetState(SeasonState::Ended);
}

void SeasonInstance::Terminate() {
    StopTimers();
    // From here on, an expiring timer no longer sends TimeIsUp. The modules stay in _modules, so
    // they can still find each other in End.
    _initialized = false;
    Terminated.Dispatch();
    StateChanged.RemoveAllListeners();
    TimeIsUp.RemoveAllListeners();
    ForEachModule([](ASeasonModule& module) { module.End(); });
}

void SeasonInstance::HandleOfflineSeasonEnd() {
    ForEachModule([](ASeasonModule& module) { module.OnOfflineSeasonEnd(); });
}

void SeasonInstance::Rest() {
    bool hasBegun = _hasStarted || _state == SeasonState::Overtime;  // a run isn't started if the game first notices it in its overtime
    if (!hasBegun || _state == SeasonState::Ended) return;
    if (!std::exchange(_wasClosed, true)) SetDirty(DirtyFlag::OnEndOfFrame);
    if (TimerUtils::UtcNow() >= EndDate()) EndMissedRun();
}

void SeasonInstance::EnsureSeasonStarted(SeasonState state) {
    if (!_initialized || _hasStarted || state != SeasonState::InProgress) return;
    // Set before the modules are notified, so that a nested call can't announce the start twice.
    _hasStarted = true;
    SetDirty(DirtyFlag::OnEndOfFrame);
    ForEachModule([](ASeasonModule& module) { module.OnSeasonStarting(); });
}

void SeasonInstance::SetState(SeasonState state) {
    if (_state == state) return;
    auto self = weak_from_this().lock();
    bool wasOver = _state == SeasonState::Overtime || _state == SeasonState::Ended;
    // Counts a return from Overtime or Ended to an earlier state, for LetterID. A change from
    // Ended to Overtime doesn't count.
    if (wasOver && state < SeasonState::Overtime) ++_continuations;
    _state = state;
    if (state == SeasonState::Ended) _endNoticed = TimerUtils::UtcNow();
    SetDirty(DirtyFlag::OnEndOfFrame);
    // Comes before the notification below, so that a module learns of the start before it learns
    // of the new state.
    EnsureSeasonStarted(state);
    ForEachModule([state](ASeasonModule& module) { module.OnSeasonStateChanged(state); });
    StateChanged.Dispatch(*this, _state);
}

void SeasonInstance::OnTimerState(Timer::TimerState state) {
    if (_initialized && state == Timer::TimerState::Expired) TimeIsUp.Dispatch();
}

void SeasonInstance::RefreshCurrentState() {
    DateTime now = TimerUtils::UtcNow();
    auto [state, remaining] = StateAt(now);
    SetState(state);
    // SetState may have led to Terminate, which clears both timers, so _timer is checked only
    // after it.
    if (!_timer || state == SeasonState::Ended) return;
    // Two timers run while the run is Upcoming. With 10 days to the start and an offset of 2 days,
    // this one expires after 8 days and _timer after 10.
    if (state == SeasonState::Upcoming) _announcement->StartTimer(remaining);
    _timer->StartTimer(state == SeasonState::Upcoming ? StartDate() - now : remaining);
}

// Relies on the numeric order of the states. Only a later state counts, so a clock that was set
// back gives false.
bool SeasonInstance::IsTimeUp() const { return StateAt(TimerUtils::UtcNow()).first > _state; }

// Modules can widen the visible time at both ends, but not shorten it. With a start on day 10, a
// duration of 5 days, an offset of 2 days and a module frame from day 10 to 17, the run is
// Announced from day 8, InProgress from 10, Overtime from 15 and Ended from 17. A frame from day 6
// would make it Announced from day 6.
std::pair<SeasonState, TimeSpan> SeasonInstance::StateAt(const DateTime& now) const {
    DateTime start = StartDate(), end = EndDate();
    for (const auto& module : _modules) {
        auto* timed = Engine::As<ITimedSeasonModule>(module.get());
        if (!timed) continue;
        DateTime first, last;
        timed->ResolveTimeFrame(*this, first, last);
        start = std::min(start, first);
        end = std::max(end, last);
    }
    DateTime visibleFrom = std::min(start, AnnounceDate());
    if (now < visibleFrom) return {SeasonState::Upcoming, visibleFrom - now};
    if (now < StartDate()) return {SeasonState::Announced, StartDate() - now};
    if (now < EndDate()) return {SeasonState::InProgress, EndDate() - now};
    bool hasSentEverything = _wasClosed && _state == SeasonState::Ended;  // so the overtime doesn't begin if the season opens again
    if (now < end && !hasSentEverything) return {SeasonState::Overtime, end - now};
    return {SeasonState::Ended, TimeSpan::zero()};
}

void SeasonInstance::TryRefreshFromPrototype(const SeasonPrototype& prototype) {
    bool isKnown = _startDate == prototype.StartDate && _duration == prototype.Duration && _announceOffset == prototype.AnnounceOffset;
    if (!IsFromPrototype(prototype) || isKnown) return;
    _startDate = prototype.StartDate;
    _duration = prototype.Duration;
    _announceOffset = prototype.AnnounceOffset;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void SeasonInstance::TryUpdateDefinition(SeasonDefinition* definition) {
    if (_definition == definition) return;
    if (_state != SeasonState::Upcoming) {
        return Debug::LogWarning(fmt::format("[{}] Cannot update definition of season {} in state {}. It needs to be in state {}.", "SeasonInstance",
                                             IDText(), Engine::EnumText(_state), Engine::EnumText(SeasonState::Upcoming)),
                                 nullptr);
    }
    _definition = definition;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void SeasonInstance::SetModuleData(const std::string& moduleID, std::shared_ptr<ASeasonModuleSaveData> data) {
    auto& entry = _moduleSaveData[moduleID];
    // The old data must be unregistered before the assignment, which may destroy them. For a new
    // moduleID, the entry is still null here.
    UnregisterNode(entry.get());
    entry = std::move(data);
    RegisterNode(entry.get());
    SetDirty(DirtyFlag::OnEndOfFrame);
}

std::string SeasonInstance::LetterID(const ASeasonModule& module) const {
    // For a module with the ID gift in the run race:12, this gives race:12_gift, and
    // race:12_gift_2 after the first continuation.
    std::string id = fmt::format("{}_{}", IDText(), module.UniqueID());
    return _continuations > 0 ? fmt::format("{}_{}", id, _continuations + 1) : id;
}

const SeasonRuns::Runs& SeasonInstance::AllSeasons() const {
    static const SeasonRuns::Runs empty;
    // A run has no _save until SeasonalitySaveData::Initialize has linked it, so a new run sees an
    // empty list before that.
    return _save ? _save->Seasons() : empty;
}

void SeasonalitySaveData::Initialize() {
    RegisterNodes(_seasons);
    for (const auto& season : _seasons) {
        if (season) season->_save = this;
    }
}

void SeasonalitySaveData::RefreshSeasons(Runs seasons) {
    if (_seasons == seasons) return;
    // The old runs are unregistered while _seasons still holds them. Initialize then registers and
    // links the whole new list, including runs that were in the old one.
    UnregisterNodes(_seasons);
    _seasons = std::move(seasons);
    Initialize();
    SetDirty(DirtyFlag::OnEndOfFrame);
}

// The timers, the modules and _initialized aren't saved, so a loaded run needs Initialize before
// it reacts to the clock.
void SeasonInstance::Describe(Engine::TypeBuilder<SeasonInstance>& type) {
    using Self = SeasonInstance;
    type.Saved<&Self::_id>();
    type.Saved("def", &Self::_definition);
    type.Saved<&Self::_state>();
    type.Saved("start", &Self::_startDate);
    type.Saved("dur", &Self::_duration);
    type.Saved("annOffs", &Self::_announceOffset);
    type.Saved("modData", &Self::_moduleSaveData);
    type.Saved<&Self::_hasStarted, &Self::_wasClosed>();
    type.Saved<&Self::_endNoticed>().SkipNone();
    type.Saved<&Self::_continuations>().AtLeast(0);
}
void SeasonalitySaveData::Describe(Engine::TypeBuilder<SeasonalitySaveData>& type) { type.Saved("Seasons", &SeasonalitySaveData::_seasons); }
static const Engine::Described<SeasonalitySaveDataContainer> container;
static const Saving::KeepsUnknown<Saving::UnknownConverter<ASeasonModuleSaveData>> keepsUnknown;

}  // namespace Orvo::Seasonality
