#pragma once

#include <concepts>
#include <limits>

namespace Engine {

// Cuts off the fraction of a number, with one result on every machine: C++ leaves undefined what becomes of a number that
// doesn't fit. Here it becomes the nearest one that does, but positive infinity the lowest, and what is no number 0.
template <std::signed_integral Whole>
constexpr Whole Truncate(double value) {
    constexpr Whole lowest = std::numeric_limits<Whole>::min(), highest = std::numeric_limits<Whole>::max();
    constexpr double end = -static_cast<double>(lowest);  // the first that doesn't fit

    if (value != value) return 0;
    if (value < -end || value == std::numeric_limits<double>::infinity()) return lowest;
    return value < end ? static_cast<Whole>(value) : highest;
}

}  // namespace Engine
