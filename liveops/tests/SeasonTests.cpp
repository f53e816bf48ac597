/*
 * Checks the life of whole seasons: the order of their states, their removal, and what happens
 * when the clock, the time zone or the save changes. Many tests compare the text that News
 * returns. The Diary modules in the seasons write it and reading empties it, so a check sees only
 * what was logged since the last one. The clock starts at midnight on 1 January 2026, and the
 * dates are chosen around that moment.
 */
#include "engine/types/Type.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "liveops/tests/SeasonsTest.h"

namespace Orvo::Seasonality {
namespace {

using namespace std::literals;
using std::chrono::days;

// The module and view tests also use Diary in their seasons but don't describe it, so they rely on
// this object.
const Engine::Described<Diary> diary;

TEST_F(SeasonsTest, RunPassesThroughItsStatesAndStartsOnce) {
    WriteSeason(
        "fair",
        R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-03T00:00:00Z", "duration": "2.00:00:00", "announceSeason": true, "announceOffset": "1.00:00:00"})");
    Restart();
    EXPECT_EQ(News(), "fair Upcoming, fair init, ");
    Later(days(1) + 1h);
    EXPECT_EQ(News(), "fair Announced, ");
    Later(days(1));
    EXPECT_EQ(News(), "fair start, fair InProgress, ");
    Restart();
    // The saved state is still the right one after the restart, so neither the state nor the start
    // is logged again. Only init is repeated.
    EXPECT_EQ(News(), "fair init, ");
    EXPECT_TRUE(seasons->TryGetActiveModule<Diary>());
    Later(days(2));
    EXPECT_EQ(News(), "fair Ended, ");
    EXPECT_FALSE(seasons->TryGetActiveModule<Diary>());
}

TEST_F(SeasonsTest, AreAnnouncedWhenAModuleStartsEarly) {
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-03T00:00:00Z", "duration": "2.00:00:00"})",
                R"({"$type": "TimedSeasonModule", "id": "data/diary", "start": {"distance": "-12:00:00"}, "end": {"anchor": "End"}})");
    Restart();
    EXPECT_EQ(seasons->Seasons().front()->CurrentState(), SeasonState::Upcoming);
    // 37 hours lead to 13:00 on 2 January, one hour after the module's start and 11 hours before
    // that of the season. The season itself asks for no announcement.
    Later(days(1) + 13h);
    EXPECT_EQ(seasons->Seasons().front()->CurrentState(), SeasonState::Announced);
}

TEST_F(SeasonsTest, HandleAnEndWhileTheGameWasClosedOnce) {
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2025-12-31T00:00:00Z", "duration": "2.00:00:00"})");
    Restart();
    EXPECT_EQ(News(), "fair InProgress, fair start, fair init, ");
    wallClock += 72h;
    Restart();
    EXPECT_EQ(News(), "fair Ended, fair term, fair offline, ");
    // The end has been handled, so offline isn't logged again. The term entry does come back, with
    // this restart and with the refresh below, so a module must bear repeated term calls.
    Restart();
    EXPECT_EQ(News(), "fair term, ");
    seasons->RefreshSeasons(false);
    EXPECT_EQ(News(), "fair term, ");
}

TEST_F(SeasonsTest, CanBeRemovedUntilTheyStart) {
    for (const char* id : {"early", "late"}) {
        WriteSeason(id, fmt::format(R"({{"$type": "UniqueSeasonPreset", "id": "{}", "start": "2026-01-{}T00:00:00Z", "duration": "30.00:00:00"}})",
                                    id, id == std::string("early") ? "02" : "20"));
    }
    Restart();
    // On 3 January early is in progress and late is still to come. Both then lose their dates and
    // modules and are named in the removal filters, but only the one that hasn't started may go.
    Later(std::chrono::days(2));
    for (const char* id : {"early", "late"}) {
        Write(std::string("data/") + id, fmt::format(R"({{"$type": "SeasonDefinition", "uniqueID": "{}", "modules": []}})", id));
    }
    Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager"}, {"$type": "SeasonalityManager", "data": "data/seasonsSave",
        "removalFilters": [{"$type": "SeasonIDRemovalFilter", "ids": [{"$type": "SeasonIdentifier", "id": "early"}, {"$type": "SeasonIdentifier", "id": "late"}]}]}]})");
    Restart();
    ASSERT_EQ(seasons->Seasons().size(), 1);
    EXPECT_EQ(seasons->Seasons().front()->IDText(), "early");
}

