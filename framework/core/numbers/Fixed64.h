#pragma once

#include <compare>
#include <cstdint>
#include <string>

#include "engine/Fwd.h"

namespace Orvo::DataStructures {

// A fixed-point number with 32 integer and 32 fraction bits, whose results are the same on every device. Overflows are clamped to MaxValue or
// MinValue, except in the Fast functions and in the conversion from std::int64_t. A division by zero and a root or logarithm of an invalid value
// throw.
class Fixed64 {
public:
    static const Fixed64 MaxValue, MinValue, Zero, One, Thousand, Pi, PiOver2, PiTimes2, PiInv, PiOver2Inv, Ln2, Log2Max, Log2Min;

    constexpr Fixed64() = default;
    constexpr explicit Fixed64(int value) : Fixed64(std::int64_t{value}) {}
    constexpr explicit Fixed64(std::int64_t value) : _rawValue(value * OneRaw) {}
    explicit Fixed64(double value);  // truncates smaller fractions than 2^-32
    static constexpr Fixed64 FromRaw(std::int64_t rawValue) {
        Fixed64 number;
        number._rawValue = rawValue;
        return number;
    }
    static Fixed64 FromThousands(std::int64_t thousands);  // FromThousands(1500) is 1.5
    static Fixed64 WithThousands(int wholeNumbers, int thousands) { return Fixed64(wholeNumbers) + FromThousands(thousands); }

    // Returns the number in steps of 2^-32. This value is also saved.
    constexpr std::int64_t RawValue() const { return _rawValue; }
    constexpr explicit operator std::int64_t() const { return _rawValue >> 32; }  // rounds down
    constexpr explicit operator float() const { return static_cast<float>(_rawValue) / static_cast<float>(OneRaw); }
    constexpr explicit operator double() const { return static_cast<double>(_rawValue) / static_cast<double>(OneRaw); }
    std::string ToString() const;  // at most ten decimals, with the decimal separator of the player's language

    constexpr auto operator<=>(const Fixed64&) const = default;
    friend Fixed64 operator+(Fixed64 x, Fixed64 y);
    friend Fixed64 operator-(Fixed64 x, Fixed64 y);
    friend Fixed64 operator*(Fixed64 x, Fixed64 y);  // rounds down
    friend Fixed64 operator/(Fixed64 x, Fixed64 y);  // rounds to the nearest step
    friend Fixed64 operator%(Fixed64 x, Fixed64 y);  // the result has the sign of x
    Fixed64 operator-() const;

    // Calculate without a check for overflow: a result that doesn't fit wraps around.
    static constexpr Fixed64 FastAdd(Fixed64 x, Fixed64 y) { return FromRaw(x._rawValue + y._rawValue); }
    static constexpr Fixed64 FastSub(Fixed64 x, Fixed64 y) { return FromRaw(x._rawValue - y._rawValue); }
    static constexpr Fixed64 FastMul(Fixed64 x, Fixed64 y) { return FromRaw(static_cast<std::int64_t>(Wide{x._rawValue} * y._rawValue >> 32)); }
    static constexpr Fixed64 FastAbs(Fixed64 value) { return value._rawValue < 0 ? FromRaw(-value._rawValue) : value; }

    static Fixed64 Abs(Fixed64 value) { return value < Fixed64() ? -value : value; }
    static int Sign(Fixed64 value) { return (value._rawValue > 0) - (value._rawValue < 0); }
    static Fixed64 Floor(Fixed64 value) { return FromRaw(value._rawValue & ~FractionMask); }
    static Fixed64 Ceiling(Fixed64 value);
    static Fixed64 Round(Fixed64 value);  // a number exactly between two integers is rounded to the even one
    static Fixed64 Max(Fixed64 v1, Fixed64 v2) { return v1 > v2 ? v1 : v2; }
    static Fixed64 Min(Fixed64 v1, Fixed64 v2) { return v1 < v2 ? v1 : v2; }
    static Fixed64 Clamp(Fixed64 v, Fixed64 min, Fixed64 max) { return Max(Min(v, max), min); }

    static Fixed64 Sqrt(Fixed64 x);
    static Fixed64 Log2(Fixed64 x);
    static Fixed64 Ln(Fixed64 x);
    static Fixed64 Pow2(Fixed64 x);
    static Fixed64 Pow(Fixed64 b, Fixed64 exp);
    static Fixed64 Acos(Fixed64 x);
    static Fixed64 Atan(Fixed64 z);
    static Fixed64 Atan2(Fixed64 y, Fixed64 x);

    // Writes the raw value as a string, because many JSON readers would round such a large number.
    friend void WriteJson(Engine::JsonWriter& writer, const Fixed64& value);
    friend void ReadJson(const Engine::JsonReader& reader, Fixed64& value);

private:
    using Wide = __int128;  // large enough for any product
    static constexpr std::int64_t OneRaw = std::int64_t{1} << 32, FractionMask = OneRaw - 1;
    static Fixed64 Saturate(Wide rawValue);

    std::int64_t _rawValue = 0;
};

inline constexpr Fixed64 Fixed64::MaxValue = FromRaw(INT64_MAX);
inline constexpr Fixed64 Fixed64::MinValue = FromRaw(INT64_MIN);
inline constexpr Fixed64 Fixed64::Zero{};
inline constexpr Fixed64 Fixed64::One{1};
inline constexpr Fixed64 Fixed64::Thousand{1000};
inline constexpr Fixed64 Fixed64::Pi = FromRaw(13493037704);
inline constexpr Fixed64 Fixed64::PiOver2 = FromRaw(6746518852);
inline constexpr Fixed64 Fixed64::PiTimes2 = FromRaw(26986075409);
inline constexpr Fixed64 Fixed64::PiInv = FromRaw(1367130551);
inline constexpr Fixed64 Fixed64::PiOver2Inv = FromRaw(2734261102);
inline constexpr Fixed64 Fixed64::Ln2 = FromRaw(2977044471);
inline constexpr Fixed64 Fixed64::Log2Max{31};
inline constexpr Fixed64 Fixed64::Log2Min{-32};

}  // namespace Orvo::DataStructures
