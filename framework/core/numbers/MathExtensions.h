#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <type_traits>

namespace Orvo::Core {

// Comparisons that the standard library doesn't offer.
namespace MathExtensions {

// Returns whether two floats are equal except for rounding errors.
inline bool Approximately(float a, float b) {
    float largest = std::max(std::abs(a), std::abs(b));
    return std::abs(b - a) < std::max(0.000001f * largest, 8 * std::numeric_limits<float>::denorm_min());
}

// Returns whether value lies between min and max. Both limits are part of the range.
template <class T>
constexpr bool InRange(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
    return min <= value && value <= max;
}

// Limits value to the range from min to max. If min is greater than max, returns min for values below min, and max for all others.
template <class T>
constexpr T Clamp(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
    return value < min ? min : value > max ? max : value;
}

}  // namespace MathExtensions

}  // namespace Orvo::Core
