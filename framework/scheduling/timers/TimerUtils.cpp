/*
 * Computes the wait until a time of day and counts repeating cycles, using tick arithmetic on the
 * clock of the given time.
 */
#include "framework/scheduling/timers/TimerUtils.h"

#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/DayOfWeekFlags.h"

namespace Orvo::Timer {

using namespace std::chrono;

static TimeSpan TimeOfDay(const DateTime& time) { return time.ticks % days(1); }

static TimeSpan Until(TimeSpan target, const DateTime& currentTime) {
    // At 22:00 with a target of 6:00, the difference is -16 hours, and a day more gives 8.
    TimeSpan wait = target - TimeOfDay(currentTime);
    return wait < TimeSpan::zero() ? wait + days(1) : wait;
}

DateTime TimerUtils::Today() {
    DateTime now = Now();
    return now - TimeOfDay(now);
}

TimeSpan TimerUtils::GetExpirationDurationForHour(const DateTime& currentTime, int hour) {
    // Hour 24 is allowed: at midnight it gives a whole day, while hour 0 gives zero.
    return Until(hours(std::clamp(hour, 0, 24)), currentTime);
}

TimeSpan TimerUtils::GetExpirationDurationForTimeOfDay(const DateTime& currentTime, int hour, int minute, int second) {
    return Until(hours(std::clamp(hour, 0, 23)) + minutes(std::clamp(minute, 0, 59)) + seconds(std::clamp(second, 0, 59)), currentTime);
}

TimeSpan TimerUtils::GetExpirationDurationForTimeOfDay(const DateTime& currentTime, weekday day, int hour, int minute, int second) {
    TimeSpan remainingTime = GetExpirationDurationForTimeOfDay(currentTime, hour, minute, second);
    // Subtracting weekdays gives 0 to 6 days. On Monday at 22:00, the next 6:00 is on Tuesday, so
    // Monday at 6:00 is 6 days and 8 hours away.
    return remainingTime + (day - GetDayOfWeek(currentTime + remainingTime));
}

std::int64_t TimerUtils::GetPassedCycles(const DateTime& currentTime, TimeSpan duration, const DateTime& cyclesStartTime) {
    if (duration == TimeSpan::zero()) return 0;
    TimeSpan passed = currentTime - cyclesStartTime;
    // Division rounds towards zero, so times before the start need a correction: with daily
    // cycles, an hour before it gives -1, not 0.
    return passed / duration - (passed % duration < TimeSpan::zero() ? 1 : 0);
}

DayOfWeekFlags DayOfWeekFlagsExtensions::AsFlag(weekday day) {
    // Monday is bit 0 and Sunday bit 6, so Sunday gives 64.
    if (day.ok()) return static_cast<DayOfWeekFlags>(1 << (day.iso_encoding() - 1));
    Debug::LogError(fmt::format("Invalid DayOfWeek value: {}", day.c_encoding()));
    return DayOfWeekFlags::None;
}

}  // namespace Orvo::Timer
