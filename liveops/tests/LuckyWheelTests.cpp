/*
 * Tests a wheel of 16 segments that shows which rewards were won, and the claim of such a spin.
 * The wheel is built from JSON; the tests of its animations let frames pass and then read which
 * segments are lit. The test of the claim compares the balance, which changes at once, with the
 * displayed amount, which follows later.
 */
#include "framework/economy/tests/EconomyTest.h"
#include "liveops/luckywheel/LuckyWheelLayoutController.h"
#include "liveops/luckywheel/LuckyWheelReward.h"

namespace Entities::LuckyWheel {
namespace {

class LuckyWheelTest : public Orvo::Currencies::EconomyTest {
protected:
    LuckyWheelTest() {
        // The table has a single record, so a roll surely gives 10 coins.
        Write(
            "data/amounts",
            R"({"$type": "RollTableDefinition", "uniqueID": "amounts", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 10}}]})");
        Write("data/window", R"({"$type": "WindowDefinition", "ID": "wheel"})");
        Write("data/wheel",
              R"({"$type": "LuckyWheelCoinsTypeDefinition", "window": "data/window", "uniqueID": "wheel", "possibleRewards": "data/amounts"})");
        std::string objects, places;
        for (int i = 0; i < 16; ++i) {
            // Both toggles of a segment refer to the segment itself, so Lit reports it whether it
            // was enabled or selected.
            objects += fmt::format(R"({}{{"name": "{}", "components": ["RectTransform", {{"$type": "ToggleGraphic"}},
                {{"$type": "LuckyWheelSegmentDisplay", "selectedToggle": "#Wheel/{}", "enabledToggle": "#Wheel/{}"}}]}})",
                                   i ? ", " : "", i, i, i);
            places += fmt::format(R"({}"#Wheel/{}")", i ? ", " : "", i);
        }
        Write(
            "templates/wheel",
            fmt::format(
                R"({{"name": "Wheel", "components": ["RectTransform", {{"$type": "LuckyWheelLayoutController", "segments": [{}]}}], "children": [{}]}})",
                places, objects));
        wheel = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/wheel")).GetComponent<LuckyWheelLayoutController>();
    }
    // Returns the segments whose toggle is on.
    std::vector<int> Lit() const {
        // The indices are collected in ascending order. Expected values must be sorted too, so the
        // won segments 2, 14, 3 are compared as 2, 3, 14.
        std::vector<int> selected;
        for (int i = 0; i < wheel->Segments().Count(); ++i) {
            if (wheel->SegmentAt(i)->GetComponent<Orvo::StateControls::AToggleableBehaviour>()->State()) selected.push_back(i);
        }
        return selected;
    }

    LuckyWheelLayoutController* wheel;
};

TEST_F(LuckyWheelTest, AnimationEndsAtTheWonSegments) {
    struct Spin {
        LuckyWheelCountType type;
        std::vector<int> won, lit;
        float duration;
    };
    // The five segments of the last spin run across the end of the ring, from 15 to 0.
    for (const Spin& spin : {Spin{LuckyWheelCountType::Single, {5}, {5}, 1}, Spin{LuckyWheelCountType::Triple, {2, 14, 3}, {2, 3, 14}, 5},
                             Spin{LuckyWheelCountType::Quintuple, {14, 15, 0, 1, 2}, {0, 1, 2, 14, 15}, 3.5f}}) {
        wheel->Initialize(spin.type, spin.won);
        wheel->PlayCurrentAnimation();
        EXPECT_FLOAT_EQ(wheel->CurrentAnimation()->TotalDuration(), spin.duration);
        // Plays 0.1 seconds longer than the animation, because the added frame times are not
        // exact.
        for (float played = 0; played < spin.duration + 0.1f; played += 0.02f) Frame(0.02);
        EXPECT_EQ(Lit(), spin.lit);
        // Plays the same spin again and cuts it short. Skipping must light the same segments as
        // playing to the end.
        wheel->PlayCurrentAnimation();
        wheel->SkipAnimation();
        EXPECT_EQ(Lit(), spin.lit);
    }
}

TEST_F(LuckyWheelTest, SwitchesOnAllSegmentsEvenIfFramesAreLong) {
    wheel->Segments().SetAllDisabled();
    wheel->PlayEnable();
    // Two frames have to suffice for 16 segments, so a single frame must be able to switch on
    // several.
    for (int i = 0; i < 2; ++i) Frame(0.8);
    EXPECT_EQ(Lit().size(), 16u);
}

// The rewards are granted before the wheel turns.
TEST_F(LuckyWheelTest, GrantsTheRewardBeforeTheWheelTurns) {
    LuckyWheelRewardClaimer claimer;
    Orvo::Rewards::ClaimResultContext result;
    auto spin = std::make_shared<LuckyWheelReward>(Engine::Assets::Load<ALuckyWheelTypeDefinition>("data/wheel"), LuckyWheelCountType::Triple);
    Orvo::Rewards::IRewardClaimer& anyClaimer = claimer;
    EXPECT_TRUE(anyClaimer.TryClaim(spin, result));
    // A spin can be claimed once. A second grant would raise the balance to 60 instead of the 3 *
    // 10 coins of a triple spin.
    EXPECT_FALSE(anyClaimer.TryClaim(spin, result));
    EXPECT_EQ(Balance(coins), 30);
    EXPECT_EQ(Money().GetCurrencyPocket(coins)->DisplayValue(), 0);
    // Until this call the counters hold back the won coins, which gives the wheel time to turn.
    result.PerformVisualClaim();
    EXPECT_EQ(Money().GetCurrencyPocket(coins)->DisplayValue(), 30);
}

}  // namespace
}  // namespace Entities::LuckyWheel