TEST_F(SeasonsTest, RemoveTheirTimersWhenTheyAreRemoved) {
    Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
        {"$type": "SeasonalityManager", "data": "data/seasonsSave", "clearOldSeasons": true, "clearMaxAge": "60.00:00:00"}]})");
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2025-12-31T00:00:00Z", "duration": "7.00:00:00"})");
    auto timers = [] { return Core::AGame::Service<Timer::ITimerManager>()->GetTimerInfo("SeasonEvent_fair") != nullptr; };
    Restart();
    EXPECT_TRUE(timers());
    Later(days(8));
    Restart();
    EXPECT_TRUE(timers()) << "The season is still known";
    wallClock += days(61);
    Restart();
    EXPECT_FALSE(timers());
}

TEST_F(SeasonsTest, ContinueAfterAClockThatWasAheadIsCorrected) {
    Write("templates/seasons", R"({"components": [{"$type": "LocalTimerManager"},
        {"$type": "SeasonalityManager", "data": "data/seasonsSave", "clearOldSeasons": true, "clearMaxAge": "60.00:00:00"}]})");
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2025-12-31T00:00:00Z", "duration": "7.00:00:00"})");
    auto startAfter = [this](TimeSpan time) {
        wallClock += time;
        Restart();
        Frame();
        return News();
    };
    EXPECT_EQ(startAfter(0h), "fair InProgress, fair start, fair init, ");
    startAfter(days(365));
    // The run has exceeded the maximum age of 60 days, but neither the jump of the clock nor the
    // hour after it removes it, so a correction finds it again. Further down, 61 days pass between
    // two starts after the end, and the run is removed. The last move then leads to 2 January, as
    // 70 + 61 - 130 = 1.
    startAfter(1h);
    EXPECT_EQ(startAfter(-days(365)), "fair InProgress, fair init, ") << "The run had already started";
    startAfter(days(70));
    startAfter(days(61));
    EXPECT_EQ(startAfter(-days(130)), "fair InProgress, fair start, fair init, ") << "The run was removed and starts again";
}

TEST_F(SeasonsTest, EndOnTimeIfTheTimeZoneChanges) {
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2025-12-31T00:00:00Z", "duration": "7.00:00:00"})");
    Restart();
    Engine::Application::Pause(true);
    // In this POSIX form WEST is just a name and 9 means nine hours behind UTC. An end reckoned in
    // local time would be off by nine hours.
    setenv("TZ", "WEST9", true);
    tzset();
    wallClock += days(6);
    News();
    Engine::Application::Pause(false);
    Later(1s);
    EXPECT_THAT(News(), testing::HasSubstr("fair Ended"));
    unsetenv("TZ");
    tzset();
}

