#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IService.h"
#include "framework/scheduling/timers/TimerDuration.h"
#include "framework/scheduling/timers/TimerInfo.h"

namespace Orvo::Timer {

enum class TimerRefreshEvent {
    GlobalRefresh = 0,  // some timers have expired or were shortened, or all were replaced; listeners receive null instead of a timer
    Added = 1,          // started or restarted
    Updated = 2,        // paused, resumed or changed
    Expired = 3,
    Disposed = 4,  // removed
};

// Stores all named countdown timers. They continue while the game is closed. IDs are shared by all features, so equal IDs refer to the same
// timer. If there is no timer with an ID, functions return false or null.
//
// Features with a single timer should use a TimerHandler.
class ITimerManager : public Core::IService {
public:
    using Timers = std::vector<Engine::Ref<ITimerInfo>>;
    using ExpiredListener = Engine::Action<ITimerInfo&>;
    using RefreshListener = Engine::Action<TimerRefreshEvent, ITimerInfo*>;

    // Sent when any timer changes. If a listener throws, the exception is logged and the other listeners are still notified. The same applies to the
    // listeners that the functions below add.
    Utils::SafeSignal<TimerRefreshEvent, ITimerInfo*> OnRefreshSignal;
    // Dispatched when the device's time zone changes, summer time begins or ends, or the clock is set back. Timers continue, but listeners that wait
    // for a time of day must calculate it again.
    Utils::SafeSignal<> OnZoneChanged;
    // Adds a listener for the changes of a single timer, so that thousands of objects can each follow their own timer. The listener also receives
    // GlobalRefresh when all timers were replaced.
    virtual void AddTimerListener(std::string_view timerID, RefreshListener listener) = 0;
    virtual void RemoveTimerListener(std::string_view timerID, const RefreshListener& listener) = 0;
    // Adds a listener that is called each time a timer with this ID expires. The listener is kept until the game ends, even if the timer is removed.
    virtual void AddExpiredTimerListener(std::string_view timerID, ExpiredListener listener) = 0;
    virtual void RemoveExpiredTimerListener(std::string_view timerID, const ExpiredListener& listener) = 0;

    // Starts the timer, or restarts it if it already exists.
    virtual bool CreateTimer(std::string_view timerID, TimerDuration duration, std::string param = "") = 0;
    virtual bool PauseRunningTimer(std::string_view timerID) = 0;
    virtual bool UnpauseTimer(std::string_view timerID) = 0;

    // Adds time to an active timer. In all functions, a timer is active while it is running or paused.
    virtual bool IncreaseActiveTimer(std::string_view timerID, TimerDuration increaseBy) = 0;
    bool DecreaseActiveTimer(std::string_view timerID, TimerDuration decreaseBy) { return IncreaseActiveTimer(timerID, -TimeSpan(decreaseBy)); }
    // Sets the remaining time of an active timer to `duration`.
    virtual bool ChangeActiveTimerDuration(std::string_view timerID, TimerDuration duration) = 0;
    virtual bool ChangeActiveTimerParam(std::string_view timerID, std::string param) = 0;

    // Ends a running timer early. If expireImmediately is false, the timer expires in the next frame.
    virtual bool ExpireRunningTimer(std::string_view timerID, bool expireImmediately = false) = 0;
    // Ends a paused timer early. If unpause is false, the timer doesn't expire yet: it stays paused with no time left.
    virtual bool ExpirePausedTimer(std::string_view timerID, bool unpause, bool expireImmediately = false) = 0;
    bool ExpireActiveTimer(std::string_view timerID, bool unpause, bool expireImmediately = false) {
        return ExpireRunningTimer(timerID, expireImmediately) || ExpirePausedTimer(timerID, unpause, expireImmediately);
    }
    virtual void SetAllExpired() = 0;  // expires all running timers

    virtual bool RemoveTimer(std::string_view timerID) = 0;
    virtual bool RemoveActiveTimer(std::string_view timerID) = 0;
    virtual bool RemoveExpiredTimer(std::string_view timerID) = 0;
    // Remove all active timers, or all expired ones. Listeners aren't notified.
    virtual void ClearAllActiveTimers() = 0;
    virtual void ClearAllExpiredTimers() = 0;
    void Clear() {
        ClearAllExpiredTimers();
        ClearAllActiveTimers();
    }

    // Return the timer with this ID, or null. If an active timer has no time left, GetTimerInfo and GetActiveTimerInfo first let it expire, and
    // return the expired timer.
    virtual ITimerInfo* GetTimerInfo(std::string_view timerID) = 0;
    virtual ITimerInfo* GetActiveTimerInfo(std::string_view timerID) = 0;
    virtual ITimerInfo* GetExpiredTimerInfo(std::string_view timerID) const = 0;
    virtual std::optional<TimeSpan> GetRemainingTimeSpan(std::string_view timerID) const = 0;  // nullopt if the timer isn't active

    virtual bool IsTimerActive(std::string_view timerID) = 0;
    virtual bool IsTimerRunning(std::string_view timerID) = 0;
    virtual bool IsTimerPaused(std::string_view timerID) = 0;
    virtual bool IsTimerExpired(std::string_view timerID) = 0;
    virtual bool IsTimerDefined(std::string_view timerID) const = 0;

    virtual Timers GetUnconsumedExpiredTimers() const = 0;
    virtual Timers GetRunningTimersWithPrefix(std::string_view prefix) const = 0;
    virtual Timers GetExpiredTimersWithPrefix(std::string_view prefix) const = 0;
    Timers GetTimersWithPrefix(std::string_view prefix) const {
        Timers timers = GetRunningTimersWithPrefix(prefix), expired = GetExpiredTimersWithPrefix(prefix);
        timers.insert(timers.end(), expired.begin(), expired.end());
        return timers;
    }
    virtual std::vector<std::string> GetAllActiveTimerIDs() const = 0;
    virtual std::vector<std::string> GetAllExpiredTimerIDs() const = 0;

    // Let one timer expire if it has no time left, or all such timers. This also happens automatically every few frames.
    virtual bool RefreshTimerInfo(ITimerInfo& timer) = 0;
    virtual void RefreshAll() = 0;
    // Saves all timers. Rarely needed, because each change is saved automatically.
    virtual void Save() = 0;
};

}  // namespace Orvo::Timer
