#pragma once

#include <concepts>
#include <limits>

namespace Engine {

// Removes the fraction of a number. In C++ the result is undefined if the number doesn't fit into the type. Here, such numbers become the nearest
// value of the type, except that positive infinity becomes the lowest value, and NaN becomes 0.
template <std::signed_integral Whole>
constexpr Whole Truncate(double value) {
    constexpr Whole lowest = std::numeric_limits<Whole>::min(), highest = std::numeric_limits<Whole>::max();
    constexpr double end = -static_cast<double>(lowest);  // the lowest positive number that doesn't fit

    if (value != value) return 0;
    if (value < -end || value == std::numeric_limits<double>::infinity()) return lowest;
    return value < end ? static_cast<Whole>(value) : highest;
}

}  // namespace Engine
