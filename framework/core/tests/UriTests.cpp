/*
 * Checks how link parameters are decoded and encoded, and how file sizes are written. Decoding
 * returns pairs in the order of the link, and encoding escapes them so that decoding gives the
 * same pairs back.
 */
#include <gmock/gmock.h>

#include "framework/core/files/FileUtils.h"
#include "framework/core/text/UriUtils.h"

namespace Orvo::Core {
namespace {

using testing::ElementsAre;
using testing::Pair;

TEST(UriUtils, ReadsTheParametersOfALink) {
    EXPECT_THAT(UriUtils::DecodeParameters("page?act=shop&id=7"), ElementsAre(Pair("act", "shop"), Pair("id", "7")));
    // Repeated names are numbered from the second one on, and empty parts between separators are
    // skipped.
    EXPECT_THAT(UriUtils::DecodeParameters("a=1&a=2&&a=3"), ElementsAre(Pair("a", "1"), Pair("a2", "2"), Pair("a3", "3")));
    // Only the first = separates name and value, and an incomplete escape stays as it is.
    EXPECT_THAT(UriUtils::DecodeParameters("a=b=c&d=%4&e=100%"), ElementsAre(Pair("a", "b=c"), Pair("d", "%4"), Pair("e", "100%")));
    EXPECT_THAT(UriUtils::DecodeParameters("=x&b"), ElementsAre());
    EXPECT_THAT(UriUtils::DecodeParameters(""), ElementsAre());
}

TEST(UriUtils, ReadsManyParametersWithTheSameName) {
    std::string link;
    // Searching for a free number from 2 each time would take about 200 million steps for these
    // 20000 names.
    for (int i = 0; i < 20000; ++i) link += "a=1&";
    EXPECT_EQ(UriUtils::DecodeParameters(link).back().first, "a20000");
}

TEST(UriUtils, EscapesNamesAndValues) {
    UriUtils::Parameters parameters{{"text", "Größe 5&act=buy?%20+#"}, {"a&b", "2"}};
    std::string link = UriUtils::Encode(parameters, "page");
    // A percent sign in the value becomes %25, so the literal %20 is not decoded into a space
    // later.
    EXPECT_EQ(link, "page?text=Gr%C3%B6%C3%9Fe%205%26act%3Dbuy%3F%2520%2B%23&a%26b=2");
    EXPECT_EQ(UriUtils::DecodeParameters(link), parameters);
    EXPECT_EQ(UriUtils::Encode({}, "page"), "page?");
    EXPECT_EQ(UriUtils::Encode({}), "");
}

// Units change at 1024, with at most three decimals: 1088 / 1024 = 1.0625 becomes 1.063. The
// smallest 64-bit number has no positive counterpart, so its size can't be found by simply
// negating it.
TEST(FileUtils, FormatsFileSizes) {
    // clang-format off
    for (auto& [bytes, text] : std::initializer_list<std::pair<std::int64_t, const char*>>{
             {0, "0 B"}, {1023, "1023 B"}, {-5, "-5 B"}, {1024, "1 KB"}, {1536, "1.5 KB"}, {-1536, "-1.5 KB"}, {1088, "1.063 KB"},
             {1023 * 1024 + 1023, "1023.999 KB"}, {1048576, "1 MB"}, {std::int64_t{3} << 39, "1.5 TB"}, {INT64_MIN, "-8 EB"}}) {
        // clang-format on
        EXPECT_EQ(FileUtils::GetReadableBytesSize(bytes), text);
    }
}

}  // namespace
}  // namespace Orvo::Core
