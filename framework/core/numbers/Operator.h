#pragma once

#include "engine/math/Truncate.h"
#include "framework/core/numbers/MathHelper.h"

namespace Orvo::Utils {

template <class T>
concept Number = std::is_same_v<T, int> || std::is_same_v<T, float> || std::is_same_v<T, double>;

// Arithmetic for templates over int, float and double. For int, sums wrap around on overflow and a division by 0 returns 0. Multiplying an int by a
// fraction rounds halves to the even neighbour, and throws if the result doesn't fit.
class Operator {
public:
    using RoundingMode = MathHelper::RoundingMode;

    template <Number T>
    static constexpr T Zero() {
        return 0;
    }
    template <Number T>
    static constexpr T One() {
        return 1;
    }

    template <Number T>
    static constexpr T Add(T a, std::type_identity_t<T> b) {
        return a + b;
    }
    template <Number T>
    static constexpr T Subtract(T a, std::type_identity_t<T> b) {
        return a - b;
    }

    // Multiplies in the more precise of the two types and converts the product to T.
    template <Number T, Number By>
    static T Multiply(T a, By b) {
        if constexpr (std::is_same_v<T, int> && !std::is_same_v<By, int>) return MathHelper::ToInt(a * b);
        else return static_cast<T>(a * b);
    }
    // Returns the product as a whole number within the range of int.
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
    static constexpr T Min(T a, std::type_identity_t<T> b) {
        return IsNone(a) || a < b ? a : b;
    }
    template <Number T>
    static constexpr T Max(T a, std::type_identity_t<T> b) {
        return IsNone(a) || a > b ? a : b;
    }
    // Return the smallest and the largest value of a list, or 0 if the list is empty.
    template <Number T>
    static constexpr T Min(std::span<const T> values) {
        return values.empty() ? 0 : *std::ranges::min_element(values);
    }
    template <Number T>
    static constexpr T Max(std::span<const T> values) {
        return values.empty() ? 0 : *std::ranges::max_element(values);
    }

    // Round to an integer. An int is converted to float and back, so a large int loses precision.
    template <Number T>
    static T Round(T a) {
        return RoundAs(a, RoundingMode::Nearest);
    }
    template <Number T>
    static T Floor(T a) {
        return RoundAs(a, RoundingMode::Floor);
    }
    template <Number T>
    static T Ceil(T a) {
        return RoundAs(a, RoundingMode::Ceil);
    }

    template <Number T>
    static constexpr bool Equals(T a, std::type_identity_t<T> b) {
        return a - b == 0;
    }
    // Returns -1, 0 or 1. NaN comes before all numbers.
    template <Number T>
    static constexpr int CompareTo(T a, std::type_identity_t<T> b) {
        if (a < b) return -1;
        if (a > b) return 1;
        return (b != b) - (a != a);
    }

    template <Number T>
    static constexpr T FromInt(int val) {
        return static_cast<T>(val);
    }
    template <Number T>
    static T FromDouble(double val) {
        if constexpr (std::is_same_v<T, int>) return MathHelper::RoundToInt(val);
        else return static_cast<T>(val);
    }

private:
    // Returns whether value is NaN, which Min and Max then return. For a float, always returns false, so that Min and Max return their second
    // argument.
    template <Number T>
    static constexpr bool IsNone(T value) {
        return std::is_same_v<T, double> && value != value;
    }

    template <Number T>
    static T RoundAs(T value, RoundingMode mode) {
        if constexpr (std::is_same_v<T, int>) return Engine::Truncate<int>(static_cast<float>(value));
        else return MathHelper::Round(value, mode);
    }
};

}  // namespace Orvo::Utils
