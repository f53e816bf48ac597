#pragma once

#include <chrono>
#include <cstdint>

namespace Orvo {

// A duration in ticks of 100 nanoseconds, which is how every stored one counts. Hours, seconds and the other whole units of
// std::chrono turn into it by themselves: `TimeSpan cooldown = std::chrono::minutes(5)`.
using TimeSpan = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;

// From a fractional number of any unit, such as std::chrono::duration<double>(1.5) for seconds: rounded to whole
// milliseconds, halves away from zero.
TimeSpan ToTimeSpan(std::chrono::duration<double, std::milli> duration);

// The same as a fractional number of a unit: `TotalOf<std::chrono::hours>(span)`.
template <class Unit>
double TotalOf(TimeSpan span) {
    return static_cast<double>(span.count()) / static_cast<double>(TimeSpan(Unit(1)).count());
}

// A duration as a clock reads it: hours below 24, minutes and seconds below 60. All carry its sign.
struct TimeParts {
    explicit TimeParts(TimeSpan span);

    int days, hours, minutes, seconds, milliseconds;
};

}  // namespace Orvo
