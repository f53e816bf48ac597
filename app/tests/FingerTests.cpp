/*
 * Plays the game with a simulated finger and back key, then checks windows, scenes, balances and
 * saved state. The fixture's constructor loads the game and takes the first gift, so a test begins
 * at home with 250 coins and 30 gems unless it wipes the device folder. Tap looks up an object by
 * name under a root such as Home, Bar, Shop or TopWindow, touches its middle and lets some seconds
 * pass. Calling Start again loads the game anew on the same folder, which shows what was saved;
 * services and objects must be looked up again after it. Where a state would take many nights to
 * reach, tests set it through the services.
 */
#include "app/tests/GameTest.h"
#include "engine/Screen.h"
#include "engine/content/Files.h"
#include "engine/content/Preferences.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/scene/CameraService.h"
#include "framework/stats/control_expressions/ControlExpressionsManager.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/tutorials/TutorialReferences.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/saving/variables/DevicePrefsVariables.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "game/level/abilities/ActiveAbilities.h"
#include "game/level/flow/EnemySpawnerController.h"
#include "game/level/lifecycle/LevelManager.h"
#include "game/level/lifecycle/LevelSceneHandler.h"
#include "game/level/run/RunInstance.h"
#include "game/level/run/StageLevelContext.h"
#include "game/level/skills/SkillManager.h"
#include "game/level/stages/IWorldProgress.h"
#include "game/level/states/LevelStateController.h"
#include "game/level/towers/TowerMerger.h"
#include "game/level/towers/TowersManager.h"
#include "game/level/ui/MagicButton.h"
#include "game/level/units/EnemyController.h"
#include "game/level/units/EnemyDefinition.h"
#include "game/level/units/PlayerController.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/equipment/EquipmentDisplays.h"
#include "game/meta/equipment/GemWish.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/Armory.h"
#include "game/meta/loadout/Bag.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/LoadoutScreen.h"
#include "game/meta/loadout/LoadoutTowerDisplay.h"
#include "game/meta/profile/IProfileManager.h"
#include "game/meta/profile/ProfileCosmeticViews.h"
#include "game/meta/skins/SkinRewards.h"
#include "game/meta/skins/heroes/HeroSkins.h"
#include "game/meta/tutorials/GameActions.h"
#include "game/meta/tutorials/GameReferences.h"
#include "game/meta/tutorials/TutorialLoadFinalizer.h"
#include "game/meta/world/StageSelectorScrollView.h"
#include "game/meta/world/WorldManager.h"
#include "game/startup/Messages.h"
#include "game/startup/Navigation.h"
#include "game/startup/ViewExtensions.h"
#include "liveops/board/BoardEventModule.h"
#include "liveops/challenges/ChallengeEntryCostModule.h"
#include "liveops/challenges/ChallengeScores.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/challenges/TrialCardModule.h"
#include "liveops/leaderboards/LeaderboardDefinition.h"
#include "liveops/notifications/NotificationGroups.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/shop/StageOffers.h"
#include "liveops/offers/SkinOffer.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestCategory.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/placements/MonetizationManager.h"
#include "services/ads/skips/SkipitsManager.h"
#include "services/analytics/AAnalyticsImplementation.h"
#include "services/news/INewsFeed.h"
#include "services/news/NewsComponents.h"
#include "services/news/NewsManager.h"
#include "services/notifications/FileNotificationDevice.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/LocalStore.h"
#include "services/purchasing/stores/StoreDevice.h"

namespace {

using namespace Engine;
using Orvo::Core::AGame;
using Orvo::View::WindowManager;

// A finger, and the game as players get it.
class TheGame : public App::GameTest {
protected:
    // The order counts: the preference must be there before the game loads, and TakeGift needs the
    // window that is open once Start returns. A test that wants an untouched new player resets the
    // application, deletes the device folder and calls Start itself, so that no gift has been
    // taken for it.
    TheGame() : GameTest("the-game") {
        Preferences::SetInt("PAConsent", 1);  // he allows it
        Start();
        TakeGift();
    }

    // Loads the game and lets it run until it can be touched. With startsAtHome it returns after
    // two seconds. Without it, the opening questions are answered and the intro may follow: if
    // seesIntro is set, the last loop waits until the scene Intro is gone, otherwise the intro is
    // left running for the caller.
    void Start() {
        Load();
        Play(2);
        if (startsAtHome) return;
        // An answer is tapped just when the top window has a button of that name. On a later start
        // nothing is asked, and an unconditional Tap would then report a failure for the missing
        // object.
        for (const char* answer : {"Accept", "Yes"}) {  // asked once
            if (TopWindow() && Find(*TopWindow(), answer)) Tap(*TopWindow(), answer);
        }
        Play(1.5);
        while (seesIntro && Scene::Find("Intro")) Play(0.5);
    }
    // What the game would still save as it ends is lost.
    void PullThePlug() {
        // The copy lies beside the device folder and not inside it, so the recursive walk below
        // can't run into its own output. A copy left by an earlier call is removed first, because
        // copy_file fails if its target exists.
        std::filesystem::path saved = device.string() + "-saved";
        std::filesystem::remove_all(saved);
        for (const auto& file : std::filesystem::recursive_directory_iterator(device)) {
            // Folders come back through create_directories, so an empty one is not kept. Other
            // entries, such as a socket, are passed over because copy_file can't handle them.
            if (!file.is_regular_file()) continue;
            std::filesystem::path copy = saved / std::filesystem::relative(file.path(), device);
            std::filesystem::create_directories(copy.parent_path());
            std::filesystem::copy_file(file.path(), copy);
        }
        // The copy must be finished before this line. Ending the application may still write to
        // the device folder, and this late state is thrown away when the folder is deleted and the
        // copy takes its name. The caller has no running game afterwards and must call Start.
        application.reset();
        std::filesystem::remove_all(device);
        std::filesystem::rename(saved, device);
    }
    // There is none on some days.
    void BeginInASeason() {
        // The function returns the same midnight whenever it is asked, so the date stands still
        // however long a test plays. It is set before Start, so the game already loads on that
        // day, and KnowTheWay comes last because it needs the services of the loaded game.
        Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 10 / 2025); });
        Start();
        KnowTheWay();
    }
    // Home shows one thing after another, and the bar opens one screen after another.
    void KnowTheWay(int stage = 4) {
        // Stage indices begin at 0, so the default of 4 means that five nights are won. The
        // features are evaluated again at once, since the progress was set directly and no battle
        // ended, and the short Play gives the screens a few frames to follow.
        AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(stage);
        Entities::Features::FeatureDefinitionsProvider::ReevaluateAllFeatures();
        Play(0.1);
    }
    // Searches depth first and begins with the root itself, so the first match in the order of the
    // children wins. Inactive objects are found too, which is why tests ask for IsActive
    // separately. Where a name occurs several times, such as Improve, the callers narrow the
    // search: first Coat, then Improve below it. The result is null if nothing has the name, so
    // the outer object of such a nested search must exist.
    static StageObject* Find(const StageObject& root, std::string_view name) {
        if (root.Name() == name) return const_cast<StageObject*>(&root);
        for (const auto& child : root.Children()) {
            if (StageObject* found = Find(*child, name)) return found;
        }
        return nullptr;
    }
    // Touches a point of the screen, not the object, so whatever lies on top there gets the touch.
    // The middle is half the sum of two opposite corners: (100, 200) and (300, 260) give (200,
    // 230). Then the game runs for the given seconds, half a second by default. If the object is
    // missing, ASSERT_NE leaves just this function with a failure and the calling test goes on.
    void Tap(const StageObject& root, std::string_view name, double seen = 0.5) {
        StageObject* object = Find(root, name);
        ASSERT_NE(object, nullptr) << name;
        auto corners = RectTransform::Of(*object).WorldCorners();
        Input::Tap(Vector2(corners[0] + corners[2]) / 2.f);
        Play(seen);
    }
    // What is to be seen there, a line for each thing.
    static void Describe(const StageObject& object, const std::string& indent, std::string& into) {
        // An inactive object hides everything below it, so its children are left out as well. This
        // makes the text comparable with what a player sees, and two spaces per level keep the
        // structure in it.
        if (!object.IsActive()) return;
        auto* text = object.GetComponent<Text>();
        into += indent + object.Name() + (text ? ": " + text->GetText() : "") + "\n";
        for (const auto& child : object.Children()) Describe(*child, indent + "  ", into);
    }
    // Two things follow one another here: the window with the gift, then the overlay that presents
    // the first place. Take gets half a second from Tap and another 1.5 before the overlay is
    // expected. The overlay has to be dismissed as well, because it would take the touches meant
    // for home.
    void TakeGift() {
        ASSERT_NE(TopWindow(), nullptr) << "There is something for every new player";
        Tap(*TopWindow(), "Take");
        Play(1.5);
        auto* unlock = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
        ASSERT_TRUE(unlock->IsVisible()) << "The way to the frontier opens";
        Tap(unlock->GetObject(), "Continue");
        Play(1);
    }
    // Home presents each place that has opened, and waits for a touch.
    void SeeWhatOpened() {
        // Ten rounds of at least one second are played even if the overlay is hidden in some of
        // them, because the next place may be presented after a pause. Stopping at the first gap
        // could leave a later overlay on top of home.
        auto* unlock = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
        for (int i = 0; i < 10; ++i) {
            if (unlock->IsVisible()) Tap(unlock->GetObject(), "Continue");
            Play(1);
        }
    }
    // The scene is looked up on each call, so the result is right after a new Start or after a
    // battle. Home must be loaded, since the result of Scene::Find is dereferenced here.
    StageObject& Home() { return *Scene::Find("Home")->Roots().front(); }
    // That leads from screen to screen.
    StageObject& Bar() { return AGame::Service<Entities::Global::ViewExtensions>()->Navigation()->GetObject(); }
    // However few nights he has won.
    void GoTo(const std::string& screen) {
        // Asks the screen manager directly instead of tapping on the bar, so this also works for a
        // screen that the bar still keeps closed.
        AGame::Service<Orvo::View::ScreenManager>()->ChangeScreen(*Assets::Load<Orvo::View::ScreenDefinition>("data/screens/" + screen));
        Play(0.5);
    }
    // Returns null if no window is open, and tests use this to check that one has closed. The
    // object belongs to its window, so most tests ask again after a tap instead of keeping the
    // pointer.
    StageObject* TopWindow() {
        auto* window = AGame::Service<WindowManager>()->GetTopWindow();
        return window ? &window->GetWindowController()->GetObject() : nullptr;
    }

    // Whether it is a screen or a window.
    StageObject& Shop() { return TopWindow() ? *TopWindow() : *Scene::Find("Shop")->Roots().front(); }

    // Start reads this just when startsAtHome is false, since it returns earlier otherwise.
    bool seesIntro = true;  // to its end
};

// Follows the lessons in their order: firstStage at home, warden in battle, then towers and
// improve after the first victory. The ID is compared before and after the deed that should end a
// lesson, so a lesson that ends too early or lingers is noticed at that step.
TEST_F(TheGame, LeadsANewPlayerThroughHisFirstEvening) {
    using namespace Entities::Loadout;
    // The list is null between two lessons, so it is checked before its ID is read. The service is
    // fetched within the function because the same function is used again after Start.
    auto lesson = [] {
        auto* list = AGame::Service<Orvo::Tutorials::ITutorialsManager>()->CurrentTutorialStepList();
        return list ? list->AnalyticsID() : "";
    };
    EXPECT_EQ(lesson(), "firstStage");
    Tap(Home(), "Settings");
    EXPECT_EQ(Find(*TopWindow(), "Volume")->GetComponent<Slider>()->Value(), 1);
    Tap(*TopWindow(), "Done");
    Tap(Home(), "Play");
    Play(3);
    EXPECT_EQ(lesson(), "");
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(1.5);
    EXPECT_EQ(lesson(), "warden");
    Vector2 size = Screen::Size();
    // This lesson wants a drag, which Tap can't give. The finger goes down in the middle of the
    // width at a quarter of the height and moves aside by a hundredth of the width per frame,
    // about twenty steps from 0.5 to 0.7. One frame is played after each step, so the game sees a
    // movement and not a jump.
    Input::TouchDown(1, size * Vector2(0.5f, 0.25f));
    for (float aside = 0.5f; aside < 0.7f; aside += 0.01f) {
        Input::TouchMove(1, size * Vector2(aside, 0.25f));
        Play(1.0 / 60);
    }
    Input::TouchUp(1);
    // The first draft comes at no fixed moment, so it is awaited in steps of half a second, for 60
    // seconds at most. The extra second below lets the window settle before a card is touched.
    for (int i = 0; i < 120 && !TopWindow(); ++i) Play(0.5);
    Play(1);
    ASSERT_NE(TopWindow(), nullptr) << "There is a first draft";
    EXPECT_EQ(lesson(), "warden");
    Tap(*TopWindow(), "Card(Clone)");
    Play(1);
    EXPECT_EQ(lesson(), "");

    // Wins at once instead of playing the remaining waves. The lines below need what follows a
    // victory: progress in the season's pass, the window to leave, and another window at home.
    AGame::Service<Entities::Level::LevelManager>()->CurrentRunInstance()->ForceWin();
    Play(5);
    EXPECT_GT(AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>()->CurrentTier(),
              0);
    Tap(*TopWindow(), "Leave");
    Play(6);
    ASSERT_NE(TopWindow(), nullptr) << "The first victory makes him known";
    Tap(*TopWindow(), "Take");
    Play(2);
    EXPECT_EQ(lesson(), "towers");
    Tap(Bar(), "Towers");
    Play(2);
    EXPECT_EQ(lesson(), "improve");
    auto cards = Scene::Find("Towers")->Roots().front()->GetComponentsInChildren<LoadoutTowerDisplay>();
    auto grows = [](const auto* card) { return AGame::Service<LoadoutManager>()->CanUpgrade(*card->TowerDefinition()); };
    // At least one card must be able to grow here, because the result of find_if is dereferenced
    // directly. Its place in the list doesn't matter.
    Tap((*std::ranges::find_if(cards, grows))->GetObject(), "Body");
    Tap(*TopWindow(), "Upgrade");
    Play(1);
    EXPECT_EQ(lesson(), "");
    // A second load on the same device must not repeat a finished lesson, so this checks that the
    // lessons' progress was saved and not just kept in memory.
    Start();
    Play(3);
    EXPECT_EQ(lesson(), "") << "He knows it all";
}

TEST_F(TheGame, TellsANewPlayerOnceWhatItIsAbout) {
    // The constructor has already made this player a known one, so he is wiped out. The
    // application must end before its folder is deleted, otherwise it could write files into it
    // again. Both flags must be set before Start reads them.
    application.reset();
    std::filesystem::remove_all(device);
    startsAtHome = seesIntro = false;
    Start();
    auto corners = RectTransform::Of(*Find(*Scene::Find("Intro")->Roots().front(), "Skip")).WorldCorners();
    // The button wants to be held, and Tap would lift the finger at once. So the touch goes down,
    // stays for one second of play and goes up again under the same finger number.
    Input::TouchDown(1, Vector2(corners[0] + corners[2]) / 2.f);
    Play(1);
    Input::TouchUp(1);
    Play(2);
    EXPECT_NE(Scene::Find("Level"), nullptr) << "He has held the button";
    // seesIntro is still false, so Start would leave a running intro where it is. That it isn't
    // found therefore means that it didn't begin, and not that somebody waited for its end.
    Start();
    EXPECT_EQ(Scene::Find("Intro"), nullptr);
}

TEST_F(TheGame, GreetsANewPlayerWithOneThingAtATime) {
    application.reset();
    std::filesystem::remove_all(device);
    startsAtHome = false;
    Start();
    Play(2);
    // Collects the windows that home opens over two nights. The comparison at the end covers
    // names, order and number at once: a window that comes twice, too early or in addition to the
    // others makes the lists differ.
    std::vector<std::string> greetings;
    for (int night = 0; night < 2; ++night) {
        Tap(*Scene::Find("Level")->Roots().front(), "Go");
        AGame::Service<Entities::Level::LevelManager>()->CurrentRunInstance()->ForceWin();
        Play(5);
        Tap(*TopWindow(), "Leave");
        Play(5);
        // After Take there are 3.5 seconds for the next window to open. The loop ends when none
        // has come by then, so it gathers a whole series of greetings without knowing its length.
        while (TopWindow()) {
            greetings.push_back(TopWindow()->Name());
            Tap(*TopWindow(), "Take");
            Play(3);
        }
        EXPECT_FALSE(Find(Home(), "Season")->IsActive());
        Tap(Home(), "Play");
        Play(3);
    }
    EXPECT_EQ(greetings, (std::vector<std::string>{"LevelUp(Clone)", "Claim(Clone)"}));
}

