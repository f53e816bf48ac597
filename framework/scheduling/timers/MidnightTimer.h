#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/time/DateTime.h"
#include "framework/scheduling/timers/TimerHandler.h"

namespace Orvo::Timer {

// Calls back at every midnight of one clock, also for one that passed while the game was closed. All on the same clock share
// one timer.
class MidnightTimer : public Engine::Tracked {
public:
    MidnightTimer(DateTimeKind clock, Engine::Action<> onMidnight);

private:
    void StartIfNotRunning();
    void OnTimerState(TimerState state);
    static Engine::Task<> StartAgain(Engine::Ref<MidnightTimer> timer);

    DateTimeKind _clock;
    Engine::Action<> _onMidnight;
    TimerHandler _timer;
};

}  // namespace Orvo::Timer
