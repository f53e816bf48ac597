/*
 * Checks a signed fixed-point number with 32 binary places. Arithmetic is compared by raw value,
 * so a result that is off by a single step fails, while roots, logarithms and angles are compared
 * with the standard library within a tolerance. Sums and products that are too large stop at the
 * limits, but division by zero and arguments outside a function's domain throw.
 */
#include <gtest/gtest.h>

#include "engine/json/JsonSerializer.h"
#include "framework/core/numbers/Fixed64.h"

namespace Orvo::DataStructures {
namespace {

// Step is the smallest positive value, 1 / 2^32.
const Fixed64 Max = Fixed64::MaxValue, Min = Fixed64::MinValue, One = Fixed64::One, Step = Fixed64::FromRaw(1);

Fixed64 Of(double value) { return Fixed64(value); }

TEST(Fixed64, CalculatesExactlyAndSaturates) {
    struct {
        // Products round down, so half a step becomes 0 and minus half a step becomes a whole
        // -Step. Quotients round to the nearest step: 2 / 3 is 2863311530.67 steps and becomes
        // 2863311531.
        Fixed64 result, expected;
    } cases[] = {
        {Of(1.5) + Of(2.25), Of(3.75)},
        {Max + One, Max},
        {Min - One, Min},
        {-Min, Max},
        {Of(-2) * Of(3), Of(-6)},
        {Of(65536) * Of(65536), Max},
        {Of(-65536) * Of(65536), Min},
        {Step * Of(0.5), Fixed64::Zero},
        {-Step * Of(0.5), -Step},
        {Of(1) / Of(3), Fixed64::FromRaw(1431655765)},
        {Of(2) / Of(3), Fixed64::FromRaw(2863311531)},
        {Of(-2) / Of(3), Fixed64::FromRaw(-2863311531)},
        {Of(2147483647) / Of(0.5), Max},
        {Min / One, Min},
        {Min % -Step, Fixed64::Zero},
        {Of(-7.5) % Of(2), Of(-1.5)},
        {Fixed64::FromThousands(1500), Of(1.5)},
        {Of(std::numeric_limits<double>::infinity()), Min},
    };
    // Min % -Step divides the lowest 64-bit integer by -1, which C++ leaves undefined for raw
    // integers. -Min has no positive counterpart and becomes Max.
    for (auto& each : cases) EXPECT_EQ(each.result.RawValue(), each.expected.RawValue());
    EXPECT_THROW(One / Fixed64::Zero, std::domain_error);
    EXPECT_THROW(One % Fixed64::Zero, std::domain_error);
}

TEST(Fixed64, Rounds) {
    std::pair<double, double> halves[] = {{2.5, 2}, {3.5, 4}, {-2.5, -2}, {-3.5, -4}, {2.51, 3}, {-0.3, 0}};
    for (auto& [value, rounded] : halves) EXPECT_EQ(Fixed64::Round(Of(value)), Of(rounded)) << value;
    EXPECT_EQ(Fixed64::Floor(Of(-1.5)), Of(-2));
    EXPECT_EQ(Fixed64::Ceiling(Of(-1.5)), Of(-1));
    // The next whole number above Max does not fit, so Max is returned although it has a fraction.
    EXPECT_EQ(Fixed64::Ceiling(Max), Max);
    // Converts by rounding down, where a cast from double would cut -1.5 to -1.
    EXPECT_EQ(static_cast<std::int64_t>(Of(-1.5)), -2);
    // The limits are crossed here, and the first one wins.
    EXPECT_EQ(Fixed64::Clamp(Of(5), Of(10), Of(0)), Of(10));
}

TEST(Fixed64, MathFunctionsMatchFloatingPoint) {
    for (double x : {0.001, 0.3, 1.0, 2.0, 7.7, 1000.5}) {
        EXPECT_NEAR(static_cast<double>(Fixed64::Sqrt(Of(x))), std::sqrt(x), 1e-8);
        EXPECT_NEAR(static_cast<double>(Fixed64::Log2(Of(x))), std::log2(x), 1e-6);
        EXPECT_NEAR(static_cast<double>(Fixed64::Atan(Of(x))), std::atan(x), 1e-8);
        EXPECT_NEAR(static_cast<double>(Fixed64::Atan(Of(-x))), std::atan(-x), 1e-8);
        // Both signs of both arguments cover all four quadrants. Atan2 is held to a much wider
        // tolerance than Atan.
        for (double sign : {1, -1}) {
            EXPECT_NEAR(static_cast<double>(Fixed64::Atan2(Of(sign), Of(x))), std::atan2(sign, x), 0.006);
            EXPECT_NEAR(static_cast<double>(Fixed64::Atan2(Of(sign), Of(-x))), std::atan2(sign, -x), 0.006);
        }
    }
    for (double x : {-5.5, -1.0, 0.0, 0.5, 1.0, 10.25}) EXPECT_NEAR(static_cast<double>(Fixed64::Pow2(Of(x))), std::exp2(x), 1e-5);
    for (double x : {-1.0, -0.5, 0.0, 0.25, 1.0}) EXPECT_NEAR(static_cast<double>(Fixed64::Acos(Of(x))), std::acos(x), 1e-8);
    EXPECT_NEAR(static_cast<double>(Fixed64::Pow(Of(1.5), Of(3))), 3.375, 1e-6);
    // 2^31 is one step above Max.
    EXPECT_EQ(Fixed64::Pow2(Of(31)), Max);
    EXPECT_EQ(Fixed64::Pow(Of(0), Of(2)), Fixed64::Zero);

    EXPECT_THROW(Fixed64::Sqrt(-Step), std::out_of_range);
    EXPECT_THROW(Fixed64::Ln(Fixed64::Zero), std::out_of_range);
    EXPECT_THROW(Fixed64::Acos(Of(1.1)), std::out_of_range);
    EXPECT_THROW(Fixed64::Pow(Of(0), Of(-1)), std::domain_error);
}

TEST(Fixed64, ConvertsToTextAndJson) {
    EXPECT_EQ(Of(1.5).ToString(), "1.5");
    // The stored value is about 0.33333333326 and is rounded to ten decimals.
    EXPECT_EQ((One / Of(3)).ToString(), "0.3333333333");
    EXPECT_EQ(Of(-20).ToString(), "-20");

    Engine::JsonSerializer serializer;
    // JSON holds the raw value as a string: 1.5 * 2^32 = 6442450944. Plain numbers, decimal text
    // and values past 64 bits are refused.
    EXPECT_EQ(serializer.Write(Of(1.5)), "\"6442450944\"");
    EXPECT_EQ(serializer.Read<Fixed64>("\"-4294967296\""), -One);
    for (const char* text : {"4294967296", "null", "\"\"", "\"1.5\"", "\"9223372036854775808\""}) {
        EXPECT_THROW(serializer.Read<Fixed64>(text), std::exception) << text;
    }
}

}  // namespace
}  // namespace Orvo::DataStructures