TEST_F(TheGame, HasADiceBoardThatPaysWhatTheDiceShow) {
    // The date is fixed on a day on which the dice board runs. The game was already loaded by the
    // constructor on the real date, so it has to be started again under the new clock.
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::December / 22 / 2026); });
    Start();
    KnowTheWay();
    Play(1);
    auto dice = [] {
        auto* currency = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/dice");
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(currency)->Value();
    };
    EXPECT_EQ(dice(), 10);
    EXPECT_EQ(Assets::Load<Orvo::Saving::PersistentIntVariable>("data/quests/openingSave")->GetValue(), 1) << "Quests opened on his first day";
    Tap(*Find(Home(), "Round"), "Button");
    Play(1);
    // The step brings five dice, so the balance goes from 10 to 15. It is checked after the reward
    // window is closed.
    Tap(*TopWindow(), "Step(Clone)");  // the first day's
    Play(1);
    Tap(*TopWindow(), "Take");
    Play(2);
    EXPECT_EQ(dice(), 15);
    Tap(*TopWindow(), "Done");
    Play(1);
    // This pointer belongs to the running game. After the Start further down it is fetched once
    // more before the saved position is read.
    auto* board = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetModule<Entities::Seasonality::BoardEventModule>();
    StageObject& window = *TopWindow();
    // Measures how far the token is from the tile on which the board says it stands. Dividing by
    // the tile's scale gives the tile's own units, so the limits of 50 and 100 hold on a screen of
    // any size: 60 units apart at a scale of 0.5 count as 120.
    auto distance = [&] {
        StageObject& tile = *Find(window, "Tile " + std::to_string(board->CurrentBoardPosition()));
        return glm::distance(Find(window, "Token")->GetTransform().Position(), tile.GetTransform().Position()) / tile.GetTransform().LossyScale().x;
    };
    // The board's position is already that of the goal while the dice are still rolling. That is
    // why the distance must be large half a second after this tap and small after Skip.
    Tap(window, "Roll");
    EXPECT_GT(distance(), 100) << "The dice are in the air";
    Tap(window, "Skip");
    // The token is checked ten times over about three seconds. A single check right after Skip
    // would miss an animation that goes on and pulls the token away again.
    for (int i = 0; i < 10; ++i) {
        EXPECT_LT(distance(), 50) << "It is where it goes, and stays there";
        Play(0.3);
    }
    Tap(*TopWindow(), "Take");
    Play(1);
    Tap(window, "Roll");
    // This time nothing is skipped. For two seconds the token's height is compared with the lower
    // edge of the panel, so a token that drops out of the window on its way is noticed.
    for (int i = 0; i < 20; ++i) {
        Vector3 place = Find(window, "Token")->GetTransform().Position();
        EXPECT_TRUE(RectTransform::Of(*Find(window, "Panel")).WorldCorners()[0].y < place.y) << "It walks on the board";
        Play(0.1);
    }
    int position = board->CurrentBoardPosition();
    EXPECT_NE(position, 0);
    Start();  // the plug is pulled while the token walks
    Play(3);
    board = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetModule<Entities::Seasonality::BoardEventModule>();
    // The roll counts from the moment it is made and not from the end of the walk. So the position
    // that was read while the token was moving must be the one found after loading.
    EXPECT_EQ(board->SaveData()->CurrentBoardPosition(), position);
    Assets::Load<Orvo::QuestSystem::AQuestDefinition>("data/quests/round/rolls")->Navigate();
    Play(1);
    EXPECT_TRUE(TopWindow() && TopWindow()->Name() == "Board(Clone)") << "That is where dice are rolled";
}

// From its first day to its last. Each day one roll is seen to its end, and the plug is pulled after another, a little later each time.
TEST_F(TheGame, PaysEachRollOnceUntilTheRoundIsOver) {
    using Entities::Seasonality::BoardRollEvent;
    // Adds up what the rolls announce. The object lives outside the game and outlasts each
    // restart, so its sum is what the player should own at any point of the round. The balance is
    // compared with it: a smaller balance means that a roll was lost, a larger one that it was
    // paid twice.
    struct Rolls : Tracked {
        void Hear(const BoardRollEvent& event) { ++count, steps += event.ProgressGained; }
        int count = 0, steps = 0;
    } rolls;
    auto steps = [] {
        auto* currency = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/steps");
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(currency)->Value();
    };
    // The day is captured by value, because the clock is asked long after setDay has returned.
    auto setDay = [](int day) { Time::SetWallClock([day] { return std::chrono::sys_days(std::chrono::December / day / 2026); }); };
    auto open = [&] {
        Start();
        KnowTheWay();
        // The listener is registered again after each Start, because the event aggregator is
        // fetched from the game that was just loaded. The two greetings are closed without a look
        // so that the button on home can be reached.
        AGame::GlobalEventAggregator().Register<BoardRollEvent>({&rolls, &Rolls::Hear});
        for (int greeting = 0; greeting < 2; ++greeting) {
            Play(1);
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        }
        Tap(*Find(Home(), "Round"), "Button");
        Play(1);
        // Up to five windows may lie between the button and the board. Each is answered with Take
        // if that button is active and with Done otherwise, so the loop works on days with and
        // without a gift.
        for (int i = 0; i < 5 && TopWindow()->Name() != "Board(Clone)"; ++i) {  // the day's gift
            StageObject* take = Find(*TopWindow(), "Take");
            Tap(*TopWindow(), take && take->IsActive() ? "Take" : "Done");
            Play(1.5);
        }
        ASSERT_EQ(TopWindow()->Name(), "Board(Clone)");
    };
    // The balance of steps must begin at zero like the counter in rolls, so the player from the
    // constructor is removed.
    application.reset();
    std::filesystem::remove_all(device);
    // This is also the shortest time a roll is given below: on the first day the plug is pulled
    // one frame, a twentieth of a second, after the tap.
    frame = 1.0 / 20;
    for (int day = 21; day < 28; ++day) {
        SCOPED_TRACE(day);
        setDay(day);
        open();
        // Checks the roll that was interrupted on the day before. Its steps must have been paid
        // exactly once, although the game ended somewhere within its animation.
        EXPECT_EQ(steps(), rolls.steps);
        Tap(*TopWindow(), "Roll");
        // The first roll is seen to its end. For up to ten seconds the loop waits for another
        // window to cover the board, and the next loop takes what is in such windows until the
        // board is on top again.
        for (int i = 0; i < 20 && TopWindow()->Name() == "Board(Clone)"; ++i) Play(0.5);
        for (int i = 0; i < 5 && TopWindow()->Name() != "Board(Clone)"; ++i) Tap(*TopWindow(), "Take", 1);  // there may be something in it
        EXPECT_EQ(steps(), rolls.steps);
        Tap(*TopWindow(), "Roll", frame);
        // The moment moves on by 0.8 seconds a day: 0 on the 21st, 0.8 on the 22nd and 4.8 on the
        // 27th. So the plug is pulled in different phases of the throw and the walk.
        Play((day - 21) * 0.8);
        // Two rolls a day make 2 on the 21st and 14 on the 27th. The second one is counted
        // although its animation hasn't ended, so the event comes with the throw.
        EXPECT_EQ(rolls.count, 2 * (day - 20));
        PullThePlug();
    }
    // The clock still shows the 27th here, so this looks at the last interrupted roll. Only then
    // does the day change, while the board is open, which tests the end of the round in a running
    // game.
    open();
    EXPECT_EQ(steps(), rolls.steps);
    setDay(28);
    Play(2);
    ASSERT_EQ(TopWindow()->Name(), "Board(Clone)") << "This day brings nothing any more";
    EXPECT_TRUE(Find(*TopWindow(), "Over")->Children().front()->IsActive()) << "Nobody rolls any more";
    EXPECT_EQ(steps(), rolls.steps);
    auto isLeft = [](const auto& letter) { return letter->ID().starts_with("nightRound"); };
    // The comparison on the right gives 0 or 1, and this is the expected number of letters. With
    // 480 steps no letter may be there, with 512 exactly one.
    EXPECT_EQ(std::ranges::count_if(AGame::Service<Orvo::News::NewsManager>()->NewsInstances(), isLeft), rolls.steps >= 500);
}

TEST_F(TheGame, HasAChallengeThatGoesOnWhereThePlayerFell) {
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::December / 22 / 2026); });
    Start();
    KnowTheWay();
    Play(1);
    Tap(*Find(Home(), "Challenges"), "Button");
    Play(1);
    Tap(*TopWindow(), "Entry(Clone)");
    Play(1);
    Tap(*TopWindow(), "Done");  // what it is about
    Play(1);
    auto challenge = [] { return AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Entities::Seasonality::CheckpointChallengeModule>(); };
    // The module is fetched while the challenge is active and asked once more after the battle has
    // opened.
    auto* attempts = challenge()->TryGetModule<Entities::Seasonality::ChallengeEntryCostModule>();
    Tap(*TopWindow(), "Play");
    // Play has already been tapped, and home is still there to be touched while the battle opens.
    // This tap must neither disturb the start nor change the count of attempts checked below.
    Tap(Home(), "Challenges");  // a second tap
    Play(4);
    EXPECT_EQ(attempts->RemainingAttempts(), 2);
    auto run = [] { return AGame::Service<Entities::Level::LevelManager>()->CurrentRunInstance(); };
    // One answer may lead straight to another draft, so cards are tapped until no window is left.
    // The limit of 20 keeps a window that doesn't close from holding up the test for ever.
    auto answerDrafts = [&] {
        for (int i = 0; i < 20 && TopWindow(); ++i) {
            Tap(*TopWindow(), "Card(Clone)");
            Play(1.5);
        }
    };
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(1);
    answerDrafts();
    // The low health is the mark that is followed to the next floor. There it must still be below
    // 40: the player may have recovered a little, but he doesn't begin again at full health.
    run()->Player()->OverrideHealth(20);
    run()->ForceWin();
    Play(6);
    EXPECT_EQ(run()->LevelContext().StageNumber(), 2) << "The next floor comes by itself";
    EXPECT_LT(run()->Player()->CurrentHealth(), 40);
    answerDrafts();
    EXPECT_GE(run()->CurrentSkills().size(), 3u);
    // Adds a skill directly and without drafting it, so the run has at least four when it is given
    // up and there is something to choose from afterwards.
    auto* slayer = Assets::Load<Entities::Level::ASkillDefinition>("data/skills/giantSlayer");
    AGame::Service<Entities::Level::SkillManager>()->AddSkill(slayer->TryGenerateSkillInstance(nullptr), false);
    run()->Surrender();
    Play(4);
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Leave");
    Play(6);
    // The index counts floors from 0. The first floor was won and the second given up, so the
    // challenge goes on at index 1 and not at the beginning.
    EXPECT_EQ(challenge()->CurrentStageIndex(), 1);
    ASSERT_EQ(TopWindow()->Name(), "TrialCardChoice(Clone)");
    Tap(*TopWindow(), "Card(Clone)");
    Play(3);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(TopWindow()->Name(), "Challenge(Clone)") << "Where he sees how far he is";
    const auto& kept = challenge()->TryGetModule<Entities::Seasonality::TrialCardModule>()->StoredCards();
    ASSERT_EQ(kept.size(), 1u);
    Tap(*TopWindow(), "Play");
    Play(4);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(1);
    // The new run has skill objects of its own, so definitions are compared and not pointers to
    // instances. The count must be exactly 1, because a card that is handed out twice would be as
    // wrong as a missing one.
    auto has = [&](const auto& skill) { return skill->Definition() == kept.front()->Definition(); };
    EXPECT_EQ(std::ranges::count_if(run()->CurrentSkills(), has), 1) << "He has the card from the start";
}

TEST_F(TheGame, KnowsHowMuchOfTheOgreWasFelledHoweverTheFightEnds) {
    using namespace Entities::Level;
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 5 / 2027); });
    // Several challenges can be active at once, so this one is asked for by its ID. It is looked
    // up on each call because the loop below loads the game four times.
    auto challenge = [] {
        auto* id = Assets::Load<Orvo::Seasonality::SeasonModuleID>("data/challenges/modules/ogre");
        return AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveUniqueModule<Entities::Seasonality::CheckpointChallengeModule>(id);
    };
    // The score adds up over all fights on this device. That is why the loop keeps the last value
    // in before and compares the difference, not the total.
    auto score = [&] { return challenge()->TryGetModule<Entities::Seasonality::ChallengeBossDamageScoreModule>()->TotalScore(); };
    // A boss is recognised by its class having a health bar for the screen. Ordinary enemies may
    // have no class at all, so the pointer is tested first.
    auto isBoss = [](EnemyDefinition* enemy) { return enemy->EnemyClass() && enemy->EnemyClass()->ScreenHpBarPrefab(); };
    int before = 0;
    for (std::string end : {"he gives up", "he falls", "the ogre falls", "the plug is pulled"}) {
        Start();
        KnowTheWay();
        for (int greeting = 0; greeting < 4; ++greeting) {  // home has something to say
            Play(1.5);
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        }
        // Starts the fight with the challenge's own context, past its window and its entry button,
        // so that the four rounds don't depend on what these allow.
        AGame::Service<LevelManager>()->StartLevel(challenge()->GenerateLevelContext());
        Play(4);
        Tap(*Scene::Find("Level")->Roots().front(), "Go");
        Play(1);
        for (int i = 0; i < 20 && TopWindow(); ++i) {
            Tap(*TopWindow(), "Card(Clone)");
            Play(1.5);
        }
        RunInstance& run = *AGame::Service<LevelManager>()->CurrentRunInstance();
        EnemySpawnerController& spawner = *LevelManager::CurrentScene()->EnemySpawnerController();
        auto enemies = spawner.GetSpawnableEnemyDefinitions(run);
        EnemyController* ogre = spawner.SpawnEnemy(run, **std::ranges::find_if(enemies, isBoss), Vector3(0, 0, 20));
        float health = ogre->MaxHealth();
        // Lowering the health by 100 stands for the damage of a fight. The expected score is then
        // known exactly, without waiting for towers to shoot.
        ogre->OverrideHealth(health - 100);
        // The two flags yield the three expected results below. If the player gives up or falls,
        // 100 is counted; if the ogre falls, its whole health; in the last case the fight isn't
        // over and nothing has been added yet. The tolerance of 1 leaves room for rounding.
        bool isFelled = end == "the ogre falls", isOver = end != "the plug is pulled";
        if (end == "he gives up") run.Surrender();
        if (end == "he falls") run.Player()->Die();
        // Setting the health doesn't stand in for the death itself, so Die is called as well. The
        // health must be 0 before that.
        if (isFelled) ogre->OverrideHealth(0), ogre->Die();
        if (isOver) Play(5);
        EXPECT_NEAR(score() - before, isFelled ? health : isOver ? 100 : 0, 1) << end;
        EXPECT_TRUE(isFelled || !isOver || Find(*TopWindow(), "Bars")->Children().front()->IsActive()) << "It says how many bars he lost";
        before = score();
    }
}

TEST_F(TheGame, ShowsWhereTheFirstRuneBelongs) {
    using namespace Entities::Equipment;
    auto lesson = [] {
        auto* list = AGame::Service<Orvo::Tutorials::ITutorialsManager>()->CurrentTutorialStepList();
        return list ? list->AnalyticsID() : "";
    };
    // Two recorded victories open the equipment without a battle. They and the rune are given
    // before Start, so the lessons find them when home is loaded.
    for (int stage = 0; stage < 2; ++stage)
        AGame::Service<Entities::WorldProgress::WorldManager>()->RecordResult({.StageIndex = stage, .IsWin = true, .RemainingHealth = 0.3f});
    AGame::Service<SocketedEquipmentManager>()->AddGem(GemWish().TryGenerate());
    Start();
    Play(2);
    EXPECT_EQ(lesson(), "equipment");
    Tap(Bar(), "Warden");
    Play(1);
    EXPECT_EQ(lesson(), "improveEquipment");
    // Kept for the next tap only. After the way to the frontier and back the scene is looked up
    // again, because nothing promises that this pointer still holds.
    StageObject* screen = Scene::Find("Equipment")->Roots().front().get();
    Tap(*Find(*screen, "Hat"), "Improve");
    Tap(Bar(), "Frontier");
    Play(3);
    EXPECT_EQ(lesson(), "runes");
    Tap(Bar(), "Warden");
    Play(1);
    Tap(*Scene::Find("Equipment")->Roots().front(), "Runes");
    Play(0.5);
    // The rune is fetched through the reference that the tutorials use, so the finger touches the
    // same cell that a lesson would point at.
    StageObject* rune = Entities::Tutorials::InventoryGemCellReference().GetValue();
    ASSERT_NE(rune, nullptr);
    Tap(*rune, "Touch");
    Play(0.5);
    EXPECT_EQ(lesson(), "setRune");
    Tap(*TopWindow(), "SetIn");
    Play(0.5);
    EXPECT_EQ(lesson(), "");
}

