#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/scheduling/timers/TimerDuration.h"

namespace Orvo::Timer {

class ITimerManager;
class TimerInfoSO;
enum class TimerRefreshEvent;

enum class TimerState {
    Undefined = 0,   // there is no ID, or the handler isn't enabled
    NotRunning = 1,  // there is no timer with this ID
    Running = 2,
    Paused = 3,
    Expired = 4,
};

// Gives a feature access to one named timer. While it is enabled, it follows the timer's state. Handlers with the same ID share the timer.
// In data it is written as the ID.
//
//     TimerHandler _refill{"EnergyRefill"};
//     _refill.SignalOnTimerStateChange.AddListener({this, &Energy::OnRefillState});
//     _refill.Enable();
//     if (!_refill.IsActive()) _refill.StartTimer(std::chrono::minutes(5));
class TimerHandler : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<TimerHandler>& type);

    TimerHandler() = default;
    explicit TimerHandler(std::string timerID) : _timerID(std::move(timerID)) {}

    const std::string& TimerID() const { return _timerID; }
    void SetTimerID(std::string timerID);
    bool IsValidID() const { return !_timerID.empty(); }

    // Starts following the timer and dispatches its state immediately. If the ID or the timer service is missing, logs an error and does nothing.
    void Enable();
    void Enable(std::string timerID);
    void Disable();
    bool IsEnabled() const { return _enabled; }
    void SetEnabled(bool enabled) { enabled ? Enable() : Disable(); }
    // Disables the handler and removes its listeners. The timer itself continues.
    void Dispose();

    TimerState State() const { return _state; }
    bool IsRunning() const { return _state == TimerState::Running; }
    bool IsPaused() const { return _state == TimerState::Paused; }
    bool IsExpired() const { return _state == TimerState::Expired; }
    bool IsActive() const { return IsRunning() || IsPaused(); }
    // Dispatched when the timer's state has changed, or when the timer was changed in another way, for example extended. Not dispatched if a running
    // timer is restarted.
    Engine::Signal<TimerState> SignalOnTimerStateChange;

    const TimerInfoSO* CurrentTimerInfo() const;
    std::string TimerParam() const;
    TimeSpan GetRemainingTimeSpan() const;

    // The functions below do nothing while the handler is disabled.
    void StartTimer(TimerDuration duration, std::string param = "") const;
    bool PauseTimer() const;
    bool UnpauseTimer() const;
    bool TogglePauseTimer() const;  // returns true if the timer is now paused
    bool AddTime(TimerDuration duration) const;
    bool RemoveTime(TimerDuration duration) const;
    bool ExpireTimer(bool unpause, bool expireImmediately = false) const;
    bool RemoveTimer() const;

private:
    ITimerManager* Manager() const;
    void Listen();
    void StopListening();
    void OnRefresh(TimerRefreshEvent event, const TimerInfoSO* timer);
    void UpdateState(bool forceDispatch);
    TimerState FindState() const;

    std::string _timerID;
    bool _enabled = false;
    TimerState _state = TimerState::Undefined;
    Engine::Ref<const TimerInfoSO> _info;
};

}  // namespace Orvo::Timer
