/*
 * Checks the text, number, colour, enum and duration helpers against fixed expected results. Most
 * tests run a table of inputs through one static helper and compare the returned text, while the
 * rest assert single values and the type of exception thrown for bad input. The tests share no
 * state, so they can run in any order. The expected texts spell out exact padding, separators and
 * rounding, so a change to a helper's output shows up here first.
 */
#include <gmock/gmock.h>

#include "framework/core/definitions/EnumHelper.h"
#include "framework/core/files/HashHelper.h"
#include "framework/core/numbers/BooleanHelper.h"
#include "framework/core/presentation/ColorHelper.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/core/text/RomanNumberConverter.h"
#include "framework/core/text/StringHelper.h"
#include "framework/core/time/DateTimeHelper.h"

namespace Orvo::Utils {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using Format = TimeDisplayFormat;

TEST(FormatHelper, GroupsDigitsAndAddsDecimals) {
    // The second argument is a minimum number of decimals, not a limit: 1234.5 gains a zero and
    // becomes 1,234.50, while 3.14159 keeps all five decimals. FormatLargeNumber writes big and
    // tiny values in full, but FormatNumber switches a float to an exponent after seven
    // significant digits. Negative zero loses its sign, and -123 must not get a separator straight
    // after the minus.
    std::pair<std::string, std::string> cases[] = {
        {FormatHelper::FormatLargeNumber(1234567), "1,234,567"},
        {FormatHelper::FormatLargeNumber(-1234), "-1,234"},
        {FormatHelper::FormatLargeNumber(-123), "-123"},
        {FormatHelper::FormatLargeNumber(std::int64_t{9'000'000'000}), "9,000,000,000"},
        {FormatHelper::FormatLargeNumber(1234.5, 2), "1,234.50"},
        {FormatHelper::FormatLargeNumber(12, 2, false), "12.00"},
        {FormatHelper::FormatLargeNumber(1e12), "1,000,000,000,000"},
        {FormatHelper::FormatLargeNumber(1234.5f), "1,234.5"},
        {FormatHelper::FormatLargeNumber(10'000'000.0f, 2), "10,000,000.00"},
        {FormatHelper::FormatLargeNumber(16'777'216.0f), "16,777,216"},
        {FormatHelper::FormatLargeNumber(0.000015), "0.000015"},
        {FormatHelper::FormatLargeNumber(-0.0), "0"},
        {FormatHelper::FormatNumber("12.", 2), "12.00"},
        {FormatHelper::FormatNumber(3.14159, 2), "3.14159"},
        {FormatHelper::FormatNumber(12345678.0f), "1.234568E+07"},
        {FormatHelper::FormatNumber(0.1 + 0.2), "0.3"},
    };
    for (auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(StringHelper, ReturnsOrdinalSuffixes) {
    // The last two digits decide before the last one does: 21 ends in 1 and gives "st", but 11 and
    // 111 end in 11 and give "th". Zero has no suffix.
    std::pair<int, std::string_view> cases[] = {{0, ""},    {1, "st"},  {2, "nd"},  {3, "rd"},  {4, "th"},
                                                {11, "th"}, {12, "th"}, {13, "th"}, {21, "st"}, {111, "th"}};
    for (auto& [number, suffix] : cases) EXPECT_EQ(StringHelper::GetOrdinalSuffix(number), suffix) << number;
}

TEST(StringHelper, CreatesUniqueIDs) {
    std::string id = StringHelper::GetGloballyUniqueID(22);
    EXPECT_EQ(id.size(), 22u);
    // The lambda takes an unsigned char because std::isalnum is undefined for negative values,
    // which a plain char can hold.
    EXPECT_TRUE(std::ranges::all_of(id, [](unsigned char c) { return std::isalnum(c); }));
    EXPECT_NE(id, StringHelper::GetGloballyUniqueID(22));
    // 22 characters is the longest ID that can be requested; one more throws instead of returning
    // a shorter text.
    EXPECT_THROW(StringHelper::GetGloballyUniqueID(23), std::out_of_range);
}

TEST(StringHelper, SortsNumbersInStringsByValue) {
    std::vector<std::string> texts{"item10", "item99999999999", "item2", "item", "item02", "item1b", "item1a"};
    std::ranges::sort(texts, StringHelper::AlphanumComparatorFast());
    // Runs of digits compare by value, so 2 comes before 10, and 99999999999 must work although it
    // exceeds 32 bits. "item2" and "item02" have equal values, and std::ranges::sort is not
    // stable, so the comparator itself has to put the one without the leading zero first.
    EXPECT_THAT(texts, ElementsAre("item", "item1a", "item1b", "item2", "item02", "item10", "item99999999999"));
    EXPECT_EQ(StringHelper::AlphanumComparatorFast().Compare("a", "ab"), -1);
}

TEST(TextHelpers, ParseAndFormatValues) {
    EXPECT_EQ(StringHelper::AddLeadingChars("7", '0', 3), "007");
    EXPECT_EQ(StringHelper::AddLeadingChars("1234", '0', 3), "1234");
    EXPECT_EQ(HashHelper::GetDeterministicHashCode(""), 0);
    // The hash starts at 17 and multiplies by 31 before adding each character: 17 * 31 + 97 = 624.
    // Empty text gives 0 rather than the starting value.
    EXPECT_EQ(HashHelper::GetDeterministicHashCode("a"), 624);
    // Characters outside the basic plane are hashed as their two UTF-16 surrogates, not as UTF-8
    // bytes or one code point.
    EXPECT_EQ(HashHelper::GetDeterministicHashCode("😀"), (17 * 31 + 0xD83D) * 31 + 0xDE00);

    EXPECT_TRUE(BooleanHelper::ToBoolean("Yes"));
    EXPECT_FALSE(BooleanHelper::ToBoolean("OFF"));
    EXPECT_FALSE(BooleanHelper::ToBoolean(""));
    EXPECT_THROW(BooleanHelper::ToBoolean("maybe"), std::invalid_argument);

    // The leading # is optional, and so is the alpha pair: 80 is 128 of 255, and without it the
    // colour is opaque. A wrong length and a wrong digit throw different exceptions.
    EXPECT_EQ(ColorHelper::ConvertStringToColor("#FF000080"), (Engine::Color{1, 0, 0, 128 / 255.0f}));
    EXPECT_EQ(ColorHelper::ConvertStringToColor("00FF00"), (Engine::Color{0, 1, 0, 1}));
    EXPECT_THROW(ColorHelper::ConvertStringToColor("#FFF"), std::out_of_range);
    EXPECT_THROW(ColorHelper::ConvertStringToColor("GG0000"), std::invalid_argument);

    // The first element fixes the pair type for the braced ones after it. Zero and the empty text
    // convert into each other, and 4000 simply repeats the M.
    for (auto& [number, text] : {std::pair(1994, "MCMXCIV"), {0, ""}, {4000, "MMMM"}, {14, "XIV"}}) {
        EXPECT_EQ(RomanNumberConverter::ToRoman(number), text);
        EXPECT_EQ(RomanNumberConverter::FromRoman(text), number);
    }
    EXPECT_THROW(RomanNumberConverter::FromRoman("iv"), std::out_of_range);
}

TEST(EnumHelper, NextAndPrevWrapAround) {
    EXPECT_EQ(EnumHelper::Next(Format::Digital), Format::Full);
    EXPECT_EQ(EnumHelper::Prev(Format::Full), Format::Digital);
    EXPECT_EQ(EnumHelper::Next(Format::HighestTwo), Format::HighestOne);
    EXPECT_TRUE(EnumHelper::IsOneOf(Format::Full, Format::Digital, Format::Full));
    EXPECT_EQ(EnumHelper::GetBitFlagCount(Format::HighestOne), 3);  // as flags, 3 contains 1, 2 and 3
}

TEST(DateTimeHelper, FormatsDurations) {
    TimeSpan dayAndMore = 24h + 2h + 3min + 4s;
    // Full pads every part and repeats the sign on non-zero ones, as in -01m-30s. RelevantValues
    // drops zero parts, so a zero span gives no text. HighestTwo pads just its second part, and
    // HighestOne cuts off the rest: 90 minutes become 1h. Digital ignores the divider, shows
    // negative spans as 00:00, and keeps zero hours once there are days.
    struct {
        TimeSpan span;
        Format format;
        std::string_view divider, text;
    } cases[] = {
        {dayAndMore, Format::Full, "", "01d02h03m04s"},
        {dayAndMore, Format::Full, " ", "01d 02h 03m 04s"},
        {-90s, Format::Full, "", "00d00h-01m-30s"},
        {1h + 5s, Format::RelevantValues, " ", "1h 5s"},
        {0s, Format::RelevantValues, " ", ""},
        {29h, Format::HighestTwo, "", "1d05h"},
        {187s, Format::HighestTwo, " ", "3m 07s"},
        {45s, Format::HighestTwo, " ", "45s"},
        {0s, Format::HighestTwo, "", "0s"},
        {90min, Format::HighestOne, " ", "1h"},
        {59s, Format::HighestOne, "", "59s"},
        {0s, Format::Digital, "", "00:00"},
        {-5s, Format::Digital, "", "00:00"},
        {65s, Format::Digital, " ", "01:05"},
        {3725s, Format::Digital, "", "01:02:05"},
        {dayAndMore, Format::Digital, "", "01:02:03:04"},
        {24h + 4s, Format::Digital, "", "01:00:00:04"},
    };
    for (auto& each : cases) EXPECT_EQ(DateTimeHelper::ToFormattedString(each.span, each.format, each.divider), each.text);
    // A value outside the enum must throw rather than fall back to one of the formats.
    EXPECT_THROW(DateTimeHelper::ToFormattedString(1s, static_cast<Format>(5)), std::out_of_range);

    // Fractions are cut off, not rounded, so 59.9 stays at 00:59. Hours are not split into days
    // here: 360000 seconds are 100 hours.
    std::pair<float, std::string_view> seconds[] = {{-1, "00:00"}, {59.9f, "00:59"}, {3600, "01:00:00"}, {360000, "100:00:00"}};
    for (auto& [value, text] : seconds) EXPECT_EQ(DateTimeHelper::FormatTimeIntervalDigital(value), text);
}

TEST(DateTimeHelper, ConvertsEpochTimesRoundingTowardsZero) {
    EXPECT_EQ(DateTimeHelper::ToEpochTimeInSeconds(DateTimeHelper::EpochDateTime + 1900ms), 1);
    // Rounding down would give -1 here; a division that truncates gives 0.
    EXPECT_EQ(DateTimeHelper::ToEpochTimeInSeconds(DateTimeHelper::EpochDateTime - 500ms), 0);
    // FromEpochTime takes milliseconds, unlike the seconds returned by ToEpochTimeInSeconds.
    EXPECT_EQ(DateTimeHelper::FromEpochTime(1000), DateTimeHelper::EpochDateTime + 1s);
    EXPECT_EQ(DateTimeHelper::ToEpochTimeMilliseconds(DateTime(std::chrono::year(2024) / 5 / 1)), 1'714'521'600'000);
}

}  // namespace
}  // namespace Orvo::Utils