TEST_F(TheGame, MayBeginInTheFirstStageAndPaysForItOnce) {
    // Both the service and the definition are fetched on each call, so the function can be used
    // before and after Start.
    auto energy = [] {
        auto* definition = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/energy");
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(definition)->Value();
    };
    auto* flag = Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/firstNight");
    Entities::Tutorials::TutorialLoadFinalizer finalizer(flag);
    int before = energy();
    // With a root that doesn't exist the level can't be loaded. The attempt runs for three seconds
    // and must end by itself with false. The root is put back before anything else asks for
    // content.
    Content::SetRoot("nowhere");
    Task<bool> broken = finalizer.TryFinalizeLoad();
    Play(3);
    Content::SetRoot("content");
    ASSERT_TRUE(broken.IsDone());
    EXPECT_FALSE(broken.Result());
    // A failed attempt must leave no trace: the energy isn't taken and the flag stays open, so the
    // player can still see his first stage later.
    EXPECT_EQ(energy(), before);
    EXPECT_FALSE(flag->IsCompleted());
    // The failed load has left its complaint in trouble. The exchange checks that there was one
    // and empties the text at the same time, so an expected error isn't mistaken for another one
    // later.
    EXPECT_NE(std::exchange(trouble, ""), "");

    startsAtHome = false;
    Start();
    Play(3);
    EXPECT_NE(Scene::Find("Level"), nullptr);
    // The entry costs 5 energy. The second start below leads home and finds the same balance, so
    // neither the failed attempt nor the repeated start is charged.
    EXPECT_EQ(energy(), before - 5);
    Start();
    EXPECT_NE(Scene::Find("Home"), nullptr) << "He has seen it";
    EXPECT_EQ(energy(), before - 5);
}

TEST_F(TheGame, HelpsOutWhereALessonNeedsIt) {
    using namespace Entities::Tutorials;
    auto towers = AGame::Service<Entities::Loadout::LoadoutManager>()->AllUnlockedTowers();
    auto grows = [](const auto* tower) { return AGame::Service<Entities::Loadout::LoadoutManager>()->CanUpgrade(*tower); };
    // The player must have nothing to improve at first, otherwise the action could pass without
    // doing anything. Afterwards exactly one tower can grow, so it helps no more than needed.
    EXPECT_TRUE(std::ranges::none_of(towers, grows));
    EnsureUpgradeableTowerAction().Execute();
    Play(1.5);
    EXPECT_EQ(std::ranges::count_if(towers, grows), 1);

    Tap(Home(), "Play");
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(1.5);
    // Holding the pause sets the time scale to 0. Cancelling the lesson must release it, or the
    // battle would stand still with nobody left to let it go on.
    TutorialPause::Hold();
    EXPECT_EQ(Time::Scale(), 0);
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->CancelCurrentTutorial();
    EXPECT_EQ(Time::Scale(), 1) << "The battle goes on without the lesson";
}

TEST_F(TheGame, GoesFromScreenToScreenByTheBar) {
    // The screen is still locked for a new player, so the tap on its button must leave him where
    // he is. KnowTheWay then unlocks it for the rest of the test.
    Tap(Bar(), "Collection");
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home") << "It opens later";
    KnowTheWay();
    EXPECT_EQ(Assets::Load<Orvo::Tutorials::ATutorialSceneObjectReference>("data/tutorials/objects/towers")->GetValue(), Find(Bar(), "Towers"))
        << "A lesson points at it";
    AGame::Service<Orvo::View::ScreenManager>()->ChangeScreen(*Assets::Load<Orvo::View::ScreenDefinition>("data/screens/towers"));
    Play(0.1);
    // Gives the centre of a screen as a fraction of the width: 0.5 is the middle and 1.5 lies one
    // screen to the right. This makes the numbers below independent of the resolution.
    auto middle = [](const char* scene) { return Scene::Find(scene)->Roots().front()->GetTransform().Position().x / Screen::Size().x; };
    // A tenth of a second after the change the screens are still sliding. Home has moved to the
    // right, and Towers follows exactly one width behind it: if one is at 0.8, the other is at
    // -0.2, so there is neither a gap nor an overlap.
    EXPECT_GT(middle("Home"), 0.6f) << "It makes room";
    EXPECT_NEAR(middle("Home") - middle("Towers"), 1, 0.01f);
    Play(0.5);
    EXPECT_EQ(middle("Towers"), 0.5f);
    for (const char* screen : {"Towers", "Base", "Collection"}) {
        Tap(Bar(), screen);
        Play(1);
        EXPECT_NE(Scene::Find(screen), nullptr);
    }
    EXPECT_TRUE(Find(*Find(Bar(), "Collection"), "Chosen")->IsActive());
    EXPECT_FALSE(Find(*Find(Bar(), "Base"), "Chosen")->IsActive());
    Tap(Bar(), "Frontier");
    Play(1);
    Tap(Home(), "Play");
    Play(3);
    EXPECT_FALSE(Find(Bar(), "Bar")->IsActive()) << "In battle it would be in the way";
}

TEST_F(TheGame, ShowsWhatWasGivenFromNearAndLeadsBack) {
    // Two currencies are put into one reward, so the window has several things to show and one of
    // them can be looked at closely.
    auto reward = std::make_shared<Orvo::Rewards::MultiRewardInstance>();
    for (const char* currency : {"data/currencies/coins", "data/currencies/gems"}) {
        reward->AddReward(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(currency), 5));
    }
    AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()->TryClaim(reward, std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>());
    Play(1);
    ASSERT_NE(TopWindow(), nullptr);
    // The button Take changes its meaning with its label. While the detail is shown it reads Back
    // and leads to the list, and only then does it close the window. So the label is checked
    // before each tap on it.
    auto button = [this] { return Find(*Find(*TopWindow(), "Take"), "Label")->GetComponent<Text>()->GetText(); };
    EXPECT_EQ(button(), "Take");
    Tap(*TopWindow(), "Touch");
    EXPECT_TRUE(Find(*TopWindow(), "Detail")->IsActive());
    EXPECT_EQ(button(), "Back");
    Play(0.5);
    Tap(*TopWindow(), "Take");
    Play(0.5);
    EXPECT_FALSE(Find(*TopWindow(), "Detail")->IsActive());
    ASSERT_EQ(button(), "Take");
    Play(0.5);
    Tap(*TopWindow(), "Take");
    Play(0.5);
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, PresentsAPlaceThatOpensBeforeItIsThere) {
    // Places are presented when home is entered, so the test goes to another screen and back.
    // Changing the progress while home is open would not test this way.
    auto comeHome = [this] {
        GoTo("towers");
        Tap(Bar(), "Frontier");
        Play(1.5);
    };
    auto* unlock = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(2);
    comeHome();
    ASSERT_TRUE(unlock->IsVisible());
    // The place stays hidden behind the overlay that announces it and becomes active after
    // Continue. The second return home shows that the announcement was remembered.
    EXPECT_FALSE(Find(Home(), "Patrol")->IsActive());
    Tap(unlock->GetObject(), "Continue");
    Play(1.5);
    EXPECT_TRUE(Find(Home(), "Patrol")->IsActive());
    comeHome();
    EXPECT_FALSE(unlock->IsVisible()) << "Once is enough";
}

TEST_F(TheGame, RemembersASettingThatAFingerChanged) {
    // Finds the first switch of the window on top. It is looked up each time, since the window is
    // closed and opened again and the game is restarted in between.
    auto isOn = [this] { return Find(*TopWindow(), "Switch")->GetComponent<Orvo::StateControls::IToggleable>()->State(); };
    Start();
    EXPECT_TRUE(Find(*Find(Home(), "Settings"), "Dot")->IsActive()) << "On the second evening he may care for them";
    Tap(Home(), "Settings");
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_FALSE(Find(*Find(Home(), "Settings"), "Dot")->IsActive());
    EXPECT_TRUE(isOn());
    // The change must survive three steps: it shows at once, it is there when the window is opened
    // again, and it is there after a new load.
    Tap(*TopWindow(), "Switch");
    EXPECT_FALSE(isOn());
    Tap(*TopWindow(), "Done");
    EXPECT_EQ(TopWindow(), nullptr);
    Tap(Home(), "Settings");
    EXPECT_FALSE(isOn());

    Start();
    Tap(Home(), "Settings");
    EXPECT_FALSE(isOn());
}

TEST_F(TheGame, GivesTheChestsOfAVictoryAndOpensTheNextStage) {
    using namespace Entities::WorldProgress;
    auto world = [] { return AGame::Service<WorldManager>(); };
    auto card = [this]() -> StageObject& {
        return Find(Home(), "Stages")->GetComponent<StageSelectorScrollView>()->TryGetCurrentCellDisplay()->GetObject();
    };
    // A victory recorded without a battle. StageIndex is left out and keeps its default, the first
    // stage, and the next stage is then selected by itself.
    world()->RecordResult({.IsWin = true, .RemainingHealth = 0.7f, .ElapsedTime = 100});
    Play(0.5);
    EXPECT_EQ(world()->GetCurrentStage()->StageNumber(), 2);
    Tap(Home(), "Previous");
    EXPECT_EQ(world()->GetCurrentStage()->StageNumber(), 1);
    // Chest is looked for below First, because the card has several objects of this kind. One
    // claimed chest is what the count after the restart refers to.
    Tap(*Find(card(), "First"), "Chest");
    Tap(*TopWindow(), "Take");
    // One victory isn't enough for the hard mode, so the tap must leave the mode as it was.
    Tap(card(), "Hard");
    EXPECT_EQ(world()->CurrentStageDiffMode(), Entities::Level::StageDiffMode::Normal) << "It is still closed";

    Start();
    EXPECT_EQ(world()->GetCurrentStage()->StageNumber(), 1);
    EXPECT_EQ(world()->GetCurrentStage()->ClaimedStarRewardsCountAcrossAllModes(), 1);
    KnowTheWay();
    Tap(Home(), "Unfold");
    Tap(Home(), "All stages");
    Tap(*TopWindow(), "Lowest");
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(0.5);
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, GoesFasterWhereThePlayerKnowsTheStage) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    auto* world = AGame::Service<IWorldProgress>();
    // Starts the first stage directly and returns its speed control. The object goes away with the
    // level, so speed gets a new value after CloseLevel and the second start.
    auto begin = [&]() -> StageObject& {
        levels->StartLevel(std::make_shared<StageLevelContext>(world->GetStageDefinition(0, StageDiffMode::Normal)));
        Play(2);
        return *Find(*Scene::Find("Level")->Roots().front(), "Speed");
    };
    StageObject* speed = &begin();
    Tap(*speed, "Button");
    EXPECT_EQ(Time::Scale(), 1);
    // The bubble hangs below the top layer of the interface and not below the level. The
    // explanation matters because the tap otherwise seems to do nothing.
    auto* bubble = AGame::Service<WindowManager>()->TopUI()->GetObject().GetComponentInChildren<Orvo::InfoBubbles::ABaseInfoBubbleController>();
    EXPECT_TRUE(bubble && bubble->IsVisible()) << "It says why there is only one speed";

    levels->CloseLevel();
    Play(2);
    world->RecordResult({.IsWin = true, .RemainingHealth = 0.7f, .ElapsedTime = 100});
    speed = &begin();
    // After a victory the stage begins with the higher speed without a tap. The button then goes
    // from 1.5 to 1 and back, and the last line reads its label to see that it follows.
    EXPECT_EQ(Time::Scale(), 1.5);
    Tap(*speed, "Button");
    EXPECT_EQ(Time::Scale(), 1);
    Tap(*speed, "Button");
    EXPECT_EQ(Find(*speed, "Now")->GetComponent<Text>()->GetText(), "x1.5");
}

TEST_F(TheGame, ImprovesTheTowerThatThePlayerChose) {
    using namespace Entities::Loadout;
    auto cannon = []() -> ATowerDefinition& { return *Assets::Load<ATowerDefinition>("data/towers/cannon"); };
    // Three cards are enough for one level but not for the next. So two taps on Upgrade raise the
    // tower once, to level 2, and one card is left after the restart.
    AGame::Service<LoadoutManager>()->AddMaterials(cannon(), 3);
    Play(0.2);
    EXPECT_TRUE(Find(*Find(Bar(), "Towers"), "Dot")->IsActive());
    GoTo("towers");
    Play(1);
    // The cards are compared by their tower and not by their place, because the order in which
    // they are shown isn't fixed here.
    for (auto* card : Scene::Find("Towers")->Roots().front()->GetComponentsInChildren<LoadoutTowerDisplay>()) {
        if (card->TowerDefinition() == &cannon()) Tap(card->GetObject(), "Body");
    }
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Upgrade");
    Tap(*TopWindow(), "Upgrade");
    EXPECT_EQ(cannon().CurrentLoadoutLevel(), 2) << "For the third level there are too few cards";
    Start();
    EXPECT_EQ(cannon().CurrentLoadoutLevel(), 2);
    EXPECT_EQ(cannon().MaterialCount(), 1);
}

TEST_F(TheGame, BuildsAForgeThatIsThereTheNextDay) {
    using namespace Entities::Buildings;
    auto forge = []() -> ConstructionModule& {
        return *Assets::Load<BuildingDefinition>("data/buildings/forge")->TryGetBuildingModule<ConstructionModule>();
    };
    EXPECT_TRUE(Find(*Find(Bar(), "Base"), "Dot")->IsActive());
    GoTo("base");
    Play(1);
    Tap(*Find(*Scene::Find("Base")->Roots().front(), "Forge"), "Touch");
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Build");
    Play(0.5);
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_EQ(forge().CurrentState(), ConstructionState::UnderConstruction);

    // The clock runs on from a day ahead, unlike the fixed dates in other tests. The cast is
    // needed because the system clock may count in a different unit than WallTime does.
    Time::SetWallClock(
        [] { return std::chrono::time_point_cast<Time::WallTime::duration>(std::chrono::system_clock::now()) + std::chrono::days(1); });
    Start();
    EXPECT_EQ(forge().CurrentState(), ConstructionState::Constructed);
    // The gift brought 250 coins, so the forge has cost 100. Waiting for the next day has cost
    // nothing more.
    EXPECT_EQ(Find(*Find(Bar(), "Coins"), "Amount")->GetComponent<Text>()->GetText(), "150");
    Time::UseSystemClocks();
}

