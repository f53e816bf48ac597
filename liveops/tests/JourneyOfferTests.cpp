/*
 * Tests which packs are offered for a stage and when a player may claim them. The tests write JSON
 * assets, restart the game so that it reads them, and then query the loaded definitions or try to
 * purchase. Time is simulated: Later moves it on while the game runs, whereas a change of
 * wallClock followed by Restart stands for time in which the game was closed.
 */
#include "liveops/shop/ProgressiveCardPacks.h"
#include "liveops/shop/StageOffers.h"
#include "liveops/tests/OfferTest.h"

namespace Entities::Shop {
namespace {

using Orvo::UniversalOffers::OfferPurchaseFailureReason;
using std::chrono::days, std::chrono::minutes;
using PacksTest = Orvo::UniversalOffers::OfferTest;

TEST_F(PacksTest, SelectsTheConfiguredPackForEachStage) {
    for (std::string name : {"a", "b", "own"}) WriteOffer(name, Price("gems", 10), R"(, "reward": )" + Gives("coins", 1));
    Write("data/stages", R"({"$type": "StageOffersConfig", "stageSpecificOffers": [{"stageNumber": 3, "offer": "data/own"}, {"stageNumber": 4}],
        "rotatingOfferConfigs": [{"fromStageNumber": 2, "everyXStages": 2, "rotatingOffers": ["data/a", "data/b"]},
            {"fromStageNumber": 1, "toStageNumber": 1, "everyXStages": 0, "rotatingOffers": ["data/own"]}, {"everyXStages": 1}]})");
    Restart();
    // Both bounds count from zero and are included, while StageNumber counts from one: 4 to 5
    // covers the numbers 5 and 6, so a6 is found but b4 isn't. Packs for single stages come first,
    // then the rotating ones in the order of their configs.
    auto packs = [](int from, int to) {
        std::string text;
        for (const auto& pack : Engine::Assets::Load<StageOffersConfig>("data/stages")->GetOffersUpToStage(from, to))
            text += fmt::format("{}{} ", pack.OfferDefinitionProvider->UniqueID(), pack.StageNumber);
        return text;
    };
    EXPECT_EQ(packs(0, 7), "own3 a2 b4 a6 b8 own1 ");
    EXPECT_EQ(packs(4, 5), "a6 ");
    EXPECT_EQ(packs(5, 4), "");
}

// The ID of the place of sale contains the number of the stage. So a purchase that is completed after a restart can be assigned to its stage.
TEST(StagePacks, ReadTheStageFromTheLocationID) {
    auto stage = &StageOffersManager::TryGetStageIndexFromLocationId;
    EXPECT_EQ(stage(StageOffersManager::GetStageOfferLocationId("tab", 7)), 7);
    EXPECT_EQ(stage("tab_Stage123"), 123);
    // A malformed ID must give an empty result instead of some number, because a purchase would
    // otherwise be assigned to a wrong stage.
    for (const char* place : {"", "tab", "_Stage05", "tab_Stage", "tab_Stagex", "tab_Stage-1", "tab_Stage5_Stage6"})
        EXPECT_EQ(stage(place), std::nullopt) << place;
}

// After the player has claimed a pack, there is a pause before the next one. After both packs of the row, the row starts again three days later.
TEST_F(PacksTest, UnlocksTheNextPackAfterACooldown) {
    Write("data/row", R"({"$type": "ProgressiveCardPacksDefinition", "offer": "data/packs", "cooldownMode": "BetweenClaims", "tiers": [{}, {}]})");
    std::string step = R"("pricing": {"type": "Free"}, "reward": )" + Gives("coins", 1) + "}";
    WriteOffer("packs",
               R"("duration": "3.00:00:00", "requirement": {"$type": "ProgressiveClaimCooldownRequirement", "definition": "data/row"},
        "variants": [{"id": "1", )" +
                   step + R"(, {"id": "2", )" + step + "]",
               "", "PeriodicOfferSelectorDefinitionProvider");
    Restart();
    auto states = [] {
        auto& row = *Engine::Assets::Load<ProgressiveCardPacksDefinition>("data/row");
        return fmt::format("{} {}", Engine::EnumText(row.GetTierState(0)), Engine::EnumText(row.GetTierState(1)));
    };
    auto take = [] { return TryPurchaseOffer(Offer("packs")) == OfferPurchaseFailureReason::None; };
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(states(), "Claimable Locked");
        EXPECT_TRUE(take());
        EXPECT_EQ(states(), "Claimed Claimable");
        EXPECT_FALSE(take());
        // The row sets no length for the cooldown, so this relies on the default being over after
        // 30 minutes.
        Later(minutes(30));
        EXPECT_TRUE(take());
        EXPECT_EQ(states(), "Claimed Claimed");
        EXPECT_FALSE(take());
        Later(days(3));
    }
    Orvo::Timer::TimerHandler period("packs_Expiration");
    period.Enable();
    // The first pack is taken ten minutes before the period ends. Twenty minutes later the new
    // period is already ten minutes old, and the game has to notice this when it starts.
    Later(period.GetRemainingTimeSpan() - minutes(10));
    EXPECT_TRUE(take());
    wallClock += minutes(20);
    Restart();
    EXPECT_TRUE(take()) << "The next period started while the game was closed";
}

}  // namespace
}  // namespace Entities::Shop
