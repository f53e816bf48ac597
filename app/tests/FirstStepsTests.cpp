/*
 * Plays the game through simulated touches, keys, links and passing time, then checks which
 * lesson, window or scene results. Tests share the fixture's application, its save directory
 * `device` and the flags startsAtHome and seesIntro, which must be set before the Start() they are
 * meant to influence. Play() lets game time pass, so checks on anything that opens or fades come
 * after it. Tests reach a state either by playing up to it or by writing progress straight into
 * services such as WorldManager. A repeated Start() or Load() shows what has been saved.
 */
#include <nlohmann/json.hpp>

#include "app/tests/TheGame.h"
#include "engine/Screen.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/json/JsonSerializer.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Slider.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/scheduling/taskqueue/TaskQueueDefinition.h"
#include "framework/ui/tutorials/TutorialController.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/widgets/toasts/AInGameNotificationController.h"
#include "game/common/Messages.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/equipment/GemGenerator.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/LoadoutTowerDisplay.h"
#include "game/meta/tutorials/GameActions.h"
#include "game/meta/tutorials/GameReferences.h"
#include "game/meta/tutorials/SceneSearch.h"
#include "game/meta/tutorials/TutorialLoadFinalizer.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "services/deeplinks/LinkSocket.h"
#include "services/news/NewsComponents.h"
#include "services/notifications/FileNotificationDevice.h"