// A season with invalid or endless dates doesn't affect the others.
TEST_F(SeasonsTest, TolerateInvalidOrEndlessDates) {
    // The duration is about 27,000 years, so start plus duration goes far beyond the year 9999.
    WriteSeason("endless", R"({"$type": "UniqueSeasonPreset", "id": "endless", "start": "2026-01-01T00:00:00Z", "duration": "9999999.00:00:00"})",
                R"({"$type": "Diary", "id": "data/diary"},
                {"$type": "ResetCurrencyOnSeasonEndModule", "id": "data/diary", "compensationAvailableDuration": "9999999.00:00:00"},
                {"$type": "TimedSeasonModule", "id": "data/diary", "end": {"anchor": "End", "distance": "9999999.00:00:00"}})");
    WriteSeason(
        "early",
        R"({"$type": "UniqueSeasonPreset", "id": "early", "start": "2026-01-03T00:00:00Z", "duration": "2.00:00:00", "announceSeason": true, "announceOffset": "9999999.00:00:00"})");
    WriteSeason(
        "again",
        R"({"$type": "PeriodicSeasonPreset", "id": "again", "start": "2025-01-01T00:00:00Z", "duration": "9999999.00:00:00", "cooldown": "9999999.00:00:00"})");
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2025-12-31T00:00:00Z", "duration": "2.00:00:00"})");
    // The second pass starts with the save of the first, so the extreme dates must survive that
    // too.
    for (int i = 0; i < 2; ++i) {
        Restart();
        EXPECT_EQ(seasons->TryGetSeason([](auto& season) { return season.IDText() == "endless"; })->CurrentState(), SeasonState::InProgress);
        EXPECT_EQ(seasons->TryGetSeason([](auto& season) { return season.IDText() == "early"; })->CurrentState(), SeasonState::Announced);
        EXPECT_NE(News().find("fair init"), std::string::npos);
    }
}

// Asks for a refresh in the middle of a state change, when the manager is already at work on its
// seasons. The pointer is static because the module is created from JSON, and while it is null the
// module does nothing.
class Impatient : public UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<Impatient>& type) { type.Base<UniqueSeasonModule>(); }
    void OnSeasonStateChanged(SeasonState) override {
        if (manager) manager->RefreshSeasons(false);
    }
    static inline SeasonalityManager* manager = nullptr;
};
const Engine::Described<Impatient> impatient;

TEST_F(SeasonsTest, ModuleCanRefreshSeasonsWhileTheyStart) {
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "2.00:00:00"})",
                R"({"$type": "Impatient"}, {"$type": "Diary", "id": "data/diary"})");
    Restart();
    auto* save = Engine::Assets::Load<SeasonalitySaveDataContainer>("data/seasonsSave");
    std::string fresh = R"({"Seasons": []})";
    News();
    Impatient::manager = seasons;
    // The empty list drops the known run, so it is terminated and created anew while the manager
    // pointer is set. Each step is logged once, so the nested refresh neither skips nor repeats
    // one.
    save->TryLoadDataFromExternalString(fresh, DirtyFlag::OnEndOfFrame);
    Frame();
    Impatient::manager = nullptr;
    EXPECT_EQ(News(), "fair term, fair InProgress, fair start, fair init, ");
}

TEST_F(SeasonsTest, KeepTheDataOfUnknownModules) {
    WriteSeason("fair", R"({"$type": "UniqueSeasonPreset", "id": "fair", "start": "2026-01-01T00:00:00Z", "duration": "2.00:00:00"})");
    Restart();
    auto* save = Engine::Assets::Load<SeasonalitySaveDataContainer>("data/seasonsSave");
    std::string text = *save->TrySerializeData();
    const std::string none = R"("modData":{})", data = R"("modData":{"race":{"$type":"OfALaterVersion","laps":[1,2.5]}})";
    // Puts in an entry of a type that isn't known here. If the save had no empty modData, find
    // would return npos and replace would throw. The check below compares the text exactly, so the
    // order of the keys and the number format must be kept too.
    text.replace(text.find(none), none.size(), data);
    save->TryLoadDataFromExternalString(text, DirtyFlag::OnEndOfFrame);
    Frame();
    Restart();
    Later(days(1));
    EXPECT_NE(Engine::Assets::Load<SeasonalitySaveDataContainer>("data/seasonsSave")->TrySerializeData()->find(data), std::string::npos);
}

}  // namespace
}  // namespace Orvo::Seasonality