TEST_F(TheGame, TakesIntoBattleWhatTheWardenWears) {
    using namespace Entities::Equipment;
    auto coat = [] {
        return AGame::Service<SocketedEquipmentManager>()
            ->GetEquipmentByType(*Assets::Load<EquipmentItemTypeDefinition>("data/equipment/items/coat"))
            .Level();
    };
    EXPECT_TRUE(Find(*Find(Bar(), "Warden"), "Dot")->IsActive());
    GoTo("equipment");
    Play(1);
    StageObject& screen = *Scene::Find("Equipment")->Roots().front();
    EXPECT_EQ(Find(*Find(screen, "Power"), "Number")->GetComponent<Text>()->GetText(), "16");
    // The third tap finds too few coins. The coat begins at level 1, so two paid levels give 3.
    // The number for power goes from 16 to 18 with them.
    for (int i = 0; i < 3; ++i) Tap(*Find(screen, "Coat"), "Improve");
    EXPECT_EQ(coat(), 3) << "250 coins are enough for two levels";
    Play(1);
    EXPECT_EQ(Find(*Find(screen, "Power"), "Number")->GetComponent<Text>()->GetText(), "18");

    // This rune fits the coat and is added directly, as finding one would need luck. It is then
    // set in with the finger, so the way through the window is tested.
    auto& vigour = *Assets::Load<GemBonusDefinition>("data/equipment/gems/vigour");
    auto& item = *Assets::Load<EquipmentItemTypeDefinition>("data/equipment/items/coat");
    AGame::Service<SocketedEquipmentManager>()->AddGem(
        std::make_shared<GemInstance>(vigour, item, *Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/rare")));
    Tap(*Find(screen, "Coat"), "Name");
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*Find(*TopWindow(), "List"), "Rune0");
    Tap(*TopWindow(), "SetIn");

    // Both the levels and the rune must be there after loading, as the numbers in the collection
    // and in battle are built on them.
    Start();
    EXPECT_EQ(coat(), 3);
    GoTo("collection");
    Play(1);
    StageObject& collection = *Scene::Find("Collection")->Roots().front();
    Tap(*Find(collection, "Tabs"), "Walls");
    Play(1);
    // The same 127 is expected again in battle, where it is written as its parts: 100 + 12 + 8 + 6
    // + 1. So the collection and the battle must agree on what counts towards health.
    EXPECT_EQ(Find(*Find(collection, "Health"), "Amount")->GetComponent<Text>()->GetText(), "127");
    EXPECT_TRUE(Find(*Find(*Find(collection, "Pages"), "Walls"), "Outline")->IsActive()) << "The first card is that of the wall that is shown";
    Tap(Bar(), "Frontier");
    Play(1);
    Tap(Home(), "Play");
    Play(3);
    EXPECT_FLOAT_EQ(AGame::Service<Entities::Level::LevelManager>()->CurrentRunInstance()->Player()->MaxHealth(), 100 + 12 + 8 + 6 + 1)
        << "One of them comes from the palisade";
}

TEST_F(TheGame, TheHeroWhomThePlayerHasCollectedGoesIntoBattle) {
    auto& scout = *Assets::Load<Entities::Skins::HeroDefinition>("data/skins/heroes/scout");
    GoTo("collection");
    Play(2);
    auto heroes = [&]() -> StageObject& { return *Find(*Scene::Find("Collection")->Roots().front(), "Pages")->Children().front(); };
    // Exactly as many shards as the hero costs. They are claimed without a window, so nothing lies
    // over the cards when the next tap comes.
    auto shards = std::make_shared<Entities::Skins::GachaCurrencyRewardInstance>(&scout, scout.GetUnlockCost());
    EXPECT_TRUE(AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()->TryClaim(shards, std::make_shared<Orvo::Rewards::InstantClaimMetaData>()));
    // The second card is taken, since the hero in use comes first. Unlocking and choosing are two
    // separate steps, and the hero goes into battle after the second one.
    Tap(*Find(heroes(), "Cards")->Children()[1], "Stage");
    Tap(heroes(), "Unlock");
    Play(1);
    ASSERT_NE(TopWindow(), nullptr) << "He is welcomed";
    Tap(*TopWindow(), "Close");
    Tap(heroes(), "Choose");
    EXPECT_TRUE(scout.IsEquipped());
    Start();
    Tap(Home(), "Play");
    Play(3);
    // Looks at the model that was really created below the player and not at the saved choice, so
    // it also notices a choice that doesn't reach the battle.
    EXPECT_EQ(AGame::Service<Entities::Level::LevelManager>()
                  ->CurrentScene()
                  ->PlayerController()
                  ->GetObject()
                  .FindChild("Figure")
                  ->Children()
                  .front()
                  ->Name(),
              "Scout(Clone)");
}

TEST_F(TheGame, SellsAWallOnce) {
    using namespace Orvo::UniversalOffers;
    using namespace Orvo::Currencies;
    auto offer = [] { return Assets::Load<Entities::Skins::SkinOfferProvider>("data/skins/offers/rampart"); };
    auto gems = [] { return Assets::Load<ABaseCurrencyDefinition>("data/currencies/gems"); };
    // The price is 200 gems, so 199 tests the border from below. With 500 the purchase leaves 300,
    // and the third attempt after the restart must fail without touching this balance.
    AGame::Service<ICurrencyManager>()->SetCurrency({gems(), 199});
    EXPECT_EQ(TryPurchaseOffer(*offer()), OfferPurchaseFailureReason::InsufficientFunds);
    AGame::Service<ICurrencyManager>()->SetCurrency({gems(), 500});
    EXPECT_EQ(TryPurchaseOffer(*offer()), OfferPurchaseFailureReason::None);
    Start();
    EXPECT_TRUE(offer()->SkinDefinition()->IsUnlocked());
    EXPECT_EQ(TryPurchaseOffer(*offer()), OfferPurchaseFailureReason::Unknown);
    EXPECT_EQ(AGame::Service<ICurrencyManager>()->GetCurrencyPocket(gems())->Value(), 300);
}

TEST_F(TheGame, SparesTheDeviceAsThePlayerLikes) {
    Tap(Home(), "Settings");
    Tap(*Find(*TopWindow(), "Frame rate"), "Switch");
    Tap(*Find(*TopWindow(), "Quality"), "Switch");
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(0.5);
    EXPECT_EQ(TopWindow(), nullptr) << "The back key closes it";
    // These values are global and outlast the game. They are set to something else on purpose, so
    // the 30 and the 0 found after Start can come only from the saved settings. The exchange below
    // puts 60 and 1 back for the tests that follow.
    Application::TargetFrameRate = 60;
    Application::QualityLevel = 1;
    Start();
    EXPECT_EQ(std::exchange(Application::TargetFrameRate, 60), 30);
    EXPECT_EQ(std::exchange(Application::QualityLevel, 1), 0);
}

TEST_F(TheGame, AsksBeforeItLetsThePlayerGo) {
    // The question is reached in two ways, through the menu and through the back key. Right
    // answers that he stays, Left that he goes, and HasQuit tells whether the answer was
    // understood.
    Tap(Home(), "Lines");
    Tap(Home(), "Quit");
    Tap(*TopWindow(), "Right");
    EXPECT_FALSE(application->HasQuit());
    EXPECT_EQ(TopWindow(), nullptr);
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(0.5);
    Tap(*TopWindow(), "Left");
    EXPECT_TRUE(application->HasQuit());
}

TEST_F(TheGame, WelcomesAPlayerWithAGiftThatHeKeeps) {
    // Reads the counter on the bar and not the balance, so it also shows that the display was
    // filled when the game was loaded.
    auto shown = [this](std::string_view counter) { return Find(*Find(Bar(), counter), "Amount")->GetComponent<Text>()->GetText(); };
    EXPECT_EQ(shown("Coins"), "250");
    EXPECT_EQ(shown("Gems"), "30");
    Start();
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_EQ(shown("Coins"), "250");
}

TEST_F(TheGame, GivesTheWardenTheWeaponThatThePlayerChose) {
    using namespace Entities::Loadout;
    auto weapon = [] { return AGame::Service<LoadoutManager>()->HeroTower()->UniqueID(); };
    EXPECT_EQ(weapon(), "crossbow");
    Tap(Home(), "Weapon");
    auto weapons = AGame::Service<WindowManager>()->TopUI()->GetObject().GetComponentsInChildren<EquipLoadoutTowerDisplay>();
    // The next line taps on the last entry, so the number is checked first. With two weapons the
    // last one is the one that isn't in use yet.
    ASSERT_EQ(weapons.size(), 2u);
    Tap(weapons.back()->GetObject(), "Icon");
    EXPECT_EQ(weapon(), "trident");
    Start();
    EXPECT_EQ(weapon(), "trident");
}

TEST_F(TheGame, GivesWhatRenownBringsAndAsksForAName) {
    using namespace Orvo::Currencies;
    // These references belong to the loaded game. They can be kept for the whole test because it
    // doesn't call Start.
    auto& money = *AGame::Service<ICurrencyManager>();
    auto& known = *CurrencyGlobalData::Instance();
    money.AddCurrency({known.ProfileXP.Get(), 15});
    Tap(Home(), "Renown");
    Tap(*TopWindow(), "Take");
    // The 250 coins of the first gift and 150 for the step of renown that the added points have
    // reached.
    EXPECT_EQ(money.GetCurrencyPocket(known.SoftCurrency.Get())->Value(), 250 + 150);

    // The profile stays open below the windows that follow. Its address is kept so that the test
    // can tell, once they are closed, that this very window is on top again and not a new one.
    StageObject& profile = *TopWindow();
    Tap(profile, "Rename");
    Tap(*TopWindow(), "Random");
    Tap(*TopWindow(), "Take");
    Tap(*TopWindow(), "Close");
    EXPECT_EQ(TopWindow(), &profile);
    std::string name = AGame::Service<Entities::Profile::IProfileManager>()->GetName();
    EXPECT_NE(name, "Player");
    EXPECT_EQ(Find(profile, "Title")->GetComponent<Text>()->GetText(), name);

    Tap(profile, "Portrait");
    // The way to the picture leads over its mark New, which has to be visible in the whole
    // hierarchy. An active mark on a hidden page would not do.
    for (auto* picture : Find(*TopWindow(), "Faces")->GetComponentsInChildren<Entities::Profile::ProfileCosmeticDisplay>()) {
        if (Find(picture->GetObject(), "New")->IsActiveInHierarchy()) Tap(picture->GetObject(), "Icon");
    }
    Tap(*TopWindow(), "FacesTake");
    EXPECT_EQ(Assets::Load<Entities::Profile::AProfileCosmeticModuleDefinition>("data/profile/avatars")->EquippedCosmetic()->UniqueID(),
              "avatar.merry");
}

TEST_F(TheGame, ShowsInTheBagWhatThePlayerHas) {
    using namespace Orvo::Currencies;
    // Joins the visible amounts in the order in which they are shown. Items with a hidden amount
    // are skipped, so the text tells at once which items there are, how many of each and in what
    // order.
    auto amounts = [this] {
        std::string all;
        for (auto* item : TopWindow()->GetComponentsInChildren<Entities::Loadout::BagItemDisplay>()) {
            StageObject* amount = Find(item->GetObject(), "Amount");
            if (amount->IsActiveInHierarchy()) all += amount->GetComponent<Text>()->GetText() + " ";
        }
        return all;
    };
    // On most days a season has given him some of its own.
    AGame::Service<ICurrencyManager>()->SetCurrency({Assets::Load<ABaseCurrencyDefinition>("data/currencies/fireflies"), 0});
    Tap(Home(), "Bag");
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(amounts(), "250 30 30 ") << "Coins, gems and energy; of all else he has nothing";
    for (const char* more : {"data/currencies/blueprints", "data/currencies/skips"}) {
        AGame::Service<ICurrencyManager>()->AddCurrency({Assets::Load<ABaseCurrencyDefinition>(more), 7});
    }
    // The bag is open while the currencies are added. A few frames are enough for it to show them,
    // without being opened again.
    Play(0.2);
    EXPECT_EQ(amounts(), "250 30 30 7 7 ") << "The last one begins a second row";
}

TEST_F(TheGame, ExplainsItsCurrencies) {
    Tap(Bar(), "Energy");
    StageObject& top = AGame::Service<WindowManager>()->TopUI()->GetObject();
    auto* bubble = top.GetComponentInChildren<Orvo::InfoBubbles::ABaseInfoBubbleController>();
    ASSERT_TRUE(bubble && bubble->IsVisible());
    EXPECT_EQ(Find(bubble->GetObject(), "Title")->GetComponent<Text>()->GetText(), "Energy");
    // Another touch anywhere else puts the bubble away. The pointer stays usable because the
    // bubble is hidden and not destroyed.
    Tap(Home(), "Place");
    EXPECT_FALSE(bubble->IsVisible());
}

TEST_F(TheGame, FollowsTextsThatNameAnAction) {
    // The text before the star names the action and the rest says what it applies to. EXPECT_TRUE
    // also tells that an action was found, and the time after it lets windows and screens open.
    auto follow = [this](std::string_view text) {
        EXPECT_TRUE(AGame::Service<Orvo::ControlExpressions::ControlExpressionsManager>()->TryGetExpressionAction(text)->InvokeAction()) << text;
        Play(1.5);
    };
    follow("OpenWindow*settings");
    EXPECT_NE(TopWindow(), nullptr);
    // Opening a screen also has to close the window that the first text opened, otherwise it would
    // cover the screen.
    follow("OpenScreen*Towers");
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_NE(Scene::Find("Towers"), nullptr);
}

TEST_F(TheGame, KnowsAPlayerWhoseSaveWasLost) {
    // Leaving the game for a moment makes it hand its save over, and the short Play lets this
    // finish. After that the application ends before the files are deleted.
    Application::Pause(true);
    Application::Pause(false);
    Play(0.2);
    application.reset();
    // The cloud's file and the sessions stay and everything else goes, as on a device that has
    // lost its own save. The 250 coins after Start can therefore come only from what was kept
    // there.
    for (const auto& file : std::filesystem::directory_iterator(device)) {
        if (file.path().filename() != "cloud.json" && file.path().filename() != "sessions") std::filesystem::remove_all(file);
    }
    Start();
    EXPECT_EQ(TopWindow(), nullptr) << "He has had his gift";
    EXPECT_EQ(Find(*Find(Bar(), "Coins"), "Amount")->GetComponent<Text>()->GetText(), "250");
}

// Screens stay loaded while the player is elsewhere; what has changed meanwhile is on them when he comes back.
TEST_F(TheGame, KeepsItsScreensFresh) {
    Time::SetWallClock([now = std::chrono::system_clock::now()] { return now; });  // what is left of a day stands on many a button
    auto* screens = AGame::Service<Orvo::View::ScreenManager>();
    // Opens a screen, clears it of windows and returns its visible objects and texts as one
    // string. Windows may open one after another, so they are closed in up to 20 rounds. The check
    // for more than 1000 characters keeps two nearly empty screens from passing as equal.
    auto look = [&](const std::string& id) {
        screens->ChangeScreen(*Assets::Load<Orvo::View::ScreenDefinition>("data/screens/" + id));
        Play(4);
        for (int i = 0; i < 20 && TopWindow(); ++i) {
            AGame::Service<WindowManager>()->CloseAllWindows();
            Play(1);
        }
        std::string seen;
        for (const auto& root : screens->ActiveScreen()->LoadedScene()->Roots()) Describe(*root, "", seen);
        EXPECT_GT(seen.size(), 1000) << id;
        return seen;
    };
    const std::vector<std::string> all{"home", "towers", "base", "equipment", "collection", "armory"};
    // All screens are visited before anything changes. They stay loaded from here on, so the next
    // look at them shows whether a loaded screen takes in later changes.
    for (const auto& id : all) look(id);

    using namespace Entities;
    // Progress, cards and currencies change while at most one of the screens is visible. The
    // others have to notice it when they are opened again.
    KnowTheWay(6);
    for (const char* tower : {"cannon", "frost"}) {
        if (auto* definition = Assets::Load<Loadout::ATowerDefinition>(std::string("data/towers/") + tower)) AGame::Service<Loadout::LoadoutManager>()->AddMaterials(*definition, 30);
    }
    for (const char* currency : {"coins", "gems", "energy", "profileXP"}) {
        auto* pocket = AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(std::string("data/currencies/") + currency));
        if (pocket) pocket->Add(5000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    Play(1);
    std::map<std::string, std::string> kept;
    for (const auto& id : all) kept[id] = look(id);
    for (const auto& id : all) {
        // A screen can be released just when it isn't the active one, so the test moves to
        // another: to base if home is examined, otherwise to home. After the release the next look
        // loads the screen from nothing, and its text must equal that of the screen that had
        // stayed loaded.
        look(id == "home" ? "base" : "home");
        EXPECT_GT(screens->ReleasePreloadedInactiveScreens(), 0);
        Play(0.5);
        EXPECT_EQ(kept[id], look(id)) << id;
    }
}

TEST_F(TheGame, GoesBackWithTheBackKey) {
    // The key is pressed and released before time goes on. The 1.5 seconds then leave enough time
    // for a screen to slide or a window to close before the next press.
    auto pressBack = [&] {
        Input::KeyDown(Key::Escape);
        Input::KeyUp(Key::Escape);
        Play(1.5);
    };
    GoTo("base");
    Play(1);
    // What the key does depends on the place. On another screen it leads home, at home it asks
    // whether to leave, over a window it closes that window, and in battle it opens the pause.
    pressBack();
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home");
    pressBack();
    EXPECT_NE(TopWindow(), nullptr) << "It asks whether he wants to leave";
    pressBack();
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_FALSE(application->HasQuit());

    Tap(Home(), "Play");
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(2);
    pressBack();
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_NE(Find(*TopWindow(), "GiveUp"), nullptr);
    pressBack();
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, SaysThatAWayIsBlocked) {
    // A screen whose scene doesn't exist. The manager must come back from the failed change with
    // the bar still visible, and home must still be usable, which the way into a battle proves at
    // the end.
    Orvo::View::FetchableRuntimeScreenDefinition lost("lost", AssetReference<Scene>("scenes/lost"));
    AGame::Service<Orvo::View::ScreenManager>()->ChangeScreen(lost);
    Play(1);
    EXPECT_TRUE(Find(Bar(), "Bar")->IsActive());
    auto texts = AGame::Service<Entities::Global::MessagesManager>()->GetObject().GetComponentsInChildren<Text>();
    EXPECT_TRUE(std::ranges::any_of(texts, [](const Text* text) { return text->GetText() == "The way there is blocked. Try again!"; }));
    // The missing scene has been complained about, and this is expected. The text is checked and
    // emptied in one step.
    EXPECT_NE(std::exchange(trouble, ""), "");
    Tap(Home(), "Play");
    Play(3);
    EXPECT_NE(Scene::Find("Level"), nullptr);
}

TEST_F(TheGame, LeadsIntoABattleAndBack) {
    Tap(Home(), "Play");
    Play(3);
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Level");
    ASSERT_NE(Scene::Find("Level"), nullptr);
    StageObject& level = *Scene::Find("Level")->Roots().front();
    Tap(level, "Go");
    Play(2);
    constexpr std::uint32_t EdgeOfTheWorld = 1u << 16;
    // One ray in each direction of the three axes, starting in the middle of the world. Each must
    // hit something of this layer within 100 units. Triggers are included because the borders may
    // consist of them.
    for (Vector3 way : {Vector3(1, 0, 0), Vector3(0, 1, 0), Vector3(0, 0, 1), Vector3(-1, 0, 0), Vector3(0, -1, 0), Vector3(0, 0, -1)}) {
        EXPECT_TRUE(Physics::RaycastNearest({0, 0, 0}, way, 100, EdgeOfTheWorld, TriggerQuery::Collide)) << "A shot that misses flies on for ever";
    }
    auto levelIsOn = [] {
        using namespace Entities::Level;
        return AGame::Service<LevelManager>()->LevelStates()->CurrentStateType() == LevelStateType::Battle;
    };
    Tap(level, "Pause");
    ASSERT_NE(TopWindow(), nullptr);
    // A short touch on this button must not end the battle. The same button is then held for one
    // second with TouchDown and TouchUp, and this does end it.
    Tap(*TopWindow(), "GiveUp");
    EXPECT_TRUE(levelIsOn()) << "A touch alone gives nothing up";
    auto corners = RectTransform::Of(*Find(*TopWindow(), "GiveUp")).WorldCorners();
    Input::TouchDown(0, Vector2(corners[0] + corners[2]) / 2.f);
    Play(1);
    Input::TouchUp(0);
    Play(5);
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Leave");
    Play(3);
    EXPECT_EQ(Scene::Find("Level"), nullptr);
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home");
    // A run that was given up counts as lost. The number is also what other parts of the game ask
    // for when they decide what to offer.
    EXPECT_EQ(AGame::Service<Entities::WorldProgress::WorldManager>()->LostRunsCount(), 1);
}

TEST_F(TheGame, ExplainsTheLightningWhenItHelps) {
    using namespace Entities::Level;
    auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>();
    Tap(Home(), "Play");
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(1);
    // The lesson of the first battle would still be running and would hide whether a new one
    // begins. It is skipped, and the test makes sure that nothing is active before the damage.
    tutorials->SkipCurrentTutorial();
    Play(1);
    EXPECT_FALSE(tutorials->IsTutorialActive());
    PlayerController& warden = *AGame::Service<LevelManager>()->CurrentRunInstance()->Player();
    // Takes 30 percent of the health in one blow, which leaves 70. The lesson reacts to the loss,
    // so it begins without any other step.
    warden.TakeDamage(warden.MaxHealth() * 0.3f);
    Play(1);
    ASSERT_TRUE(tutorials->IsTutorialActive());
    EXPECT_EQ(tutorials->CurrentTutorialStepList()->AnalyticsID(), "lightning");
}

TEST_F(TheGame, ExplainsAbilitiesWhenItGetsWorse) {
    using namespace Entities::Level;
    auto* tutorials = AGame::Service<Orvo::Tutorials::TutorialsManager>();
    auto* levels = AGame::Service<LevelManager>();
    KnowTheWay();
    // Damage would also call up the lesson about lightning. With its flag set, the loss of health
    // below can lead only to the lesson about abilities.
    tutorials->SetTutorialFlagCompleted(*Assets::Load<Orvo::Tutorials::TutorialFlag>("data/tutorials/flags/lightning"), true);
    levels->StartLevel(std::make_shared<StageLevelContext>(AGame::Service<IWorldProgress>()->GetStageDefinition(2, StageDiffMode::Normal)));
    Play(3);
    StageObject& level = *Scene::Find("Level")->Roots().front();
    // Drafts are held back as long as this object lives. Without it a window could open during the
    // 16 seconds and swallow the taps that follow.
    auto quiet = AGame::Service<SkillManager>()->BlockSkillChoice();
    Tap(level, "Go");
    Play(16);
    // The pause window is opened before the damage is done. The condition for the lesson is then
    // met while a window is in front, and the lesson has to wait until GoOn has closed it.
    Tap(level, "Pause");
    PlayerController& warden = *levels->CurrentRunInstance()->Player();
    warden.TakeDamage(warden.MaxHealth() * 0.5f);
    Play(1);
    EXPECT_FALSE(tutorials->IsTutorialActive()) << "Not in front of a window";
    Tap(*TopWindow(), "GoOn");
    Play(1);
    ASSERT_TRUE(tutorials->IsTutorialActive());
    EXPECT_EQ(tutorials->CurrentTutorialStepList()->AnalyticsID(), "ability");
    Tap(level, "Ability(Clone)");
    EXPECT_FALSE(tutorials->IsTutorialActive()) << "He has done it";
}

TEST_F(TheGame, SellsRerollsWhereCardsAreChosen) {
    using namespace Entities::Level;
    auto pocket = [](const std::string& currency) {
        auto* definition = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/" + currency);
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(definition);
    };
    KnowTheWay();
    pocket("gems")->Add(100, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    AGame::Service<LevelManager>()->StartLevel(std::make_shared<StageLevelContext>(AGame::Service<IWorldProgress>()->GetStageDefinition(2, StageDiffMode::Normal)));
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    // Opens a draft directly instead of waiting for enough experience. The first new set of cards
    // is free, so More stays hidden until Again has been used.
    AGame::Service<SkillManager>()->OpenSkillChoiceWindow({}, "test", false);
    Play(2);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_FALSE(Find(*TopWindow(), "More")->IsActiveInHierarchy()) << "The first time is free";
    Tap(*TopWindow(), "Again");
    Play(1);
    // The balances are read after the free reroll, so they contain nothing of it. The purchase
    // then takes 10 gems and brings 5 rerolls.
    auto gems = pocket("gems")->Value(), rerolls = pocket("rerolls")->Value();
    Tap(*TopWindow(), "More");
    Play(1);
    EXPECT_EQ(pocket("gems")->Value(), gems - 10);
    EXPECT_EQ(pocket("rerolls")->Value(), rerolls + 5);
}

TEST_F(TheGame, OffersTheSameNightAgainAfterADefeat) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    Tap(Home(), "Play");
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(2);
    // The index is read before the battle is given up, because the run is replaced by the next
    // one. Next must lead to the same index, and the battle waits in its initial state until Go is
    // tapped.
    int stage = levels->CurrentRunInstance()->LevelContext().CampaignStageIndex();
    levels->CurrentRunInstance()->Surrender();
    Play(5);
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Next");
    Play(5);
    ASSERT_TRUE(levels->IsLevelOpen());
    EXPECT_EQ(levels->CurrentRunInstance()->LevelContext().CampaignStageIndex(), stage);
    EXPECT_EQ(levels->LevelStates()->CurrentStateType(), LevelStateType::Initial);
}

TEST_F(TheGame, GoesOnWithANightInWhichItWasKilledAndPaysForItOnce) {
    using namespace Entities::Level;
    // Two snapshots of the device folder are used: one from the start of a wave, one from the
    // moment of defeat. They lie beside the folder, so they outlast its deletion.
    std::string killed = device.string() + "-killed", fallen = device.string() + "-fallen";
    auto run = [] { return AGame::Service<LevelManager>()->CurrentRunInstance(); };
    // Copies the folder while the game is running and is not told about it. So it contains just
    // what a sudden end would leave behind. An older snapshot of the same name is replaced.
    auto remember = [&](const std::string& moment) {
        std::filesystem::remove_all(moment);
        std::filesystem::remove(device / "links");  // the running game's door for links can't be copied
        std::filesystem::copy(device, moment, std::filesystem::copy_options::recursive);
    };
    // Unlike PullThePlug, this can go back to an earlier moment, and several times to the same
    // one. The snapshot is copied and not moved for this reason. The running game ends first, so
    // it can't write into the restored folder.
    auto startAfterKill = [&](const std::string& moment) {  // with what was on the disk then
        application.reset();
        std::filesystem::remove_all(device);
        std::filesystem::copy(moment, device, std::filesystem::copy_options::recursive);
        Start();
    };
    // What of it must be the same: towers, skills, experience.
    auto state = [&] {
        // Puts the state of a run into one text, so a single comparison covers it and a failure
        // shows what differs. Health isn't part of it, because it is compared with a tolerance
        // further down.
        std::string text = fmt::format("wave {}, level {}, experience {}:", run()->WaveIndex(), run()->PlayerInGameLevel,
                                       AGame::Service<Orvo::Currencies::ICurrencyManager>()
                                           ->GetCurrencyPocket(Orvo::Currencies::CurrencyGlobalData::Instance()->RunXP.Get())
                                           ->Value());
        for (const auto& tower : run()->GridTowers())
            text += fmt::format(" {} {} at {} with {}", tower->Definition()->UniqueID(), tower->Tier(), tower->SlotCoords().x, tower->NumActiveSkillUpgrades());
        for (const auto& skill : AGame::Service<SkillManager>()->CurrentSkills()) text += " " + skill->Definition()->UniqueID();
        return text;
    };
    auto coins = [] {
        auto* definition = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/coins");
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(definition)->Value();
    };

    startsAtHome = false;
    KnowTheWay();
    Tap(Home(), "Play");
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    int wave = run()->WaveIndex();
    std::string before;
    // Plays frame by frame until the third wave is reached and two skills are chosen, for 300
    // seconds at 60 frames each at most. Both are needed so that the snapshot has something worth
    // restoring.
    for (int frames = 0; frames < 60 * 300 && (wave < 3 || run()->CurrentSkills().size() < 2); ++frames) {
        // A tap also plays half a second, so a card is tried on one frame in sixty and not on
        // each. This gives a window time to open and to close.
        if (TopWindow() && frames % 60 == 0) Tap(*TopWindow(), "Card(Clone)");
        // Setting the health to half in each frame keeps the player alive through the waves. It
        // also gives the snapshot a known value, which is found again after loading as 0.5 with a
        // tolerance of 0.1.
        run()->Player()->OverrideHealth(run()->Player()->MaxHealth().CurrentValue() / 2);
        Play(1.0 / 60);
        if (wave == run()->WaveIndex()) continue;
        wave = run()->WaveIndex();
        // While a draft is still due, the game doesn't save the wave yet. A snapshot at this
        // moment would hold an older state than the text in before.
        if (AGame::Service<SkillManager>()->HasChoicesToCome()) continue;  // it's remembered later
        // The text and the copy must come from the same frame, since they are compared later. Each
        // new wave replaces both, so the last complete wave remains.
        before = state();
        remember(killed);
    }
    ASSERT_GE(wave, 3);
    // These five seconds are lost on purpose. The state after loading must be that of the wave's
    // beginning and contain nothing of them.
    Play(5);
    startAfterKill(killed);
    ASSERT_NE(TopWindow(), nullptr) << "It asks";
    // Find takes the first answer of the list, which goes on with the battle. The second one,
    // which gives the night up, is tapped further down.
    Tap(*TopWindow(), "Answer(Clone)");
    Play(1);
    ASSERT_NE(run(), nullptr);
    EXPECT_EQ(state(), before);
    EXPECT_EQ(AGame::Service<LevelManager>()->LevelStates()->CurrentStateType(), LevelStateType::Battle);
    EXPECT_NEAR(run()->LevelContext().RemainingPlayerHpPct, 0.5, 0.1);
    Play(10);
    EXPECT_GT(run()->Enemies().Count(), 0);

    double had = coins();
    // Far more damage than he has health, so he certainly falls. A second later he is asked
    // whether he wants to stand up, and the game is killed while this question is open.
    run()->Player()->TakeDamage(1e6f);
    Play(1);
    remember(fallen);
    startAfterKill(fallen);  // while he is asked whether to stand up
    Play(3);
    EXPECT_GT(coins(), had) << "Nobody gets a lost wave again, but what he has earned";
    // The defeat is settled when the game is loaded. The run exists again to show its result, but
    // it is a lost one, so killing the game can't turn a defeat back into a battle.
    ASSERT_NE(run(), nullptr);
    EXPECT_EQ(run()->Result, RunResultType::Loss);

    // Goes back to the same wave again, this time to decline. The balance must be read after
    // loading, because the restored folder has brought back the coins of that time.
    startAfterKill(killed);
    had = coins();
    Tap(*Find(*TopWindow(), "Answers")->Children()[1], "Answer(Clone)");
    Play(4);
    double paid = coins() - had;
    EXPECT_GT(paid, 0) << "for the waves that were held";
    // The payment has been made, and the game is killed before its window is closed. After loading
    // there must be neither a run nor a question, and the balance must show the payment once.
    remember(killed);  // he sees what he got, and the game ends once more
    startAfterKill(killed);
    Play(2);
    EXPECT_EQ(run(), nullptr);
    EXPECT_EQ(coins(), had + paid);
    std::filesystem::remove_all(killed);
    std::filesystem::remove_all(fallen);
}

TEST_F(TheGame, FindsTowersUnderRubbleThatIsClearedForScrap) {
    using namespace Entities::Level;
    KnowTheWay();
    auto* levels = AGame::Service<LevelManager>();
    // The stage is taken by its file and gets index 7, as the indices begin at 0 and the file is
    // the eighth. It is used because it has a cell under rubble.
    levels->StartLevel(std::make_shared<StageLevelContext>(Assets::Load<AStageDefinition>("data/world/stages/08"), 7, StageDiffMode::Normal));
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    GridController& grid = *levels->SceneHandler()->GridController();
    CellController& rubble = *grid.CellControllers()[3];
    // The rubble lies in the world and has no rectangle on the screen, so Tap can't find it. The
    // camera turns its place into a point on the screen instead.
    auto tap = [&] {
        Vector3 place = AGame::Service<Entities::Utils::CameraService>()->Camera()->WorldToScreen(rubble.SnapPosition());
        Input::Tap({place.x, place.y});
        Play(0.5);
    };
    auto* wallet = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* scrap = Orvo::Currencies::CurrencyGlobalData::Instance()->RunCoins.Get();
    EXPECT_EQ(grid.GetFreeCellCount(), 2);
    wallet->SetCurrency({scrap, 30.0});
    tap();
    EXPECT_FALSE(rubble.IsUnlocked()) << "It costs more";
    // After 30 was too little, 55 leaves less than 15, so clearing costs more than 40. The tower
    // that lay under the rubble occupies the cell at once, which is why the number of free cells
    // isn't changed by it.
    wallet->SetCurrency({scrap, 55.0});
    tap();
    ASSERT_TRUE(rubble.IsUnlocked());
    EXPECT_LT(wallet->GetCurrencyPocket(scrap)->Value(), 15);
    ASSERT_TRUE(rubble.IsOccupied());
    std::shared_ptr<TowerInstance> found = rubble.OccupiedTower()->Instance();

    // Another of its kind and it become one.
    TowerController* twin = levels->SceneHandler()->TowersManager()->TrySpawnTower(*found->Definition());
    // The twin takes one of the two free cells, so one remains. The merge is accepted at once, but
    // the cell becomes free after the animation. So the count is 1 right after TryMerge and 2
    // three seconds later.
    ASSERT_NE(twin, nullptr);
    EXPECT_TRUE(grid.GetObject().GetComponentInChildren<TowerMerger>()->TryMerge(*twin));
    EXPECT_EQ(grid.GetFreeCellCount(), 1);
    Play(3);
    EXPECT_EQ(grid.GetFreeCellCount(), 2);
    // The tower that was found is the one that remains and rises to tier 2. The comparison of the
    // instances shows that it wasn't replaced by a new one in the same cell.
    EXPECT_EQ(found->Tier(), 2);
    EXPECT_EQ(rubble.OccupiedTower()->Instance(), found);
}

TEST_F(TheGame, HasAnAdvertAfterANightAndSparesAFilmForAPass) {
    using namespace Entities::Level;
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* passes = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/skips");
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    KnowTheWay();
    world->SetHighestStageIndexCompleted(9);
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* adverts = AGame::Service<Entities::Monetization::MonetizationManager>();
    // The flag is stored as a number, so the two rounds write 0 and 1. Adverts must be off in the
    // first and on in the second, and the value of the last round stays for the rest of the test.
    for (bool isLater : {false, true}) {
        Assets::Load<Orvo::Saving::PersistentIntVariable>("data/analytics/retention")->SetValue(isLater);
        EXPECT_EQ(adverts->CanShowInterstitial(), isLater) << "It may be his first day";
        EXPECT_EQ(adverts->CanShowAdPlacement("banner"), isLater);
    }
    // Exactly one pass, so the balance of 0 after Pay proves that the pass was used. The use also
    // counts for the place and lowers its 5 to 4.
    currencies->SetCurrency({passes, 1});
    auto* levels = AGame::Service<LevelManager>();
    levels->StartLevel(std::make_shared<StageLevelContext>(world->GetStageDefinition(8, StageDiffMode::Normal)));
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(2);
    levels->CurrentRunInstance()->ForceWin();
    Play(5);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(Find(*Find(*TopWindow(), "Double"), "Left")->GetComponent<Text>()->GetText(), "5/5");
    EXPECT_TRUE(Find(*Find(*Find(*TopWindow(), "Double"), "Pass"), "Icon")->IsActive()) << "He has one";
    Tap(*TopWindow(), "Double");
    Tap(AGame::Service<WindowManager>()->TopUI()->GetObject(), "Pay");
    EXPECT_EQ(currencies->GetCurrencyPocket(passes)->Value(), 0);
    auto* place = Entities::Monetization::MonetizationManager::Find("doubleReward");
    EXPECT_EQ(place->GetRemainingUses(), 4);

    // What was earned before the game was killed is given, also by a place that pays no more today, and for no pass.
    while (place->IsAvailable()) place->RegisterUse();
    auto* ads = AGame::Service<Orvo::Adverts::IAds>();
    // The place is used up at this point. KeepReward notes that a film was watched and its reward
    // not given yet, and this alone makes the place pay again.
    EXPECT_FALSE(ads->PaysAt("doubleReward"));
    ads->KeepReward("doubleReward");
    EXPECT_TRUE(ads->PaysAt("doubleReward"));
    currencies->SetCurrency({passes, 1});
    // A pass is there, but it must not be spent, because the film has already been watched. So the
    // answer is Video and not a skip, and WatchVideo then succeeds at once without showing
    // anything.
    EXPECT_EQ(Orvo::Skipits::SkipitsManager::TryToSkip("doubleReward", nullptr).Result(), Orvo::Skipits::SkipResult::Video);
    EXPECT_TRUE(Orvo::Adverts::WatchVideo("doubleReward").Result());
    Play(1);
    // Leaving the victory brings the advert between battle and home. It plays by itself for some
    // seconds, and the player arrives at home without another tap.
    Tap(*TopWindow(), "Leave");
    Play(1);
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_TRUE(TopWindow()->Name().starts_with("Video")) << TopWindow()->Name();
    Play(6);
    EXPECT_EQ(Scene::Find("Level"), nullptr);
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home");
}

TEST_F(TheGame, HasPlacesInANightThatPayForAFilm) {
    using namespace Entities::Level;
    auto* config = Assets::Load<MagicButtonConfig>("data/level/magicButton");
    auto remaining = [](const char* place) { return Entities::Monetization::MonetizationManager::Find(place)->GetRemainingUses(); };
    // Chance and waves are set on the loaded asset so that the button surely comes in the first
    // wave. This must happen before the battle is opened.
    config->ChanceToDisplay = 1;
    config->MinWaveToSpawnIn = config->MaxWaveToSpawnIn = 0;
    config->TakenCount->SetValue(1);  // the first one costs nothing
    KnowTheWay();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Tap(Home(), "Play");
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(1);
    Tap(AGame::Service<LevelManager>()->SceneHandler()->MagicButtonController()->GetObject(), "Button");
    Play(1);
    EXPECT_EQ(Find(*Find(*TopWindow(), "Watch"), "Left")->GetComponent<Text>()->GetText(), "2/2");
    auto* buy = Find(*TopWindow(), "Buy")->GetComponent<Button>();
    Tap(*TopWindow(), "Watch");
    // The way to pay is closed as soon as the film begins. The button was fetched before the tap,
    // because the film's window is on top afterwards.
    EXPECT_FALSE(buy->IsInteractable()) << "He would pay for what the film brings";
    Play(5);
    EXPECT_EQ(remaining("trader"), 1);
    ASSERT_NE(TopWindow(), nullptr) << "He may choose";
    Tap(*TopWindow(), "Card(Clone)");
    Play(2);
    EXPECT_EQ(TopWindow(), nullptr);

    // Asks for a draft in which the cards must be unlocked with a film. It may have to wait for
    // its turn, so the loop gives it up to 15 seconds.
    AGame::Service<SkillManager>()->OpenSkillChoiceWindow({.SkillChoiceType = SkillChoiceType::EliteClaimAll, .RequireVideoAd = true}, "1", false);
    for (int i = 0; i < 30 && !TopWindow(); ++i) Play(0.5);
    Play(1);
    EXPECT_EQ(Find(*Find(*TopWindow(), "Lock"), "Left")->GetComponent<Text>()->GetText(), "5/5");
    Tap(*Find(*TopWindow(), "Lock"), "Watch");
    Play(5);
    EXPECT_EQ(remaining("eliteUnlock"), 4);
    Tap(*TopWindow(), "Card(Clone)");
    Play(2);
    // The fall opens the question whether to stand up, the third place that pays for a film. Each
    // of the three has its own count, which goes down by one: 2 to 1 and twice 5 to 4.
    AGame::Service<LevelManager>()->CurrentRunInstance()->Player()->TakeDamage(1e6f);
    Play(2);
    Tap(*TopWindow(), "Video");
    Play(6);
    EXPECT_EQ(remaining("revive"), 4);
}

TEST_F(TheGame, GoesFasterForGemsInsteadOfAFilm) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* gems = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/gems");
    currencies->SetCurrency({gems, 5});
    KnowTheWay();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Tap(Home(), "Play");
    Play(3);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/faster")->OpenWindow();
    Play(1);
    Tap(*TopWindow(), "Watch");
    // There is no pass, so the choice offers gems instead of the film. From 5 gems 3 are taken,
    // and what is left of the faster time becomes visible.
    Tap(AGame::Service<WindowManager>()->TopUI()->GetObject(), "Pay");
    Play(1);
    EXPECT_EQ(currencies->GetCurrencyPocket(gems)->Value(), 2);
    EXPECT_TRUE(Find(*TopWindow(), "Left")->IsActive());
}

TEST_F(TheGame, PaysGemsForWorkInOtherGames) {
    // Clicks the button itself instead of touching a point on the screen. So it also works for a
    // button that has to be scrolled to. A missing object fails the check and leaves this function
    // only.
    auto press = [this](const StageObject& root, const char* name) {
        StageObject* object = Find(root, name);
        ASSERT_NE(object, nullptr) << name;
        object->GetComponent<Button>()->Click();
        Play(1);
    };
    KnowTheWay();
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Tap(Home(), "Shop");
    Play(1);
    press(*Find(Shop(), "OfferWall"), "Open");
    press(*Find(*TopWindow(), "One"), "Do");
    press(*TopWindow(), "Leave");
    // The first check finds the reward for the task that was done and brings a letter. The second
    // one must find nothing, or the same work would be paid twice.
    press(*Find(Shop(), "OfferWall"), "Check");
    ASSERT_NE(TopWindow(), nullptr) << "There is a letter";
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    press(*Find(Shop(), "OfferWall"), "Check");
    EXPECT_EQ(TopWindow(), nullptr) << "It comes once";
}

TEST_F(TheGame, LetsTheWardenRiseOnceAndPaysForEachNight) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    auto coins = [] {
        auto* definition = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/coins");
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(definition)->Value();
    };
    Tap(Home(), "Play");
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(2);
    PlayerController& warden = *levels->CurrentRunInstance()->Player();
    // The damage is far above his health. After the film he has all of it back and the battle goes
    // on in the same state, so the fall wasn't counted as the end.
    warden.TakeDamage(1e6f);
    Play(2);
    ASSERT_NE(TopWindow(), nullptr) << "He may stand up again";
    Tap(*TopWindow(), "Video");
    Play(6);
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_EQ(warden.CurrentHealth(), warden.MaxHealth().CurrentValue());
    EXPECT_EQ(levels->LevelStates()->CurrentStateType(), LevelStateType::Battle);

    // Adds up the cards of all towers, because chance decides which tower gets them. The sum tells
    // how many there were in all.
    auto cards = [] {
        int sum = 0;
        for (ATowerDefinition* tower : Entities::Loadout::LoadoutManager::AllTowers()) sum += tower->MaterialCount();
        return sum;
    };
    // Both balances are read just before the victory. Coins and cards are paid before the window
    // is answered, and Double adds the same amount again: if 40 came first, 80 must be there in
    // the end.
    int before = coins(), cardsBefore = cards();
    levels->CurrentRunInstance()->ForceWin();
    Play(5);
    ASSERT_NE(TopWindow(), nullptr);
    int paid = coins() - before, paidCards = cards() - cardsBefore;
    EXPECT_GT(paid, 0) << "What he sees is already his";
    Tap(*TopWindow(), "Double");
    Play(6);
    EXPECT_EQ(coins() - before, 2 * paid);
    EXPECT_GT(paidCards, 0);
    EXPECT_EQ(cards() - cardsBefore, 2 * paidCards);
    Tap(*TopWindow(), "Next");
    Play(5);
    ASSERT_NE(levels->CurrentRunInstance(), nullptr);
    EXPECT_EQ(levels->CurrentRunInstance()->LevelContext().StageNumber(), 2);
    EXPECT_EQ(TopWindow(), nullptr) << "What waits for him at home waits until he is there";
}