namespace {

using namespace App;

TEST_F(TheGame, StartsTheFirstTutorialsInOrder) {
    using namespace Entities::Loadout;
    // Gives the ID of the running lesson, or an empty text if none runs. It asks for the service
    // at each call instead of keeping a pointer, so it can still be used after Start() has
    // restarted the game.
    auto lesson = [] {
        auto* list = AGame::Service<Orvo::Tutorials::ITutorialsManager>()->CurrentTutorialStepList();
        return list ? list->AnalyticsID() : "";
    };
    EXPECT_EQ(lesson(), "firstStage");
    Tap(Home(), "Settings");
    EXPECT_EQ(Find(*TopWindow(), "Volume")->GetComponent<Slider>()->Value(), 1);
    Tap(*TopWindow(), "Close");
    Tap(Home(), "Play");
    Play(3);
    EXPECT_EQ(lesson(), "");
    Tap(Level(), "Go");
    Play(1.5);
    EXPECT_EQ(lesson(), "warden");
    Vector2 size = Screen::Size();
    Input::TouchDown(1, size * Vector2(0.5f, 0.25f));
    // Drags the finger from the middle to about 70% of the width, in about 20 steps of 1%. Each
    // step gets its own frame, so the game sees a continuous movement instead of one jump.
    for (float aside = 0.5f; aside < 0.7f; aside += 0.01f) {
        Input::TouchMove(1, size * Vector2(aside, 0.25f));
        Play(1.0 / 60);
    }
    Input::TouchUp(1);
    // Waits at most 120 * 0.5 = 60 seconds of game time, but stops as soon as a window opens. The
    // assertion below then tells a timeout from a draft.
    for (int i = 0; i < 120 && !TopWindow(); ++i) Play(0.5);
    Play(1);
    ASSERT_NE(TopWindow(), nullptr) << "The first draft didn't open";
    // The lesson keeps its ID while the draft is open. It only disappears once a card has been
    // chosen.
    EXPECT_EQ(lesson(), "warden");
    Tap(*TopWindow(), "Card(Clone)");
    Play(1);
    EXPECT_EQ(lesson(), "");

    // Wins at once, because the rest of the test only needs what follows a victory.
    Entities::Level::CurrentLevel::Run()->ForceWin();
    Play(5);
    Tap(*TopWindow(), "Leave", 2);
    EXPECT_TRUE(Find(*TopWindow(), "Rank")) << "The first victory grants a rank";
    Tap(*TopWindow(), "Take");
    Play(6);
    EXPECT_EQ(lesson(), "") << "Lessons wait while new chests can be opened";
    Tap(Home(), "Next", 2);
    EXPECT_EQ(lesson(), "towers");
    Tap(Bar(), "Towers");
    Play(2);
    EXPECT_EQ(lesson(), "improve");
    auto cards = Scene::Find("Towers")->Roots().front()->GetComponentsInChildren<LoadoutTowerDisplay>();
    // Finds an unlocked tower that can't be upgraded yet. With an upgradeable tower, the tap on
    // "Upgrade" would succeed even if the lesson granted nothing.
    auto lacksCards = [](const auto* card) {
        return card->TowerDefinition()->IsUnlocked() && !AGame::Service<LoadoutManager>()->CanUpgrade(*card->TowerDefinition());
    };
    Tap((*std::ranges::find_if(cards, lacksCards))->GetObject(), "Body");
    Play(1);
    Tap(*TopWindow(), "Upgrade");
    Play(1);
    EXPECT_EQ(lesson(), "") << "The lesson grants what the chosen tower lacks";
    Start();
    Play(3);
    // Another lesson may run here, or none. Only a repetition of the three completed ones is an
    // error.
    EXPECT_THAT(lesson(), testing::AllOf(testing::Ne("firstStage"), testing::Ne("towers"), testing::Ne("improve")))
        << "Completed lessons must not start again";
}

TEST_F(TheGame, ShowsTheIntroOnlyAtTheFirstStart) {
    // The application ends before its directory is deleted, so that the running game can't write
    // its old state back. The next Start() then finds no save, as on a new device.
    application.reset();
    std::filesystem::remove_all(device);
    startsAtHome = seesIntro = false;
    Start();
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(1);
    EXPECT_NE(Scene::Find("Intro"), nullptr) << "The back key doesn't skip it";
    Start();
    EXPECT_NE(Scene::Find("Intro"), nullptr) << "The player hasn't seen the end";
    Play(2);
    EXPECT_EQ(Entities::Tutorials::FindInScene<Orvo::CustomUI::InGameNotifications::AInGameNotificationController>(), nullptr)
        << "The greeting for returning players must not cover the intro";
    // Corners 0 and 2 lie diagonally opposite each other, so their mean is the centre of the
    // button. For example, (100, 40) and (300, 100) give (200, 70).
    auto corners = RectTransform::Of(*Find(*Scene::Find("Intro")->Roots().front(), "Skip")).WorldCorners();
    // The finger stays down for a whole second before it is lifted, because the button reacts to
    // holding.
    Input::TouchDown(1, Vector2(corners[0] + corners[2]) / 2.f);
    Play(1);
    Input::TouchUp(1);
    Play(2);
    EXPECT_NE(Scene::Find("Level"), nullptr) << "Holding the button skips the intro";
    // Skipping counts as having seen the intro, so this start must not show it again.
    Start();
    EXPECT_EQ(Scene::Find("Intro"), nullptr);
}

// At the first start, Home can't be played yet. So a link must not open it before the first battle has ended.
TEST_F(TheGame, FollowsALinkOnlyAfterTheFirstBattle) {
    using Orvo::DeepLinking::LinkSocket;
    const std::string link = "hexwatch://go?act=window&id=settings";
    // A link can arrive in two ways: it starts the game, or it reaches a game that already runs.
    // Both must wait equally long, so each pass begins with an empty device.
    for (bool comesWithTheStart : {true, false}) {
        application.reset();
        std::filesystem::remove_all(device);
        startsAtHome = seesIntro = false;
        // Must be set before Start(), because this is the link with which the game is launched.
        if (comesWithTheStart) LinkSocket::FirstLink = link;
        Start();
        // True only says that the running game has taken the link. The window itself must not open
        // until the battle is over.
        if (!comesWithTheStart) EXPECT_TRUE(LinkSocket::SendToRunningGame(link));
        Play(5);
        EXPECT_NE(Scene::Find("Intro"), nullptr);
        // Lets the intro run to its end without skipping it, for at most 30 seconds.
        for (int i = 0; i < 60 && Scene::Find("Intro"); ++i) Play(0.5);
        Play(2);
        ASSERT_NE(Scene::Find("Level"), nullptr);
        Tap(Level(), "Go");
        Entities::Level::CurrentLevel::Run()->ForceWin();
        Play(5);
        EndNight();
        // Waits up to 10 seconds for this particular window, since another one may be on top
        // first.
        for (int i = 0; i < 20 && !(TopWindow() && TopWindow()->Name() == "Settings(Clone)"); ++i) Play(0.5);
        ASSERT_NE(TopWindow(), nullptr);
        EXPECT_EQ(TopWindow()->Name(), "Settings(Clone)");
        Tap(*TopWindow(), "Close");
        // Home must be fully visible again after the window that the link opened has been closed.
        EXPECT_EQ(Find(Home(), "Play")->GetComponent<CanvasGroup>()->Alpha(), 1);
    }
}

TEST_F(TheGame, RemindsOnlyOfPlacesThatAreUnlocked) {
    using Orvo::Notifications::FileNotificationDevice;
    // The clock is set before the restart, so that the game already starts on this date.
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 10 / 2025); });  // a date on which a season is running
    StartAgainFromTheBeginning();
    // Stops the queue of windows that Home opens by itself. Otherwise they could get in the way of
    // the places to which the reminders lead.
    auto* greetings = Assets::Load<Orvo::TaskQueue::TaskQueueDefinition>("data/taskQueues/home");
    greetings->PushSuspend();
    greetings->CancelExecution();
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->SkipAllTutorials();
    int followed = 0;
    // The index names the last night completed, and -1 means none. So the loop covers 0 to 8
    // completed nights, which is why the message below prints stage + 1.
    for (int stage = -1; stage < 8; ++stage) {
        AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(stage);
        Play(0.1);
        for (int id = 1; id < 10; ++id) {
            // The reminders are read while the game is paused, as they would wait on a device
            // while the player is away.
            Application::Pause(true);
            // Without a file, "{}" is parsed and "waiting" becomes null. contains() is false for
            // null, so such an ID is skipped like a reminder without a link.
            Json waiting = Json::parse(ReadFile(FileNotificationDevice::FilePath()).value_or("{}"))["waiting"];
            std::string name = std::to_string(id);
            bool hasLink = waiting.contains(name) && waiting[name].value("data", "") != "";
            // The tap comes before the game resumes, as when a player returns by touching the
            // reminder.
            if (hasLink) FileNotificationDevice::Tap(id);
            Application::Pause(false);
            if (!hasLink) continue;
            ++followed;
            Play(1);
            // A message at this point means that the game has answered the link with a notice
            // instead of opening the place.
            EXPECT_EQ(Entities::Tutorials::FindInScene<Entities::Global::MessageController>(), nullptr)
                << "Reminder " << id << " leads to a locked place after " << stage + 1 << " nights";
            Play(3);
        }
    }
    // Without this check, the test would also pass if no reminder carried a link.
    EXPECT_GT(followed, 0);
}

