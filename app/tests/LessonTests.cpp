/*
 * Plays the tutorials, here called lessons, in the running game and checks when they may start,
 * when they must end, and what they leave behind. The tests start a lesson through the tutorials
 * manager, let time pass with Play, act as the player would by taps, keys and closed windows, and
 * then ask the manager and the completion flags for the outcome. Those flags and the player's
 * coins are shared state that decides what may start, so tests set them before they begin. The
 * fixtures keep the greetings of the home screen suspended, since its task queue would otherwise
 * start lessons and open windows by itself. The last tests use the plain game, with that queue or
 * with a new player.
 */
#include "app/tests/TheGame.h"
#include "engine/content/Content.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/ScreenRect.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/tutorials/TutorialController.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/equipment/GemInfo.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/tutorials/GameActions.h"
#include "game/meta/tutorials/GameReferences.h"
#include "game/meta/world/WorldProgressSaveData.h"
#include "services/deeplinks/BaseDeepLinkManager.h"
#include "workshop/CrowdedTexts.h"
#include "workshop/Tour.h"

namespace {

using namespace App;
using Orvo::Tutorials::TutorialStepList;

// An experienced player, so that only the lessons run that a test starts.
class Lessons : public TheGame {
protected:
    // The queue is suspended before its current run is cancelled, so that it can't begin again in
    // between. Windows that were already open are closed last, after the game has had a second to
    // react to the skipped tutorials.
    Lessons() {
        Greetings().PushSuspend();
        Greetings().CancelExecution();
        UnlockMenu(6);
        Tutorials().SkipAllTutorials();
        Play(1);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    }
    static Orvo::TaskQueue::TaskQueueDefinition& Greetings() { return *Assets::Load<Orvo::TaskQueue::TaskQueueDefinition>("data/taskQueues/home"); }
    static Orvo::Tutorials::TutorialsManager& Tutorials() { return *AGame::Service<Orvo::Tutorials::TutorialsManager>(); }
    // Gives the player one rune. The lesson setRune needs one to point at, and a later test relies
    // on exactly one being there to equip.
    static void AddRune() {
        using namespace Entities::Equipment;
        AGame::Service<SocketedEquipmentManager>()->AddGem(std::make_shared<GemInstance>(
            *Assets::Load<GemBonusDefinition>("data/equipment/gems/vigour"), *Assets::Load<EquipmentItemTypeDefinition>("data/equipment/items/coat"),
            *Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/rare")));
    }
};

// A lesson must end if the player leaves the screen at any of its steps. Otherwise, no greeting and no other lesson would appear any more.
TEST_F(Lessons, EndIfThePlayerLeavesTheScreenAtAnyStep) {
    const std::pair<std::string, std::string> lessons[] = {{"home", "firstStage"},
                                                           {"home", "towers"},
                                                           {"home", "equipment"},
                                                           {"home", "runes"},
                                                           {"home", "base"},
                                                           {"home", "hard"},
                                                           {"home", "village"},
                                                           {"towers", "improve"},
                                                           {"towers", "track"},
                                                           {"base", "build"},
                                                           {"equipment", "improveEquipment"},
                                                           {"equipment", "setRune"}};
    for (const auto& [screen, lesson] : lessons) {
        auto* list = Assets::Load<TutorialStepList>("data/tutorials/" + lesson);
        // Each pass plays the lesson from its beginning and leaves it one step later than the pass
        // before, until the list has no more steps.
        for (int lastStep = 0; list->TryGetStep(lastStep); ++lastStep) {
            GoTo(screen);
            Play(1);
            Tutorials().TryStartTutorial(list, {}, true);
            // Finishes steps without doing their tasks until the wanted one is reached: for
            // lastStep 2, steps 0 and 1 are finished. The limit of 20 rounds keeps a lesson that
            // doesn't move on from blocking the test.
            for (int i = 0; i < 20 && Tutorials().IsTutorialActive() && Tutorials().TutorialInstance()->CurrentStepIndex() < lastStep; ++i) {
                Tutorials().TutorialInstance()->InvokeStepFinish();
                Play(0.3);
            }
            // The lesson has ended before this step, so the steps after it can't be reached
            // either.
            if (!Tutorials().IsTutorialActive()) break;
            GoTo("collection");
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
            Play(2);
            EXPECT_FALSE(Tutorials().IsTutorialActive()) << lesson << " was left in step " << lastStep;
            // If the expectation has failed, the lesson is still running and would spoil the
            // passes that follow.
            Tutorials().CancelCurrentTutorial();
            Play(0.1);
        }
    }
}

// The player can also close a window in the short pause before the step that explains it.
TEST_F(Lessons, EndIfTheirWindowIsClosedBetweenTwoSteps) {
    accepted = LogLevel::Warning;  // the hand doesn't find its target in the closed window
    Pocket("coins").Set(10000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    AddRune();
    // The number is the count of windows that the player opens before closing the last one.
    const std::tuple<std::string, std::string, int> lessons[] = {
        {"towers", "improve", 1}, {"towers", "track", 1}, {"equipment", "setRune", 1}, {"equipment", "setRune", 2}};
    for (const auto& [screen, name, windows] : lessons) {
        // While the screen opens, all flags count as completed, so that it doesn't start a lesson
        // by itself. They are cleared afterwards, so that the chosen lesson starts as if it were
        // new.
        Tutorials().SetAllTutorialFlagsCompleted(true);
        GoTo(screen);
        Tutorials().SetAllTutorialFlagsCompleted(false);
        Entities::Tutorials::EnsureUpgradeableTowerAction().Execute();
        Tutorials().TryStartTutorial(Assets::Load<TutorialStepList>("data/tutorials/" + name), {}, true);
        auto& lesson = *Tutorials().TutorialInstance();
        for (int opened = 0; opened < windows; ++opened) {
            // Gives the step time to appear and to find its target before the hand's position is
            // read.
            Play(1);
            Input::Tap(ScreenRect(RectTransform::Of(*lesson.CurrentStep()->HandTarget->GetValue())).Center());
            // Advances by single frames to stop as soon as the step is finished, which is the
            // pause before the next step. A longer wait would run past the moment that this test
            // is about.
            for (int i = 0; i < 100 && !lesson.IsCurrentStepFinished(); ++i) Play(frame);
        }
        ASSERT_TRUE(lesson.IsCurrentStepFinished()) << name;
        Input::KeyDown(Key::Escape);
        Input::KeyUp(Key::Escape);
        Play(1);
        EXPECT_FALSE(Tutorials().IsTutorialActive()) << name << " after " << windows;
        // Clears away a lesson that has wrongly survived, as the next round begins with its own.
        Tutorials().CancelCurrentTutorial();
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    }
}

TEST_F(Lessons, DoNotCoverThePlayButtonOrTexts) {
    for (const char* lesson : {"towers", "equipment", "runes", "base", "village"}) {
        GoTo("home");
        Tutorials().TryStartTutorial(Assets::Load<TutorialStepList>(std::string("data/tutorials/") + lesson), {}, true);
        Play(2);
        ASSERT_TRUE(Tutorials().IsTutorialActive()) << lesson;
        StageObject& button = *Find(Home(), "Play");
        Rect area = ScreenRect(RectTransform::Of(button));
        // Probes nine points across the button instead of only its centre, since a bubble may
        // cover just an edge. For a button from 100 to 300, the points lie at 120, 200 and 280. At
        // each, the front element must belong to the button.
        for (float x : {0.1f, 0.5f, 0.9f}) {
            for (float y : {0.1f, 0.5f, 0.9f}) {
                auto hits = Engine::CanvasOrder::HitsAt(area.min + area.size * Vector2(x, y));
                EXPECT_TRUE(!hits.empty() && hits.front()->IsUnder(button)) << lesson << " at " << x << ", " << y;
            }
        }
        // Other crowded texts on the screen don't matter here, so only problems that name the
        // bubble count.
        for (const CrowdedText& label : FindCrowdedTexts(Home()))
            EXPECT_THAT(label.problem, testing::Not(testing::HasSubstr("Bubble"))) << label.text->GetText() << " in " << lesson;
        const StageObject& guide = Tutorials().TutorialInstance()->GetObject();
        // Here the opposite holds: where the lesson itself is drawn, it must catch the touch, so
        // that nothing below it reacts.
        for (const char* part : {"Bubble", "Palm"}) {
            auto hits = Engine::CanvasOrder::HitsAt(ScreenRect(RectTransform::Of(*Find(guide, part))).Center());
            EXPECT_TRUE(!hits.empty() && hits.front()->IsUnder(guide)) << "A touch passes through the " << part << " of " << lesson;
        }
        Tutorials().CancelCurrentTutorial();
        Play(0.5);
    }
}

// A lesson must not start if the player has already done what it teaches.
TEST_F(Lessons, DoNotStartIfThePlayerHasAlreadyDoneTheirTask) {
    auto isReady = [&](const std::string& screen, const std::string& lesson) {
        // Goes to the screen only if it isn't open yet. Opening it again would restart it and
        // could end a lesson that is running there.
        if (AGame::Service<Orvo::View::ScreenManager>()->ActiveScreen()->ScreenDefinition() !=
            Assets::Load<Orvo::View::ScreenDefinition>("data/screens/" + screen))
            GoTo(screen);
        Play(1);
        return Assets::Load<TutorialStepList>("data/tutorials/" + lesson)->IsReadyToStart();
    };
    // With all flags open, only the other conditions can keep a lesson from starting, and these
    // are what the test is about.
    Tutorials().SetAllTutorialFlagsCompleted(false);
    Pocket("coins").Set(10000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    auto* loadout = AGame::Service<Entities::Loadout::LoadoutManager>();
    auto* tower = loadout->AllUnlockedTowers().front();
    // Upgrades cost materials as well as coins, so both are supplied in plenty before the first
    // check.
    loadout->AddMaterials(*tower, 1000);
    EXPECT_TRUE(isReady("towers", "improve"));
    EXPECT_TRUE(loadout->UpgradeTower(*tower));
    EXPECT_FALSE(isReady("towers", "improve"));
    EXPECT_TRUE(isReady("towers", "track")) << "The next lesson can start";

    EXPECT_TRUE(isReady("home", "base"));
    EXPECT_TRUE(isReady("base", "build"));
    auto* forge = Assets::Load<Entities::Buildings::BuildingDefinition>("data/buildings/forge");
    forge->TryGetBuildingModule<Entities::Buildings::ConstructionModule>()->TryStartConstruction(true);
    Play(0.5);
    EXPECT_FALSE(isReady("base", "build"));
    // The hint at home leads to the same task, so it has to disappear together with the lesson on
    // the base screen.
    EXPECT_FALSE(isReady("home", "base"));
}

TEST_F(Lessons, DoNotTeachUpgradesOfEquipmentAfterOne) {
    Tutorials().SetAllTutorialFlagsCompleted(false);
    Pocket("coins").Set(10000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    auto isReady = [](const char* lesson) { return Assets::Load<TutorialStepList>(std::string("data/tutorials/") + lesson)->IsReadyToStart(); };
    EXPECT_TRUE(isReady("equipment"));
    GoTo("equipment");
    EXPECT_TRUE(isReady("improveEquipment"));
    GoTo("equipment");  // opens the screen again, which ends the lesson
    Play(1);
    EXPECT_TRUE(isReady("improveEquipment")) << "Nothing was upgraded";
    auto* equipment = AGame::Service<Entities::Equipment::SocketedEquipmentManager>();
    // The level-up goes through the manager and not through the screen, so the lesson must judge
    // by the equipment and not by what was tapped.
    EXPECT_TRUE(equipment->TryLevelUp(*equipment->AllEquipmentTypeDefinitions().front()));
    EXPECT_FALSE(isReady("improveEquipment"));
    GoTo("home");
    EXPECT_FALSE(isReady("equipment"));
}

TEST_F(Lessons, EndWhenThePlayerHasDoneTheirTaskInAnotherWay) {
    using namespace Entities::Equipment;
    auto& flag = *Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/runes");
    Tutorials().SetAllTutorialFlagsCompleted(true);
    // Leaves just this flag open. That it is completed at the end then shows that the lesson
    // itself has done so.
    Tutorials().SetTutorialFlagCompleted(flag, false);
    GoTo("equipment");
    AddRune();
    Tutorials().TryStartTutorial(Assets::Load<TutorialStepList>("data/tutorials/setRune"), {}, true);
    // Opens the window directly instead of tapping the hand's target. The lesson has to notice
    // this and move on to its second step, index 1.
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/runes")->OpenWindow();
    Play(1);
    ASSERT_TRUE(Tutorials().IsTutorialActive());
    EXPECT_EQ(Tutorials().TutorialInstance()->CurrentStepIndex(), 1) << "The hand points at the rune";
    // Equips the rune from AddRune without touching the one that the hand points at. The return
    // value of 1 confirms that there was something to equip.
    EXPECT_EQ(AGame::Service<SocketedEquipmentManager>()->EquipRecommendedGems(), 1);
    Play(0.5);
    EXPECT_FALSE(Tutorials().IsTutorialActive());
    EXPECT_TRUE(flag.IsCompleted());
}

// A text without a hand would otherwise cover the cards of a draft, and end before the player has read it.
TEST_F(Lessons, HideTheirTextBehindANewWindow) {
    Tutorials().SetAllTutorialFlagsCompleted(false);
    auto* flag = Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/masterwork");
    Tutorials().TryStartTutorial(Assets::Load<TutorialStepList>("data/tutorials/masterwork"), {}, true);
    Play(1);
    ASSERT_TRUE(Tutorials().IsTutorialActive());
    auto isVisible = [&] { return Find(Tutorials().TutorialInstance()->GetObject(), "Bubble")->GetComponent<CanvasGroup>()->Alpha() > 0; };
    EXPECT_TRUE(isVisible());
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/settings")->OpenWindow();
    // Longer than the text needs: after the window is closed, 1 and 4 seconds suffice to complete
    // the flag. That it is still open after these 8 shows that time behind a window doesn't count
    // as reading.
    Play(8);
    EXPECT_FALSE(isVisible());
    EXPECT_FALSE(flag->IsCompleted());
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Play(1);
    EXPECT_TRUE(isVisible());
    Play(4);
    EXPECT_TRUE(flag->IsCompleted());
}

// The player touches the screen all the time to move the hero.
TEST_F(Lessons, StayReadableDuringABattleIfThePlayerTouchesTheScreen) {
    BeginNight();
    for (const char* lesson : {"scrap", "rubble", "giant"}) {
        auto* list = Assets::Load<TutorialStepList>(std::string("data/tutorials/") + lesson);
        Tutorials().TryStartTutorial(list, {}, true);
        // Waits until no step follows the current one, for at most 40 times half a second. The
        // last step is the interesting one, because the lesson would end with it.
        for (int i = 0; i < 40 && Tutorials().IsTutorialActive() && list->TryGetStep(Tutorials().TutorialInstance()->CurrentStepIndex() + 1); ++i)
            Play(0.5);
        Play(0.3);
        ASSERT_TRUE(Tutorials().IsTutorialActive()) << lesson;
        for (int touch = 0; touch < 3; ++touch) {
            // Taps three times in open ground, 0.4 seconds apart, as steering does. None of them
            // may dismiss the text.
            Input::Tap(Screen::Size() * Vector2(0.5f, 0.25f));
            Play(0.4);
        }
        EXPECT_TRUE(Tutorials().IsTutorialActive()) << lesson;
        Tutorials().CancelCurrentTutorial();
        Play(0.1);
    }
}

// The lesson about the village must also start if the player has never seen the lesson about towers. It must grant its coins only once, even if the
// game is killed.
TEST_F(Lessons, GrantCoinsOnceAfterRepeatedDefeats) {
    Tutorials().SetAllTutorialFlagsCompleted(false);
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetLostRunsCount(3);
    // Loads the lesson anew on each call, so that no pointer from before KillGame() is used after
    // Start().
    auto village = [] { return Assets::Load<TutorialStepList>("data/tutorials/village"); };
    ASSERT_TRUE(village()->IsReadyToStart());
    int coins = Pocket("coins").Value();
    Tutorials().TryStartTutorial(village(), {}, true);
    EXPECT_EQ(Pocket("coins").Value(), coins + 200);
    Play(0.1);
    KillGame();
    Start();
    EXPECT_TRUE(village()->IsReadyToStart()) << "The player hasn't seen yet where the gift helps";
    Tutorials().TryStartTutorial(village(), {}, true);
    // With 50 coins at first, the player must have 250 both before and after the restart. A second
    // gift would make it 450.
    EXPECT_EQ(Pocket("coins").Value(), coins + 200);
}

// A player who wins should continue with the next night: its chests are as good as those of the first nights on hard.
TEST_F(Lessons, ShowHardNightsOnlyAfterADefeat) {
    Tutorials().SetAllTutorialFlagsCompleted(false);
    auto& world = *AGame::Service<Entities::WorldProgress::WorldManager>();
    auto* hard = Assets::Load<TutorialStepList>("data/tutorials/hard");
    EXPECT_FALSE(hard->IsReadyToStart());
    // The result names just a stage and a time, and the rest keeps its defaults, which makes it a
    // defeat.
    world.RecordResult({.StageIndex = world.SaveData().CurrentStageIndex(), .ElapsedTime = 100});
    EXPECT_TRUE(hard->IsReadyToStart());

    Tutorials().TryStartTutorial(hard, {}, true);
    Play(1);
    ASSERT_TRUE(Tutorials().IsTutorialActive());
    EXPECT_EQ(hard->TryGetStep(0)->HandTarget->GetValue()->Name(), "Hard");
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(1);
    // Reads the opacity of the whole lesson and not just of its bubble, because its shade has to
    // vanish too.
    auto opacity = [] { return Tutorials().TutorialInstance()->GetComponent<CanvasGroup>()->Alpha(); };
    EXPECT_NE(TopWindow(), nullptr) << "The back key asks whether to leave the game";
    EXPECT_EQ(opacity(), 0) << "The lesson must not darken this question";
    // The second press closes the question, and the lesson must come back by itself, still
    // unfinished.
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(1);
    EXPECT_EQ(opacity(), 1) << "The player hasn't read it yet";
}

TEST_F(Lessons, LeadToATowerUpgradeAfterTheGift) {
    Tutorials().SetAllTutorialFlagsCompleted(false);
    // Starting this lesson also grants its coins, and the upgrade below is bought without the test
    // adding any.
    Tutorials().TryStartTutorial(Assets::Load<TutorialStepList>("data/tutorials/village"), {}, true);
    Play(1);
    Tap(Bar(), "Towers");
    Play(2);
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Upgrade");
    Play(1);
    EXPECT_FALSE(Tutorials().IsTutorialActive());
}

TEST_F(Lessons, EndHintsAtHomeWhenTheMoneyIsGone) {
    for (const char* lesson : {"towers", "equipment", "base"}) {
        Pocket("coins").Set(1000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        GoTo("towers");
        // Makes sure that there is something to upgrade, because the money is to be the only thing
        // that later changes.
        Entities::Tutorials::EnsureUpgradeableTowerAction().Execute();
        Play(1);
        EXPECT_TRUE(Entities::Tutorials::TowerUpgradeEligible().Evaluate());
        GoTo("base");
        Play(1);
        EXPECT_FALSE(Entities::Tutorials::TowerUpgradeEligible().Evaluate()) << "No tower is visible here";
        GoTo("home");
        Tutorials().TryStartTutorial(Assets::Load<TutorialStepList>(std::string("data/tutorials/") + lesson), {}, true);
        Play(1);
        EXPECT_TRUE(Tutorials().IsTutorialActive()) << lesson;
        // Takes away the reason for the hint while it is on the screen. It must end by itself
        // within 0.3 seconds, without any action by the player. The next round fills the pocket
        // again.
        Pocket("coins").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        Play(0.3);
        EXPECT_FALSE(Tutorials().IsTutorialActive()) << lesson;
    }
}

// Tours complete all tutorials, which must not end the lesson that a designer wants to see.
TEST_F(Lessons, StayVisibleInATour) {
    accepted = LogLevel::Warning;  // the tour reports elements below the hand
    Options options;
    options.scene = "Home";
    options.save = device;
    options.tour = {"data/tutorials/towers", "data/tutorials/equipment"};
    Tour tour(options);
    tour.Start();
    std::map<std::string, int> frames;
    // Plays one frame at a time until the tour quits the game by itself, and counts for each
    // lesson the frames in which it was the current one.
    for (; !application->HasQuit(); Play(frame)) {
        if (auto* lesson = Tutorials().CurrentTutorialStepList()) ++frames[lesson->AnalyticsID()];
    }
    // Frames times their length gives seconds: at 1/30 of a second, 61 frames make 2.03 and pass.
    // A lesson that never appeared gets a count of 0 from the map and fails.
    for (const char* lesson : {"towers", "equipment"}) EXPECT_GT(frames[lesson] * frame, 2) << lesson;
    // Starts the game again with the save that the tour has used, to see what it left there.
    Start();
    EXPECT_FALSE(Tutorials().HasAnyUncompletedTutorials()) << "Whoever continues with this save would see them all";
}

// Interrupts all lessons of the content at each of their steps. A lesson that the player hasn't followed must start again later, and its gifts must
// neither be lost nor granted twice.
class InterruptedLessons : public Lessons {
protected:
    // Returns the screen whose task queue repeats the lesson, "night" if a battle does, or "" if nothing starts the lesson again.
    static std::string FindPlace(const std::string& lesson) {
        // The first screen that matches wins. Tasks marked onlyNew don't count, as they wouldn't
        // bring an interrupted lesson back.
        for (const char* place : {"home", "towers", "equipment", "base"}) {
            const Json queue = Content::Read(std::string("data/taskQueues/") + place);
            for (const Json& task : queue["tasks"]) {
                bool isRepeated = task["$type"] == "TutorialTask" && !task.value("onlyNew", false);
                if (isRepeated && std::ranges::count(task["presets"], Json("data/tutorials/" + lesson)) > 0) return place;
            }
        }
        std::string night = Content::Read("scenes/Level").dump() + Content::Read("data/boot/setup").dump();
        // The lesson may be referenced anywhere in these files, so their whole text is searched.
        // The quotes are part of the pattern, so that improve isn't found in improveEquipment.
        return night.find(fmt::format("\"data/tutorials/{}\"", lesson)) == std::string::npos ? "" : "night";
    }
    void Visit(const std::string& place) {
        auto& levels = *AGame::Service<Entities::Level::LevelManager>();
        if (place != "night") return GoTo(place);
        // A night that is still open is kept, because an interruption by the back key doesn't end
        // it. After a kill, a new one is started.
        if (levels.IsLevelOpen()) return;
        auto* stage = AGame::Service<Entities::WorldProgress::WorldManager>()->GetStageDefinition(2, Entities::Level::StageDiffMode::Normal);
        levels.StartLevel(std::make_shared<Entities::Level::StageLevelContext>(stage, 2));
        Play(3);
    }
    // Starts the lesson and finishes all steps before this one. Returns false if the lesson has ended.
    bool Begin(const std::string& lesson, int step) {
        Tutorials().TryStartTutorial(Assets::Load<TutorialStepList>("data/tutorials/" + lesson), {}, true);
        Play(0.3);
        for (int i = 0; i < 20 && Tutorials().IsTutorialActive() && Tutorials().TutorialInstance()->CurrentStepIndex() < step; ++i) {
            Tutorials().TutorialInstance()->InvokeStepFinish();
            Play(0.3);
        }
        // Also false if the lesson has jumped past the step, so callers can rely on standing
        // exactly at it.
        return Tutorials().IsTutorialActive() && Tutorials().TutorialInstance()->CurrentStepIndex() == step;
    }
    // Puts everything that a lesson might give into one string, so that a single comparison covers
    // it and a failure shows which amount differs.
    static std::string Belongings() {
        std::string all = fmt::format("{} coins, {} gems", Pocket("coins").Value(), Pocket("gems").Value());
        for (auto* tower : Entities::Loadout::LoadoutManager::AllTowers()) all += fmt::format(", {} {}", tower->MaterialCount(), tower->Name());
        return all;
    }
    void Interrupt(const std::string& way) {
        if (way == "kill") {
            KillGame();
            Start();
            // The restart brings the queue of the home screen back, so it is suspended as in the
            // constructor of Lessons.
            Greetings().PushSuspend();
            Greetings().CancelExecution();
        } else if (way == "link") {
            AGame::Service<Orvo::DeepLinking::BaseDeepLinkManager>()->OnDeepLinkReceived({{"act", "window"}, {"id", "settings"}});
        } else {
            Input::KeyDown(Key::Escape);
            Input::KeyUp(Key::Escape);
        }
        Play(0.5);
        // The back key or a link may only hide the lesson behind a window. Cancelling it brings
        // all ways to the same state: no lesson and no window.
        if (Tutorials().IsTutorialActive()) Tutorials().CancelCurrentTutorial();
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(0.1);
    }
};

TEST_F(InterruptedLessons, ReturnAndGrantTheirGiftsOnce) {
    frame = 1.0 / 30;
    for (const auto& file : std::filesystem::directory_iterator("content/data/tutorials")) {
        if (file.path().extension() != ".json") continue;
        // The name of the file is the name of the lesson, so new lessons are tested without being
        // listed here.
        std::string lesson = file.path().stem(), place = FindPlace(lesson);
        ASSERT_NE(place, "") << "Nothing repeats the lesson " << lesson;
        std::vector<std::string> ends;  // the flags that prevent another start
        const Json conditions = Content::Read("data/tutorials/" + lesson).value("startConditions", Json::array());
        for (const Json& condition : conditions) {
            // A lesson with this condition starts only while the flag is open, so a completed flag
            // means that the lesson has been followed and won't return.
            if (condition["$type"] == "IsTutorialFlagCompleted" && condition.value("activationRule", "") == "IsFalse")
                ends.push_back(condition["flag"]);
        }
        auto isFollowed = [&] {
            // Looks the flags up on each call, since the game may have been restarted since the
            // last one.
            return std::ranges::any_of(ends, [](const auto& flag) { return Assets::Load<Orvo::Tutorials::TutorialFlag>(flag)->IsCompleted(); });
        };
        std::vector<const char*> ways{"back", "kill"};
        if (place != "night") ways.push_back("link");  // links wait for the end of a night
        for (int step = 0; Assets::Load<TutorialStepList>("data/tutorials/" + lesson)->TryGetStep(step); ++step) {
            for (const char* way : ways) {
                std::string where = fmt::format("{} at step {} of {}", way, step, lesson);
                // Each round starts from open flags and an empty pocket, independent of what the
                // round before has left.
                Tutorials().SetAllTutorialFlagsCompleted(false);
                Pocket("coins").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
                Visit(place);
                // Leaves the loop over the ways and goes on to the next step. Once a lesson counts
                // as followed, it needn't return, so there is nothing to check. At step 0 this is
                // no excuse: the check after the interruption then fails.
                if (!Begin(lesson, step) || (step > 0 && isFollowed())) break;
                std::string given = Belongings();
                Interrupt(way);
                EXPECT_FALSE(isFollowed()) << where;
                // What the lesson has given up to this step must still be there, even after the
                // game was killed.
                EXPECT_EQ(Belongings(), given) << where;
                // Empties the pocket, so that any coins after the second start must come from a
                // repeated gift. If a lesson gives 200, they have been compared above, and now the
                // value must stay 0.
                Pocket("coins").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
                Visit(place);
                EXPECT_TRUE(Begin(lesson, step)) << where;
                EXPECT_EQ(Pocket("coins").Value(), 0) << where << " grants its gift again";
                Tutorials().CancelCurrentTutorial();
                if (place != "night") continue;
                // Ends the battle, so that the next round begins in a new one.
                AGame::Service<Entities::Level::LevelManager>()->CloseLevel();
                Play(2);
            }
        }
    }
}

// The player may leave Home while the last window is still closing. Then new features must not be presented before the player returns.
TEST_F(TheGame, PresentsNewFeaturesOnlyAtHome) {
    auto* greetings = Assets::Load<Orvo::TaskQueue::TaskQueueDefinition>("data/taskQueues/home");
    auto* overlay = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
    auto* settings = Assets::Load<Orvo::View::WindowDefinition>("data/windows/settings");
    greetings->PushSuspend();
    greetings->CancelExecution();
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->SkipAllTutorials();
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(6);
    // Puts a window into the queue while it is suspended, so that there is a last window to close
    // when the greetings run.
    greetings->AddTask(std::make_shared<Orvo::TaskQueue::WindowPopupTask>(25, settings), true);
    GoTo("towers");
    Play(1);
    // Resumes the queue while another screen is open, so that its tasks run after the return to
    // Home.
    greetings->PopSuspend();
    GoTo("home");
    // Waits up to 10 seconds for a window. If one has a Take button, it is tapped, and the wait
    // goes on if no other window is open.
    for (int i = 0; i < 50 && !TopWindow(); ++i) {
        Play(0.2);
        if (TopWindow() && Find(*TopWindow(), "Take")) Tap(*TopWindow(), "Take");
    }
    ASSERT_NE(TopWindow(), nullptr);
    Play(0.5);
    // Closes without the immediate variant used elsewhere, so the window is still closing when the
    // player leaves for the towers in the next line.
    AGame::Service<WindowManager>()->CloseAllWindows();
    GoTo("towers");
    Play(1);
    EXPECT_FALSE(overlay->IsVisible());
    GoTo("home");
    Play(3);
    EXPECT_TRUE(overlay->IsVisible()) << "The new feature is presented after the return to Home";
}

TEST_F(TheGame, EndsTheFirstNightLessonIfTheNightIsLeft) {
    // The game must be gone before its save is deleted. The new start then has no save and begins
    // in the first night, as for a new player.
    application.reset();
    std::filesystem::remove_all(device);
    startsAtHome = false;
    Start();
    Play(2);
    auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>();
    ASSERT_TRUE(tutorials && tutorials->IsTutorialActive());
    AGame::Service<Entities::Level::LevelManager>()->CloseLevel();
    Play(3);
    auto* list = tutorials->CurrentTutorialStepList();
    // Either no lesson or a different one may be active now, so a missing list counts as an empty
    // name.
    EXPECT_NE(list ? list->AnalyticsID() : "", "firstNight");
}

// The start of the battle ends the advice for players who have lost, and triggers the next lesson at the same moment. The next lesson must start all
// the same.
TEST_F(TheGame, StartsTheMovementLessonAfterAdviceOnDefeats) {
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->CancelCurrentTutorial();
    // Two lost runs on the first stage are what brings up the advice, and the result without
    // further values counts as lost.
    for (int lost = 0; lost < 2; ++lost) AGame::Service<Entities::WorldProgress::WorldManager>()->RecordResult({.StageIndex = 0});
    auto lesson = [] {
        auto* list = AGame::Service<Orvo::Tutorials::ITutorialsManager>()->CurrentTutorialStepList();
        return list ? list->AnalyticsID() : "";
    };
    Tap(Home(), "Play", 3);
    EXPECT_EQ(lesson(), "onceMore");
    // One tap ends the advice and starts the battle, and after one second the following lesson
    // must already be the current one.
    Tap(Level(), "Go", 1);
    EXPECT_EQ(lesson(), "warden");
}

// A new player starts the first night, and the game is killed in the middle of it. After the
// restart, the place must count as seen, so this has to be saved before the night is over.
TEST_F(TheGame, DoesNotPresentAPlaceThatThePlayerHasSeen) {
    application.reset();
    std::filesystem::remove_all(device);
    startsAtHome = false;
    Start();
    Play(2);
    Tap(Level(), "Go", 2);
    KillGame();
    Start();
    auto* frontier = Assets::Load<Entities::Features::FeatureDefinition>("data/features/frontier");
    EXPECT_TRUE(AGame::Service<Entities::Features::FeaturesManager>()->HasSeenUnlocked(*frontier));
}

}  // namespace
