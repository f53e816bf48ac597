#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/time/DateTime.h"
#include "framework/scheduling/timers/TimerHandler.h"

namespace Orvo::Timer {

// Waits for a time of the local clock, which the callback `next` returns. When this time has passed, calls onPassed, and then calls `next` again for
// the next time. onPassed is also called when the game returns from the background, the time zone changes or the clock is set back. So onPassed must
// check the time itself. The timer has an ID, so that views can show it.
class MomentTimer : public Engine::Tracked, public Core::IApplicationPauseHandler {
public:
    using NextMoment = std::function<std::optional<DateTime>()>;
    // The owner of the callbacks must outlive this object.
    MomentTimer(std::string timerID, NextMoment next, Engine::Action<> onPassed);

    void StartForNextMoment();
    void OnApplicationPause(bool paused) override {
        if (!paused) CheckClock();
    }

private:
    void CheckClock() { HandlePassedMoment(this); }
    void OnTimerState(TimerState state);
    static Engine::Task<> HandlePassedMoment(Engine::Ref<MomentTimer> timer);

    TimerHandler _timer;
    NextMoment _next;
    std::optional<DateTime> _moment;  // the next moment; null if there is none ahead
    Engine::Action<> _onPassed;
};

}  // namespace Orvo::Timer