// After a link, Home continues with what the link has interrupted.
TEST_F(TheGame, InterruptsLessonsAtHomeForALinkAndRepeatsThem) {
    using Orvo::DeepLinking::LinkSocket;
    auto lesson = [] {
        auto* list = AGame::Service<Orvo::Tutorials::ITutorialsManager>()->CurrentTutorialStepList();
        return list ? list->AnalyticsID() : "";
    };
    auto follow = [&](const std::string& link) {
        EXPECT_TRUE(LinkSocket::SendToRunningGame("hexwatch://go?act=" + link));
        Play(2);
        return TopWindow() ? TopWindow()->Name() : "";
    };
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(0);
    // Makes a tower upgradeable, which the lessons about towers build on.
    Entities::Tutorials::EnsureUpgradeableTowerAction().Execute();
    Play(1.5);
    GoTo("home");
    Play(5);
    EXPECT_EQ(lesson(), "towers");
    EXPECT_EQ(follow("shop"), "") << "The shop is locked";
    // Neither form of this link opens anything, and the lesson must go on undisturbed.
    EXPECT_EQ(follow("letters"), "");
    EXPECT_EQ(follow("window&id=letters"), "");
    EXPECT_EQ(lesson(), "towers");
    EXPECT_EQ(follow("window&id=settings"), "Settings(Clone)");
    // The window suspends the lesson. It returns only after the window has been closed.
    EXPECT_EQ(lesson(), "");
    Tap(*TopWindow(), "Close", 3);
    EXPECT_EQ(lesson(), "towers");

    // Repeats the check with a link that launches the game, where the window opens before the
    // lesson has begun.
    LinkSocket::FirstLink = "hexwatch://go?act=window&id=settings";
    Start();
    Play(3);
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Close", 3);
    EXPECT_EQ(lesson(), "towers");

    Tap(Bar(), "Towers", 2);
    EXPECT_EQ(lesson(), "improve");
    EXPECT_EQ(follow("shop"), "");
    EXPECT_EQ(follow("window&id=settings"), "") << "The link waits until the player comes Home";
    EXPECT_EQ(lesson(), "improve");
    Tap(Bar(), "Frontier", 3);
    EXPECT_EQ(TopWindow()->Name(), "Settings(Clone)");

    Tap(*TopWindow(), "Close", 3);
    Tap(Bar(), "Towers", 2);
    // Leaves a link waiting outside Home once more, this time so that the restart has to carry it
    // over.
    EXPECT_EQ(follow("window&id=settings"), "");
    Reboot();
    Play(3);
    ASSERT_NE(TopWindow(), nullptr) << "The link must also wait while the game restarts";
    EXPECT_EQ(TopWindow()->Name(), "Settings(Clone)");
}

