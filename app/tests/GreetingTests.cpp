/*
 * Plays the game from its home screen, and checks which windows, lessons and chests appear there
 * and when. FirstEvenings plays whole nights with Spend; LookAround then closes what opens and
 * files it by night in `seen`, which the tests read at the end. QuietHome silences the home queue
 * and the tutorials instead, so its tests record wins directly in WorldManager, start the arrival
 * of chests themselves, and compare the stage that is selected with the one that would be played
 * next. Stage indexes start at 0 but stage numbers at 1, so a win at index 8 makes night 10 the
 * next one.
 */
#include "app/tests/TheGame.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/widgets/layouts/FoldoutLayout.h"
#include "game/account/OrvoHalvikAuthenticationManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/world/StageSelectorController.h"

namespace {

using namespace App;

// The first evenings of players who follow all hints, who ignore them, and who lose.
class FirstEvenings : public TheGame {
protected:
    // Whole nights are long, so this halves the number of frames: a second takes 30 instead of the
    // 60 of GameTest.
    FirstEvenings() { frame = 1.0 / 30; }

    // Plays one night, and reads everything that is shown afterwards.
    void Spend(bool wins) {
        // Each night begins with the same energy, whatever the earlier nights have left.
        Pocket("energy").Set(30, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        // Counted before the first tap, because LookAround may already note something below, and
        // that belongs to this night. The first night is therefore 1.
        ++night;
        Tap(Home(), "Play", 3);
        if (!Scene::Find("Level")) {  // no night has begun, because the touch has only ended a lesson; other lessons may follow
            LookAround();
            Tap(Home(), "Play", 3);
        }
        // A failed assertion leaves only this method, not the test. The tests therefore ask
        // HasFatalFailure before they start another night.
        ASSERT_NE(Scene::Find("Level"), nullptr) << "night " << night << All();
        Tap(Level(), "Go", 1);
        auto* run = Entities::Level::CurrentLevel::Run();
        ASSERT_NE(run, nullptr) << "night " << night;
        if (wins) run->ForceWin();
        else run->Player()->TakeDamage(1e6f);
        // Waits up to 20 rounds for the window with the Leave button. Windows that can be declined
        // may come before it, and are declined on the way.
        for (int i = 0; i < 20 && !(TopWindow() && Find(*TopWindow(), "Leave")); ++i) {
            if (TopWindow() && Find(*TopWindow(), "Decline")) Tap(*TopWindow(), "Decline");
            Play(0.5);
        }
        // The loop above also ends when its rounds are used up, so a window isn't certain here.
        ASSERT_NE(TopWindow(), nullptr) << "night " << night;
        Play(1);
        EndNight("Leave", 0);
        // The chests come before LookAround, and their windows are closed without Note, so they
        // neither appear in `seen` nor count as windows in a row.
        if (wins && obeys) OpenChests();
        LookAround();
    }
    // Claims the rewards of the stage that Home visits, by calls instead of taps. It first waits
    // up to 10 seconds for the visit, because until then the current stage may be another one.
    // Only the normal mode is looked at, which is the mode that Spend is expected to play.
    void OpenChests() {
        auto& selector = *Home().GetComponentInChildren<Entities::WorldProgress::StageSelectorController>();
        for (int i = 0; i < 20 && !selector.IsOnVisit(); ++i) Play(0.5);
        ASSERT_TRUE(selector.IsOnVisit()) << "night " << night;
        auto& chests = selector.ScrollView()->CurrentStage()->Stage->GetModeInstance(Entities::Level::StageDiffMode::Normal);
        for (int star = 0; star < chests.GetTotalStarCount(); ++star) {
            if (!chests.IsStarRewardClaimable(star)) continue;
            chests.TryClaimStarReward(star);
            Play(1);
            // Closes the reward's window before the next claim, so that windows don't pile up.
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        }
    }
    // Continues until nothing is shown any more, or a lesson points to another place.
    void LookAround() {
        auto* opened = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
        // Counts new unlocks and windows in a row. The check at the start of each round tolerates
        // two, so a third one is reported in the round after it.
        int windows = 0;
        // `quiet` counts rounds in which nothing is shown, and `all` limits the whole search to 60
        // rounds in case something keeps opening. Eight empty rounds of half a second end it at
        // the start. After a window `quiet` is set to 0 and then raised to 1 by the loop, so seven
        // more empty rounds are enough.
        for (int quiet = 0, all = 0; quiet < 8 && all < 60; ++quiet, ++all) {
            EXPECT_LE(windows, 2) << "in a row, in night " << night << All();
            Play(0.5);
            // The order of these branches matters: the unlock overlay is handled before windows,
            // and a lesson is only noted when neither of them is visible.
            if (opened->IsVisible()) {
                if (Note("opened " + Find(opened->GetObject(), "Name")->GetComponent<Text>()->GetText())) ++windows;
                Tap(opened->GetObject(), "Continue", 1.5);
            } else if (StageObject* window = TopWindow()) {
                // Cuts off what follows the name in brackets: "AfterLevel(Clone)" becomes
                // "AfterLevel". Without a bracket, find returns npos and the whole name stays.
                std::string name = window->Name().substr(0, window->Name().find('('));
                // AfterLevel is still recorded, but it doesn't count towards the limit of two
                // windows.
                if (Note(name) && name != "AfterLevel") ++windows;
                StageObject* take = Find(*window, "Take");
                if (take && take->IsActiveInHierarchy()) Tap(*window, "Take", 1);
                else Play(0.5), AGame::Service<WindowManager>()->CloseAllWindows();  // waits until the window is open
                Play(1);
            } else if (auto* lesson = AGame::Service<Orvo::Tutorials::ITutorialsManager>()->CurrentTutorialStepList()) {
                // Obey calls LookAround again when it is done, so this call can return. The
                // recursion ends because Note refuses a lesson that was also the last thing noted,
                // and then Obey isn't called.
                if (Note("lesson " + lesson->AnalyticsID()) && obeys) Obey(lesson->AnalyticsID());
                return;
            } else {
                // Skips the reset below, so that this round counts as quiet.
                continue;
            }
            quiet = 0;
        }
    }
    // Does what a lesson asks for through the game's services, without following its taps. Then it
    // visits another screen, comes back to Home and looks for whatever follows. A lesson without a
    // branch here, such as "lesson village", only gets the visit.
    void Obey(const std::string& lesson) {
        using namespace Entities;
        if (lesson == "towers") {
            auto* loadout = AGame::Service<Loadout::LoadoutManager>();
            for (auto* tower : loadout->AllUnlockedTowers()) {
                // One successful upgrade is enough. If none succeeds, the loop just ends, and the
                // lesson may appear again.
                if (loadout->UpgradeTower(*tower)) break;
            }
        } else if (lesson == "equipment") {
            auto* equipment = AGame::Service<Equipment::SocketedEquipmentManager>();
            for (auto* item : equipment->AllEquipmentTypeDefinitions()) {
                if (equipment->TryLevelUp(*item)) break;
            }
            // Sets the flag by hand, also if no item could be levelled up.
            AGame::Service<Orvo::Tutorials::TutorialsManager>()->SetTutorialFlagCompleted(
                *Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/equipment"), true);
        } else if (lesson == "runes") {
            auto* equipment = AGame::Service<Equipment::SocketedEquipmentManager>();
            for (auto* rune : equipment->GetAllUnequippedGems()) equipment->TryEquipGem(*rune);
        } else if (lesson == "base") {
            Assets::Load<Buildings::BuildingDefinition>("data/buildings/forge")
                ->TryGetBuildingModule<Buildings::ConstructionModule>()
                ->TryStartConstruction(true);
        }
        GoTo("towers");
        Play(1);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        GoTo("home");
        LookAround();
    }
    // Records that the window or lesson `what` is shown. Returns false if the previous call has recorded the same one, because then it may only be
    // disappearing.
    bool Note(const std::string& what) {
        // `last` is replaced in either case and isn't cleared between nights. A window that is
        // seen in two successive rounds is thus recorded once, while the sequence A, B, A records
        // A twice.
        if (std::exchange(last, what) == what) return false;
        seen[what].push_back(night);
        return true;
    }
    // Asking for something that was never shown adds an empty entry to `seen`, so All then lists
    // its name without nights.
    int Times(const std::string& what) { return static_cast<int>(seen[what].size()); }
    // Nights are added in rising order, so the front is the earliest. 1000 stands for never, and
    // fails the upper limits in the tests instead of passing them as 0 would.
    int First(const std::string& what) { return Times(what) ? seen[what].front() : 1000; }
    // Lists everything seen for the failure messages, one line for each name with its nights, such
    // as "lesson towers: 1 3".
    std::string All() const {
        std::string all;
        for (const auto& [what, nights] : seen) {
            all += "\n" + what + ":";
            for (int night : nights) all += " " + std::to_string(night);
        }
        return all;
    }

    bool obeys = false;
    int night = 0;
    std::string last;
    std::map<std::string, std::vector<int>> seen;  // by the name of a window or tutorial: the nights in which it was seen
};

TEST_F(FirstEvenings, ShowEachLessonOnceIfThePlayerFollowsThem) {
    // Must be set before the first night, because Spend and LookAround read it there.
    obeys = true;
    for (int i = 0; i < 8 && !HasFatalFailure(); ++i) Spend(true);
    for (const char* lesson : {"lesson towers", "lesson equipment", "lesson base"}) EXPECT_EQ(Times(lesson), 1) << lesson << All();
    EXPECT_EQ(First("lesson towers"), 1) << All();
    EXPECT_LE(First("lesson equipment"), 3) << All();
    EXPECT_LE(First("lesson base"), 4) << All();
}

// `obeys` stays false, so lessons are noted but not carried out, and no chests are opened. A
// lesson may therefore come back on later nights, but an unlock must be noted exactly once.
TEST_F(FirstEvenings, PresentEachUnlockOnceIfThePlayerIgnoresLessons) {
    for (int i = 0; i < 10 && !HasFatalFailure(); ++i) Spend(true);
    for (const char* lesson : {"lesson towers", "lesson equipment", "lesson base"}) EXPECT_GE(Times(lesson), 1) << lesson << All();
    for (const auto& [what, nights] : seen) {
        if (what.starts_with("opened ")) EXPECT_EQ(nights.size(), 1) << what << All();
    }
}

TEST_F(FirstEvenings, ShowTheVillageLessonAfterTheThirdDefeat) {
    Spend(true);
    // Night 1 is won and nights 2 to 5 are lost, so the third defeat is night 4. The fourth defeat
    // makes a lesson that comes too late show up as 5 instead of 1000.
    for (int i = 0; i < 4 && !HasFatalFailure(); ++i) Spend(false);
    EXPECT_EQ(First("lesson village"), 4) << All();
}

// Home without the windows and lessons that usually open there, so that they can't disturb a test.
class QuietHome : public TheGame {
protected:
    // Suspends the queue before cancelling it, so that it doesn't simply go on with its next task,
    // and never resumes it. What is already open, or opens during the first second, is closed at
    // the end. Tests must therefore start the arrival of chests themselves.
    QuietHome() {
        auto* greetings = Assets::Load<Orvo::TaskQueue::TaskQueueDefinition>("data/taskQueues/home");
        greetings->PushSuspend();
        greetings->CancelExecution();
        UnlockMenu(7);
        AGame::Service<Orvo::Tutorials::TutorialsManager>()->SkipAllTutorials();
        Play(1);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(1);
    }
    // Looks at the cell that is displayed now, so the answer changes while the list scrolls.
    static bool OffersAll(const Entities::WorldProgress::StageSelectorController& selector) {
        return Find(selector.ScrollView()->TryGetCurrentCellDisplay()->GetObject(), "Claim all")->IsActive();
    }
};

TEST_F(QuietHome, ShowsAllNewChestsAtOnceIfTapped) {
    using namespace Entities::WorldProgress;
    auto* world = AGame::Service<WorldManager>();
    for (int stage = 0; stage < 12; ++stage) world->RecordResult({.StageIndex = stage, .IsWin = true, .RemainingHealth = 1});
    auto isNew = [](const auto& stage) { return stage->HasUnseenStarRewardInAnyMode(); };
    auto* selector = Home().GetComponentInChildren<StageSelectorController>();
    Engine::Task<> arrivals = selector->TryPlayChestArrivalAnimations({});
    Play(1);
    // Shows that the arrivals are still running after a second, so it is the tap that finishes
    // them.
    EXPECT_TRUE(std::ranges::any_of(world->UnlockedStageInstances(), isNew));
    Tap(Home(), "Blocker", 1);
    EXPECT_TRUE(std::ranges::none_of(world->UnlockedStageInstances(), isNew));
    EXPECT_TRUE(selector->IsStageSelected(11)) << "The last new chests wait for the player";
}

// Home stays at the chests as long as they wait, also if the player looks at another screen. Nothing else opens until then, and the next night can start.
TEST_F(QuietHome, StaysAtTheNewChestsUntilThePlayerScrollsOn) {
    using namespace Entities::WorldProgress;
    auto* world = AGame::Service<WorldManager>();
    world->RecordResult({.StageIndex = 8, .IsWin = true, .RemainingHealth = 1});
    auto& selector = *Home().GetComponentInChildren<StageSelectorController>();
    Engine::Task<> arrivals = selector.TryPlayChestArrivalAnimations({});
    auto playLabel = [&] { return Find(*Find(Home(), "Play"), "Label")->GetComponent<Text>()->GetText(); };
    // Eight seconds are enough for Home to scroll on by itself, if it did so wrongly. The selected
    // stage is index 8, night 9, while the button must already offer night 10.
    auto expectToStay = [&] {
        Play(8);
        EXPECT_TRUE(selector.IsStageSelected(8));
        EXPECT_TRUE(OffersAll(selector));
        EXPECT_EQ(world->GetCurrentStage()->StageNumber(), 10) << "Home must start the next night";
        EXPECT_EQ(playLabel(), "Night 10");
    };
    expectToStay();
    EXPECT_FALSE(arrivals.IsDone());
    GoTo("towers");
    GoTo("home");
    expectToStay();
    // A second request while the chests still wait must wait as well, instead of ending at once.
    arrivals = selector.TryPlayChestArrivalAnimations({});
    Play(1);
    EXPECT_FALSE(arrivals.IsDone());
    Tap(Home(), "Next", 1);
    EXPECT_TRUE(selector.IsStageSelected(9));
    // The label names the night only while another one is shown. Now night 10 itself is selected,
    // so it just says "Fight".
    EXPECT_EQ(playLabel(), "Fight");
    EXPECT_TRUE(arrivals.IsDone());
}

// Otherwise Home would show the next night for a moment, and then jump back.
TEST_F(QuietHome, OpensAtTheNightWhoseChestsAreAboutToArrive) {
    using namespace Entities::WorldProgress;
    auto* world = AGame::Service<WorldManager>();
    GoTo("towers");
    // Recorded while another screen is open, so that Home learns of the win only when it opens
    // again.
    world->RecordResult({.StageIndex = 8, .IsWin = true, .RemainingHealth = 1});
    GoTo("home");
    auto& selector = *Home().GetComponentInChildren<StageSelectorController>();
    EXPECT_TRUE(selector.IsStageSelected(8));
    EXPECT_FALSE(OffersAll(selector)) << "The chests haven't appeared yet";
    EXPECT_EQ(world->GetCurrentStage()->StageNumber(), 10) << "Home must start the next night";
}

// The game was closed after a hard night, and begins in the normal mode.
TEST_F(QuietHome, OpensInTheModeWhoseChestsAreAboutToArrive) {
    using namespace Entities::WorldProgress;
    using Entities::Level::StageDiffMode;
    auto* world = AGame::Service<WorldManager>();
    GoTo("towers");
    world->RecordResult({.StageIndex = 0, .Mode = StageDiffMode::Hard, .IsWin = true, .RemainingHealth = 1});
    GoTo("home");
    EXPECT_TRUE(Home().GetComponentInChildren<StageSelectorController>()->IsStageSelected(0));
    EXPECT_EQ(world->CurrentStageDiffMode(), StageDiffMode::Hard);
    EXPECT_EQ(world->GetCurrentStage()->StageIndex(), 1) << "Home must start the next hard night";
}

// The player touches a chest as soon as it shines.
TEST_F(QuietHome, OpensANewChestIfItIsTappedAndStaysUntilAllAreOpen) {
    using namespace Entities::WorldProgress;
    auto* world = AGame::Service<WorldManager>();
    world->RecordResult({.StageIndex = 8, .IsWin = true, .RemainingHealth = 1});
    auto& chests = world->GetStageInstance(8)->GetModeInstance(Entities::Level::StageDiffMode::Normal);
    auto& selector = *Home().GetComponentInChildren<StageSelectorController>();
    auto open = [&](const char* chest) {
        Tap(*Find(selector.ScrollView()->TryGetCurrentCellDisplay()->GetObject(), chest), "Chest", 1);
        ASSERT_NE(TopWindow(), nullptr) << chest;
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(2);
    };
    Engine::Task<> arrivals = selector.TryPlayChestArrivalAnimations({});
    Play(1);
    ASSERT_TRUE(selector.IsStageSelected(8));
    open("First");
    EXPECT_EQ(chests.ClaimedStarRewardsCount(), 1);
    EXPECT_TRUE(selector.IsStageSelected(8));
    EXPECT_EQ(world->GetCurrentStage()->StageNumber(), 10) << "Home must start the next night";
    open("Second");
    open("Third");
    EXPECT_TRUE(selector.IsStageSelected(9));
    EXPECT_TRUE(arrivals.IsDone());
}

TEST_F(QuietHome, OffersTheNextNormalNightAfterTheLastUnlockedHardOne) {
    using namespace Entities::WorldProgress;
    using Entities::Level::StageDiffMode;
    auto* world = AGame::Service<WorldManager>();
    world->SetStageMode(StageDiffMode::Hard);
    // The game's own rule ends the loop, at the first stage whose hard mode is still locked, so
    // the test doesn't depend on how many are unlocked.
    for (int stage = 0; world->IsStageDiffModeUnlocked(StageDiffMode::Hard, stage); ++stage)
        world->RecordResult({.StageIndex = stage, .Mode = StageDiffMode::Hard, .IsWin = true, .RemainingHealth = 0.3f});
    auto& selector = *Home().GetComponentInChildren<StageSelectorController>();
    Engine::Task<> arrivals = selector.TryPlayChestArrivalAnimations({});
    Play(8);
    EXPECT_EQ(world->CurrentStageDiffMode(), StageDiffMode::Hard) << "The player hasn't opened the chests yet";
    Tap(selector.ScrollView()->TryGetCurrentCellDisplay()->GetObject(), "Claim all", 1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Play(2);
    EXPECT_EQ(world->CurrentStageDiffMode(), StageDiffMode::Normal);
    EXPECT_EQ(world->GetCurrentStage()->StageIndex(), world->HighestStageIndexCompleted() + 1);
}

// The game was closed after a hard night, and begins in the normal mode. While Home shows the chests of that night, the button must start the next hard
// one.
TEST_F(QuietHome, OffersTheNextHardNightWhileItsChestsArrive) {
    using namespace Entities::WorldProgress;
    using Entities::Level::StageDiffMode;
    auto* world = AGame::Service<WorldManager>();
    world->RecordResult({.StageIndex = 0, .Mode = StageDiffMode::Hard, .IsWin = true, .RemainingHealth = 1});
    Engine::Task<> arrivals = Home().GetComponentInChildren<StageSelectorController>()->TryPlayChestArrivalAnimations({});
    // Short enough that the arrival is still running when the button is checked.
    Play(0.1);
    EXPECT_EQ(world->CurrentStageDiffMode(), StageDiffMode::Hard);
    EXPECT_EQ(world->GetCurrentStage()->StageIndex(), 1);
}

TEST_F(QuietHome, OpensTheChestsOfAllNightsTogether) {
    using namespace Entities::WorldProgress;
    auto* world = AGame::Service<WorldManager>();
    // With this little health a win earns one star reward, which is the count expected for each
    // night below. With full health the other tests open three chests.
    for (int stage = 8; stage < 11; ++stage) world->RecordResult({.StageIndex = stage, .IsWin = true, .RemainingHealth = 0.3f});
    auto& selector = *Home().GetComponentInChildren<StageSelectorController>();
    Engine::Task<> arrivals = selector.TryPlayChestArrivalAnimations({});
    Play(8);
    Tap(selector.ScrollView()->TryGetCurrentCellDisplay()->GetObject(), "Claim all", 1);
    for (int stage = 8; stage < 11; ++stage) EXPECT_EQ(world->GetStageInstance(stage)->ClaimedStarRewardsCountAcrossAllModes(), 1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Play(2);
    EXPECT_TRUE(selector.IsStageSelected(11));
    EXPECT_TRUE(arrivals.IsDone());
}

TEST_F(QuietHome, ShowsTheChestsOfEachNightUntilAllAreOpen) {
    using namespace Entities::WorldProgress;
    auto* world = AGame::Service<WorldManager>();
    for (int stage = 8; stage < 11; ++stage) world->RecordResult({.StageIndex = stage, .IsWin = true, .RemainingHealth = 1});
    auto& selector = *Home().GetComponentInChildren<StageSelectorController>();
    Engine::Task<> arrivals = selector.TryPlayChestArrivalAnimations({});
    Play(8);
    // The latest night comes first, then the others from the earliest on. The button offers night
    // 12 all the time, the one after index 10.
    for (int stage : {10, 8, 9}) {
        EXPECT_TRUE(selector.IsStageSelected(stage));
        EXPECT_EQ(world->GetCurrentStage()->StageNumber(), 12) << "Home must start the next night";
        EXPECT_FALSE(arrivals.IsDone()) << "Other windows must wait";
        for (const char* chest : {"First", "Second", "Third"}) {
            Tap(*Find(selector.ScrollView()->TryGetCurrentCellDisplay()->GetObject(), chest), "Chest", 1);
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
            Play(0.5);
        }
        // Together with the half second after the last chest, this gives Home two seconds to move
        // to the next night.
        Play(1.5);
    }
    EXPECT_TRUE(selector.IsStageSelected(11));
    EXPECT_TRUE(arrivals.IsDone());
}

TEST_F(QuietHome, AcceptsTapsAsSoonAsTheArrivalOfNewChestsEnds) {
    using namespace Entities::WorldProgress;
    AGame::Service<WorldManager>()->RecordResult({.StageIndex = 8, .IsWin = true, .RemainingHealth = 1});
    auto& selector = *Home().GetComponentInChildren<StageSelectorController>();
    auto* blocker = Find(Home(), "Blocker")->GetComponent<CanvasGroup>();
    Engine::Task<> arrivals = selector.TryPlayChestArrivalAnimations({});
    // Waits first until the blocker blocks, then until it stops, one frame at a time. Without the
    // first pass the wait could end before the arrival has begun.
    for (bool blocks : {true, false}) {
        for (int i = 0; i < 300 && blocker->BlocksRaycasts() != blocks; ++i) Play(frame);
    }
    StageObject& chest = *Find(*Find(selector.ScrollView()->TryGetCurrentCellDisplay()->GetObject(), "First"), "Chest");
    auto corners = RectTransform::Of(chest).WorldCorners();
    // The middle between two opposite corners is the centre of the chest: (10, 20) and (30, 60)
    // give (20, 40). The tap is sent without playing another frame first.
    Input::Tap(Vector2(corners[0] + corners[2]) / 2.f);
    Play(1);
    EXPECT_NE(TopWindow(), nullptr);
}

// The player touches the arrow to the chests before Home has shown their arrival.
TEST_F(QuietHome, StaysAtNewChestsIfThePlayerHasScrolledToThem) {
    using namespace Entities::WorldProgress;
    auto* world = AGame::Service<WorldManager>();
    world->RecordResult({.StageIndex = 8, .IsWin = true, .RemainingHealth = 1});
    Play(0.5);
    auto& selector = *Home().GetComponentInChildren<StageSelectorController>();
    // Only a tenth of a second passes, so the arrival starts right after the player's tap.
    Tap(*Find(Home(), "Chest before"), "Chest", 0.1);
    Engine::Task<> arrivals = selector.TryPlayChestArrivalAnimations({});
    Play(8);
    EXPECT_TRUE(selector.IsStageSelected(8));
    EXPECT_TRUE(Find(*Find(selector.ScrollView()->TryGetCurrentCellDisplay()->GetObject(), "First"), "Glow")->IsActive());
}

TEST_F(QuietHome, ScrollsForwardThroughTheNightsWithNewChests) {
    using namespace Entities::WorldProgress;
    auto* world = AGame::Service<WorldManager>();
    for (int stage = 8; stage < 11; ++stage) world->RecordResult({.StageIndex = stage, .IsWin = true, .RemainingHealth = 1});
    // Starts at the last of the three nights, so that Home has to go back to index 8 before it
    // scrolls forward.
    world->SetCurrentStage(world->GetStageInstance(10));
    auto& selector = *Home().GetComponentInChildren<StageSelectorController>();
    Engine::Task<> arrivals = selector.TryPlayChestArrivalAnimations({});
    std::vector<int> way;
    // Each round looks first and plays afterwards. The first entry is therefore taken before any
    // frame has passed, and requires that the jump to index 8 happens at once.
    for (int i = 0; i < 300 && !selector.IsOnVisit(); ++i, Play(0.1)) {
        way.push_back(selector.ScrollView()->CurrentCellIndex());
        EXPECT_FALSE(OffersAll(selector)) << "The list can't be opened while it scrolls";
    }
    EXPECT_EQ(way.front(), 8);
    // Repeated cells such as 8, 8, 9, 10 are fine, but a step back fails.
    EXPECT_TRUE(std::ranges::is_sorted(way));
    EXPECT_EQ(selector.ScrollView()->CurrentCellIndex(), 10);
    EXPECT_TRUE(OffersAll(selector));
}

TEST_F(QuietHome, KeepsTheChosenNightWhileThePlayerLooksAtTheOtherMode) {
    using Entities::Level::StageDiffMode;
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    world->SetCurrentStage(world->GetStageInstance(3));
    // Takes the stage number, which is one more than the index: 4 stands for the stage at index 3
    // that was set above.
    auto expect = [&](int number, StageDiffMode mode) {
        EXPECT_EQ(world->GetCurrentStage()->StageNumber(), number);
        EXPECT_EQ(world->CurrentStageDiffMode(), mode);
        EXPECT_TRUE(Home().GetComponentInChildren<Entities::WorldProgress::StageSelectorController>()->IsStageSelected(number - 1));
    };
    auto lookAtHard = [&](const char* window, const char* answer) {
        // Compares the text through string_view, because == on two plain char pointers would
        // compare addresses.
        if (std::string_view(window) == "stages") Assets::Load<Orvo::View::WindowDefinition>("data/windows/stages")->OpenWindow();
        else Tap(Home().GetComponentInChildren<Entities::WorldProgress::StageSelectorScrollView>()->TryGetCurrentCellDisplay()->GetObject(), "Info");
        Play(1);
        Tap(*TopWindow(), "Hard", 1);
        Tap(*TopWindow(), answer, 1);
        EXPECT_EQ(TopWindow(), nullptr);
    };
    lookAtHard("stages", "Close");
    expect(4, StageDiffMode::Normal);
    lookAtHard("stageInfo", "Close");
    expect(4, StageDiffMode::Normal);
    // Only this answer keeps the hard mode. The selection moves from night 4 to hard night 1, as
    // no hard night has been won yet.
    lookAtHard("stages", "Choose");
    expect(1, StageDiffMode::Hard);
}

TEST_F(QuietHome, UnfoldsTheColumnThatContainsANewFeature) {
    auto* column = Find(Home(), "Side")->GetComponent<Orvo::CustomUI::FoldoutLayout>();
    EXPECT_FALSE(column->IsFoldedOut());
    auto* overlay = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
    // The test itself never touches the column, so the unlock must be what unfolds it.
    overlay->DisplayFeatureUnlock(*Assets::Load<Entities::Features::FeatureDefinition>("data/features/circle"),
                                  &RectTransform::Of(*Find(Home(), "Circle")));
    Play(1);
    Tap(overlay->GetObject(), "Continue", 1);
    EXPECT_TRUE(column->IsFoldedOut()) << "The column must be unfolded, so that the new button is visible";
}

TEST_F(QuietHome, AsksOnlyOnceToLinkTheAccount) {
    auto ask = [] {
        auto* accounts =
            As<Entities::Authentication::OrvoHalvikAuthenticationManager>(AGame::Service<Orvo::EngineGameServices::AuthenticationManager>());
        return accounts->TryToShowAccountLinkPopup();
    };
    UnlockMenu(12);
    EXPECT_TRUE(ask());
    // The capture reads the time once, before the clock is replaced. The new clock then stands
    // still 30 days later, and even that much time must not bring the question back.
    Time::SetWallClock([later = Time::UtcNow() + std::chrono::days(30)] { return later; });
    Play(1);
    EXPECT_FALSE(ask());
}

TEST_F(QuietHome, WishesAGoodNightOnlyInTheEvening) {
    for (const auto& [hour, wish] : std::map<int, std::string>{{2, "Good night"}, {9, "See you later"}, {20, "Good night"}}) {
        // The hour is copied, because the clock keeps using it after this round has ended. It must
        // be set before the window opens. Hour 2 checks that the evening lasts beyond midnight.
        Time::SetWallClock([hour] { return std::chrono::sys_days(std::chrono::January / 12 / 2027) + std::chrono::hours(hour); });
        WindowManager::GetWindowDefinitionFromID("evening")->OpenWindow();
        Play(1);
        EXPECT_EQ(Find(*Find(*TopWindow(), "Done"), "Label")->GetComponent<Text>()->GetText(), wish) << hour;
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    }
}

}  // namespace
