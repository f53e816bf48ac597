/*
 * Turns the saved time of the last occurrence into the end of its period, and supplies the next
 * time to save. EndFor converts the saved time to UTC, counts cycles on the period's own clock and
 * returns UTC again, which HasPassedSince compares with now.
 */
#include "framework/scheduling/timers/Period.h"

#include "framework/core/time/UDateTime.h"

namespace Orvo::Timer {

namespace DateTimeExtensions = DataStructures::DateTimeExtensions;

// Relabels the start's ticks without converting them, so that the default FirstCycle means
// midnight on whichever clock is given.
Period Period::Cycle(TimeSpan duration, const DateTime& start, DateTimeKind clock) { return Period(duration, DateTime(start.ticks, clock), clock); }

DateTime Period::Count(const std::optional<DateTime>& last) {
    DateTime now = TimerUtils::UtcNow();
    return last && !IsTooFarAhead(*last) ? std::max(DateTimeExtensions::ConvertToUtc(*last), now) : now;
}

DateTime Period::CountCycle(const std::optional<DateTime>& last) const {
    DateTime counted = Count(last), now = TimerUtils::UtcNow();
    // Keeps a time that is still ahead. For local days, a visit at 9:00 saves 12:00, and one at
    // 10:00 gets 12:00 back.
    if (!_start || _clock != DateTimeKind::Local || _duration <= TimeSpan::zero() || counted > now) return counted;
    // Limited to 14 days ahead, because IsTooFarAhead ignores saved times that are more than 28 days ahead.
    return std::min(EndFor(now) - _duration / 2, now + std::chrono::days(14));
}

bool Period::IsTooFarAhead(const DateTime& last) { return DateTimeExtensions::ConvertToUtc(last) > TimerUtils::UtcNow() + std::chrono::days(28); }

DateTime Period::EndFor(const DateTime& saved) const {
    DateTime last = DateTimeExtensions::ConvertToUtc(saved);
    if (_duration <= TimeSpan::zero()) return DateTime(DateTime::End - TimeSpan(1), DateTimeKind::Utc);
    if (IsTooFarAhead(last)) return TimerUtils::UtcNow();
    if (!_start) return last + _duration;
    DateTime onItsClock = _clock == DateTimeKind::Local ? last.ToLocal() : last;
    return TimerUtils::GetNextCycleExpiration(onItsClock, _duration, *_start).ToUtc();
}

}  // namespace Orvo::Timer