TEST_F(TheGame, GrantsTheWelcomeGiftOnce) {
    // Reads the number that the bar displays, not the stored amount, so the test also notices a
    // counter that wasn't updated.
    auto shown = [this](std::string_view counter) { return Find(*Find(Bar(), counter), "Amount")->GetComponent<Text>()->GetText(); };
    EXPECT_EQ(shown("Coins"), "250");
    EXPECT_EQ(shown("Gems"), "30");
    Start();
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_EQ(shown("Coins"), "250");
}

TEST_F(TheGame, OpensTheWelcomeGiftAfterThePlayerHasSeenHome) {
    application.reset();
    std::filesystem::remove_all(device);
    Preferences::SetInt("PAConsent", 1);
    // Only loads the game, so that the loop below can observe each frame from the beginning.
    Load();
    // Sums up the time in which Home is the current screen and no change of screens is running.
    // Frames during loading or a transition don't count, because the player can't really see Home
    // in them.
    double seen = 0;
    for (int i = 0; i < 200 && !(Scene::Find("Home") && TopWindow()); ++i) {
        Play(frame);
        // The service can still be null while the game loads.
        auto* screens = AGame::Service<Orvo::View::ScreenManager>();
        if (screens && screens->CurrentScreenID() == "Home" && !screens->IsChanging()) seen += frame;
    }
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_GT(seen, 0.25);
    Play(frame);
    KillGame();  // before the player has closed the window
    Start();
    // The coins must already have been saved when the window opened. Otherwise, closing the game
    // here would lose the gift or grant it a second time.
    EXPECT_EQ(Pocket("coins").Value(), 250);
    EXPECT_FALSE(TopWindow() && Find(*TopWindow(), "Take"));
}

TEST_F(TheGame, AsksForConsentOnceIfThePlayerLeavesTheQuestion) {
    application.reset();
    std::filesystem::remove_all(device);
    Preferences::DeleteAll();
    startsAtHome = false;
    Load();
    Play(2);
    Tap(*TopWindow(), "Accept");
    ASSERT_TRUE(Find(*TopWindow(), "Yes"));
    // The first window has been accepted and doesn't return, but the question is still open and
    // must be asked again.
    Load();  // the game is closed before the player has answered
    Play(2);
    ASSERT_TRUE(TopWindow() && Find(*TopWindow(), "Yes"));
    // Leaving the question with the back key counts as dealing with it, so the third load must not
    // ask again.
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(1);
    EXPECT_FALSE(TopWindow() && Find(*TopWindow(), "Yes"));
    Load();
    Play(2);
    EXPECT_FALSE(TopWindow() && Find(*TopWindow(), "Yes"));
}

TEST_F(TheGame, ShowsOnlyTheWelcomeGiftAfterTheFirstNights) {
    application.reset();
    std::filesystem::remove_all(device);
    startsAtHome = false;
    Start();
    Play(2);
    // Collects the windows of both evenings in order. The comparison at the end therefore fails if
    // another window appears, or if the gift comes twice.
    std::vector<std::string> greetings;
    for (int night = 0; night < 2; ++night) {
        Tap(Level(), "Go");
        Entities::Level::CurrentLevel::Run()->ForceWin();
        Play(5);
        EndNight();
        Play(5);
        // Windows can follow one another, so each is closed with "Take" until none is left.
        while (TopWindow()) {
            greetings.push_back(TopWindow()->Name());
            Tap(*TopWindow(), "Take");
            Play(3);
        }
        EXPECT_FALSE(Find(Home(), "Season")->IsActive());
        Tap(Home(), "Play");
        Play(3);
    }
    EXPECT_EQ(greetings, (std::vector<std::string>{"Claim(Clone)"}));
}

