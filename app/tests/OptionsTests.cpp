/*
 * Checks that command line arguments end up in the right fields of Options, and that malformed
 * ones throw std::invalid_argument.
 */
#include "app/Options.h"

#include <gtest/gtest.h>

namespace App {
namespace {

// Takes a vector, so that the tests can write arguments as a braced list. The program name isn't
// part of it.
Options Parse(std::vector<const char*> arguments) { return Options::Parse(arguments); }

TEST(PlayerOptions, AreParsedOrRejected) {
    // clang-format off
    Options options = Parse({"--headless", "--frames", "30", "--size", "300x600", "--content", "/data", "--screenshot", "a.png", "--scene", "Field",
                             "--stage", "3", "--seed", "7", "--towers", "4", "--save", "/evening", "--store", "Xsolla", "--auto", "--tour", "Settings,Report",
                             "--table", "data/mine:tiers", "--import", "b.tsv", "hexwatch://go?act=shop"});
    // clang-format on
    EXPECT_EQ(options.link, "hexwatch://go?act=shop");
    // All options are parsed in one call, so one that consumed too many or too few values would
    // also spoil its neighbours.
    EXPECT_TRUE(options.headless);
    EXPECT_EQ(options.frames, 30);
    EXPECT_EQ(options.width, 300);
    EXPECT_EQ(options.height, 600);
    EXPECT_EQ(options.content, "/data");
    EXPECT_EQ(options.screenshot, "a.png");
    EXPECT_EQ(options.scene, "Field");
    EXPECT_EQ(options.stage, 3);
    EXPECT_EQ(options.seed, 7);
    EXPECT_EQ(options.towerLevel, 4);
    EXPECT_EQ(options.save, "/evening");
    EXPECT_EQ(options.store, "Xsolla");
    EXPECT_TRUE(options.automatic);
    EXPECT_EQ(options.tour, (std::vector<std::string>{"Settings", "Report"}));
    EXPECT_EQ(options.table, "data/mine:tiers");
    EXPECT_EQ(options.import, "b.tsv");
    // Covers a missing value, zero, a word instead of a number, a size without a height, too large
    // a width and an unknown option.
    for (std::vector<const char*> wrong : std::vector<std::vector<const char*>>{
             {"--frames"}, {"--frames", "0"}, {"--frames", "ten"}, {"--size", "300"}, {"--size", "300x"}, {"--size", "99999x1"}, {"--fast"}}) {
        EXPECT_THROW(Parse(wrong), std::invalid_argument) << wrong[0];
    }
}

}  // namespace
}  // namespace App
