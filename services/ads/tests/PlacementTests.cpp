/*
 * Checks when ad placements may be shown, with use limits, cooldowns and show conditions read from
 * JSON assets. Uses are registered on the placement definitions, while the manager answers whether
 * a place can be shown. The single test moves a simulated wall clock forward step by step, so each
 * part starts from the uses and the time that the parts before it left behind. Its steps therefore
 * can't be reordered freely.
 */
#include "framework/economy/tests/EconomyTest.h"
#include "services/ads/placements/MonetizationManager.h"

namespace Entities::Monetization {
namespace {

struct Placements : Orvo::Currencies::EconomyTest {};

TEST_F(Placements, RespectUseLimitsCooldownsAndShowConditions) {
    Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
        {"type": "Entities.Monetization.AdPlacementDefinitionTranslator", "asset": "data/places"}]})");
    Write("data/places", R"({"$type": "AdPlacementDefinitionTranslator", "definitions": ["data/door", "data/well", "data/market"]})");
    Write("data/door", R"({"$type": "AdPlacementDefinition", "uniqueID": "door", "hasUseLimit": true, "useLimitConfig": {"maxUses": 2}})");
    Write("data/well", R"({"$type": "AdPlacementDefinition", "uniqueID": "well", "cdAfterUse": "00:10:00"})");
    Write("data/market", R"({"$type": "AdPlacementDefinition", "uniqueID": "market", "hasUseLimit": true,
        "useLimitConfig": {"maxUses": 1, "periodDuration": "7.00:00:00"}})");
    // A condition of type Any without requirements can't be met, so the gate stays closed. The
    // roof has an entry without a condition and stays open.
    Write("data/closed", R"({"$type": "AdPlacementsConfigData", "entries": [
        {"placement_id": "gate", "show_condition": {"$type": "CompoundRequirement", "matchType": "Any", "requirements": []}}, {"placement_id": "roof"}]})");
    Write("data/uses", R"({"$type": "MonetizationDataVariable", "saveID": "uses", "dataContainerDefinition": "data/progress"})");
    Write("templates/places", R"({"components": [{"$type": "LocalTimerManager", "updateInterval": 1},
        {"$type": "MonetizationManager", "placementsConfig": "data/closed", "data": "data/uses"}]})");
    auto open = [&] {
        Restart();
        auto& object = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/places"));
        for (auto* service : object.GetComponents<Orvo::Loader::ILoadable>()) service->Load({});
    };
    // Lists the open places in the fixed order of the loop, so one string comparison covers both
    // open and closed places. The name elsewhere has neither a definition nor an entry and counts
    // as open.
    auto paying = [] {
        std::string paying;
        for (const char* place : {"door", "well", "gate", "roof", "elsewhere"}) {
            if (Orvo::Core::AGame::Service<MonetizationManager>()->CanShowAdPlacement(place)) paying += std::string(place) + " ";
        }
        return paying;
    };
    open();
    EXPECT_EQ(paying(), "door well roof elsewhere ");
    // Two uses reach the limit of the door, and one use starts the ten minutes of the well. Both
    // must still hold after the restart.
    for (const char* place : {"door", "well", "door"}) MonetizationManager::Find(place)->RegisterUse();
    Frame();
    open();
    EXPECT_EQ(paying(), "roof elsewhere ");
    // The well opens again when exactly ten minutes have passed, while the door still waits for
    // the next day.
    wallClock += std::chrono::minutes(10);
    EXPECT_EQ(paying(), "well roof elsewhere ");
    wallClock += std::chrono::hours(12);
    EXPECT_EQ(paying(), "door well roof elsewhere ") << "The uses are reset on the next day";
    // A use counts for the day of the time passed in, here the day before, so both uses of today
    // remain.
    MonetizationManager::Find("door")->RegisterUse(Orvo::DateTime::UtcNow() - std::chrono::hours(12));
    EXPECT_EQ(MonetizationManager::Find("door")->GetRemainingUses(), 2) << "The video started before midnight";
    MonetizationManager::Find("door")->RegisterUse();
    EXPECT_EQ(MonetizationManager::Find("door")->GetRemainingUses(), 1);

    AdPlacementDefinition& market = *MonetizationManager::Find("market");
    market.RegisterUse();
    // The period follows the calendar week and not the time of the use. After a use on a Thursday
    // the market opens four days later, on Monday, and the loop stops at the first day on which it
    // is available.
    for (int day = 0; day < 7 && !market.IsAvailable(); ++day) wallClock += std::chrono::days(1);
    EXPECT_TRUE(market.IsAvailable());
    std::chrono::weekday today{std::chrono::sys_days(Orvo::Timer::TimerUtils::Now().Date())};
    EXPECT_EQ(today, std::chrono::Monday);

    AdPlacementDefinition& door = *MonetizationManager::Find("door");
    // Moves to 23:00 UTC on a day without uses, one hour before the date changes.
    wallClock = std::chrono::ceil<std::chrono::days>(wallClock) + std::chrono::hours(23);
    door.RegisterUse();
    EXPECT_EQ(door.GetRemainingUses(), 1);
    // In the POSIX notation EAST-3 lies three hours ahead of UTC, so 23:00 becomes 02:00 on the
    // next day and the use just made belongs to yesterday.
    setenv("TZ", "EAST-3", true);
    tzset();
    EXPECT_EQ(door.GetRemainingUses(), 2) << "The next day has already begun in the new time zone";
    // The zone applies to the whole process, so it is removed again for the tests that follow.
    unsetenv("TZ");
    tzset();
}

}  // namespace
}  // namespace Entities::Monetization
