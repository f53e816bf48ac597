/*
 * Checks how a version of four parts is written as text, JSON and a number, read back, and
 * compared. Most cases share one constant, whose parts have different digit counts so that padding
 * shows.
 */
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/core/versions/Version.h"

namespace Orvo::Core {
namespace {

constexpr Version version{2, 7, 15, 304};

TEST(Version, FormatsItsParts) {
    EXPECT_EQ(version.GetString(VersionFormat()), "2.7.015");
    // Each digit of "0223" is the minimum width of one part: 7 becomes 07, while 304 already fills
    // its three.
    EXPECT_EQ(version.GetString(4, "v.", "0223"), "v.2.07.15.304");
    EXPECT_EQ(version.GetString(2, "", ""), "2.7");
    EXPECT_EQ(version.GetString(0, "v.", "0223"), "v.");
    // A count above four writes four parts, and parts without a width aren't padded.
    EXPECT_EQ((Version{1, 2, 3, 4}.GetString(7, "", "22")), "01.02.3.4");
    EXPECT_EQ(version.ToBaseString(), "2.7.15.304");
    EXPECT_EQ(Engine::JsonSerializer().Write(version), R"({"Maj":2,"Min":7,"P":15,"B":304})");
}

TEST(Version, ParsesStringsAndCodes) {
    EXPECT_EQ(Version::FromBaseString("2.7.15.304.9"), version);
    EXPECT_EQ(Version::FromBaseString(" 3.+1"), (Version{3, 1}));
    EXPECT_THROW(Version::FromBaseString(""), std::invalid_argument);
    EXPECT_THROW(Version::FromBaseString("1.99999999999"), std::out_of_range);
    EXPECT_EQ(Version::FromCode(20070150304), version);
    EXPECT_EQ(version.GetCode(3, 3), 2007015);
    EXPECT_EQ(version.GetCode(2, 2), 20715);
    // With these widths minor and patch share the last places and are added: 2 * 1000 + 7 + 15 =
    // 2022.
    EXPECT_EQ(version.GetCode(0, 3), 2022);
    EXPECT_EQ(version.GetCode(5, 5), 2007015);
    EXPECT_EQ(version.GetHashCode(), 125613390);
}

TEST(Version, ComparesPartByPart) {
    EXPECT_EQ(version.CompareTo({2, 8}), -1);
    EXPECT_EQ(version.CompareTo({2, 7, 99}, Version::Category::Minor), 0);
    EXPECT_LT(version, (Version{2, 7, 15, 305}));
}

}  // namespace
}  // namespace Orvo::Core
