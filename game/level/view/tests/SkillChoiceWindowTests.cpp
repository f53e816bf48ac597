/*
 * Plays through skill choices: rounds of cards, elite cards that need a video ad, a locked choice,
 * taking all cards, automatic play and rerolls. The window tests open a window, click cards, let
 * simulated time pass, and then compare the manager's skills or the state of the window. The two
 * reroll tests open no window and drive the reroll component directly with a RunInstance. Tests
 * with video ads register a Videos component as the ad service and must unregister it before they
 * end.
 */
#include "framework/economy/displays/CurrencyDisplays.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/view/tests/SkillChoiceWindowTest.h"
#include "services/ads/tests/Videos.h"

namespace Entities::Level {

using Orvo::Adverts::IAds;
using Orvo::Adverts::Videos;

TEST_F(SkillChoiceWindowTest, ClosesAfterTheFirstChosenCard) {
    Open({});
    Click(1);
    // The window is still on screen here, as no time has passed since the first click. Neither of
    // these clicks may add a skill to b.
    Click(0);
    Click(1);
    EXPECT_EQ(IDs(manager->CurrentSkills()), "b");
    Pass(1);
    ASSERT_FALSE(IsOpen());
    const auto* result = answer->TryCastResult<SkillChoiceWindowResult>();
    ASSERT_TRUE(result);
    EXPECT_EQ(IDs(result->SelectedSkills), "b");
}

TEST_F(SkillChoiceWindowTest, OffersOtherCardsInEachRound) {
    Open({.RoundCount = 2, .ChoicesPerRound = 2});
    // The second click hits a card that is already taken and must not count, so the two choices of
    // this round are a and b.
    Click(0), Click(0), Click(1);
    EXPECT_EQ(IDs(manager->CurrentSkills()), "a b");
    Click(2);  // between two rounds, no card can be taken
    EXPECT_EQ(IDs(manager->CurrentSkills()), "a b");
    Pass(1.2);
    ASSERT_TRUE(IsOpen());
    Click(0), Click(1);
    // Two of c, d and e have joined a and b. The test checks the count, not which card showed
    // which skill.
    EXPECT_EQ(manager->CurrentSkills().size(), 4);
    Pass(1);
    EXPECT_FALSE(IsOpen());
}

TEST_F(SkillChoiceWindowTest, ClosesIfNoSkillsAreAvailable) {
    // These are all five skills of the fixture, so nothing is left to offer.
    for (const char* id : {"a", "b", "c", "d", "e"}) Take(id);
    Open({});
    Pass(1);
    EXPECT_FALSE(IsOpen());
}

TEST_F(SkillChoiceWindowTest, TheFirstEliteCardIsFreeAndTheNextRequiresAVideoAd) {
    // Replaces the fixture's card before Open creates any. The new card has a child with a button
    // of its own for the video ad.
    content.Write("templates/card.json", R"({"name": "Card", "components": ["RectTransform", "Button",
        {"$type": "SkillChoicePurchaseController", "mainButton": "#Card", "videoButton": "#Card/Video"}],
        "children": [{"name": "Video", "components": ["RectTransform", "Button", {"$type": "VideoButton", "button": "#Card/Video"}]}]})");
    Videos& videos = Engine::StageObject::Create("Videos").AddComponent<Videos>();
    Orvo::Core::AGame::RegisterService<IAds>(&videos);
    // The entries follow the order of choosing, not the position of the cards: the first choice is
    // free although it is card 1.
    manager->Config()->EliteRevealPerIndexSettings = {{.FreeChance = 1}, {}, {}};
    Open({.SkillChoiceType = SkillChoiceType::EliteReveal, .ChoicesPerRound = 3});
    auto watch = [&](int index) {
        // Clicks the Video child rather than the card itself, then leaves enough time for the ad
        // to end.
        Card(index).GetObject().Children().front()->GetComponent<Engine::Button>()->Click();
        Pass(1.8);
    };

    Click(1);
    // This is the second choice, which isn't free, so the click alone must not take a.
    Click(0);
    videos.watches = false;
    watch(0);
    EXPECT_EQ(IDs(manager->CurrentSkills()), "b") << "A cancelled video ad must not unlock a card";
    videos.watches = true;
    watch(0);
    watch(2);
    EXPECT_EQ(IDs(manager->CurrentSkills()), "b a") << "There is no third without luck";
    Pass(5);
    EXPECT_TRUE(IsOpen()) << "The window must stay open";
    // The registration is global and would outlast this test. The checks above use EXPECT, because
    // a failed ASSERT would return before this line.
    Orvo::Core::AGame::UnregisterService<IAds>();
}

