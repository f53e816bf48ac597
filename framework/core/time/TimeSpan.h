#pragma once

#include <chrono>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/types/TypeFwd.h"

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

// "1.02:03:04" is a day and some hours; a fraction of a second has seven digits. It reads back from it, from fewer parts such
// as "00:05", and from a whole number of days. JSON holds durations in this form.
std::string ToText(TimeSpan span);
std::optional<TimeSpan> ParseTimeSpan(std::string_view text);

// A duration as a clock reads it: hours below 24, minutes and seconds below 60. All carry its sign.
struct TimeParts {
    explicit TimeParts(TimeSpan span);

    int days, hours, minutes, seconds, milliseconds;
};

}  // namespace Orvo

namespace Engine {

void WriteJson(JsonWriter& writer, const Orvo::TimeSpan& span);
void ReadJson(const JsonReader& reader, Orvo::TimeSpan& span);

}  // namespace Engine
