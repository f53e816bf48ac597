#pragma once

#include "framework/core/time/DateTimeHelper.h"

namespace Orvo::Timer {

// Functions for clocks and repeating cycles. To wait for the end of the current cycle:
//
//     DateTime now = TimerUtils::UtcNow();
//     timer.StartTimer(TimerUtils::GetNextCycleExpiration(now, std::chrono::days(1)) - now);
namespace TimerUtils {

inline DateTime Now() { return DateTime::Now(); }  // local time
inline DateTime UtcNow() { return DateTime::UtcNow(); }
DateTime Today();  // midnight, local time
inline DateTime GetCurrentDateTime(DateTimeKind kind) { return kind == DateTimeKind::Local ? Now() : UtcNow(); }
inline std::chrono::weekday GetDayOfWeek(const DateTime& time) { return std::chrono::sys_days(time.Date()); }
// Returns the ID of the timer that all MidnightTimers with this clock share.
inline const char* GetMidnightTimerID(DateTimeKind kind) { return kind == DateTimeKind::Local ? "MidnightLocal" : "MidnightUtc"; }

// Return the time until the next occurrence of a time of day, or 0 if it is now. Invalid hours, minutes and seconds are clamped.
TimeSpan GetExpirationDurationForHour(const DateTime& currentTime, int hour);
TimeSpan GetExpirationDurationForTimeOfDay(const DateTime& currentTime, int hours, int minutes, int seconds);
TimeSpan GetExpirationDurationForTimeOfDay(const DateTime& currentTime, std::chrono::weekday day, int hours, int minutes, int seconds);
template <class... TimeOfDay>
TimeSpan GetExpirationDurationForLocalTimeOfDay(TimeOfDay... timeOfDay) {
    return GetExpirationDurationForTimeOfDay(Now(), timeOfDay...);
}
template <class... TimeOfDay>
TimeSpan GetExpirationDurationForUtcTimeOfDay(TimeOfDay... timeOfDay) {
    return GetExpirationDurationForTimeOfDay(UtcNow(), timeOfDay...);
}

inline DateTime DateTimeFromTimestamp(TimeSpan timestamp) { return Utils::DateTimeHelper::EpochDateTime + timestamp; }
inline DateTime DateTimeFromTimestampInSeconds(std::int64_t seconds) { return DateTimeFromTimestamp(std::chrono::seconds(seconds)); }
inline std::int64_t GetTimeStampUTCForNow() { return Utils::DateTimeHelper::ToEpochTimeInSeconds(UtcNow()); }

// Functions for cycles of equal length, which follow each other from cyclesStartTime on and also exist before it. Cycles of one day end
// at midnight of the clock from which currentTime was read, unless another start is given. A cycle that ends exactly now has passed.
inline constexpr DateTime FirstCycle{std::chrono::January / 1 / 1970, {}, DateTimeKind::Utc};
std::int64_t GetPassedCycles(const DateTime& currentTime, TimeSpan duration, const DateTime& cyclesStartTime = FirstCycle);
inline DateTime GetLastCycleExpiration(const DateTime& currentTime, TimeSpan duration, const DateTime& cyclesStartTime = FirstCycle) {
    return cyclesStartTime + duration * GetPassedCycles(currentTime, duration, cyclesStartTime);
}
inline DateTime GetNextCycleExpiration(const DateTime& currentTime, TimeSpan duration, const DateTime& cyclesStartTime = FirstCycle) {
    return GetLastCycleExpiration(currentTime, duration, cyclesStartTime) + duration;
}

}  // namespace TimerUtils

}  // namespace Orvo::Timer
