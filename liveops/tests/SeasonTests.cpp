#include "engine/types/Type.h"
#include "liveops/tests/SeasonsTest.h"

namespace Orvo::Seasonality {
namespace {

using namespace std::literals;
using std::chrono::days;

const Engine::Described<Diary> diary;

TEST_F(SeasonsTest, ARunGoesThroughItsStatesAndStartsOnceInItsLife) {
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-03T00:00:00Z", "duration": "2.00:00:00", "announceSeason": true, "announceOffset": "1.00:00:00"})");
    Restart();
    EXPECT_EQ(News(), "fair Upcoming, fair init, ");
    Later(days(1) + 1h);
    EXPECT_EQ(News(), "fair Announced, ");
    Later(days(1));
    EXPECT_EQ(News(), "fair start, fair InProgress, ");
    Restart();
    EXPECT_EQ(News(), "fair init, ");
    EXPECT_TRUE(seasons->TryGetActiveModule<Diary>());
    Later(days(2));
    EXPECT_EQ(News(), "fair Ended, ");
    EXPECT_FALSE(seasons->TryGetActiveModule<Diary>());
}

TEST_F(SeasonsTest, WhatEndedWhileTheGameWasClosedIsSettledOnce) {
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2025-12-31T00:00:00Z", "duration": "2.00:00:00"})");
    Restart();
    EXPECT_EQ(News(), "fair InProgress, fair start, fair init, ");
    wallClock += 72h;
    Restart();
    EXPECT_EQ(News(), "fair Ended, fair term, fair offline, ");
    Restart();
    EXPECT_EQ(News(), "fair term, ");
    seasons->RefreshSeasons(false);
    EXPECT_EQ(News(), "fair term, ");
}

}  // namespace
}  // namespace Orvo::Seasonality