TEST_F(TheGame, HasAbilitiesThatHitAndEndByThemselves) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    auto* world = AGame::Service<IWorldProgress>();
    levels->StartLevel(std::make_shared<StageLevelContext>(world->GetStageDefinition(2, StageDiffMode::Normal)));
    Play(3);
    StageObject& level = *Scene::Find("Level")->Roots().front();
    Tap(level, "Go");
    LevelSceneHandler& scene = *levels->SceneHandler();
    // The enemies have to come close, which takes time, so the wall can't fall and the towers
    // don't shoot. Damage that is found later can then come only from the abilities.
    scene.PlayerController()->IsImmortal = true;
    for (const auto& tower : scene.GridController()->CurrentTowers()) tower->DisableBehaviour();
    Play(16);
    auto quiet = AGame::Service<SkillManager>()->BlockSkillChoice();  // whoever spends himself on the wall leaves experience, too
    constexpr float Tough = 1e6f;
    // A reference to the living list. It changes as enemies come and go, so each use below sees
    // those that are there at that moment.
    auto& enemies = levels->CurrentRunInstance()->Enemies().Enemies();
    EXPECT_TRUE(Find(level, "Ability(Clone)")->IsActive()) << "Every hero brings one along";
    // The ability of the hero goes first, so the one under test is the only one with this name and
    // Tap can't hit another.
    scene.ActiveAbilityManager()->RemoveAll();
    for (const char* id : {"frostWave", "dragonsBreath", "starfall", "firstLight", "whirlwind"}) {
        auto* definition = Assets::Load<AActiveAbilityDefinition>(std::string("data/abilities/") + id);
        AActiveAbilityController& ability = *scene.ActiveAbilityManager()->AddAbility(definition);
        // Lets 100 seconds pass for the ability alone, so that it is ready at once. The enemies
        // get their high health before each ability, which also wipes out the damage of the one
        // before.
        ability.Tick(100);
        for (EnemyController* enemy : enemies) enemy->OverrideHealth(Tough);
        Play(0.1);
        Tap(level, "Ability(Clone)");
        EXPECT_EQ(ability.UseCount(), 1) << id;
        Play(3);
        // At least one enemy must have been hit, but none has to be destroyed. The lower limit of
        // half the health makes sure that the loss is damage of a sensible size. This also works
        // with several enemies out of reach.
        EXPECT_TRUE(std::ranges::any_of(enemies, [](EnemyController* enemy) {
            return enemy->CurrentHealth() < Tough && enemy->CurrentHealth() > Tough / 2;
        })) << id;
        EXPECT_FALSE(ability.IsActive()) << id;
        EXPECT_GT(ability.RemainingCooldown(), 0) << id;
        scene.ActiveAbilityManager()->RemoveAll();
        Play(0.1);
    }
}