TEST_F(TheGame, TeachesEquipmentAndRunesAfterTheFirstRune) {
    using namespace Entities::Equipment;
    auto lesson = [] {
        auto* list = AGame::Service<Orvo::Tutorials::ITutorialsManager>()->CurrentTutorialStepList();
        return list ? list->AnalyticsID() : "";
    };
    for (int stage = 0; stage < 2; ++stage)
        AGame::Service<Entities::WorldProgress::WorldManager>()->RecordResult({.StageIndex = stage, .IsWin = true, .RemainingHealth = 0.3f});
    // Adds a single rune, which is what makes the lessons about runes possible after the one about
    // equipment.
    AGame::Service<SocketedEquipmentManager>()->AddGem(GemGenerator().TryGenerate());
    Start();
    Play(6);
    Tap(Home(), "Next", 2);  // leaves the new chests
    EXPECT_EQ(lesson(), "equipment");
    Tap(Bar(), "Warden");
    Play(1);
    EXPECT_EQ(lesson(), "improveEquipment");
    StageObject* screen = Scene::Find("Equipment")->Roots().front().get();
    Tap(*Find(*screen, "Hat"), "Improve");
    GoTo("home");  // the hand of the next lesson may cover the bar
    Play(3);
    EXPECT_EQ(lesson(), "runes");
    Tap(Bar(), "Warden");
    Play(1);
    Tap(*Scene::Find("Equipment")->Roots().front(), "Runes");
    Play(0.5);
    StageObject* rune = Entities::Tutorials::InventoryGemCellReference().GetValue();
    ASSERT_NE(rune, nullptr);
    Tap(*rune, "Touch");
    Play(0.5);
    EXPECT_EQ(lesson(), "setRune");
    Tap(*TopWindow(), "SetIn");
    Play(0.5);
    EXPECT_EQ(lesson(), "");
}

TEST_F(TheGame, EndsTheTutorialOfRunesIfThePlayerEquipsOneInAnotherWindow) {
    using namespace Entities::Equipment;
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(1);
    // Marks the lesson about equipment as completed, because it would otherwise come before the
    // one about runes.
    Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/equipment")->SetIsCompleted(true);
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    equipment->AddGem(GemGenerator().TryGenerate());
    Tap(Bar(), "Warden");
    Play(1);
    auto* tutorials = AGame::Service<Orvo::Tutorials::ITutorialsManager>();
    ASSERT_NE(tutorials->CurrentTutorialStepList(), nullptr);
    // Equips the rune through the manager, past the steps of the lesson. The lesson must notice
    // this by itself and end instead of waiting for a touch.
    EXPECT_TRUE(equipment->TryEquipGem(*equipment->AllGems().front()));
    Play(0.5);
    EXPECT_EQ(tutorials->CurrentTutorialStepList(), nullptr);
}

TEST_F(TheGame, StartsANewPlayerInANightAndRefundsUnusedEnergy) {
    auto* flag = Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/firstNight");
    Entities::Tutorials::TutorialLoadFinalizer finalizer(flag);
    int before = Pocket("energy").Value();
    // Opens a folder without content, so that loading the night fails. The real content is opened
    // again before the checks, because the rest of the test needs it.
    Content::Open("nowhere");
    Task<bool> broken = finalizer.TryFinalizeLoad();
    Play(3);
    Content::Open("content");
    ASSERT_TRUE(broken.IsDone());
    EXPECT_FALSE(broken.Result());
    // A failed load must leave no trace: no energy is spent, and the lesson still counts as not
    // completed.
    EXPECT_EQ(Pocket("energy").Value(), before);
    EXPECT_FALSE(flag->IsCompleted());
    // Checks that the failure was reported and clears the text at once, so that this expected
    // error isn't taken for a later one.
    EXPECT_NE(std::exchange(trouble, ""), "");

    startsAtHome = false;
    Start();
    Play(3);
    ASSERT_NE(Scene::Find("Level"), nullptr);
    EXPECT_EQ(Pocket("energy").Value(), before - 5);
    Start();
    Play(3);
    ASSERT_NE(Scene::Find("Level"), nullptr) << "The game begins there again, because the explanation hasn't ended";
    // With 30 energy at first, the first start leaves 25. The second start returns 5 and charges 5
    // again, so 25 remain. Without the refund, it would be 20.
    EXPECT_EQ(Pocket("energy").Value(), before - 5) << "The energy is refunded first, because the night never began";
    EXPECT_TRUE(AGame::Service<Orvo::Tutorials::ITutorialsManager>()->IsTutorialActive());
}

