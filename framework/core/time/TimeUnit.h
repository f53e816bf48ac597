#pragma once

#include <string_view>

#include "framework/core/time/TimeSpan.h"

namespace Orvo::DataStructures {

enum class TimeUnit { None = 0, Milliseconds = 1, Seconds = 2, Minutes = 3, Hours = 4, Days = 5 };

// Reads and changes a duration by one unit. A unit reads as a clock shows it, or together with all below or above it as a
// fraction: of 1.02:03:04 the hours are 2, the lowest from hours down 2.05…, the highest from hours up 26.
class TimeUnitExtensions {
public:
    static std::string_view ToShortString(TimeUnit timeUnit);

    static double GetUnitValue(TimeSpan timeSpan, TimeUnit timeUnit);
    static TimeSpan WithUnitValue(TimeSpan timeSpan, TimeUnit timeUnit, double value);
    static double GetLowestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit);
    static TimeSpan WithLowestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit, double value);
    static double GetHighestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit);
    static TimeSpan WithHighestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit, double value);

    // The whole duration in the unit, which must not be None, and back.
    static double GetSingleUnitValue(TimeSpan timeSpan, TimeUnit timeUnit);
    static TimeSpan FromSingleUnitValue(TimeUnit timeUnit, double value);

    // Without what lies below the unit.
    static TimeSpan SnapToUnit(TimeSpan timeSpan, TimeUnit timeUnit);
};

}  // namespace Orvo::DataStructures
