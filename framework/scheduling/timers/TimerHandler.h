#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/scheduling/timers/TimerInfo.h"

namespace Orvo::Timer {

class ITimerManager;
enum class TimerRefreshEvent;

enum class TimerState {
    Undefined = 0,   // the handle has no name, or isn't enabled
    NotRunning = 1,  // there is no such timer
    Running = 2,
    Paused = 3,
    Expired = 4,
};

// How a feature holds one named timer: enabled, it follows the timer, and passes on what the feature wants of it. Handles with
// the same name share the timer. Designers write just the name.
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

    // Needs a name and the timer service, and tells its state at once. Without them it says so in the log and stays as it was.
    void Enable();
    void Enable(std::string timerID);
    void Disable();
    bool IsEnabled() const { return _enabled; }
    void SetEnabled(bool enabled) { enabled ? Enable() : Disable(); }
    // Disables it and forgets its listeners. The timer itself goes on.
    void Dispose();

    TimerState State() const { return _state; }
    bool IsRunning() const { return _state == TimerState::Running; }
    bool IsPaused() const { return _state == TimerState::Paused; }
    bool IsExpired() const { return _state == TimerState::Expired; }
    bool IsActive() const { return IsRunning() || IsPaused(); }
    // Also when a timer was changed and its state is the same.
    Engine::Signal<TimerState> SignalOnTimerStateChange;

    ITimerInfo* CurrentTimerInfo() const { return _info.Get(); }
    std::string TimerParam() const { return _info ? _info->Param : ""; }
    TimeSpan GetRemainingTimeSpan() const { return _info ? _info->GetRemainingTimeSpan() : TimeSpan::zero(); }

    // These do nothing unless it is enabled.
    void StartTimer(TimerDuration duration, std::string param = "") const;
    bool PauseTimer() const;
    bool UnpauseTimer() const;
    bool TogglePauseTimer() const;  // whether it paused it
    bool AddTime(TimerDuration duration) const;
    bool RemoveTime(TimerDuration duration) const;
    bool ExpireTimer(bool unpause, bool expireImmediately = false) const;
    bool RemoveTimer() const;

private:
    ITimerManager* Manager() const;
    void Listen();
    void StopListening();
    void OnRefresh(TimerRefreshEvent event, ITimerInfo* timer);
    void UpdateState(bool forceDispatch);
    TimerState FindState() const;

    std::string _timerID;
    bool _enabled = false;
    TimerState _state = TimerState::Undefined;
    Engine::Ref<ITimerInfo> _info;
};

}  // namespace Orvo::Timer
