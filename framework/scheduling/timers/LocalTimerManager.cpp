/*
 * Keeps countdown timers in running, paused and expired lists inside a saved data object, and
 * moves each timer between them as its state changes. A change takes the timer from its list or
 * edits it in place, puts it back where its new state and time belong, marks the data for saving
 * and then notifies listeners. OnUpdate and the queries that refresh first lead to ExpireIfDue,
 * the one place where a running timer becomes expired. Listeners run in the middle of these calls
 * and may start or remove timers themselves, so the lists are brought up to date before a listener
 * is called. Open must have succeeded before anything else is used, because it sets _timers.
 */
#include "framework/scheduling/timers/LocalTimerManager.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/AssetReview.h"
#include "engine/content/Content.h"
#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"

namespace Orvo::Timer {

void LocalTimerManager::Open() {
    _storage = std::make_unique<Saving::JsonDocDataStorageDirty<TimeManagerSO>>(
        _uniqueSaveID, Saving::AJsonDocDataStorage::Options{.password = Engine::Content::Settings().value("timerPassword", ""), .serverSync = true});
    // Set only once the storage has been constructed. If that throws, the pointer stays null,
    // which tells Load to try again.
    _timers = &_storage->Data();
    _timers->AdjustToTimeZone();
    // The clock may have been set back while the game was closed, so the remaining times are
    // limited here as well as in OnUpdate.
    if (_timers->LimitRemainingTimes()) Save();
    RestoreLoginDays();
    // Registered before the UniqueLoginDaysHandler component is added below, so that a login
    // counted from then on reaches the saved data.
    Core::AGame::GlobalEventAggregator().Register<EventUniqueLoginDaysCounterChanged>({this, &LocalTimerManager::OnLoginDay});
    _timers->OnReplaced.AddListener({this, &LocalTimerManager::OnTimersReplaced});
    AServiceManager::OnCreate();
    GetObject().GetOrAddComponent<UniqueLoginDaysHandler>();
}

Engine::Task<> LocalTimerManager::Load(Loader::ProgressCallback) {
    if (!_timers) Open();
    co_return;
}

// Notifies listeners at the end of the frame, because the storage is still reading the save when it calls this function.
void LocalTimerManager::OnTimersReplaced() {
    // Makes the next update act as if the clock had been set back, because the new timers may come from another device.
    _lastUpdate = TimeSpan::max();
    Core::AGame::AddEOFCallback({this, &LocalTimerManager::NotifyReplaced});
}

// If there is no save, a new player begins, whose count must not continue that of the previous player on this device.
void LocalTimerManager::RestoreLoginDays() const {
    if (_storage->SaveFileExists()) UniqueLoginDaysHandler::ContinueFrom(_timers->LoginDays, _timers->LastLoginDate);
    else UniqueLoginDaysHandler::Forget();
}

// Copies the login count into the timers' save, from which RestoreLoginDays continues it after the
// next start.
void LocalTimerManager::OnLoginDay(const EventUniqueLoginDaysCounterChanged& event) {
    _timers->LoginDays = event.CurrentUniqueLoginDaysCount;
    _timers->LastLoginDate = UniqueLoginDaysHandler::LastLoginDate();
    Save();
}

// Args is deduced from the listeners alone, which lets callers pass a plain nullptr for an
// ITimerInfo pointer.
template <class... Args>
static void NotifyEach(const Engine::Listeners<Engine::Action<Args...>>& listeners, Engine::Passed<Args>... args) {
    listeners.ForEach([&](const Engine::AnyAction& listener) {
        Engine::Guarded("A listener of a timer", [&] { listener.Call<Engine::Passed<Args>...>(args...); });
    });
}

// Restores the login count from the new data before any listener is told, and looks for a new
// login only if the game has finished loading.
void LocalTimerManager::NotifyReplaced() {
    RestoreLoginDays();
    if (Core::AGame::IsLoaded()) UniqueLoginDaysHandler::CheckForLogin();
    NotifyRefreshed();
    // Iterates over a copy of the map, because a listener may add or remove listeners, which would
    // invalidate the iteration.
    for (const auto& [id, listeners] : std::unordered_map(_listeners)) NotifyEach(listeners, TimerRefreshEvent::GlobalRefresh, nullptr);
}

// Reaches only the listeners of OnRefreshSignal. Those of a single timer are called by Notify, or
// by NotifyReplaced if all timers were replaced.
void LocalTimerManager::NotifyRefreshed() { OnRefreshSignal.Dispatch(TimerRefreshEvent::GlobalRefresh, nullptr); }

// Adds a duration. Clamps the result, so that very long durations don't overflow.
static TimeSpan Later(TimeSpan ticks, TimeSpan delay) { return (DateTime(ticks) + delay).ticks; }

// Only marks the data as changed, for saving at the end of the frame, so it can be called after
// each small change.
void LocalTimerManager::Save() { _storage->SetDirty(Saving::DirtyFlag::OnEndOfFrame); }

// Calls the general listeners first and looks up those of this ID afterwards, because a general
// listener may change _listeners.
void LocalTimerManager::Notify(TimerRefreshEvent event, const TimerPtr& timer) {
    OnRefreshSignal.Dispatch(event, timer.get());
    auto listeners = _listeners.find(timer->ID);
    if (listeners == _listeners.end()) return;
    // Drops an entry without living listeners. Otherwise objects that were destroyed without
    // calling RemoveTimerListener would leave their IDs in the map.
    if (listeners->second.CountLiving() == 0) _listeners.erase(listeners);
    else NotifyEach(listeners->second, event, timer.get());
}

// Returns true in all cases, so that callers can pass it on as their own success.
bool LocalTimerManager::SaveAndNotify(TimerRefreshEvent event, const TimerPtr& timer) {
    Save();
    Notify(event, timer);
    return true;
}

// For timers that were edited in place. A new ExpireTicks can change the timer's position, and the
// running list must stay sorted by expiration time.
bool LocalTimerManager::SaveAndNotifyUpdated(const TimerPtr& timer) {
    _timers->Reorder(timer);
    return SaveAndNotify(TimerRefreshEvent::Updated, timer);
}

bool LocalTimerManager::CreateTimer(std::string_view timerID, TimerDuration duration, std::string param) {
    if (timerID.empty()) {
        Debug::LogError(Core::Log::I(this) + "Trying to create timer with 'null' or 'empty string' timerID", this);
        return false;
    }
    // Comes before the new timer is added, so that a pending zone change shifts only the timers
    // that existed before.
    AdjustToTimeZone();
    // Built in full before the old timer is overwritten, because timerID may point to that timer's
    // own ID.
    TimerInfoSO started(std::string(timerID), std::move(param), duration);
    TimerPtr timer;
    for (auto* timers : {&_timers->RunningTimers, &_timers->PausedTimers, &_timers->ExpiredTimers}) {
        if (!timer) timer = _timers->TakeOut(*timers, timerID);
    }
    // An existing timer object is overwritten rather than replaced, so pointers from GetTimerInfo
    // still refer to the timer with this ID after a restart. The assignment also resets its paused
    // and expired state.
    if (!timer) timer = std::make_shared<TimerInfoSO>();
    *timer = started;
    _timers->Put(timer);
    return SaveAndNotify(TimerRefreshEvent::Added, timer);
}

bool LocalTimerManager::PauseRunningTimer(std::string_view timerID) {
    TimerPtr timer = _timers->TakeOut(_timers->RunningTimers, timerID);
    if (!timer) return false;
    // Must be set before Put, which isn't told a list and has to choose it by the timer's state.
    // ExpireTicks stays as it is, so the time left is ExpireTicks minus PauseTicks.
    timer->PauseTicks = TimerUtils::Now().ticks;
    _timers->Put(timer);
    return SaveAndNotifyUpdated(timer);
}

bool LocalTimerManager::UnpauseTimer(std::string_view timerID) {
    TimerPtr timer = _timers->TakeOut(_timers->PausedTimers, timerID);
    if (!timer) return false;
    // Moves the expiration by the length of the pause. A timer that expires at 1000 and was paused
    // at 400 has 600 left; unpaused at 900, it expires at 1000 + 500 = 1500, again 600 ahead.
    timer->ExpireTicks = Later(timer->ExpireTicks, TimerUtils::Now().ticks - timer->PauseTicks);
    // Zero means not paused. It is set after the line above has read the old value, and before Put
    // chooses the list.
    timer->PauseTicks = TimeSpan::zero();
    _timers->Put(timer);
    return SaveAndNotifyUpdated(timer);
}

// Also receives negative amounts, from DecreaseActiveTimer. If the expiration then lies in the
// past, a running timer expires at the next check.
bool LocalTimerManager::IncreaseActiveTimer(std::string_view timerID, TimerDuration increaseBy) {
    TimerPtr timer = _timers->FindActive(timerID);
    if (!timer) return false;
    timer->ExpireTicks = Later(timer->ExpireTicks, increaseBy);
    timer->Duration += static_cast<float>(TotalOf<std::chrono::seconds>(increaseBy));
    return SaveAndNotifyUpdated(timer);
}

bool LocalTimerManager::ChangeActiveTimerDuration(std::string_view timerID, TimerDuration duration) {
    TimerPtr timer = _timers->FindActive(timerID);
    if (!timer) return false;
    // Counts from the timer's own clock instead of the current time, because the time left of a
    // paused timer is measured from the moment of the pause.
    timer->ExpireTicks = Later(timer->Clock(), duration);
    timer->Duration = static_cast<float>(TotalOf<std::chrono::seconds>(duration));
    return SaveAndNotifyUpdated(timer);
}

bool LocalTimerManager::ChangeActiveTimerParam(std::string_view timerID, std::string param) {
    TimerPtr timer = _timers->FindActive(timerID);
    if (!timer) return false;
    timer->Param = std::move(param);
    return SaveAndNotifyUpdated(timer);
}

// Makes the timer due now and leaves the rest to ExpireIfDue, either at once or in the next
// update. No Updated event is sent; listeners hear of it through Expired.
bool LocalTimerManager::ExpireRunningTimer(std::string_view timerID, bool expireImmediately) {
    TimerPtr timer = _timers->Find(_timers->RunningTimers, timerID);
    if (!timer) return false;
    timer->ExpireTicks = TimerUtils::Now().ticks;
    _timers->Reorder(timer);
    // Lets the next OnUpdate check the timers without waiting for the interval: with 10, the
    // counter becomes 11 and passes the test. With a negative interval this has no effect.
    _framesSinceRefresh = _updateInterval;
    if (expireImmediately) ExpireIfDue(timer);
    Save();
    return true;
}

bool LocalTimerManager::ExpirePausedTimer(std::string_view timerID, bool unpause, bool expireImmediately) {
    TimerPtr timer = _timers->Find(_timers->PausedTimers, timerID);
    if (!timer) return false;
    // Uses timer->ID, because timerID may refer to a string of a destroyed object.
    if (unpause) return UnpauseTimer(timerID) && ExpireRunningTimer(timer->ID, expireImmediately);
    // Equal values leave no time: if both are 700 and the timer is unpaused at 900, UnpauseTimer
    // sets the expiration to 700 + 200 = 900, so it is due at once.
    timer->ExpireTicks = timer->PauseTicks = TimerUtils::Now().ticks;
    return SaveAndNotifyUpdated(timer);
}

void LocalTimerManager::SetAllExpired() {
    TimeSpan now = TimerUtils::Now().ticks;
    // All running timers get the same time, so their order stays valid without Reorder. Paused
    // timers aren't touched.
    for (const TimerPtr& timer : _timers->RunningTimers) timer->ExpireTicks = now;
    RefreshAll();
}

bool LocalTimerManager::Remove(TimerLists lists, std::string_view timerID) {
    for (TimeManagerSO::Timers* timers : lists) {
        // The local pointer keeps the removed timer alive while listeners receive it with the
        // Disposed event.
        if (TimerPtr timer = _timers->TakeOut(*timers, timerID)) return SaveAndNotify(TimerRefreshEvent::Disposed, timer);
    }
    return false;
}

bool LocalTimerManager::RemoveTimer(std::string_view timerID) { return RemoveExpiredTimer(timerID) || RemoveActiveTimer(timerID); }
bool LocalTimerManager::RemoveActiveTimer(std::string_view timerID) { return Remove({&_timers->RunningTimers, &_timers->PausedTimers}, timerID); }
bool LocalTimerManager::RemoveExpiredTimer(std::string_view timerID) { return Remove({&_timers->ExpiredTimers}, timerID); }

void LocalTimerManager::ClearAllActiveTimers() {
    _timers->Clear(_timers->RunningTimers);
    _timers->Clear(_timers->PausedTimers);
    Save();
}

void LocalTimerManager::ClearAllExpiredTimers() {
    _timers->Clear(_timers->ExpiredTimers);
    Save();
}

// Returns true only if this call expired the timer. The caller must hold its own pointer, because
// the list gives up the timer here.
bool LocalTimerManager::ExpireIfDue(const TimerPtr& timer) {
    // The timer must still be the one in the running list. An earlier listener may have removed or
    // paused it since the caller found it, and GetActiveTimerInfo also passes paused timers.
    if (!timer->IsDue() || _timers->Find(_timers->RunningTimers, timer->ID) != timer) return false;
    _timers->TakeOut(_timers->RunningTimers, timer->ID);
    // Set before Put, so that the timer goes to the expired list. Listeners then already find it
    // there and can remove or restart it.
    timer->IsExpired = true;
    _timers->Put(timer);
    Save();
    Notify(TimerRefreshEvent::Expired, timer);
    // Looked up after Notify, whose listeners may have added entries. They may also have restarted
    // or removed the timer, which these listeners then receive in that state.
    auto listeners = _expiredListeners.find(timer->ID);
    if (listeners != _expiredListeners.end()) NotifyEach(listeners->second, *timer);
    return true;
}

bool LocalTimerManager::RefreshTimerInfo(ITimerInfo& timer) {
    TimerPtr running = _timers->Find(_timers->RunningTimers, timer.ID);
    // Compares addresses, so an object that is no longer the running timer with its ID has no
    // effect on the current one.
    return running.get() == &timer && ExpireIfDue(running);
}

void LocalTimerManager::AdjustToTimeZone() {
    if (!_timers->AdjustToTimeZone()) return;
    Save();
    // The timers are already adjusted at this point, so listeners can calculate and start new
    // ones.
    OnZoneChanged.Dispatch();
}

void LocalTimerManager::RefreshAll() {
    AdjustToTimeZone();
    std::vector<TimerPtr> due = _timers->GetDue();
    if (due.empty()) return;
    // Works on a separate list, because ExpireIfDue changes the running timers. If a listener
    // calls RefreshAll again, the inner call expires the remaining timers and this loop skips
    // them.
    for (const TimerPtr& timer : due) Engine::Guarded(timer->ID, [&] { ExpireIfDue(timer); });
    NotifyRefreshed();
}

// Adjusts the timers to a new time zone before other pause handlers use them. Otherwise a timer could end hours early after a flight.
void LocalTimerManager::OnApplicationPause(bool paused) {
    if (!paused) AdjustToTimeZone();
}

void LocalTimerManager::OnUpdate() {
    // With an interval of 10, every tenth update checks the timers; with 0 or 1, each one does.
    if (_updateInterval < 0 || ++_framesSinceRefresh < _updateInterval) return;
    _framesSinceRefresh = 0;
    AdjustToTimeZone();
    TimeSpan now = TimerUtils::Now().ticks;
    // True if the clock shows an earlier time than at the last check. _lastUpdate starts at zero,
    // so the first check doesn't count as set back.
    bool isTurnedBack = std::exchange(_lastUpdate, now) > now;
    // Setting the clock back by 2 hours would turn 1 remaining hour into 3, so times that have
    // become too long are shortened.
    if (isTurnedBack && _timers->LimitRemainingTimes()) {
        Save();
        NotifyRefreshed();
    }
    if (isTurnedBack) OnZoneChanged.Dispatch();
    RefreshAll();
}

ITimerInfo* LocalTimerManager::GetActiveTimerInfo(std::string_view timerID) {
    TimerPtr timer = _timers->FindActive(timerID);
    // Returns null for an unknown ID, and the timer itself if it is paused or still has time left.
    if (!timer || !ExpireIfDue(timer)) return timer.get();
    TimerPtr restarted = _timers->FindActive(timer->ID);  // a listener may have restarted the timer
    // Null if a listener has removed the timer in the meantime.
    return restarted ? restarted.get() : GetExpiredTimerInfo(timer->ID);
}

// Doesn't check for due timers first. A timer whose time is up but which is still in the running
// list isn't found here.
ITimerInfo* LocalTimerManager::GetExpiredTimerInfo(std::string_view timerID) const { return _timers->Find(_timers->ExpiredTimers, timerID).get(); }

ITimerInfo* LocalTimerManager::GetTimerInfo(std::string_view timerID) {
    return _timers->FindActive(timerID) ? GetActiveTimerInfo(timerID) : GetExpiredTimerInfo(timerID);
}

std::optional<TimeSpan> LocalTimerManager::GetRemainingTimeSpan(std::string_view timerID) const {
    TimerPtr timer = _timers->FindActive(timerID);
    return timer ? std::optional(timer->GetRemainingTimeSpan()) : std::nullopt;
}

// This and the next three queries first expire all due timers, since up to _updateInterval frames
// may have passed since the last check. They can therefore call listeners.
bool LocalTimerManager::IsTimerActive(std::string_view timerID) {
    RefreshAll();
    return _timers->FindActive(timerID) != nullptr;
}
bool LocalTimerManager::IsTimerRunning(std::string_view timerID) {
    RefreshAll();
    return _timers->Find(_timers->RunningTimers, timerID) != nullptr;
}
bool LocalTimerManager::IsTimerPaused(std::string_view timerID) {
    RefreshAll();
    return _timers->Find(_timers->PausedTimers, timerID) != nullptr;
}
bool LocalTimerManager::IsTimerExpired(std::string_view timerID) {
    RefreshAll();
    return GetExpiredTimerInfo(timerID) != nullptr;
}
// Needs no refresh, because expiring only moves a timer from one list to another.
bool LocalTimerManager::IsTimerDefined(std::string_view timerID) const { return _timers->FindActive(timerID) || GetExpiredTimerInfo(timerID); }

// Keeps the order of the list, so running timers are returned by expiration time, the earliest
// first.
template <class Test>
static ITimerManager::Timers Filter(const TimeManagerSO::Timers& timers, Test passes) {
    ITimerManager::Timers passed;
    for (const auto& timer : timers) {
        if (passes(*timer)) passed.emplace_back(timer.get());
    }
    return passed;
}
// An empty prefix matches all timers of the list.
static ITimerManager::Timers WithPrefix(const TimeManagerSO::Timers& timers, std::string_view prefix) {
    return Filter(timers, [prefix](ITimerInfo& timer) { return timer.ID.starts_with(prefix); });
}

ITimerManager::Timers LocalTimerManager::GetUnconsumedExpiredTimers() const {
    return Filter(_timers->ExpiredTimers, [](ITimerInfo& timer) { return !timer.IsConsumed; });
}
// Paused timers are kept in a list of their own and aren't included.
ITimerManager::Timers LocalTimerManager::GetRunningTimersWithPrefix(std::string_view prefix) const {
    return WithPrefix(_timers->RunningTimers, prefix);
}
ITimerManager::Timers LocalTimerManager::GetExpiredTimersWithPrefix(std::string_view prefix) const {
    return WithPrefix(_timers->ExpiredTimers, prefix);
}

// Copies the IDs, so the result stays valid when timers are removed later.
static std::vector<std::string> IDs(std::initializer_list<const TimeManagerSO::Timers*> lists) {
    std::vector<std::string> ids;
    for (const TimeManagerSO::Timers* timers : lists) {
        for (const auto& timer : *timers) ids.push_back(timer->ID);
    }
    return ids;
}

std::vector<std::string> LocalTimerManager::GetAllActiveTimerIDs() const { return IDs({&_timers->RunningTimers, &_timers->PausedTimers}); }
std::vector<std::string> LocalTimerManager::GetAllExpiredTimerIDs() const { return IDs({&_timers->ExpiredTimers}); }

// The ID needs no timer yet: the entry is created here, and Notify finds it once a timer with this
// ID changes.
void LocalTimerManager::AddTimerListener(std::string_view timerID, RefreshListener listener) {
    _listeners[std::string(timerID)].AddUnique(std::move(listener));
}

void LocalTimerManager::RemoveTimerListener(std::string_view timerID, const RefreshListener& listener) {
    auto listeners = _listeners.find(std::string(timerID));
    if (listeners == _listeners.end()) return;
    listeners->second.Remove(listener);
    if (listeners->second.IsEmpty()) _listeners.erase(listeners);
}

void LocalTimerManager::AddExpiredTimerListener(std::string_view timerID, ExpiredListener listener) {
    _expiredListeners[std::string(timerID)].AddUnique(std::move(listener));
}

// Keeps the entry of the ID even if no listener is left in it.
void LocalTimerManager::RemoveExpiredTimerListener(std::string_view timerID, const ExpiredListener& listener) {
    auto listeners = _expiredListeners.find(std::string(timerID));
    if (listeners != _expiredListeners.end()) listeners->second.Remove(listener);
}

void LocalTimerManager::Describe(Engine::TypeBuilder<LocalTimerManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&LocalTimerManager::_uniqueSaveID, &LocalTimerManager::_updateInterval>();
}

static const Engine::Reviewed<LocalTimerManager> reviewed([](const LocalTimerManager& timers, Engine::AssetReview& review) {
    if (std::ranges::count(Engine::KnownNames::Of("save file", review.All()), timers.SaveID()) > 0)
        review.Report("The variables are saved in a file with this name, which would replace that of the timers. Set another name.", "uniqueSaveID");
});

}  // namespace Orvo::Timer