// A touch ends the first lesson and begins the night. The lesson about moving the hero must start at the same time.
TEST_F(TheGame, TeachesMovementWhenTheFirstNightBegins) {
    auto lesson = [] {
        auto* list = AGame::Service<Orvo::Tutorials::ITutorialsManager>()->CurrentTutorialStepList();
        return list ? list->AnalyticsID() : "";
    };
    // The first press opens a window over the night and the second one closes it again.
    auto pressBack = [this] {
        Input::KeyDown(Key::Escape);
        Input::KeyUp(Key::Escape);
        Play(1);
    };
    startsAtHome = false;
    Start();
    Play(3);
    ASSERT_NE(Scene::Find("Level"), nullptr);
    EXPECT_EQ(lesson(), "firstNight");
    pressBack();
    ASSERT_NE(TopWindow(), nullptr);
    pressBack();
    ASSERT_EQ(TopWindow(), nullptr);
    EXPECT_EQ(lesson(), "firstNight") << "A pause must neither start the battle nor end the lesson";
    Input::Tap(Screen::Size() / 2.f);
    Play(1);
    EXPECT_EQ(lesson(), "warden");
}

// The first draft interrupts the lesson about moving the hero if the player hasn't followed it yet.
TEST_F(TheGame, ExplainsTheFirstDraftAndThenMovementAgain) {
    // Gives the text that the player can actually read. It is empty if there is no lesson or no
    // bubble, or if the bubble is completely transparent.
    auto text = [] {
        auto* lesson = AGame::Service<Orvo::Tutorials::TutorialsManager>()->TutorialInstance();
        StageObject* bubble = lesson ? Find(lesson->GetObject(), "Bubble") : nullptr;
        return bubble && bubble->GetComponent<CanvasGroup>()->Alpha() > 0 ? Find(*bubble, "Text")->GetComponent<Text>()->GetText() : "";
    };
    BeginNight();
    std::string movement = text();
    EXPECT_NE(movement, "");
    for (int i = 0; i < 60 && !TopWindow(); ++i) Play(0.5);
    Play(1.5);
    // Some explanation must be visible, and it must differ from the one about movement.
    EXPECT_THAT(text(), testing::AllOf(testing::Ne(""), testing::Ne(movement)));
    Tap(*TopWindow(), "Card(Clone)", 2);
    EXPECT_EQ(text(), movement);
}

// Energy only counts as spent when the night begins. Otherwise, passes would give points for nights that the player leaves before they begin,
// although their energy is returned.
TEST_F(TheGame, CountsEnergyAsSpentOnlyWhenTheNightBegins) {
    UnlockMenu(4);
    Play(1);
    // Closes whatever has opened after the unlocking, so that the tap on "Play" reaches Home.
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    struct Counter : Tracked {
        // Counted is negative for spending, so subtracting it gives a positive sum: a change of -5
        // raises `spent` from 0 to 5.
        void OnChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange& change) { spent -= change.Counted; }
        double spent = 0;
    } counter;
    int before = Pocket("energy").Value();
    Pocket("energy").SignalOnCurrencyChange.AddListener({&counter, &Counter::OnChange});
    Tap(Home(), "Play");
    Play(3);
    EXPECT_EQ(Pocket("energy").Value(), before - 5);
    // The pocket already holds 5 less, but this payment is not counted yet. It is counted when
    // "Go" begins the night.
    EXPECT_EQ(counter.spent, 0);
    Tap(Level(), "Go");
    Play(2);
    EXPECT_EQ(counter.spent, 5);
}

