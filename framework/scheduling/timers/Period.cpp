#include "framework/scheduling/timers/Period.h"

namespace Orvo::Timer {

Period Period::Cycle(TimeSpan duration, const DateTime& start, DateTimeKind clock) { return Period(duration, DateTime(start.ticks, clock), clock); }

DateTime Period::Count(const std::optional<DateTime>& last) {
    DateTime now = TimerUtils::UtcNow();
    return last && !IsUnreal(*last) ? std::max(last->ToUtc(), now) : now;
}

DateTime Period::EndFor(const DateTime& last) const {
    if (_duration <= TimeSpan::zero()) return DateTime(DateTime::End - TimeSpan(1), DateTimeKind::Utc);
    if (IsUnreal(last)) return TimerUtils::UtcNow();
    if (!_start) return last.ToUtc() + _duration;
    DateTime onItsClock = _clock == DateTimeKind::Local ? last.ToLocal() : last.ToUtc();
    return TimerUtils::GetNextCycleExpiration(onItsClock, _duration, *_start).ToUtc();
}

}  // namespace Orvo::Timer
