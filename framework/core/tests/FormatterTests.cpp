/*
 * Checks how the settings of a number formatter work together, from digit grouping and signs to
 * letters for large numbers.
 */
#include "engine/Application.h"
#include "framework/core/localization/NumberFormatterDefinition.h"

namespace Orvo::Localization {
namespace {

TEST(NumberFormatter, FormatsNumbersByItsSettings) {
    Engine::Application application;
    auto& formatter = Engine::DataSheet::Create<NumberFormatterDefinition>();
    EXPECT_EQ(formatter.FormatValue(1234567), "1,234,567");
    EXPECT_EQ(formatter.FormatValue(0.1f), "0.1");
    EXPECT_EQ(formatter.FormatValue(2.345678), "2.35");

    formatter.MultiplyBy100 = true;
    formatter.ForceSign = true;
    formatter.Suffix = "%";
    formatter.MaxDecimalDigits = 1;
    EXPECT_EQ(formatter.FormatValue(0.125), "+12.5%");
    EXPECT_EQ(formatter.FormatValue(-0.5f), "-50%");
    // Becomes 0.01 percent, which rounds to 0, and a rounded zero gets no sign.
    EXPECT_EQ(formatter.FormatValue(0.0001), "0%");

    auto& large = Engine::DataSheet::Create<NumberFormatterDefinition>();
    large.UseLargeNumberNotation = true;
    large.MaxDecimalDigits = 1;
    EXPECT_EQ(large.FormatValue(999), "999");
    // 1.25 is an exact half and goes to the even digit.
    EXPECT_EQ(large.FormatValue(1250000), "1.2M");
    // Rounding gives 1000 thousands, which moves up to the next letter.
    EXPECT_EQ(large.FormatValue(-999999), "-1M");
    // T is the last letter used here, so larger numbers keep growing in front of it.
    EXPECT_EQ(large.FormatValue(2e18), "2,000,000T");
}

}  // namespace
}  // namespace Orvo::Localization
