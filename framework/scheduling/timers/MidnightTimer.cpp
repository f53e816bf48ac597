/*
 * Reports date changes of one clock: a MomentTimer waits for the next midnight and calls
 * CheckDate, which compares the date with the stored one and stays silent if it is the same.
 */
#include "framework/scheduling/timers/MidnightTimer.h"

#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

static std::optional<DateTime> NextMidnight(DateTimeKind clock) {
    DateTime now = TimerUtils::GetCurrentDateTime(clock);
    // Only the time left is taken from the chosen clock: at 22:30 there, 1.5 hours are added to
    // Now().
    return TimerUtils::Now() + (TimerUtils::GetNextCycleExpiration(now, std::chrono::days(1)) - now);
}

MidnightTimer::MidnightTimer(DateTimeKind clock, Engine::Action<> onMidnight)
    : _clock(clock), _onMidnight(std::move(onMidnight)), _date(TimerUtils::GetCurrentDateTime(clock).Date()),
      _timer(TimerUtils::GetMidnightTimerID(clock), [clock] { return NextMidnight(clock); }, {this, &MidnightTimer::CheckDate}) {}

void MidnightTimer::CheckDate() {
    auto date = TimerUtils::GetCurrentDateTime(_clock).Date();
    // Stores the new date before the callback runs, so each change is reported once.
    if (date == std::exchange(_date, date)) return;
    Engine::Action<> onMidnight = _onMidnight;  // a copy, because the callback may destroy this object
    onMidnight();
}

}  // namespace Orvo::Timer