TEST_F(TheGame, GivesWhatASeasonsPassPromises) {
    BeginInASeason();
    auto pass = [] {
        return AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>();
    };
    auto balance = [](const std::string& currency) {
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(
            Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/" + currency));
    };
    // With 200 gems the sums can be followed: the pass costs 150 and leaves 50, ClaimAll brings
    // 20, and the skipped tier takes some of these 70.
    balance("gems")->Set(200, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    int coins = balance("coins")->Value();
    Tap(*Find(Home(), "Season"), "Button");
    Play(1);
    pass()->AddProgressPoints(12);
    Play(0.5);
    Tap(*TopWindow(), "Get");
    Play(0.5);
    Tap(*TopWindow(), "Buy");
    Play(1);
    EXPECT_EQ(balance("gems")->Value(), 50);
    Tap(*TopWindow(), "ClaimAll");
    EXPECT_GT(balance("coins")->Value(), coins);
    EXPECT_EQ(balance("gems")->Value(), 70);
    // The tier is read before it is skipped and compared after the restart. So the purchase must
    // have raised it by exactly one and must have been saved, as must the pass itself.
    int tier = pass()->CurrentTier();
    Tap(*TopWindow(), "Skip");
    Play(0.5);
    Tap(*TopWindow(), "Buy");
    Play(1);
    EXPECT_LT(balance("gems")->Value(), 70);

    Start();
    EXPECT_EQ(pass()->CurrentTier(), tier + 1);
    EXPECT_TRUE(pass()->IsAnyTrackPurchased());
    EXPECT_EQ(pass()->GetNumberOfUnclaimedRewards(), 2);
}

TEST_F(TheGame, HasAWheelInEverySeason) {
    BeginInASeason();
    // The module is asked for directly, so the test knows whether the free turn is there before it
    // taps, and whether it is gone afterwards.
    auto* wheel = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetModule<Entities::Seasonality::LuckyDrawModule>();
    ASSERT_TRUE(wheel && wheel->IsFreeDrawAvailable());
    Tap(*Find(Home(), "Season"), "Button");
    Tap(*Find(*TopWindow(), "Tabs"), "Wheel");
    // Two objects have the name Wheel: the tab and the page. The search therefore goes through
    // Tabs for the first and through Pages for the second.
    Tap(*Find(*Find(*TopWindow(), "Pages"), "Wheel"), "Single");
    Play(6);
    EXPECT_EQ(wheel->DrawCount(), 1);
    Tap(*TopWindow(), "Take");
    Play(1);
    EXPECT_FALSE(wheel->IsFreeDrawAvailable());

    // Its ladder leads to the wheel of coins.
    wheel->SetDrawCount(3);
    Play(0.5);
    Tap(*Find(*TopWindow(), "Ladder"), "Take");
    Play(1);
    Tap(*TopWindow(), "Take");
    Play(1.5);
    ASSERT_EQ(TopWindow()->Name(), "LuckyWheel(Clone)");
    auto coins = [] {
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(
            Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get());
    };
    // The gain is in the balance as soon as the wheel appears, while the counter on the screen
    // still shows the old number. Once the prize is taken, both must be the same, so nothing is
    // held back from the display.
    EXPECT_GT(coins()->Value(), coins()->DisplayValue());
    Tap(*TopWindow(), "Spin");
    Tap(*TopWindow(), "Skip");
    Play(1);
    Tap(*Find(*TopWindow(), "Won"), "Take");
    Play(2);
    EXPECT_EQ(coins()->Value(), coins()->DisplayValue());
}

TEST_F(TheGame, PaysForTheRankAtTheEndOfASeason) {
    BeginInASeason();
    auto* ranks = Assets::Load<Entities::Leaderboards::LeaderboardDefinition>("data/leaderboards/season");
    // The score decides the rank that is found after the season. It is added before the list is
    // opened, which shows ten rows.
    ranks->AddScore(3600);
    Tap(*Find(Home(), "Season"), "Button");
    Tap(*Find(*TopWindow(), "Tabs"), "Ranks");
    auto& list = *Find(*Find(*Find(*TopWindow(), "Pages"), "Ranks"), "Content");
    EXPECT_EQ(std::ranges::count_if(list.Children(), [](const auto& row) { return row->IsActive(); }), 10);

    // The date moves beyond the end of the season while the game is running. The season has to be
    // closed without a restart, and the window with the reward opens by itself.
    Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::February / 1 / 2025); });
    Play(3);
    EXPECT_EQ(ranks->LastRankedLeaderboardRank(), 4);
    auto* gems =
        AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(Orvo::Currencies::CurrencyGlobalData::Instance()->Gems.Get());
    // Read after the season has ended and before Take. The difference of 15 is then the reward for
    // rank 4 alone, and it can't be claimed a second time.
    int before = gems->Value();
    Tap(*TopWindow(), "Take");
    Play(1);
    EXPECT_EQ(gems->Value(), before + 15);
    EXPECT_FALSE(ranks->IsRewardClaimable());
}

