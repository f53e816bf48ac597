#pragma once

#include "framework/scheduling/timers/TimerUtils.h"

namespace Orvo::Timer {

// Tells when something comes again: each day, each week, or so long after the last time. One rule holds for all that repeats. Its
// owner saves the moment that it last counted, and a new period is a later one than that. Where the clock was turned back since,
// that moment lies ahead, and all waits until the clock has caught up: so nothing comes twice. Only a moment that lies weeks ahead is forgotten.
// One that was saved without its clock is taken for UTC, as Count gives it.
//
//     Timer::Period day = Timer::Period::Day();
//     if (!day.HasPassedSince(_data->LastVisit)) return;
//     _data->LastVisit = day.CountCycle(_data->LastVisit);
class Period {
public:
    static Period Day(DateTimeKind clock = DateTimeKind::Local) { return Cycle(std::chrono::days(1), TimerUtils::FirstCycle, clock); }
    // They follow each other on a clock, as each Monday, whenever the last time was. The start is read on the same clock.
    static Period Cycle(TimeSpan duration, const DateTime& start = TimerUtils::FirstCycle, DateTimeKind clock = DateTimeKind::Local);
    static Period Since(TimeSpan duration) { return Period(duration, std::nullopt, DateTimeKind::Utc); }

    // What never came is due. What lasts no time comes once.
    bool HasPassedSince(const std::optional<DateTime>& last) const { return !last || EndFor(*last) <= TimerUtils::UtcNow(); }
    // When that which came then comes again, in UTC.
    DateTime EndFor(const DateTime& last) const;
    // What to save as the last time when it comes now: also out of turn, while the clock is behind.
    static DateTime Count(const std::optional<DateTime>& last);
    // The same for periods that follow a local clock, such as each Monday. Returns the middle of the current period, which lies in the same
    // day or week after a flight of up to twelve time zones. So the period isn't counted once more there.
    DateTime CountCycle(const std::optional<DateTime>& last) const;
    // Saved by a clock that was quite wrong, or damaged: who waits for it waits for ever.
    static bool IsUnreal(const DateTime& last);

private:
    Period(TimeSpan duration, std::optional<DateTime> start, DateTimeKind clock) : _duration(duration), _start(start), _clock(clock) {}

    TimeSpan _duration;
    std::optional<DateTime> _start;  // of the cycles, else each begins with the last time
    DateTimeKind _clock;
};

}  // namespace Orvo::Timer
