#pragma once

#include <chrono>

namespace Orvo::Timer {

// A set of weekdays. Designers write it as a text, such as "Saturday, Sunday".
enum class DayOfWeekFlags {
    None = 0,
    Monday = 1,
    Tuesday = 2,
    Wednesday = 4,
    Thursday = 8,
    Friday = 16,
    Saturday = 32,
    Sunday = 64,
};

namespace DayOfWeekFlagsExtensions {

DayOfWeekFlags AsFlag(std::chrono::weekday day);
inline bool Contains(DayOfWeekFlags flags, std::chrono::weekday day) { return (static_cast<int>(flags) & static_cast<int>(AsFlag(day))) != 0; }

}  // namespace DayOfWeekFlagsExtensions

}  // namespace Orvo::Timer
