#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/time/DateTime.h"
#include "framework/scheduling/timers/TimerHandler.h"

namespace Orvo::Timer {

// Calls back at every midnight of one clock, also for one that passed while the game was closed, and when the clock was turned
// meanwhile. All on the same clock share one timer.
class MidnightTimer : public Engine::Tracked, public Core::IApplicationPauseHandler {
public:
    MidnightTimer(DateTimeKind clock, Engine::Action<> onMidnight);
    ~MidnightTimer() override;
    void OnApplicationPause(bool paused) override {
        if (!paused) LookAtClock();
    }

private:
    void LookAtClock();
    TimeSpan UntilMidnight() const;
    // Of a timer that was started by another clock, or in another time zone.
    TimeSpan Lateness() const;
    void StartIfNotRunning();
    void OnTimerState(TimerState state);
    static Engine::Task<> StartAgain(Engine::Ref<MidnightTimer> timer);

    DateTimeKind _clock;
    Engine::Action<> _onMidnight;
    TimerHandler _timer;
};

}  // namespace Orvo::Timer
