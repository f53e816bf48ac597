#pragma once

#include <string_view>

#include "framework/core/time/TimeSpan.h"

namespace Orvo::DataStructures {

enum class TimeUnit { None = 0, Milliseconds = 1, Seconds = 2, Minutes = 3, Hours = 4, Days = 5 };

// Reads and changes one unit of a duration. For 1.02:03:04 and hours, GetUnitValue returns 2, GetLowestUnitValue includes the smaller units
// and returns 2.05…, and GetHighestUnitValue includes the larger units and returns 26.
namespace TimeUnitExtensions {

std::string_view ToShortString(TimeUnit timeUnit);

double GetUnitValue(TimeSpan timeSpan, TimeUnit timeUnit);
TimeSpan WithUnitValue(TimeSpan timeSpan, TimeUnit timeUnit, double value);
double GetLowestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit);
TimeSpan WithLowestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit, double value);
double GetHighestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit);
TimeSpan WithHighestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit, double value);

// Convert between a duration and a number of units. timeUnit must not be None.
double GetSingleUnitValue(TimeSpan timeSpan, TimeUnit timeUnit);
TimeSpan FromSingleUnitValue(TimeUnit timeUnit, double value);

// Rounds the duration towards zero to a whole number of the unit.
TimeSpan SnapToUnit(TimeSpan timeSpan, TimeUnit timeUnit);

}  // namespace TimeUnitExtensions

}  // namespace Orvo::DataStructures
