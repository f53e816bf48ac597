#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/DataSheet.h"
#include "framework/scheduling/timers/TimerHandler.h"

namespace Orvo::Timer {

// A timer as a component, so that scenes and state presets can refer to it. In code, use a TimerHandler.
class BaseTimerController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BaseTimerController>& type);

    const std::string& TimerID() const { return _timer.TimerID(); }
    void SetTimerID(std::string timerID);

    TimerState State() const { return _timer.State(); }
    bool IsRunning() const { return _timer.IsRunning(); }
    bool IsPaused() const { return _timer.IsPaused(); }
    bool IsActive() const { return _timer.IsActive(); }
    std::string TimerParam() const { return _timer.TimerParam(); }
    // Dispatched when the timer's state has changed. Until the component has started, this happens at the end of the frame.
    Engine::Signal<TimerState> SignalOnTimerStateChange;

    // Returns the remaining time. Returns TimeSpan::max() if there is no timer or the component is disabled.
    TimeSpan GetRemainingTimeSpan() const;
    double GetRemainingTime() const;  // in seconds

    // The functions below also work while the component is inactive, but then TogglePause can't resume a timer.
    void StartTimer(TimerDuration duration, std::string param = "") const;
    void AddTime(TimerDuration duration) const;
    void RemoveTime(TimerDuration duration) const;
    void ExpireTimer(bool unpause, bool expireImmediately = false) const;
    void RemoveTimer() const;
    void RemoveActiveTimer() const;
    void RemoveExpiredTimer() const;
    bool PauseIfRunning() const;
    bool Unpause() const;
    bool TogglePause() const;  // returns true if the timer is now paused

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override { _timer.Disable(); }
    virtual void OnStateChange(TimerState oldState, TimerState newState) {}

private:
    void OnTimerState(TimerState state);
    void Report(TimerState oldState, TimerState newState);

    TimerHandler _timer;
    TimerState _reported = TimerState::Undefined;
    bool _started = false;
};

// A timer that designers define.
class TimerPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<TimerPreset>& type);

    // Starts the timer. The arguments override the preset's values. Returns false if the ID or the timer service is missing.
    bool Start(std::optional<TimerDuration> duration = std::nullopt, std::optional<std::string> param = std::nullopt) const;

    std::string TimerID;
    float Duration = 0;  // seconds
    std::string Param;
};

// A component for the timer of a TimerPreset.
class PresetTimerController : public BaseTimerController {
public:
    static void Describe(Engine::TypeBuilder<PresetTimerController>& type);

    void SetPreset(TimerPreset* preset);
    bool StartTimerFromPreset(std::optional<TimerDuration> duration = std::nullopt, std::optional<std::string> param = std::nullopt) const;

protected:
    void OnCreate() override;

private:
    Engine::Ref<TimerPreset> _timerPreset;
};

}  // namespace Orvo::Timer
