#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

#include "engine/types/TypeFwd.h"

namespace Orvo::DataStructures {

// An amount of real money: exact to the millionth, as stores count it. "4.99" is 4.99 and nothing near it.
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
    // The nearest millionth; zero for what is no number.
    static Decimal FromDouble(double value);
    // Digits with a point. What is smaller than a millionth is cut off. An error for anything else.
    static Decimal Parse(std::string_view text);

    constexpr std::int64_t Millionths() const { return _millionths; }
    constexpr explicit operator double() const { return static_cast<double>(_millionths) / One; }
    // With a point, and at least as many decimals as asked for.
    std::string ToString(int decimals = 0) const;

    // Halves go to the even neighbour.
    Decimal Round(int decimals) const;

    constexpr auto operator<=>(const Decimal&) const = default;
    friend constexpr Decimal operator+(Decimal x, Decimal y) { return FromMillionths(x._millionths + y._millionths); }
    friend constexpr Decimal operator-(Decimal x, Decimal y) { return FromMillionths(x._millionths - y._millionths); }

    // As a text; a number is read as well.
    friend void WriteJson(Engine::JsonWriter& writer, const Decimal& value);
    friend void ReadJson(const Engine::JsonReader& reader, Decimal& value);

private:
    std::int64_t _millionths = 0;
};

}  // namespace Orvo::DataStructures