TEST_F(TheGame, HasQuestsForTheDayTheWeekAndTheSeason) {
    using namespace Orvo::QuestSystem;
    EXPECT_FALSE(Find(Home(), "Quests")->Children().front()->IsActive()) << "First he learns what the watch is";
    BeginInASeason();
    auto quests = [](const std::string& id) { return Assets::Load<AQuestCategoryDefinition>("data/quests/" + id)->CurrentQuests(); };
    auto coins = [] {
        auto* definition = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/coins");
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(definition)->Value();
    };
    ASSERT_EQ(quests("daily").size(), 3);
    // Completes the first quest of a category with the highest number an int can hold. The quest
    // must cope with a value far above its goal, and no count needs to be known here.
    auto finish = [&](const std::string& category) {
        auto* quest = As<ACountingQuest>(quests(category).front().get());
        quest->RaiseTo(std::numeric_limits<int>::max());
        Play(0.2);
        return quest;
    };
    Tap(Home(), "Play");
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    Play(1);
    AGame::Service<Entities::Level::LevelManager>()->CurrentRunInstance()->ForceWin();
    Play(5);
    Tap(*TopWindow(), "Leave");
    // The way home and the opening of the window take different times, so the window is awaited
    // for up to 15 seconds. Half a second more lets it become touchable.
    for (int i = 0; i < 30 && !TopWindow(); ++i) Play(0.5);
    Play(0.5);
    Tap(*TopWindow(), "Take");
    Play(2);
    EXPECT_TRUE(quests("daily").front()->IsClaimable()) << "He has held a night";
    // The victory has also opened places and begun a lesson. Both would lie over the button for
    // the quests, so they are put away first.
    SeeWhatOpened();
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->CancelCurrentTutorial();
    Play(0.5);
    int before = coins();
    Tap(Home(), "Quests");
    Play(0.5);
    Tap(*Find(*TopWindow(), "Quest(Clone)"), "Take");
    Play(1);
    // The quest brings 60 coins and the step on the ladder another 50, so 110 in all. Both are
    // measured from the same starting balance.
    EXPECT_EQ(coins(), before + 60);
    Tap(*TopWindow(), "Step(Clone)");
    Play(1);
    EXPECT_EQ(coins(), before + 110);
    Tap(*TopWindow(), "Week");
    const StageObject& week = *Find(*Find(*TopWindow(), "Pages"), "Week");
    // The width of the field shows whether it contains a text. It grows after the swap, when the
    // time until the next one is shown, and so the test needs no exact words.
    auto width = [&] { return RectTransform::Of(*Find(week, "Times")).Size().x; };
    float closed = width();
    Tap(*Find(week, "Quest(Clone)"), "Swap");
    Play(0.5);
    EXPECT_GT(width(), closed) << "It tells when he may change another one";
    Tap(*TopWindow(), "Done");
    Play(0.5);

    auto* pass = AGame::Service<Orvo::Seasonality::SeasonalityManager>()->TryGetActiveModule<Orvo::Seasonality::BattlePassSeasonModule>();
    int points = pass->CumulativeProgressPoints();
    finish("season");
    Tap(*Find(Home(), "Season"), "Button");
    Play(0.5);
    Tap(*Find(*TopWindow(), "Tabs"), "Quests");
    Tap(*Find(*Find(*TopWindow(), "Pages"), "Quests"), "Take");
    Play(0.5);
    EXPECT_EQ(pass->CumulativeProgressPoints(), points + 4);

    // Each page begins at its top.
    auto& list = *Find(*Find(*TopWindow(), "Pages"), "Quests")->GetComponentInChildren<Engine::ScrollRect>();
    // Makes the view 500 units lower, so the content is certainly higher than the view and can be
    // scrolled. Without this the position would tell nothing.
    list.GetComponent<RectTransform>()->SetSizeDelta({0, -500});
    Play(0.1);
    // In this measure 0 is the bottom and 1 the top. The list is scrolled down, left for another
    // tab and opened again, and it must then be at 1.
    list.SetNormalizedPosition({0, 0});
    EXPECT_EQ(list.NormalizedPosition().y, 0);
    Tap(*Find(*TopWindow(), "Tabs"), "About");
    Tap(*Find(*TopWindow(), "Tabs"), "Quests");
    EXPECT_EQ(list.NormalizedPosition().y, 1);
}

