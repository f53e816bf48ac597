#pragma once

#include "engine/math/Truncate.h"
#include "framework/core/numbers/MathHelper.h"

namespace Orvo::Utils {

template <class T>
concept Number = std::is_same_v<T, int> || std::is_same_v<T, float> || std::is_same_v<T, double>;

// Arithmetic for code that is written once for int, float and double: amounts of a currency, scaled values. Ints wrap
// around when a sum doesn't fit, never fail to divide, and take halves to the even neighbour when a fraction scales them;
// a scaled int that doesn't fit is an error.
class Operator {
public:
    using RoundingMode = MathHelper::RoundingMode;

    template <Number T>
    static constexpr T Zero() { return 0; }
    template <Number T>
    static constexpr T One() { return 1; }

    template <Number T>
    static constexpr T Add(T a, std::type_identity_t<T> b) { return a + b; }
    template <Number T>
    static constexpr T Subtract(T a, std::type_identity_t<T> b) { return a - b; }

    // In the wider precision of the two.
    template <Number T, Number By>
    static T Multiply(T a, By b) {
        if constexpr (std::is_same_v<T, int> && !std::is_same_v<By, int>) return MathHelper::ToInt(a * b);
        else return static_cast<T>(a * b);
    }
    // The product is a whole number, and one that an int can hold.
    template <Number T, Number By>
    static T Multiply(T a, By b, RoundingMode roundingMode) {
        if constexpr (std::is_same_v<T, int> && std::is_same_v<By, int>) return a * b;
        else return static_cast<T>(MathHelper::RoundToInt(a * b, roundingMode));
    }

    template <Number T>
    static constexpr T Divide(T a, std::type_identity_t<T> b) {
        if constexpr (std::is_same_v<T, int>) return b == 0 ? 0 : b == -1 ? -a : a / b;
        else return a / b;
    }
    template <Number T>
    static T Mod(T a, std::type_identity_t<T> b) {
        if constexpr (std::is_same_v<T, int>) return MathHelper::Remainder(a, b);
        else return std::fmod(a, b);
    }

    template <Number T>
    static constexpr T Min(T a, std::type_identity_t<T> b) { return IsNone(a) || a < b ? a : b; }
    template <Number T>
    static constexpr T Max(T a, std::type_identity_t<T> b) { return IsNone(a) || a > b ? a : b; }
    // 0 when there are no values.
    template <Number T>
    static constexpr T Min(std::span<const T> values) { return values.empty() ? 0 : *std::ranges::min_element(values); }
    template <Number T>
    static constexpr T Max(std::span<const T> values) { return values.empty() ? 0 : *std::ranges::max_element(values); }

    // Ints pass through a float on the way, so that large ones lose their last digits.
    template <Number T>
    static T Round(T a) { return RoundAs(a, RoundingMode::Nearest); }
    template <Number T>
    static T Floor(T a) { return RoundAs(a, RoundingMode::Floor); }
    template <Number T>
    static T Ceil(T a) { return RoundAs(a, RoundingMode::Ceil); }

    template <Number T>
    static constexpr bool Equals(T a, std::type_identity_t<T> b) { return a - b == 0; }
    // -1, 0 or 1; what is no number comes before all others.
    template <Number T>
    static constexpr int CompareTo(T a, std::type_identity_t<T> b) {
        if (a < b) return -1;
        if (a > b) return 1;
        return (b != b) - (a != a);
    }

    template <Number T>
    static constexpr T FromInt(int val) { return static_cast<T>(val); }
    template <Number T>
    static T FromDouble(double val) {
        if constexpr (std::is_same_v<T, int>) return MathHelper::RoundToInt(val);
        else return static_cast<T>(val);
    }

private:
    // Only doubles pass on that they are no number; floats drop it.
    template <Number T>
    static constexpr bool IsNone(T value) { return std::is_same_v<T, double> && value != value; }

    template <Number T>
    static T RoundAs(T value, RoundingMode mode) {
        if constexpr (std::is_same_v<T, int>) return Engine::Truncate<int>(static_cast<float>(value));
        else return MathHelper::Round(value, mode);
    }
};

}  // namespace Orvo::Utils
