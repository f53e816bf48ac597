#pragma once

#include <algorithm>
#include <cmath>
#include <limits>
#include <type_traits>

namespace Orvo::Core {

// Comparisons of numbers that the standard library has no word for.
class MathExtensions {
public:
    // As near as two floats that should be equal come out of a calculation.
    static bool Approximately(float a, float b) {
        float largest = std::max(std::abs(a), std::abs(b));
        return std::abs(b - a) < std::max(0.000001f * largest, 8 * std::numeric_limits<float>::denorm_min());
    }

    // Both ends are in the range.
    template <class T>
    static constexpr bool InRange(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
        return min <= value && value <= max;
    }

    // Like std::clamp, but the ends may cross: what lies below the minimum gives that, all else the maximum.
    template <class T>
    static constexpr T Clamp(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
        return value < min ? min : value > max ? max : value;
    }
};

}  // namespace Orvo::Core