TEST_F(SkillChoiceWindowTest, AutomaticPlayWaitsIfThePlayerLooksAtTheOfferOfAVideoAd) {
    Engine::StageObject::Create("Auto").AddComponent<AutoPlayManager>().SetAutoPlayActive(true);
    manager->Config()->EliteRevealPerIndexSettings = {{.FreeChance = 1}, {}, {}};
    for (bool looks : {false, true}) {
        Open({.SkillChoiceType = SkillChoiceType::EliteReveal, .ChoicesPerRound = 3});
        Click(1);
        Pass(1);
        // After the free card, a click on another one brings up the offer of a video ad. That must
        // hold automatic play back for the 20 seconds below, while the pass without this click
        // must end with a closed window.
        if (looks) Click(0);
        Pass(20);
        EXPECT_EQ(IsOpen(), looks);
        windows->CloseAllWindowsImmediately();
        // Lets the wait of this pass finish. If it ended after the next Open, it would store its
        // answer there and the new window would look closed.
        Pass(1);
    }
}

TEST_F(SkillChoiceWindowTest, DisablesTakeAllOnceACardIsChosen) {
    AddWindow("choice", R"({"$type": "SkillChoiceWindowController", "takeAllButton": "#choice/All",
            "skillDisplays": {"template": "templates/card", "parent": "#choice/Cards"}})",
              R"({"name": "Cards", "components": ["RectTransform"]},
            {"name": "All", "components": ["RectTransform", "Button", {"$type": "PurchaseWithCurrencyButton", "button": "#choice/All"}]})");
    Open({});
    // Looks the button up on each call, because the test opens the window twice.
    auto all = [&] { return windows->OpenedWindows().front()->GetWindowController()->GetObject().FindChild("All")->GetComponent<Engine::Button>(); };
    Pass(0.5);
    EXPECT_TRUE(all()->IsInteractable());
    Click(0);
    EXPECT_FALSE(all()->IsInteractable());
    Pass(1);
    // Together with a from the click above, three of the five skills are taken, which leaves d and
    // e for three places.
    for (const char* id : {"b", "c"}) Take(id);
    Open({});
    EXPECT_FALSE(all()->GetObject().IsActive()) << "Only two cards are left";
}

TEST_F(SkillChoiceWindowTest, ALockedChoiceClosesIfNoVideoAdIsWatched) {
    AddWindow("choice", R"({"$type": "SkillChoiceWindowController", "lock": {"duration": 1, "videoButton": "#choice/Watch"},
            "skillDisplays": {"template": "templates/card", "parent": "#choice/Cards"}})",
              R"({"name": "Cards", "components": ["RectTransform"]},
            {"name": "Watch", "components": ["RectTransform", "Button", {"$type": "VideoButton", "button": "#choice/Watch"}]})");
    Videos& videos = Engine::StageObject::Create("Videos").AddComponent<Videos>();
    Orvo::Core::AGame::RegisterService<IAds>(&videos);
    auto watch = [&] {
        auto& window = windows->OpenedWindows().front()->GetWindowController()->GetObject();
        window.FindChild("Watch")->GetComponent<Engine::Button>()->Click();
    };
    // The pass without a watched ad comes first because it ends with a closed window. The second
    // pass leaves its window open for the click after the loop.
    for (bool watches : {false, true}) {
        Open({.RequireVideoAd = true});
        videos.watches = watches;
        watch();
        Pass(4);
        EXPECT_EQ(IsOpen(), watches);
    }
    Click(0);
    EXPECT_EQ(IDs(manager->CurrentSkills()), "a");
    Orvo::Core::AGame::UnregisterService<IAds>();
}

