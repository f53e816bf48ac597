/*
 * Pins down the exact results of the string helpers for splitting, hashing, shortening, blank
 * checks and comparison. Many inputs hold umlauts, an emoji or special spaces, because lengths and
 * case must not be handled byte by byte.
 */
#include <gtest/gtest.h>

#include "framework/core/text/StringExtensions.h"

namespace Orvo::Core {
namespace {

namespace Text = StringExtensions;

TEST(StringExtensions, NicifySplitsIdentifiersIntoWords) {
    // A space goes before a capital that follows a small letter or digit, and replaces an
    // underscore. Case stays as it is.
    EXPECT_EQ(Text::Nicify("maxHealthPoints_base2D"), "max Health Points base2 D");
    EXPECT_EQ(Text::Nicify("UIPanel"), "UIPanel");
    EXPECT_EQ(Text::Nicify(""), "");
}

TEST(StringExtensions, StableHashKeepsItsValues) {
    EXPECT_EQ(Text::StableHash(""), 0x811c9dc5u);
    // The hash works on UTF-8 bytes. The literal is split because "e" is a hex digit and would be
    // read as part of the escape.
    EXPECT_EQ(Text::StableHash("größer"), Text::StableHash("gr\xC3\xB6\xC3\x9F"
                                                           "er"));
    EXPECT_EQ(Text::StableHash("foobar"), 0xbf9cf968u) << "IDs in analytics and the draws of seasons depend on it";
}

TEST(StringExtensions, TruncatesAndPadsToALength) {
    EXPECT_EQ(Text::Truncate("abcdef", 3), "abc");
    // The dots come on top of the length: 3 + 3 characters.
    EXPECT_EQ(Text::Truncate("abcdef", 3, true), "abc...");
    EXPECT_EQ(Text::Truncate("abc", 3, true), "abc");
    EXPECT_EQ(Text::Truncate("größer", 3), "grö");
    // The emoji takes two units, so only half of it would fit. It is dropped whole, and the result
    // is shorter than asked.
    EXPECT_EQ(Text::Truncate("a\U0001F600b", 2), "a") << "A character isn't cut in two";
    EXPECT_THROW(Text::Truncate("a", -1), std::out_of_range);

    // Here the mark counts towards the length: 3 letters and "~" make 4.
    EXPECT_EQ(Text::EnsureConstantLength("abcdef", 4), "abc~");
    EXPECT_EQ(Text::EnsureConstantLength("abcdef", 4, ' ', ""), "abcd");
    EXPECT_EQ(Text::EnsureConstantLength("ab", 4), "ab  ");
    EXPECT_EQ(Text::EnsureConstantLength("ab", 4, '.'), "ab..");
    EXPECT_EQ(Text::EnsureConstantLength("", 2), "  ");
    // A mark of 3 can't fit into a length of 1.
    EXPECT_THROW(Text::EnsureConstantLength("abc", 1, ' ', "..."), std::out_of_range);
}

TEST(StringExtensions, DetectsBlankStrings) {
    EXPECT_TRUE(Text::IsNullEmptyOrWhitespace(""));
    // No-break and ideographic spaces count as blank too.
    EXPECT_TRUE(Text::IsNullEmptyOrWhitespace(" \t\u00A0\u3000\n"));
    EXPECT_FALSE(Text::IsNullEmptyOrWhitespace(" a "));
}

TEST(StringExtensions, ContainsSupportsEachComparisonMode) {
    EXPECT_TRUE(Text::Contains("", "", StringComparison::Ordinal));
    EXPECT_FALSE(Text::Contains("Sword", "sw", StringComparison::Ordinal));
    EXPECT_TRUE(Text::Contains("Sword", "sw", StringComparison::OrdinalIgnoreCase));
    EXPECT_TRUE(Text::Contains("Ärmel", "äR", StringComparison::InvariantCultureIgnoreCase));
    // Ignoring case doesn't mean ignoring accents.
    EXPECT_FALSE(Text::Contains("Ärmel", "arm", StringComparison::InvariantCultureIgnoreCase));
    EXPECT_TRUE(Text::Contains("A\u0308rmel", "Ärm", StringComparison::InvariantCulture)) << "Two spellings of one letter";
}

}  // namespace
}  // namespace Orvo::Core
