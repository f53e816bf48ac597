/*
 * Checks a decimal number that counts whole millionths, from text and double to rounding and back
 * to text. Digits past the sixth decimal are cut off, so 0.0000019 is stored as 1 and written as
 * 0.000001.
 */
#include <gtest/gtest.h>

#include "framework/core/numbers/Decimal.h"

namespace Orvo::DataStructures {

TEST(Decimal, ParsesAndFormatsPrices) {
    struct {
        const char* text;
        std::int64_t millionths;
        const char* written;
    } cases[] = {
        {"4.99", 4'990'000, "4.99"},     {"0.1", 100'000, "0.1"},      {"-2.5", -2'500'000, "-2.5"},
        {"1500", 1'500'000'000, "1500"}, {"0.0000019", 1, "0.000001"},
    };
    for (auto& [text, millionths, written] : cases) {
        EXPECT_EQ(Decimal::Parse(text).Millionths(), millionths) << text;
        EXPECT_EQ(Decimal::Parse(text).ToString(), written);
    }
    EXPECT_EQ(Decimal::Parse("5").ToString(2), "5.00");
    // 9223372036854.8 would need 9223372036854800000 millionths, just above the 64-bit maximum of
    // 9223372036854775807.
    for (const char* wrong : {"", ".", "4,99", "1e5", "99999999999999999999", "9223372036854.8", "nan"})
        EXPECT_THROW(Decimal::Parse(wrong), std::exception) << wrong;
    EXPECT_EQ(Decimal::FromDouble(4.99), Decimal::Parse("4.99"));
    EXPECT_EQ(Decimal::FromDouble(NAN), Decimal());
}

TEST(Decimal, RoundsHalvesToTheEvenDigit) {
    // Only an exact half goes to the even digit: 2.125 gives 2.12, but 2.1251 is past the half and
    // gives 2.13.
    for (auto [exact, rounded] : {std::pair("2.125", "2.12"), {"2.375", "2.38"}, {"-2.125", "-2.12"}, {"2.1251", "2.13"}, {"2.1249", "2.12"}}) {
        EXPECT_EQ(Decimal::Parse(exact).Round(2).ToString(), rounded);
    }
}

}  // namespace Orvo::DataStructures