TEST_F(SkillChoiceWindowTest, KeepsItsCardsIfReopenedAfterClosingBetweenTwoRounds) {
    Open({.RoundCount = 2});
    Click(0);
    // Closes the window after the choice of round one, while round two is still to be dealt.
    windows->CloseWindow(Definition("choice"));
    Pass(0.3);
    Open({});
    auto cards = [&] { return std::vector{Card(0).Skill(), Card(1).Skill(), Card(2).Skill()}; };
    auto dealt = cards();
    // Leaves time for a delayed step of the first opening. If one were still pending, it would
    // deal again and change the cards of the second opening.
    Pass(2);
    EXPECT_EQ(cards(), dealt);
}

TEST_F(SkillChoiceWindowTest, LimitsFreeRerollsPerRun) {
    manager->Config()->FreeRerollsPerRun = 2;
    // Leaves free rerolls as the only kind, so the object must hide once they are used up.
    manager->Config()->CurrencyRerollsPerRun = 0;
    content.Write(
        "templates/again.json",
        R"({"name": "Again", "components": ["RectTransform", "Button", {"$type": "SkillChoiceRerollController", "freeRerollButton": "#Again"}]})");
    auto& again = Engine::Instantiate(Engine::Assets::GetTemplate("templates/again"));
    auto& rerolls = *again.GetComponent<SkillChoiceRerollController>();
    // One run spans the three openings, so the limit counts across them: the clicks of the first
    // two use 2 of 2, and the third must do nothing.
    RunInstance run(std::make_shared<StageLevelContext>());
    int count = 0;
    rerolls.SignalRerolled.AddListener([&] { ++count; });
    for (int opening = 0; opening < 3; ++opening) {
        rerolls.Initialize(&run, nullptr, SkillChoiceType::BattleStart);
        again.GetComponent<Engine::Button>()->Click();
        rerolls.Teardown();
    }
    EXPECT_EQ(count, 2);
    EXPECT_EQ(run.TotalRerollCount(), 2);
    EXPECT_FALSE(again.IsActive()) << "No rerolls are left";

    // With 2 of 3 rerolls used, another one is available, so only SetInteractable(false) can stop
    // the next click.
    manager->Config()->FreeRerollsPerRun = 3;
    rerolls.Initialize(&run, nullptr, SkillChoiceType::BattleStart);
    rerolls.SetInteractable(false);
    again.GetComponent<Engine::Button>()->Click();
    EXPECT_EQ(run.TotalRerollCount(), 2) << "A closing window must not use a reroll";
}

TEST_F(SkillChoiceWindowTest, OffersOtherCardsInTheNextNight) {
    manager->Config()->FreeRerollsPerRun = 1;
    content.Write(
        "templates/again.json",
        R"({"name": "Again", "components": ["RectTransform", "Button", {"$type": "SkillChoiceRerollController", "freeRerollButton": "#Again"}]})");
    auto& again = Engine::Instantiate(Engine::Assets::GetTemplate("templates/again"));
    auto& rerolls = *again.GetComponent<SkillChoiceRerollController>();
    for (int night = 0; night < 2; ++night) {
        rerolls.SetInteractable(true);  // the window does this first
        // Each night has a new run but shares the reroll component. The first night uses up its
        // single reroll, so the second click works only if the count comes from the new run and
        // the button recovers.
        RunInstance run(std::make_shared<StageLevelContext>());
        rerolls.Initialize(&run, nullptr, SkillChoiceType::BattleStart);
        again.GetComponent<Engine::Button>()->Click();
        EXPECT_EQ(run.TotalRerollCount(), 1);
        rerolls.Teardown();
    }
}

}  // namespace Entities::Level
