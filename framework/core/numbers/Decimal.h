#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/Fwd.h"

namespace Orvo::DataStructures {

// An amount of real money, stored exactly in millionths as stores do, without rounding errors.
class Decimal {
public:
    static constexpr std::int64_t One = 1'000'000;

    constexpr Decimal() = default;
    constexpr explicit Decimal(int whole) : _millionths(whole * One) {}
    static constexpr Decimal FromMillionths(std::int64_t millionths) {
        Decimal number;
        number._millionths = millionths;
        return number;
    }
    // Rounds to the nearest millionth. Returns zero for NaN and for values that are too large.
    static Decimal FromDouble(double value);
    // Parses digits with an optional minus sign and decimal point. Digits after the sixth decimal are ignored. Throws if the string has another
    // format or the number is too large.
    static Decimal Parse(std::string_view text);

    constexpr std::int64_t Millionths() const { return _millionths; }
    constexpr explicit operator double() const { return static_cast<double>(_millionths) / One; }
    // Returns the number with at least the given number of decimals, up to six. The decimal separator is always a point.
    std::string ToString(int decimals = 0) const;

    // Rounds to the given number of decimals. A number exactly in the middle is rounded to the even digit: 2.5 becomes 2.
    Decimal Round(int decimals) const;

    constexpr auto operator<=>(const Decimal&) const = default;
    friend constexpr Decimal operator+(Decimal x, Decimal y) { return FromMillionths(x._millionths + y._millionths); }
    friend constexpr Decimal operator-(Decimal x, Decimal y) { return FromMillionths(x._millionths - y._millionths); }

    // Writes the amount as a JSON string, so that no digits are lost. ReadJson also accepts a JSON number.
    friend void WriteJson(Engine::JsonWriter& writer, const Decimal& value);
    friend void ReadJson(const Engine::JsonReader& reader, Decimal& value);

private:
    std::int64_t _millionths = 0;
};

}  // namespace Orvo::DataStructures
