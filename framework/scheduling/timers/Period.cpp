#include "framework/scheduling/timers/Period.h"

#include "framework/core/time/UDateTime.h"
#include "framework/scheduling/timers/ClockWatch.h"

namespace Orvo::Timer {

namespace DateTimeExtensions = DataStructures::DateTimeExtensions;

Period Period::Cycle(TimeSpan duration, const DateTime& start, DateTimeKind clock) { return Period(duration, DateTime(start.ticks, clock), clock); }

// The watch must know the time of each occurrence, so that EndFor recognizes it after the clock was set back.
static ClockWatch Clock() { return ClockWatch("Periods"); }

DateTime Period::Count(const std::optional<DateTime>& last) {
    Clock().Follow();
    DateTime now = TimerUtils::UtcNow();
    return last && !IsTooFarAhead(*last) ? std::max(DateTimeExtensions::ConvertToUtc(*last), now) : now;
}

DateTime Period::CountCycle(const std::optional<DateTime>& last) const {
    DateTime counted = Count(last), now = TimerUtils::UtcNow();
    if (!_start || _clock != DateTimeKind::Local || _duration <= TimeSpan::zero() || counted > now) return counted;
    // Limited to 14 days ahead, because IsTooFarAhead ignores saved times that are more than 28 days ahead.
    return std::min(EndFor(now) - _duration / 2, now + std::chrono::days(14));
}

bool Period::IsTooFarAhead(const DateTime& last) { return DateTimeExtensions::ConvertToUtc(last) > TimerUtils::UtcNow() + std::chrono::days(28); }

DateTime Period::EndFor(const DateTime& saved) const {
    DateTime last = DateTimeExtensions::ConvertToUtc(saved);
    if (_duration <= TimeSpan::zero()) return DateTime(DateTime::End - TimeSpan(1), DateTimeKind::Utc);
    if (!IsTooFarAhead(last)) return EndOf(last);
    auto setBackBy = Clock().SetBackSince(last - std::chrono::days(14));  // CountCycle may have returned a time that was 14 days ahead
    return setBackBy ? EndOf(last) - *setBackBy : TimerUtils::UtcNow();
}

DateTime Period::EndOf(const DateTime& last) const {
    if (!_start) return last + _duration;
    DateTime onItsClock = _clock == DateTimeKind::Local ? last.ToLocal() : last;
    return TimerUtils::GetNextCycleExpiration(onItsClock, _duration, *_start).ToUtc();
}

}  // namespace Orvo::Timer
