#pragma once

#include "framework/scheduling/timers/MomentTimer.h"

namespace Orvo::Timer {

// Calls back whenever the date of a clock has changed: at midnight, after a midnight that the device slept through, and after the clock
// was set. A midnight that passes while the object doesn't exist isn't reported. All instances with the same clock share one timer.
class MidnightTimer : public Engine::Tracked {
public:
    MidnightTimer(DateTimeKind clock, Engine::Action<> onMidnight);

private:
    void CheckDate();

    DateTimeKind _clock;
    Engine::Action<> _onMidnight;
    std::chrono::year_month_day _date;  // the date of _clock at the last comparison
    MomentTimer _timer;
};

}  // namespace Orvo::Timer
