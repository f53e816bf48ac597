#pragma once

#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

// Determines when something repeats: each day, each week, or after a duration. The owner saves the time of the last occurrence. A new period begins
// if its start is later than that time. If the clock was set back, nothing repeats until it has caught up, so that nothing is granted twice. Only a
// time that is more than four weeks ahead is ignored, so that a wrong clock doesn't block anything for years. A saved time without a DateTimeKind is
// treated as UTC, because Count returns UTC.
//
//     Timer::Period day = Timer::Period::Day();
//     if (!day.HasPassedSince(_data->LastVisit)) return;
//     _data->LastVisit = day.CountCycle(_data->LastVisit);
class Period {
public:
    static Period Day(DateTimeKind clock = DateTimeKind::Local) { return Cycle(std::chrono::days(1), TimerUtils::FirstCycle, clock); }
    // Creates periods of equal length that start at fixed times, such as each Monday. `start` is the start of any of these periods, as a time of
    // `clock`.
    static Period Cycle(TimeSpan duration, const DateTime& start = TimerUtils::FirstCycle, DateTimeKind clock = DateTimeKind::Local);
    static Period Since(TimeSpan duration) { return Period(duration, std::nullopt, DateTimeKind::Utc); }

    // Returns true if the period that contains `last` has ended, or if `last` is null. A period with a duration of 0 never ends.
    bool HasPassedSince(const std::optional<DateTime>& last) const { return !last || EndFor(*last) <= TimerUtils::UtcNow(); }
    // Returns the time in UTC at which the period that contains `last` ends.
    DateTime EndFor(const DateTime& last) const;
    // Returns the time to save if something occurs now. Never returns an earlier time than `last`, unless IsTooFarAhead(last).
    static DateTime Count(const std::optional<DateTime>& last);
    // Returns the time to save if something occurs now, for periods that start at fixed times. With a local clock, this is the middle of the current
    // period. It is in the same day or week even after a flight across up to twelve time zones. So the same period isn't counted twice.
    DateTime CountCycle(const std::optional<DateTime>& last) const;
    // Returns true if the time is more than four weeks in the future. Such a time is damaged, or was saved while the clock was wrong.
    static bool IsTooFarAhead(const DateTime& last);

private:
    Period(TimeSpan duration, std::optional<DateTime> start, DateTimeKind clock) : _duration(duration), _start(start), _clock(clock) {}

    TimeSpan _duration;
    std::optional<DateTime> _start;  // start of the first cycle; nullopt if each period starts with the last occurrence
    DateTimeKind _clock;
};

}  // namespace Orvo::Timer
