#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IService.h"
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

    // Each event is sent once, so an exception of a listener is logged and the others are still notified. The same applies to the listeners below.
    Utils::SafeSignal<TimerRefreshEvent, ITimerInfo*> OnRefreshSignal;
    // Dispatched when the device's time zone changes or summer time begins or ends. Timers continue correctly, but listeners that wait for
    // a time of day must calculate it again.
    Utils::SafeSignal<> OnZoneChanged;
    // Adds a listener for a single ID, so that thousands of objects can each follow their own timer. It receives GlobalRefresh when all
    // timers were replaced.
    virtual void AddTimerListener(std::string_view timerID, RefreshListener listener) = 0;
    virtual void RemoveTimerListener(std::string_view timerID, const RefreshListener& listener) = 0;
    // The listener is called each time a timer with this ID expires. It remains if the timer is removed, until the game ends.
    virtual void AddExpiredTimerListener(std::string_view timerID, ExpiredListener listener) = 0;
    virtual void RemoveExpiredTimerListener(std::string_view timerID, const ExpiredListener& listener) = 0;

    // Starts the timer, or restarts it if it already exists.
    virtual bool CreateTimer(std::string_view timerID, TimerDuration duration, std::string param = "") = 0;
    virtual bool PauseRunningTimer(std::string_view timerID) = 0;
    virtual bool UnpauseTimer(std::string_view timerID) = 0;

    // Active timers are running or paused.
    virtual bool IncreaseActiveTimer(std::string_view timerID, TimerDuration increaseBy) = 0;
    bool DecreaseActiveTimer(std::string_view timerID, TimerDuration decreaseBy) { return IncreaseActiveTimer(timerID, -TimeSpan(decreaseBy)); }
    // Sets the remaining time to the given duration.
    virtual bool ChangeActiveTimerDuration(std::string_view timerID, TimerDuration duration) = 0;
    virtual bool ChangeActiveTimerParam(std::string_view timerID, std::string param) = 0;

    // Expires the timer immediately, or in the next frame.
    virtual bool ExpireRunningTimer(std::string_view timerID, bool expireImmediately = false) = 0;
    // If unpause is false, the timer stays paused with no time left.
    virtual bool ExpirePausedTimer(std::string_view timerID, bool unpause, bool expireImmediately = false) = 0;
    bool ExpireActiveTimer(std::string_view timerID, bool unpause, bool expireImmediately = false) {
        return ExpireRunningTimer(timerID, expireImmediately) || ExpirePausedTimer(timerID, unpause, expireImmediately);
    }
    virtual void SetAllExpired() = 0;  // expires all running timers

    virtual bool RemoveTimer(std::string_view timerID) = 0;
    virtual bool RemoveActiveTimer(std::string_view timerID) = 0;
    virtual bool RemoveExpiredTimer(std::string_view timerID) = 0;
    // Don't notify listeners.
    virtual void ClearAllActiveTimers() = 0;
    virtual void ClearAllExpiredTimers() = 0;
    void Clear() {
        ClearAllExpiredTimers();
        ClearAllActiveTimers();
    }

    // GetTimerInfo and GetActiveTimerInfo first expire the timer if it is due. In that case they return it as an expired timer.
    virtual ITimerInfo* GetTimerInfo(std::string_view timerID) = 0;
    virtual ITimerInfo* GetActiveTimerInfo(std::string_view timerID) = 0;
    virtual ITimerInfo* GetExpiredTimerInfo(std::string_view timerID) const = 0;
    virtual std::optional<TimeSpan> GetRemainingTimeSpan(std::string_view timerID) const = 0;  // only for active timers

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

    // Expire one timer or all that are due. Happens automatically every few frames.
    virtual bool RefreshTimerInfo(ITimerInfo& timer) = 0;
    virtual void RefreshAll() = 0;
    // Rarely needed: all changes are saved automatically.
    virtual void Save() = 0;
};

}  // namespace Orvo::Timer
