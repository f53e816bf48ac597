#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/time/DateTime.h"
#include "framework/scheduling/timers/TimerHandler.h"

namespace Orvo::Timer {

// Counts down to a moment of the local clock, under a name by which views show it. Its owner computes that moment from
// what is saved, and is asked for the next one when it has come, and when the game comes back from the background: the
// clock may have been turned.
class MomentTimer : public Engine::Tracked, public Core::IApplicationPauseHandler {
public:
    using NextMoment = std::function<std::optional<DateTime>()>;
    // The owner must outlive it.
    MomentTimer(std::string timerID, NextMoment next, Engine::Action<> onPassed);

    void Align();
    void OnApplicationPause(bool paused) override {
        if (!paused) LookAtClock();
    }

private:
    void LookAtClock() { Pass(this); }
    void OnTimerState(TimerState state);
    static Engine::Task<> Pass(Engine::Ref<MomentTimer> timer);

    TimerHandler _timer;
    NextMoment _next;
    Engine::Action<> _onPassed;
};

}  // namespace Orvo::Timer
