#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/Fwd.h"

namespace Orvo {

// A duration in ticks of 100 nanoseconds, the unit of all saved durations. Whole units of std::chrono are converted implicitly: `TimeSpan
// cooldown = std::chrono::minutes(5)`.
using TimeSpan = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;

// Converts a fractional duration, such as std::chrono::duration<double>(1.5) for seconds. Rounds to whole milliseconds, halves away from zero.
TimeSpan ToTimeSpan(std::chrono::duration<double, std::milli> duration);

// Returns the duration as a fractional number of units: `TotalOf<std::chrono::hours>(span)`.
template <class Unit>
double TotalOf(TimeSpan span) {
    return static_cast<double>(span.count()) / static_cast<double>(TimeSpan(Unit(1)).count());
}

// Writes "1.02:03:04" for 1 day, 2 hours, 3 minutes and 4 seconds. Fractions of a second have seven digits. ParseTimeSpan also accepts
// shorter forms such as "00:05" and a whole number of days. This format is used in JSON.
std::string ToText(TimeSpan span);
std::optional<TimeSpan> ParseTimeSpan(std::string_view text);

// A duration split into units: hours below 24, minutes and seconds below 60. All have the sign of the duration.
struct TimeParts {
    explicit TimeParts(TimeSpan span);

    int days, hours, minutes, seconds, milliseconds;
};

}  // namespace Orvo

namespace Engine {

void WriteJson(JsonWriter& writer, const Orvo::TimeSpan& span);
void ReadJson(const JsonReader& reader, Orvo::TimeSpan& span);

}  // namespace Engine