TEST_F(TheGame, LeadsToWhereAQuestIsDone) {
    BeginInASeason();
    // Takes the way that the button of a quest takes, without having to bring this quest onto
    // today's list first.
    auto go = [&](const std::string& quest) {
        Assets::Load<Orvo::QuestSystem::AQuestDefinition>("data/quests/" + quest)->Navigate();
        Play(0.5);
    };
    go("daily/hard");
    EXPECT_EQ(AGame::Service<Entities::WorldProgress::WorldManager>()->CurrentStageDiffMode(), Entities::Level::StageDiffMode::Hard);
    // The film starts at once, because it is the deed itself. After five more seconds it must have
    // ended and closed its window.
    go("daily/videos");
    EXPECT_NE(TopWindow(), nullptr) << "A video plays";
    Play(5);
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, BringsLetters) {
    BeginInASeason();
    auto balance = [](const std::string& currency) {
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()
            ->GetCurrencyPocket(Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/" + currency))
            ->Value();
    };
    // Both balances are kept as the starting point for everything below: 5 fireflies from one
    // letter, 100 coins from the rest and 30 coins from the last one.
    int fireflies = balance("fireflies"), coins = balance("coins");
    Tap(Home(), "Unfold");
    Tap(Home(), "Letters");
    ASSERT_NE(TopWindow(), nullptr);
    Tap(*TopWindow(), "Row(Clone)");
    Tap(*TopWindow(), "Take");
    Play(0.5);
    Tap(*TopWindow(), "Take");
    Play(1);
    EXPECT_EQ(balance("fireflies"), fireflies + 5);
    Tap(*TopWindow(), "Done");
    Play(0.5);
    // Collects what is in the other letters. The fireflies of the first one must not come again,
    // which is why their balance is checked a second time.
    Tap(*TopWindow(), "ClaimAll");
    Play(0.5);
    EXPECT_EQ(balance("coins"), coins + 100);
    EXPECT_EQ(balance("fireflies"), fireflies + 5);
    Tap(*TopWindow(), "Take");
    Play(1);
    Tap(*TopWindow(), "Row(Clone)");
    Play(0.5);
    Tap(*Find(*TopWindow(), "Go"), "Button");
    Play(1);
    EXPECT_EQ(TopWindow()->Name(), "Season(Clone)");
    // Looks into the file of the analytics for the click, so the event must have been written and
    // not merely raised.
    EXPECT_THAT(*ReadFile(Orvo::Analytics::FileAnalyticsImplementation::FilePath()), testing::HasSubstr(R"("feature":"news","action":"clicked")"));

    // What a feature writes may open by itself, at the latest when he comes back.
    using namespace Orvo::News;
    auto* money = Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get();
    auto prize = std::make_shared<RewardInstanceNewsComponent>(std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(money, 30));
    AGame::Service<INewsFeed>()->AddPersistentNewsEntry(
        {.ID = "prize", .Text = NewsTextConfig::Plain("Well done", "", ""), .IsPopup = true, .Components = {prize}});
    // The entry is given just a few frames before the game is loaded anew. So it has to be saved,
    // together with the reward that it carries, and it opens by itself after the start.
    Play(0.1);
    Start();
    Play(1);
    ASSERT_TRUE(TopWindow() && TopWindow()->Name() == "Letter(Clone)");
    Tap(*TopWindow(), "Take");
    Play(0.5);
    EXPECT_EQ(balance("coins"), coins + 130);
}

TEST_F(TheGame, RemindsOfWhatHappensWhileThePlayerIsAway) {
    BeginInASeason();
    // Reads the file that stands for the device's notifications and joins the titles of those that
    // still wait. The file is read on each call, because the game writes it as it is left and
    // entered.
    auto waiting = [] {
        std::string ids;
        Json told = Json::parse(*ReadFile(Orvo::Notifications::FileNotificationDevice::FilePath()));
        for (const auto& [id, notification] : told["waiting"].items()) ids += notification["title"].get<std::string>() + ". ";
        return ids;
    };
    // The timer stands for a building under construction. It lasts one hour and is still running
    // at each of the pauses, because the wall clock stands still.
    AGame::Service<Orvo::Timer::ITimerManager>()->CreateTimer("forge_UpgradeTimer", std::chrono::hours(1));
    // Reminders are planned when the game is left and withdrawn when the player comes back, so the
    // list is full after the first call and empty after the second.
    Application::Pause(true);
    EXPECT_EQ(waiting(), "The season ends soon. The hammers rest. A gift waits. ");
    Application::Pause(false);
    EXPECT_EQ(waiting(), "");

    Tap(Home(), "Settings");
    Tap(*Find(*TopWindow(), "Reminders"), "More");
    // The first switch of the list belongs to the group of the buildings, so just its title is
    // missing afterwards. The switch for all of them then takes away the remaining two.
    Tap(*Find(*TopWindow(), "Groups"), "Switch");
    Application::Pause(true);
    EXPECT_EQ(waiting(), "The season ends soon. A gift waits. ");
    Application::Pause(false);
    Tap(*Find(*TopWindow(), "All"), "Switch");
    Application::Pause(true);
    EXPECT_EQ(waiting(), "");
    Application::Pause(false);

    // Who goes on building is asked whether he wants them after all.
    auto& groups = *AGame::Service<Entities::Notifications::NotificationGroupsManager>();
    auto& base = *Assets::Load<Entities::Notifications::NotificationGroupDefinition>("data/notifications/groups/base");
    // The name is kept to recognise the settings again. If a second question were open after Yes,
    // its window would be on top and the names would differ.
    std::string window = TopWindow()->Name();
    for (int purchases = 0; purchases < 2; ++purchases) groups.TrackNotificationGroupInteraction(base);
    Play(1);
    Tap(*TopWindow(), "Yes");
    Play(1);
    EXPECT_EQ(TopWindow()->Name(), window) << "He is asked once";
    EXPECT_TRUE(groups.IsNotificationGroupEnabled(base));
    // A single Yes turns on both the group and the reminders as a whole, so all three titles are
    // back.
    Application::Pause(true);
    EXPECT_EQ(waiting(), "The season ends soon. The hammers rest. A gift waits. ");
}

TEST_F(TheGame, SeesASeasonEndAndTheNextOneBegin) {
    using namespace std::chrono;
    // The clock reads a shared value, so the test moves the time by changing this value while the
    // game runs. The shared pointer keeps it alive for as long as the clock may be asked.
    auto now = std::make_shared<Time::WallTime>(sys_days(January / 30 / 2025));
    Time::SetWallClock([now] { return *now; });
    // The player from the constructor began on another date. He is replaced by one who begins on
    // January 30, and so he needs to take the gift again.
    application.reset();
    std::filesystem::remove_all(device);
    Start();
    TakeGift();
    auto balance = [](const std::string& id) {
        return AGame::Service<Orvo::Currencies::ICurrencyManager>()
            ->GetCurrencyPocket(Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/" + id))
            ->Value();
    };
    int coins = balance("coins");
    EXPECT_EQ(balance("fireflies"), 10);
    KnowTheWay();
    Tap(*Find(Home(), "Season"), "Button");
    // The address of the season's window is kept to tell it from the window with the payment. It
    // stays open through both changes of the date, and its time is read from the same object
    // throughout.
    StageObject& window = *TopWindow();
    auto time = [&] { return Find(*Find(window, "Time"), "Left")->GetComponent<Text>()->GetText(); };
    EXPECT_EQ(time(), "1d");

    *now += days(1);
    Play(2);
    // One day later, on January 31, the season is over. The 10 fireflies that were left are gone
    // and 150 coins are paid for the old season. The window then counts the 3 days until the next
    // one.
    ASSERT_NE(TopWindow(), &window) << "What was left is paid for";
    Tap(*TopWindow(), "Take");
    Play(1);
    EXPECT_EQ(balance("fireflies"), 0);
    EXPECT_EQ(balance("coins"), coins + 150);
    EXPECT_EQ(time(), "3d");

    *now += days(3);
    Play(1);
    // On February 3 the next season begins and gives 10 fireflies again. The time now counts to
    // its end, 25 days later.
    EXPECT_EQ(balance("fireflies"), 10);
    EXPECT_EQ(time(), "25d");
}

TEST_F(TheGame, OpensOneWindowForTwoTaps) {
    auto corners = RectTransform::Of(*Find(Home(), "Info")).WorldCorners();
    // Both taps come without a frame in between. Tap of this class would play half a second after
    // the first one, and the window would then already cover the button.
    for (int tap = 0; tap < 2; ++tap) Input::Tap(Vector2(corners[0] + corners[2]) / 2.f);
    Play(0.5);
    EXPECT_EQ(AGame::Service<WindowManager>()->OpenedWindows().size(), 1u);
}

TEST_F(TheGame, TellsWhereAnUnknownRuneComesFrom) {
    // With index 0 just the first stage is won, so the second can be looked at. The rune there is
    // still unknown to the player, and this is what its window is for.
    KnowTheWay(0);  // the first night brings none yet
    // A whole second is given, because the card of the next stage has to arrive before it is asked
    // for as the current one.
    Tap(Home(), "Next", 1);
    auto* stages = Find(Home(), "Stages")->GetComponent<Entities::WorldProgress::StageSelectorScrollView>();
    Tap(stages->TryGetCurrentCellDisplay()->GetObject(), "Info");
    Tap(*TopWindow(), "AnyRunes(Clone)");
    Play(0.5);
    ASSERT_EQ(TopWindow()->Name(), "RuneInfo(Clone)");
    Tap(*TopWindow(), "Source(Clone)");
    Play(0.5);
    EXPECT_EQ(TopWindow()->Name(), "Stages(Clone)");
}

TEST_F(TheGame, OpensTheTowersWhereItIsAsked) {
    using namespace Entities::Loadout;
    // The quest leads to a certain page of the screen. The second visit at the end comes without
    // such a wish and must show the usual page, so the wish may not be remembered.
    Assets::Load<Orvo::QuestSystem::AQuestDefinition>("data/quests/deeds/talents")->Navigate();
    Play(2);
    StageObject& pages = *Find(*Scene::Find("Towers")->Roots().front(), "Pages");
    EXPECT_TRUE(pages.FindChild("Talents")->IsActive());
    EXPECT_FALSE(pages.FindChild("Towers")->IsActive());
    Tap(Bar(), "Frontier");
    Play(1);
    GoTo("towers");
    Play(1);
    EXPECT_TRUE(Find(*Scene::Find("Towers")->Roots().front(), "Pages")->FindChild("Towers")->IsActive());
}

TEST_F(TheGame, TellsInTheArmoryWhatATowerDoes) {
    auto& cannon = *Assets::Load<Entities::Level::ATowerDefinition>("data/towers/cannon");
    // He has seen the tower up to tier 2. So the tap on the third tier opens nothing, and the one
    // on the second opens the window whose value is read below.
    cannon.SaveData()->SetMaxSeenStage(2);
    GoTo("towers");
    Play(1);
    Tap(*Scene::Find("Towers")->Roots().front(), "Armory");
    Play(1);
    // The section is found by its tower. The others have buttons with the same names, so the taps
    // are limited to this section.
    for (auto* section : Scene::Find("Armory")->Roots().front()->GetComponentsInChildren<Entities::Loadout::ArmoryTowerSection>()) {
        if (section->TowerDefinition() != &cannon) continue;
        Tap(section->GetObject(), "Tier3");
        EXPECT_EQ(TopWindow(), nullptr) << "He hasn't seen it yet";
        Tap(section->GetObject(), "Tier2");
    }
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_EQ(Find(*Find(*TopWindow(), "Action"), "Value")->GetComponent<Text>()->GetText(), "28");
}

TEST_F(TheGame, HasAFlameThatIsSavedForWhoeverComesNear) {
    using namespace Entities::Level;
    auto* levels = AGame::Service<LevelManager>();
    levels->StartLevel(std::make_shared<StageLevelContext>(AGame::Service<IWorldProgress>()->GetStageDefinition(4, StageDiffMode::Normal)));
    Play(3);
    Tap(*Scene::Find("Level")->Roots().front(), "Go");
    LevelSceneHandler& scene = *levels->SceneHandler();
    // The towers that stand there already are silenced before the flame is added. Any damage to
    // the enemies is then the work of the flame, and the flame itself isn't affected by this loop.
    for (const auto& tower : scene.GridController()->CurrentTowers()) tower->DisableBehaviour();
    auto& tower = *scene.TowersManager()->TrySpawnTower(*Assets::Load<ATowerDefinition>("data/towers/flame"));
    auto& enemies = levels->CurrentRunInstance()->Enemies().Enemies();
    auto isHurt = [](EnemyController* enemy) { return enemy->CurrentHealth() < enemy->MaxHealth(); };
    // The distance is measured from the tower to the enemy. The limit of 5 is an upper bound for
    // this check.
    auto isNear = [&](EnemyController* enemy) {
        return glm::distance(enemy->GetTransform().Position(), tower.GetTransform().Position()) < 5;
    };
    StageObject* fire = Find(tower.GetObject(), "Fire");
    // Waits for the first wound in steps of a tenth of a second, for 30 seconds at most. Whenever
    // the fire burns on the way there, an enemy must be near, so a flame that burns all the time
    // would fail.
    for (int i = 0; i < 300 && std::ranges::none_of(enemies, isHurt); ++i) {
        Play(0.1);
        if (fire->IsActive()) EXPECT_TRUE(std::ranges::any_of(enemies, isNear)) << "They are still far away";
    }
    EXPECT_TRUE(std::ranges::any_of(enemies, isHurt));
}

TEST_F(TheGame, HasAMerchantForWhoLacksSomething) {
    auto* gems = AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(
        Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/gems"));
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    // A lost run and six stages won are set directly, so that the gift, the special offer and the
    // packs are all there. With 120 gems the sums can be followed: 125 after the gift, 100 after
    // the special offer.
    world->SetLostRunsCount(1);
    world->SetHighestStageIndexCompleted(5);
    gems->Set(120, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Tap(Home(), "Shop");
    Tap(*Find(Shop(), "Gift"), "Buy");
    Play(1);
    EXPECT_EQ(gems->Value(), 125);
    Tap(*Find(Shop(), "Gift"), "Buy");
    EXPECT_EQ(gems->Value(), 125) << "One a day";
    Tap(*Find(Shop(), "Special"), "Buy");
    EXPECT_EQ(gems->Value(), 100);
    Play(0.5);
    EXPECT_FALSE(Find(Shop(), "Special")->IsActiveInHierarchy()) << "The cart has moved on";

    Tap(*Find(Shop(), "Tabs"), "Journey");
    StageObject& packs = *Find(Shop(), "Strip");
    // The strip is asked for its index, so its movement can be checked without comparing positions
    // on the screen.
    auto& strip = *packs.GetComponent<Entities::Shop::StageOfferScrollerController>();
    Tap(packs, "Next");
    // After a touch the strip rests before it goes on by itself. Nearly five seconds later it must
    // still be at index 1, and the following five seconds lead it to 2 and then round to 0.
    Play(4.5);
    EXPECT_EQ(strip.CurrentIndex(), 1);
    Tap(packs, "Buy");
    EXPECT_EQ(gems->Value(), 100) << "The player hasn't come so far yet";
    Play(5);
    EXPECT_EQ(strip.CurrentIndex(), 2) << "It goes on by itself";
    Play(5);
    EXPECT_EQ(strip.CurrentIndex(), 0) << "And round";
    // The second tap must do nothing, since the pack can be bought once for its stage. So 100 gems
    // become 60 and not 20.
    Tap(packs, "Buy");
    Tap(packs, "Buy");
    EXPECT_EQ(gems->Value(), 60) << "Once for each stage";
    Tap(*Find(Shop(), "Tabs"), "Stores");
    // The 60 gems are too few for the barrel. Instead of a mere refusal the shop leads to the page
    // where gems can be had.
    Tap(*Find(Shop(), "Barrel"), "Buy");
    Play(1);
    EXPECT_TRUE(Find(Shop(), "Gifts")->IsActiveInHierarchy()) << "There are more gems";

    gems->Set(200, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Tap(*Find(Shop(), "Tabs"), "Stores");
    // The same purchase is tried twice with different answers. No leaves the 200 gems alone, and
    // Yes takes 110 and leaves 90.
    for (const char* answer : {"No", "Yes"}) {
        Tap(*Find(Shop(), "Barrel"), "Buy");
        EXPECT_EQ(gems->Value(), 200) << "So much is asked about";
        Tap(*TopWindow(), answer);
    }
    EXPECT_EQ(gems->Value(), 90);

    // The button is triggered directly because it lies outside the visible part of the page, where
    // a finger couldn't reach it. The store then asks with a window of its own, and the 400 gems
    // come after its Yes.
    Find(*Find(Shop(), "Patron"), "Buy")->GetComponent<Button>()->Clicked.Dispatch();  // it is further down
    Play(1);
    EXPECT_EQ(gems->Value(), 90) << "The store asks first";
    Tap(*TopWindow(), "Yes");
    Play(2);
    EXPECT_EQ(gems->Value(), 490) << "For real money";
}

TEST_F(TheGame, HasAPackThatWaitsAtHome) {
    // The progress opens both the shop and the pack. What it presents and opens at home is cleared
    // away next, so that the taps reach their buttons.
    KnowTheWay(5);
    SeeWhatOpened();
    auto* gems = AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(
        Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/gems"));
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Tap(Home(), "Shop");
    Tap(*Find(Shop(), "Tabs"), "Stores");
    auto& page = *Find(*Find(Shop(), "Pages"), "Stores")->GetComponent<ScrollRect>();
    // Scrolls the page to its end, so that the tap on its own tab has something to do. At the top
    // already, it would prove nothing.
    page.SetNormalizedPosition({0, 0});
    Tap(*Find(Shop(), "Tabs"), "Stores");
    EXPECT_FLOAT_EQ(page.NormalizedPosition().y, 1) << "Whoever taps on a page begins at its top";
    Tap(Shop(), "Done");
    Play(1);
    // The price is paid in real money, so gems can only be gained here. The exact number depends
    // on the pack, and therefore more than before is all that is asked.
    int before = gems->Value();
    Tap(*Find(Home(), "Pack"), "Button");
    Tap(*TopWindow(), "Buy");
    Play(1);
    Tap(*TopWindow(), "Yes");
    Play(2);
    EXPECT_GT(gems->Value(), before);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    EXPECT_FALSE(Find(*Find(Home(), "Pack"), "Button")->IsActiveInHierarchy()) << "The next one takes its time";
}

TEST_F(TheGame, SaysThatAStoreKeepsItWaiting) {
    // The game will complain about the missing answer, and this is what the test wants to provoke.
    // The text is announced beforehand so that it doesn't count as a failure.
    expected.push_back("timed out with no store response");
    KnowTheWay(3);
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* purchasing = As<Orvo::Purchasing::IAPManager>(AGame::Service<Orvo::Purchasing::IPurchasingManager>());
    // From now on the local store takes the purchase but doesn't answer before a restart. This has
    // to be set before the purchase begins.
    purchasing->GetObject().GetComponent<Orvo::Purchasing::LocalStore>()->SetTrouble(Orvo::Purchasing::StoreTrouble::DeliverAfterRestart);
    purchasing->InitiatePurchase("gems_pouch");
    Play(1);
    // Longer frames make the waiting cheap: 40 seconds take 80 frames instead of 2400. The usual
    // length is restored before the tap, so the window is touched at the normal pace.
    frame = 0.5;
    // The player may think for as long as he likes, because the time limit concerns the store and
    // not him. So the window is still there after 40 seconds, and the message comes within 32
    // seconds after his answer.
    Play(40);  // he takes his time
    frame = 1.0 / 60;
    Tap(*TopWindow(), "Yes");
    Play(1);
    EXPECT_EQ(TopWindow(), nullptr);
    frame = 0.5;
    Play(32);
    ASSERT_NE(TopWindow(), nullptr);
    std::string said;
    Describe(*TopWindow(), "", said);
    EXPECT_NE(said.find("No answer yet"), std::string::npos) << said;
}

TEST_F(TheGame, SellsOnThePagesOfItsOwnShop) {
    expected.push_back("timed out with no store response");
    // The store is chosen while the game is loaded, so the wish must be there before Start. It is
    // global and is cleared right afterwards, so that later tests get the usual store.
    Orvo::Purchasing::StoreDevice::Current().WantedStore = "PaymentProvider";
    Start();
    Orvo::Purchasing::StoreDevice::Current() = {};
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    auto* gems = AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(
        Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/gems"));
    int before = gems->Value();
    AGame::Service<Orvo::Purchasing::IPurchasingManager>()->InitiatePurchase("gems_pouch");
    Play(1);
    auto ways = TopWindow()->GetComponentsInChildren<Orvo::Purchasing::PaymentOptionButton>();
    // The last button is used below, so their number is checked first.
    ASSERT_EQ(ways.size(), 3u);
    frame = 0.5;
    // More than 30 seconds pass at the first window and again at the second. The purchase must
    // still go through, so the time limit may not run while the player is choosing.
    Play(35);  // he takes his time at each window
    Tap(ways.back()->GetObject(), ways.back()->GetObject().Name());
    Play(35);
    frame = 1.0 / 60;
    Tap(*TopWindow(), "Yes");
    Play(2);
    EXPECT_EQ(gems->Value(), before + 450);
}

TEST_F(TheGame, GivesBeginnersSomethingEachDay) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto* gems = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/gems");
    auto* energy = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/energy");
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetLostRunsCount(1);
    // The balances are set to small known numbers. The offer costs 30 of the 40 gems, and the
    // first day's claim raises the energy from 3 to 13.
    currencies->SetCurrency({gems, 40});
    currencies->SetCurrency({energy, 3});
    Play(0.5);
    Tap(Home(), "Starter");
    Tap(*TopWindow(), "Buy");
    EXPECT_EQ(currencies->GetCurrencyPocket(gems)->Value(), 10);
    Play(1);
    Tap(*TopWindow(), "Claim");
    Play(1);
    EXPECT_EQ(currencies->GetCurrencyPocket(energy)->Value(), 13);
    // The button to claim gives way to the time until the next day. Both are checked in the
    // hierarchy, because a hidden parent would hide them as well.
    EXPECT_FALSE(Find(*TopWindow(), "Claim")->IsActiveInHierarchy()) << "One a day";
    EXPECT_TRUE(Find(*TopWindow(), "Next")->IsActiveInHierarchy());
}

TEST_F(TheGame, ShowsOneThingByItselfADayAndAnotherTheNext) {
    BeginInASeason();
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetLostRunsCount(3);
    // Lessons would otherwise lead the player or keep offers back. All of them are marked as done,
    // so what opens at home is decided by the offers alone.
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->SetAllTutorialFlagsCompleted(true);
    Assets::Load<Orvo::DataStructures::DevicePrefsIntVariable>("data/account/invitations")->SetValue(4);  // he was asked often enough
    KnowTheWay(9);
    std::set<std::string> all;
    // On each of the five days home is entered twice. Exactly one of the known windows may open in
    // both visits together, and over the five days it must be a different one each time, so the
    // set has five names in the end.
    for (int day = 0; day < 5; ++day) {
        if (day > 0) {
            Time::SetWallClock([day] { return std::chrono::sys_days(std::chrono::January / 10 / 2025) + std::chrono::days(day); });
            Start();
        }
        std::vector<std::string> shown;
        for (int visit = 0; visit < 2; ++visit) {
            Tap(Bar(), "Towers");
            Play(1);
            Tap(Bar(), "Frontier");
            // Windows can come one after another, so three rounds of two seconds are watched. Each
            // window is noted by the beginning of its name and closed, which makes room for the
            // next.
            for (int i = 0; i < 3; ++i) {
                Play(2);
                if (!TopWindow()) continue;
                for (const char* name : {"Rating", "Sharing", "Starter", "SpecialOffer", "SpecialPack", "OfferChain", "LinkAccount"}) {
                    if (TopWindow()->Name().starts_with(name)) shown.push_back(name);
                }
                AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
            }
        }
        EXPECT_EQ(shown.size(), 1u) << "Day " << day << ": " << testing::PrintToString(shown);
        all.insert(shown.begin(), shown.end());
    }
    EXPECT_EQ(all.size(), 5u) << testing::PrintToString(all);
    EXPECT_THAT(*ReadFile(Orvo::Analytics::FileAnalyticsImplementation::FilePath()), testing::HasSubstr(R"("feature":"offer","action":"shown")"));
}

TEST_F(TheGame, SellsAChainInItsOrderAndSomeThingsAFewTimes) {
    BeginInASeason();
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto balance = [&](const char* name) {
        return currencies->GetCurrencyPocket(Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(std::string("data/currencies/") + name))->Value();
    };
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(8);
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    // With 12 gems the second entry of the chain could be paid from the start. That nothing is
    // taken for it at first is therefore due to the order and not to the price.
    currencies->SetCurrency({Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/gems"), 12});
    int coins = balance("coins"), fireflies = balance("fireflies");
    Tap(Home(), "Shop");
    Tap(*Find(Shop(), "Tabs"), "Journey");
    // The offer is tapped twice, and the balance is compared with the same number both times. The
    // second round would find 10 more if it were sold again.
    for (int i = 0; i < 2; ++i) {
        Tap(Find(Shop(), "Season")->GetComponentInChildren<Orvo::UniversalOffers::OfferDisplay>()->GetObject(), "Buy");
        Play(1);
        EXPECT_EQ(balance("fireflies"), fireflies + 5) << "Once in a season";
    }

    Assets::Load<Orvo::View::WindowDefinition>("data/windows/offerChain")->OpenWindow();
    Play(1);
    Tap(*Find(*TopWindow(), "Entry 2"), "Buy");
    EXPECT_EQ(balance("gems"), 12) << "It isn't its turn";
    // After both taps on the first entry the coins have grown by 80 in all, and now it is the turn
    // of the second one. It costs 10 gems, so 12 become 2.
    for (int i = 0; i < 2; ++i) Tap(*Find(*TopWindow(), "Entry 1"), "Buy");
    Play(1);
    EXPECT_EQ(balance("coins"), coins + 80);
    Tap(*Find(*TopWindow(), "Entry 2"), "Buy");
    EXPECT_EQ(balance("gems"), 2);
}

TEST_F(TheGame, SendsARunnerForAKey) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    auto currency = [](const char* name) { return Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(std::string("data/currencies/") + name); };
    auto balance = [&](const char* name) { return currencies->GetCurrencyPocket(currency(name))->Value(); };
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(6);
    int energy = balance("energy");
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    // Asks for the place where keys are sold, as the game does when they are missing. The result
    // tells whether there is such a place.
    ASSERT_TRUE(Orvo::Currencies::IShopping::TryOpenShop(currency("keys")));
    Play(1.5);
    Tap(*Find(*TopWindow(), "Run"), "Buy");
    EXPECT_EQ(balance("keys"), 1);
    // The errand brings one key and costs 5 energy. Two errands remain for the day.
    EXPECT_EQ(balance("errands"), 2);
    EXPECT_EQ(balance("energy"), energy - 5);
    // The 7 keys are set while the window is open, and it has half a second to notice them. Two
    // chests for 3 keys each take 6 and leave 1.
    currencies->SetCurrency({currency("keys"), 7});
    Play(0.5);
    Tap(*Find(*TopWindow(), "Chests"), "Buy");
    EXPECT_EQ(balance("keys"), 1) << "Two chests at once";
}

}  // namespace
