#pragma once

#include "framework/core/time/DateTimeHelper.h"

namespace Orvo::Timer {

// The clock and the calendar of every timed feature. A repeating one computes when its current cycle ends, and starts a timer
// for the rest of it:
//
//     DateTime now = TimerUtils::UtcNow();
//     timer.StartTimer(TimerUtils::GetNextCycleExpiration(now, std::chrono::days(1)) - now);
class TimerUtils {
public:
    static DateTime Now() { return DateTime::Now(); }  // local
    static DateTime UtcNow() { return DateTime::UtcNow(); }
    static DateTime Today();  // local midnight
    static DateTime GetCurrentDateTime(DateTimeKind kind) { return kind == DateTimeKind::Local ? Now() : UtcNow(); }
    static std::chrono::weekday GetDayOfWeek(const DateTime& time) { return std::chrono::sys_days(time.Date()); }
    // The timer that all share who wait for midnight on that clock.
    static const char* GetMidnightTimerID(DateTimeKind kind) { return kind == DateTimeKind::Local ? "MidnightLocal" : "MidnightUtc"; }

    // Until that time of day comes next; nothing when it is just now. Numbers beyond a clock's become its first or last.
    static TimeSpan GetExpirationDurationForHour(const DateTime& currentTime, int hour);
    static TimeSpan GetExpirationDurationForTimeOfDay(const DateTime& currentTime, int hours, int minutes, int seconds);
    static TimeSpan GetExpirationDurationForTimeOfDay(const DateTime& currentTime, std::chrono::weekday day, int hours, int minutes, int seconds);
    template <class... TimeOfDay>
    static TimeSpan GetExpirationDurationForLocalTimeOfDay(TimeOfDay... timeOfDay) {
        return GetExpirationDurationForTimeOfDay(Now(), timeOfDay...);
    }
    template <class... TimeOfDay>
    static TimeSpan GetExpirationDurationForUtcTimeOfDay(TimeOfDay... timeOfDay) {
        return GetExpirationDurationForTimeOfDay(UtcNow(), timeOfDay...);
    }

    static DateTime DateTimeFromTimestamp(TimeSpan timestamp) { return Utils::DateTimeHelper::EpochDateTime + timestamp; }
    static DateTime DateTimeFromTimestampInSeconds(std::int64_t seconds) { return DateTimeFromTimestamp(std::chrono::seconds(seconds)); }
    static std::int64_t GetTimeStampUTCForNow() { return Utils::DateTimeHelper::ToEpochTimeInSeconds(UtcNow()); }

    // Cycles of one length follow each other from a start, and also lie before it. They end at midnight of the clock that the
    // time was read from when they last a day and no start is given. A cycle that ends just now has passed.
    static constexpr DateTime FirstCycle{std::chrono::January / 1 / 1970, {}, DateTimeKind::Utc};
    static std::int64_t GetPassedCycles(const DateTime& currentTime, TimeSpan duration, const DateTime& cyclesStartTime = FirstCycle);
    static DateTime GetNextCycleExpiration(const DateTime& currentTime, TimeSpan duration, const DateTime& cyclesStartTime = FirstCycle) {
        return GetLastCycleExpiration(currentTime, duration, cyclesStartTime) + duration;
    }
    static DateTime GetLastCycleExpiration(const DateTime& currentTime, TimeSpan duration, const DateTime& cyclesStartTime = FirstCycle) {
        return cyclesStartTime + duration * GetPassedCycles(currentTime, duration, cyclesStartTime);
    }
};

}  // namespace Orvo::Timer
