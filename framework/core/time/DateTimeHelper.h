#pragma once

#include <string>
#include <string_view>

#include "framework/core/time/DateTime.h"

namespace Orvo::Utils {

// The format of a duration. Designers' data contains the numeric values.
enum class TimeDisplayFormat {
    Full = 0,            // 01d02h03m04s
    RelevantValues = 1,  // 1h5s, without zeros
    HighestTwo = 2,      // 2d05h
    HighestOne = 3,      // 2d
    Digital = 4,         // 02:05:00
};

// Formats durations in the same way in every language, and converts dates to Unix time. divider is written between the units, except that
// ToFormattedString always writes colons for Digital. To convert numbers, use ToTimeSpan for seconds and TimeSpan(ticks) for ticks.
namespace DateTimeHelper {

inline constexpr DateTime EpochDateTime{std::chrono::January / 1 / 1970};

std::string ToFormattedString(TimeSpan timeSpan, TimeDisplayFormat format, std::string_view divider = "");

std::string TimeSpanToString(TimeSpan timeSpan, std::string_view divider = "");
std::string TimeSpanToStringRelevantValues(TimeSpan timeSpan, std::string_view divider = "");
std::string TimeSpanToStringHighest2(TimeSpan timeSpan, std::string_view divider = "");
std::string TimeSpanToStringHighestOne(TimeSpan timeSpan);
std::string TimeSpanToIntervalDigital(TimeSpan timeSpan, std::string_view divider = ":");
// Formats a duration for stopwatches: "04:05", or "26:04:05" from one hour on.
std::string FormatTimeIntervalDigital(float seconds);

// Return the Unix time of a UTC date. The date's kind is ignored.
inline TimeSpan ToEpochTime(const DateTime& dateTime) { return dateTime - EpochDateTime; }
std::int64_t ToEpochTimeMilliseconds(const DateTime& dateTime);
std::int64_t ToEpochTimeInSeconds(const DateTime& dateTime);
DateTime FromEpochTime(std::int64_t milliseconds);

}  // namespace DateTimeHelper

}  // namespace Orvo::Utils
