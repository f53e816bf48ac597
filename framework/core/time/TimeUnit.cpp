/*
 * Reads and replaces single units of a duration, using a table of unit lengths. A remainder by
 * next cuts off the larger units, and a remainder by length leaves the smaller ones. The With
 * functions build the new part with FromSingleUnitValue, which rounds to whole milliseconds
 * through ToTimeSpan. For None, values are zero and durations stay unchanged, but
 * GetSingleUnitValue throws.
 */
#include "framework/core/time/TimeUnit.h"

#include <fmt/format.h>

#include <array>
#include <stdexcept>

namespace Orvo::DataStructures {

using namespace std::chrono;

namespace {

struct Unit {
    std::string_view shortName;
    TimeSpan length;
    TimeSpan next;  // the length of the next larger unit
};
// The order must match the numbers of TimeUnit, because Get uses them as the index. None has zero
// lengths, so functions must test for it before they divide. Days has no larger unit; the maximum
// as next leaves shorter durations uncut.
constexpr std::array Units = {
    Unit{"", {}, {}},
    Unit{"ms", milliseconds(1), seconds(1)},
    Unit{"s", seconds(1), minutes(1)},
    Unit{"m", minutes(1), hours(1)},
    Unit{"h", hours(1), days(1)},
    Unit{"D", days(1), TimeSpan::max()},
};

const Unit& Get(TimeUnit timeUnit) {
    // A negative number becomes a huge index here, so the one comparison below rejects it, too.
    auto index = static_cast<std::size_t>(timeUnit);
    if (index < Units.size()) return Units[index];
    throw std::out_of_range(fmt::format("Unknown TimeUnit {}", static_cast<int>(timeUnit)));
}

TimeSpan WholeMilliseconds(TimeSpan timeSpan) { return duration_cast<milliseconds>(timeSpan); }

}  // namespace

std::string_view TimeUnitExtensions::ToShortString(TimeUnit timeUnit) { return Get(timeUnit).shortName; }

double TimeUnitExtensions::GetUnitValue(TimeSpan timeSpan, TimeUnit timeUnit) {
    const Unit& unit = Get(timeUnit);
    return timeUnit == TimeUnit::None ? 0 : static_cast<double>(timeSpan % unit.next / unit.length);
}

// Adds only the difference, so the other units stay. Setting the hours of 1.02:03:04 to 5 adds 3
// hours and gives 1.05:03:04; setting them to 30 carries over and gives 2.06:03:04.
TimeSpan TimeUnitExtensions::WithUnitValue(TimeSpan timeSpan, TimeUnit timeUnit, double value) {
    return timeSpan + FromSingleUnitValue(timeUnit, value - GetUnitValue(timeSpan, timeUnit));
}

double TimeUnitExtensions::GetLowestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit) {
    const Unit& unit = Get(timeUnit);
    if (timeUnit == TimeUnit::None) return 0;
    // Days count every tick, while the smaller units first lose what is below one millisecond.
    TimeSpan counted = timeUnit == TimeUnit::Days ? timeSpan : WholeMilliseconds(timeSpan % unit.next);
    return GetSingleUnitValue(counted, timeUnit);
}

// Keeps the larger units and replaces everything from this unit down: 1.5 hours in 1.02:03:04 give
// 1.01:30:00.
TimeSpan TimeUnitExtensions::WithLowestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit, double value) {
    const Unit& unit = Get(timeUnit);
    if (timeUnit == TimeUnit::None) return timeSpan;
    // Without this, ToTimeSpan would round 2.7 milliseconds up to 3.
    if (timeUnit == TimeUnit::Milliseconds) value = std::trunc(value);
    return timeSpan - timeSpan % unit.next + FromSingleUnitValue(timeUnit, value);
}

// Snapping first makes the result a whole number from seconds upwards. SnapToUnit leaves
// milliseconds alone, so these can have a fraction.
double TimeUnitExtensions::GetHighestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit) {
    return timeUnit == TimeUnit::None ? 0 : GetSingleUnitValue(SnapToUnit(timeSpan, timeUnit), timeUnit);
}

// Keeps only the smaller units. Setting the hours of 1.02:03:04 to 5 gives 05:03:04, without the
// day, because the highest value includes it.
TimeSpan TimeUnitExtensions::WithHighestUnitValue(TimeSpan timeSpan, TimeUnit timeUnit, double value) {
    const Unit& unit = Get(timeUnit);
    if (timeUnit == TimeUnit::None) return timeSpan;
    return WholeMilliseconds(timeSpan % unit.length) + FromSingleUnitValue(timeUnit, value);
}

double TimeUnitExtensions::GetSingleUnitValue(TimeSpan timeSpan, TimeUnit timeUnit) {
    const Unit& unit = Get(timeUnit);
    if (timeUnit == TimeUnit::None) throw std::out_of_range("TimeUnit None has no length");
    return static_cast<double>(timeSpan.count()) / static_cast<double>(unit.length.count());
}

TimeSpan TimeUnitExtensions::FromSingleUnitValue(TimeUnit timeUnit, double value) {
    return ToTimeSpan(duration<double, std::milli>(value * TotalOf<milliseconds>(Get(timeUnit).length)));
}

TimeSpan TimeUnitExtensions::SnapToUnit(TimeSpan timeSpan, TimeUnit timeUnit) {
    const Unit& unit = Get(timeUnit);
    bool isWhole = timeUnit == TimeUnit::None || timeUnit == TimeUnit::Milliseconds;
    return isWhole ? timeSpan : timeSpan - timeSpan % unit.length;
}

}  // namespace Orvo::DataStructures
