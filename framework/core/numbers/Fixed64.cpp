/*
 * Implements fixed-point arithmetic on a raw 64-bit integer. The basic operators compute in 128
 * bits and clamp the result with Saturate where it might not fit, while Log2, Ln and Pow2 use
 * FastMul on operands that are small enough not to overflow. The higher functions build on each
 * other: Pow combines Log2 and Pow2, and Acos combines Sqrt and Atan.
 */
#include "framework/core/numbers/Fixed64.h"

#include <fmt/format.h>

#include <charconv>
#include <stdexcept>

#include "engine/json/JsonSerializer.h"
#include "engine/math/Truncate.h"
#include "framework/core/text/StringHelper.h"

namespace Orvo::DataStructures {

Fixed64::Fixed64(double value) : _rawValue(Engine::Truncate<std::int64_t>(value * static_cast<double>(OneRaw))) {}

Fixed64 Fixed64::FromThousands(std::int64_t thousands) { return Fixed64(thousands) / Thousand; }

std::string Fixed64::ToString() const {
    constexpr std::uint64_t decimals = 10'000'000'000;
    Wide magnitude = _rawValue < 0 ? -Wide{_rawValue} : Wide{_rawValue};
    auto scaled = (magnitude * decimals + OneRaw / 2) >> 32;
    auto whole = static_cast<std::uint64_t>(scaled / decimals), fraction = static_cast<std::uint64_t>(scaled % decimals);

    std::string text = fmt::format("{}{}", _rawValue < 0 ? "-" : "", whole);
    if (fraction == 0) return text;
    std::string digits = fmt::format("{:010}", fraction);
    return text + Utils::StringHelper::GetDecimalSeparator() + digits.substr(0, digits.find_last_not_of('0') + 1);
}

Fixed64 Fixed64::Saturate(Wide rawValue) {
    if (rawValue > MaxValue._rawValue) return MaxValue;
    if (rawValue < MinValue._rawValue) return MinValue;
    return FromRaw(static_cast<std::int64_t>(rawValue));
}

Fixed64 operator+(Fixed64 x, Fixed64 y) { return Fixed64::Saturate(Fixed64::Wide{x._rawValue} + y._rawValue); }
Fixed64 operator-(Fixed64 x, Fixed64 y) { return Fixed64::Saturate(Fixed64::Wide{x._rawValue} - y._rawValue); }
Fixed64 operator*(Fixed64 x, Fixed64 y) { return Fixed64::Saturate(Fixed64::Wide{x._rawValue} * y._rawValue >> 32); }

Fixed64 operator/(Fixed64 x, Fixed64 y) {
    if (y == Fixed64::Zero) throw std::domain_error("Division by zero");
    // Calculates one additional bit, which is used for rounding.
    Fixed64::Wide quotient = (Fixed64::Wide{x._rawValue} << 33) / y._rawValue;
    // Moves away from zero by half a step before the division truncates: a doubled quotient of 5
    // gives 3, and one of -5 gives -3.
    return Fixed64::Saturate((quotient + (quotient < 0 ? -1 : 1)) / 2);
}

Fixed64 operator%(Fixed64 x, Fixed64 y) {
    if (y == Fixed64::Zero) throw std::domain_error("Division by zero");
    return Fixed64::FromRaw(static_cast<std::int64_t>(Fixed64::Wide{x._rawValue} % y._rawValue));
}

Fixed64 Fixed64::operator-() const { return Saturate(-Wide{_rawValue}); }

Fixed64 Fixed64::Ceiling(Fixed64 value) {
    bool isWhole = (value._rawValue & FractionMask) == 0;
    return isWhole ? value : Floor(value) + One;
}

Fixed64 Fixed64::Round(Fixed64 value) {
    constexpr std::int64_t half = OneRaw / 2;
    std::int64_t fraction = value._rawValue & FractionMask;
    Fixed64 below = Floor(value);
    // Tests the lowest integer bit, which is clear for even numbers: 2.5 stays at 2, while -2.5
    // lies above the odd -3 and becomes -2.
    bool isBelowEven = (below._rawValue & OneRaw) == 0;
    return fraction < half || (fraction == half && isBelowEven) ? below : below + One;
}

// Calculates the root bit by bit from the highest one. The remainder is used for rounding.
Fixed64 Fixed64::Sqrt(Fixed64 x) {
    if (x < Zero) throw std::out_of_range("Negative value passed to Sqrt");
    // The shift makes the integer root a raw value again, since the root of raw * 2^32 is the root
    // of x times 2^32. The first bit must be an even power of two, and 2^94 is the highest one
    // that rest, being below 2^95, can contain.
    Wide rest = Wide{x._rawValue} << 32, root = 0;
    for (Wide bit = Wide{1} << 94; bit != 0; bit >>= 2) {
        bool isSet = rest >= root + bit;
        if (isSet) rest -= root + bit;
        root = (root >> 1) + (isSet ? bit : 0);
    }
    // A rest above root means that the exact root lies more than half a step higher, as the square
    // of root + 0.5 is root * root + root + 0.25.
    return FromRaw(static_cast<std::int64_t>(rest > root ? root + 1 : root));
}

// The integer part is the number of times that x must be halved or doubled to lie in [1, 2). Each squaring then returns one more fraction bit.
Fixed64 Fixed64::Log2(Fixed64 x) {
    if (x <= Zero) throw std::out_of_range("Non-positive value passed to Ln");
    std::int64_t raw = x._rawValue, result = 0;
    for (; raw < OneRaw; raw <<= 1) result -= OneRaw;
    for (; raw >= 2 * OneRaw; raw >>= 1) result += OneRaw;
    for (std::int64_t bit = OneRaw / 2; bit != 0; bit >>= 1) {
        // Squaring doubles the logarithm. For 10, the halvings leave 1.25 and a result of 3. Its
        // square 1.5625 doesn't set the bit for 0.5, but the next one, 2.44, sets the bit for
        // 0.25.
        raw = FastMul(FromRaw(raw), FromRaw(raw))._rawValue;
        if (raw < 2 * OneRaw) continue;
        raw >>= 1;
        result += bit;
    }
    return FromRaw(result);
}

Fixed64 Fixed64::Ln(Fixed64 x) { return FastMul(Log2(x), Ln2); }

Fixed64 Fixed64::Pow2(Fixed64 x) {
    if (x == Zero) return One;
    if (x < Zero) return One / Pow2(-x);
    if (x == One) return Fixed64(2);
    if (x >= Log2Max) return MaxValue;

    Fixed64 fraction = x - Floor(x), result = One, term = One;
    for (int i = 1; term != Zero; ++i) {
        // Taylor series of e^(fraction * ln 2): each term is the previous one times fraction * ln
        // 2 / i. The loop ends when a term becomes zero.
        term = FastMul(FastMul(fraction, term), Ln2) / Fixed64(i);
        result = result + term;
    }
    // The shift multiplies by the integer power: for 3.5, the series returns about 1.414, and
    // shifting by 3 makes it 11.31.
    return FromRaw(result._rawValue << static_cast<std::int64_t>(x));
}

Fixed64 Fixed64::Pow(Fixed64 b, Fixed64 exp) {
    // Comes first, so that 0 to the power of 0 is 1. Any other power of a negative base throws in
    // Log2.
    if (b == One || exp == Zero) return One;
    if (b != Zero) return Pow2(exp * Log2(b));
    if (exp < Zero) throw std::domain_error("Division by zero");
    return Zero;
}

Fixed64 Fixed64::Acos(Fixed64 x) {
    if (x < -One || x > One) throw std::out_of_range("The argument of Acos must be from -1 to 1");
    if (x == Zero) return PiOver2;
    Fixed64 angle = Atan(Sqrt(One - x * x) / x);
    // Atan returns a negative angle for a negative x, and Pi moves it into the second quadrant:
    // -0.5 gives -1.047 and then 2.094.
    return x < Zero ? angle + Pi : angle;
}

// Uses Euler's series, which converges for values up to 1.
Fixed64 Fixed64::Atan(Fixed64 z) {
    if (z == Zero) return Zero;
    if (z < Zero) return -Atan(-z);
    if (z > One) return PiOver2 - Atan(One / z);

    Fixed64 two(2), square = z * z, dividendStep = square * two, squarePlusOne = square + One, divisorStep = squarePlusOne * two;
    // The factor from one term to the next is dividend / divisor, and both grow by a fixed step.
    // For z = 1, the factors are 2/6, 4/10 and 6/14.
    Fixed64 dividend = dividendStep, divisor = squarePlusOne * Fixed64(3), result = One, term = One;
    for (int i = 0; i < 28 && term != Zero; ++i) {
        term = term * (dividend / divisor);
        result = result + term;
        dividend = dividend + dividendStep;
        divisor = divisor + divisorStep;
    }
    return result * z / squarePlusOne;
}

// Approximates the angle with an error of a few thousandths of a radian.
Fixed64 Fixed64::Atan2(Fixed64 y, Fixed64 x) {
    constexpr Fixed64 bend = FromRaw(1202590842);  // 0.28, the constant of the approximation formula
    Fixed64 quarter = y < Zero ? -PiOver2 : PiOver2;
    if (x == Zero) return y == Zero ? Zero : quarter;

    Fixed64 z = y / x, divisor = One + bend * z * z;
    if (divisor == MaxValue) return quarter;
    if (Abs(z) >= One) {
        Fixed64 angle = PiOver2 - z / (z * z + bend);
        return y < Zero ? angle - Pi : angle;
    }
    Fixed64 angle = z / divisor;
    // For a negative x, the quotient alone gives the opposite direction, so half a turn is added
    // or subtracted, depending on the sign of y.
    if (x > Zero) return angle;
    return y < Zero ? angle - Pi : angle + Pi;
}

void WriteJson(Engine::JsonWriter& writer, const Fixed64& value) { writer.Text(fmt::to_string(value._rawValue)); }

void ReadJson(const Engine::JsonReader& reader, Fixed64& value) {
    const Engine::Json& json = reader.Value();
    if (!json.is_string()) reader.Fail("A fixed-point number must be a string");
    const auto& text = json.get_ref<const std::string&>();
    std::int64_t rawValue = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), rawValue);
    // from_chars stops at the first character that isn't part of the number, so the end is
    // compared to reject text such as "12x".
    if (error != std::errc() || end != text.data() + text.size()) reader.Fail("The string isn't a 64-bit number");
    value = Fixed64::FromRaw(rawValue);
}

}  // namespace Orvo::DataStructures
