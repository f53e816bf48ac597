#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/time/DateTime.h"
#include "framework/scheduling/timers/TimerHandler.h"

namespace Orvo::Timer {

// Calls back whenever the date of a clock has changed: at midnight, after a midnight that the device slept through, and after the clock
// was set. A midnight that passes while the object doesn't exist isn't reported.
// All instances with the same clock share one timer, which notifies them at midnight. Each instance compares the date itself, so that the
// result doesn't depend on the order in which the instances are notified or restart the timer.
class MidnightTimer : public Engine::Tracked, public Core::IApplicationPauseHandler {
public:
    MidnightTimer(DateTimeKind clock, Engine::Action<> onMidnight);
    void OnApplicationPause(bool paused) override {
        if (!paused) CheckClock();
    }

private:
    void OnTimer(TimerRefreshEvent, const TimerInfoSO*) { CheckClock(); }
    void CheckClock();
    TimeSpan UntilMidnight() const;
    // Returns whether the timer ends at the next midnight of _clock. Returns false if it was started by another clock or in another time zone.
    bool IsTimerRight() const;
    void StartTimer();
    static Engine::Task<> StartTimerLater(Engine::Ref<MidnightTimer> timer);

    DateTimeKind _clock;
    Engine::Action<> _onMidnight;
    std::chrono::year_month_day _date;  // the date of _clock at the last comparison
    TimerHandler _timer;
};

}  // namespace Orvo::Timer
