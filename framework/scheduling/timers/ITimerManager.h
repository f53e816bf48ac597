#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/IService.h"
#include "framework/scheduling/timers/TimerInfo.h"

namespace Orvo::Timer {

enum class TimerRefreshEvent {
    GlobalRefresh = 0,  // some timers expired, or all were read anew; comes without a timer
    Added = 1,          // started, for the first time or again
    Updated = 2,        // paused, resumed, or changed
    Expired = 3,
    Disposed = 4,  // removed
};

// The named countdowns of the whole game. They go on while it is closed. All features share one space of names, so who uses
// the same name shares the timer. A name without a timer is no error: the answer is false or none.
//
// A feature with one timer best holds a TimerHandler.
class ITimerManager : public Core::IService {
public:
    using Timers = std::vector<Engine::Ref<ITimerInfo>>;
    using ExpiredListener = Engine::Action<ITimerInfo&>;
    using RefreshListener = Engine::Action<TimerRefreshEvent, ITimerInfo*>;

    Engine::Signal<TimerRefreshEvent, ITimerInfo*> OnRefreshSignal;
    // The clock shows the time of another zone, or of summer. Timers go on; who waits for a time of the day looks at it anew.
    Engine::Signal<> OnZoneChanged;
    // The same for one name, so that thousands may each follow their own timer. A GlobalRefresh comes when all were read anew.
    virtual void AddTimerListener(std::string_view timerID, RefreshListener listener) = 0;
    virtual void RemoveTimerListener(std::string_view timerID, const RefreshListener& listener) = 0;
    // Called whenever a timer of that name expires. They outlast the timer, but not the run of the game.
    virtual void AddExpiredTimerListener(std::string_view timerID, ExpiredListener listener) = 0;
    virtual void RemoveExpiredTimerListener(std::string_view timerID, const ExpiredListener& listener) = 0;

    // Starts it, or starts it anew whatever it was doing.
    virtual bool CreateTimer(std::string_view timerID, TimerDuration duration, std::string param = "") = 0;
    virtual bool PauseRunningTimer(std::string_view timerID) = 0;
    virtual bool UnpauseTimer(std::string_view timerID) = 0;

    // An active timer is running or paused.
    virtual bool IncreaseActiveTimer(std::string_view timerID, TimerDuration increaseBy) = 0;
    bool DecreaseActiveTimer(std::string_view timerID, TimerDuration decreaseBy) { return IncreaseActiveTimer(timerID, -TimeSpan(decreaseBy)); }
    // Has it run that long from now on.
    virtual bool ChangeActiveTimerDuration(std::string_view timerID, TimerDuration duration) = 0;
    virtual bool ChangeActiveTimerParam(std::string_view timerID, std::string param) = 0;

    // At once, or else in the next frame.
    virtual bool ExpireRunningTimer(std::string_view timerID, bool expireImmediately = false) = 0;
    // One that isn't to be resumed stays paused with no time left.
    virtual bool ExpirePausedTimer(std::string_view timerID, bool unpause, bool expireImmediately = false) = 0;
    bool ExpireActiveTimer(std::string_view timerID, bool unpause, bool expireImmediately = false) {
        return ExpireRunningTimer(timerID, expireImmediately) || ExpirePausedTimer(timerID, unpause, expireImmediately);
    }
    virtual void SetAllExpired() = 0;  // all that run

    virtual bool RemoveTimer(std::string_view timerID) = 0;
    virtual bool RemoveActiveTimer(std::string_view timerID) = 0;
    virtual bool RemoveExpiredTimer(std::string_view timerID) = 0;
    // These tell nobody.
    virtual void ClearAllActiveTimers() = 0;
    virtual void ClearAllExpiredTimers() = 0;
    void Clear() {
        ClearAllExpiredTimers();
        ClearAllActiveTimers();
    }

    // The first two expire a timer that is found to be due.
    virtual ITimerInfo* GetTimerInfo(std::string_view timerID) = 0;
    virtual ITimerInfo* GetActiveTimerInfo(std::string_view timerID) = 0;
    virtual ITimerInfo* GetExpiredTimerInfo(std::string_view timerID) const = 0;
    virtual std::optional<TimeSpan> GetRemainingTimeSpan(std::string_view timerID) const = 0;  // of an active timer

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

    // Expires it, or each that is due. This happens by itself every few frames.
    virtual bool RefreshTimerInfo(ITimerInfo& timer) = 0;
    virtual void RefreshAll() = 0;
    // Every change is saved by itself.
    virtual void Save() = 0;
};

}  // namespace Orvo::Timer
