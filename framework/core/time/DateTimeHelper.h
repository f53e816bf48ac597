#pragma once

#include <string>
#include <string_view>

#include "framework/core/time/DateTime.h"

namespace Orvo::Utils {

// How a duration is shown. The numbers stand in designers' data.
enum class TimeDisplayFormat {
    Full = 0,            // 01d02h03m04s
    RelevantValues = 1,  // 1h5s: no zeros
    HighestTwo = 2,      // 2d05h
    HighestOne = 3,      // 2d
    Digital = 4,         // 02:05:00
};

// Durations as texts, the same in every language, and dates as a count from 1970. A divider stands between the groups.
// Seconds become a span with ToTimeSpan, ticks with TimeSpan(ticks).
class DateTimeHelper {
public:
    static constexpr DateTime EpochDateTime{std::chrono::January / 1 / 1970};

    static std::string ToFormattedString(TimeSpan timeSpan, TimeDisplayFormat format, std::string_view divider = "");

    static std::string TimeSpanToString(TimeSpan timeSpan, std::string_view divider = "");
    static std::string TimeSpanToStringRelevantValues(TimeSpan timeSpan, std::string_view divider = "");
    static std::string TimeSpanToStringHighest2(TimeSpan timeSpan, std::string_view divider = "");
    static std::string TimeSpanToStringHighestOne(TimeSpan timeSpan);
    static std::string TimeSpanToIntervalDigital(TimeSpan timeSpan, std::string_view divider = ":");
    // For stopwatches: hours go on beyond a day.
    static std::string FormatTimeIntervalDigital(float seconds);

    // Unix time for a date in UTC; the kind isn't looked at.
    static TimeSpan ToEpochTime(const DateTime& dateTime) { return dateTime - EpochDateTime; }
    static std::int64_t ToEpochTimeMilliseconds(const DateTime& dateTime);
    static std::int64_t ToEpochTimeInSeconds(const DateTime& dateTime);
    static DateTime FromEpochTime(std::int64_t milliseconds);
};

}  // namespace Orvo::Utils