// Many other windows open before the evening window. So this test only evaluates the condition under which the evening window opens.
TEST_F(TheGame, ShowsTheEveningWindowIfEnergyIsTooLowForANight) {
    Json queue = Content::Read("data/taskQueues/home");
    // Looks the task up by its window, so the order of the queue doesn't matter. The default value
    // covers tasks that have no window.
    auto task = std::ranges::find_if(queue["tasks"], [](const Json& task) { return task.value("windowDefinition", "") == "data/windows/evening"; });
    ASSERT_NE(task, queue["tasks"].end());
    JsonSettings asDesignersWrite;
    asDesignersWrite.form = DataForm::Fields;
    // Builds the condition from the game's own data instead of repeating it here, so the test
    // follows changes to that data.
    auto isDue = JsonSerializer(asDesignersWrite).Read<std::shared_ptr<Orvo::Conditions::ICondition>>((*task)["condition"].dump());
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    for (int stage : {8, 12, 25, 45}) {
        world->SetHighestStageIndexCompleted(stage - 1);
        world->SetCurrentStage(world->GetStageInstance(stage));
        // Takes the price from the button on Home, so that the condition is compared with what the
        // player sees for this stage.
        int price = Find(*Find(Home(), "Play"), "Price")->GetComponent<Orvo::Currencies::CurrencyDisplay>()->CurrentAmount().Value();
        // Tests both sides of the limit. At a price of 5, the window isn't due with 5 energy, but
        // it is due with 4.
        Pocket("energy").Set(price, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        EXPECT_FALSE(isDue->Evaluate()) << stage << " costs " << price;
        Pocket("energy").Set(price - 1, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        EXPECT_TRUE(isDue->Evaluate()) << stage << " costs " << price;
    }
    WindowManager::GetWindowDefinitionFromID("evening")->OpenWindow();
    Play(1);
    Application::Pause(true);
    // The energy rises while the game is paused, so the window has to check on resuming whether it
    // still applies.
    Pocket("energy").Set(30, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Application::Pause(false);
    Play(1);
    EXPECT_EQ(TopWindow(), nullptr) << "The window is outdated after a night of sleep";
}

TEST_F(TheGame, GrantsCardsForATutorialAndUnpausesIfItIsCancelled) {
    using namespace Entities::Tutorials;
    auto towers = AGame::Service<Entities::Loadout::LoadoutManager>()->AllUnlockedTowers();
    auto grows = [](const auto* tower) { return AGame::Service<Entities::Loadout::LoadoutManager>()->CanUpgrade(*tower); };
    EXPECT_TRUE(std::ranges::none_of(towers, grows));
    EnsureUpgradeableTowerAction().Execute();
    Play(1.5);
    // Exactly one tower may become upgradeable. More would give the player cards that the lesson
    // doesn't need.
    EXPECT_EQ(std::ranges::count_if(towers, grows), 1);

    Tap(Home(), "Play");
    Play(3);
    Tap(Level(), "Go");
    Play(1.5);
    // Stops the time as a lesson does. If cancelling didn't release this hold, the battle would
    // stand still for good.
    TutorialPause::Hold();
    EXPECT_EQ(Time::Scale(), 0);
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->CancelCurrentTutorial();
    EXPECT_EQ(Time::Scale(), 1) << "Cancelling the lesson resumes the battle";
}

TEST_F(TheGame, ShowsAdviceAfterTwoDefeatsInTheSameNight) {
    using namespace Entities::Level;
    auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>();
    auto* world = AGame::Service<IWorldProgress>();
    UnlockMenu();
    // `lost` is the number of defeats recorded before this attempt. The attempts with 0 and 1 must
    // show no advice, and the one with 2 must show it.
    for (int lost = 0; lost <= 2; ++lost) {
        AGame::Service<LevelManager>()->StartLevel(std::make_shared<StageLevelContext>(world->GetStageDefinition(5, StageDiffMode::Normal), 5));
        Play(4);
        EXPECT_EQ(tutorials->IsTutorialActive(), lost == 2);
        EXPECT_EQ(AGame::Service<SkillManager>()->RequestedSkills().empty(), lost < 2) << "Helpful cards are only requested after two defeats";
        AGame::Service<LevelManager>()->CloseLevel();
        Play(4);
        // Records the defeat by hand, after the checks, so that it counts only from the next
        // attempt on. IsWin isn't set here, unlike for a victory.
        world->RecordResult({.StageIndex = 5});
    }
}

TEST_F(TheGame, UnlocksLightningInTheSecondNight) {
    using namespace Entities::Level;
    auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>();
    auto* levels = AGame::Service<LevelManager>();
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    for (int night : {0, 1}) {
        levels->StartLevel(std::make_shared<StageLevelContext>(world->GetStageDefinition(night, StageDiffMode::Normal), night));
        Play(3);
        Tap(Level(), "Go");
        Play(1);
        EXPECT_EQ(Find(Level(), "Boost")->Children().front()->IsActive(), night == 1);
        // Stays in the second night, because the draft and the lesson below take place there.
        if (night == 1) break;
        levels->CloseLevel();
        Play(4);
        // Completing the night with index 0 opens the one with index 1.
        world->SetHighestStageIndexCompleted(0);
    }
    for (int i = 0; i < 40 && !TopWindow(); ++i) Play(0.5);
    Play(1);
    Tap(*TopWindow(), "Card(Clone)");
    Play(3);
    ASSERT_TRUE(tutorials->IsTutorialActive());
    EXPECT_EQ(tutorials->CurrentTutorialStepList()->AnalyticsID(), "lightning");
    EXPECT_EQ(tutorials->TutorialInstance()->CurrentStep()->StepName, "Hold") << "The lesson continues after the draft";
}

TEST_F(TheGame, ExplainsAbilitiesWhenTheHeroLosesHealth) {
    using namespace Entities::Level;
    auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>();
    auto* levels = AGame::Service<LevelManager>();
    UnlockMenu();
    // Marks the lesson about lightning as completed, so that it can't run in place of the one
    // tested here.
    tutorials->SetTutorialFlagCompleted(*Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/lightning"), true);
    levels->StartLevel(std::make_shared<StageLevelContext>(AGame::Service<IWorldProgress>()->GetStageDefinition(2, StageDiffMode::Normal)));
    Play(3);
    StageObject& level = Level();
    // Kept in a variable until the test ends, so that no draft interrupts the 16 seconds of battle
    // or covers the lesson.
    auto quiet = AGame::Service<SkillManager>()->BlockSkillChoice();
    Tap(level, "Go");
    Play(16);
    Tap(level, "Pause");
    PlayerController& warden = *CurrentLevel::Run()->Player();
    // Takes half of the health while the pause window is open, so the reason for the lesson arises
    // at a moment when it must not start yet.
    warden.TakeDamage(warden.MaxHealth() * 0.5f);
    Play(1);
    EXPECT_FALSE(tutorials->IsTutorialActive()) << "The lesson waits until the window is closed";
    Tap(*TopWindow(), "GoOn");
    Play(1);
    ASSERT_TRUE(tutorials->IsTutorialActive());
    EXPECT_EQ(tutorials->CurrentTutorialStepList()->AnalyticsID(), "ability");
    Tap(level, "Ability(Clone)");
    EXPECT_FALSE(tutorials->IsTutorialActive()) << "Using the ability completes the lesson";
}

TEST_F(TheGame, RestoresTheCloudSaveIfLocalFilesAreLost) {
    Pocket("stardust").Add(1, Orvo::Saving::DirtyFlag::OnEndOfFrame);  // the gift is only uploaded together with progress
    Play(0.1);
    // Pausing gives the game the occasion to save and upload before it is closed.
    Application::Pause(true);
    Application::Pause(false);
    Play(0.2);
    application.reset();
    // Deletes everything but the cloud save and the sessions, as if the game had been installed
    // anew.
    for (const auto& file : std::filesystem::directory_iterator(device)) {
        if (file.path().filename() != "cloud.json" && file.path().filename() != "sessions") std::filesystem::remove_all(file);
    }
    Start();
    EXPECT_EQ(TopWindow(), nullptr) << "The welcome gift must not be granted again";
    // The 250 coins can only come from the cloud save, because no window has granted them. A
    // second gift on top would show more.
    EXPECT_EQ(Find(*Find(Bar(), "Coins"), "Amount")->GetComponent<Text>()->GetText(), "250");
}

}  // namespace
