/*
 * Plays the menus of the game the way a player would and compares what is then on screen or saved
 * with what the player should find. The tests share the fixture TheGame: Tap, Find, TopWindow and
 * GoTo reach into the running interface, Play lets time pass, and AGame::Service gives access to
 * the managers behind it. A typical test unlocks the menu or prepares data, opens a window or
 * screen, plays long enough for its animation and then reads texts, states or saved values. The
 * length of each Play matters, since short ones look into the middle of a transition and long ones
 * at its end. Tests that call Start again check what survives a restart.
 */
#include <set>

#include "app/tests/TheGame.h"
#include "devtools/WindowSamples.h"
#include "engine/Screen.h"
#include "engine/content/Files.h"
#include "engine/tests/Patience.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/Slider.h"
#include "framework/core/platform/FrameRateSetter.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/stats/control_expressions/ControlExpressionsManager.h"
#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/tutorials/TutorialReferences.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "game/common/Messages.h"
#include "game/common/ViewExtensions.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/ui/TowerUpgradeTrackWindow.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/EquipmentItemWindow.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/profile/IProfileManager.h"
#include "game/meta/profile/ProfileLevelUpWindow.h"
#include "workshop/Touchables.h"

namespace {

using namespace App;

// Follows a change of screen through its phases: refused while locked, halfway through the slide,
// at rest, and finally with the bar gone in battle.
TEST_F(TheGame, ChangesScreensWithTheNavigationBar) {
    Tap(Bar(), "Collection");
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home") << "The collection is still locked";
    UnlockMenu();
    EXPECT_EQ(Assets::Load<Orvo::Tutorials::ATutorialSceneObjectReference>("data/tutorials/objects/towers")->GetValue(), Find(Bar(), "Towers"))
        << "The tutorial must find this button";
    // Changes the screen directly, without a tap, so that the 0.1 seconds below are all that has
    // passed when the slide is measured.
    AGame::Service<Orvo::View::ScreenManager>()->ChangeScreen(*Assets::Load<Orvo::View::ScreenDefinition>("data/screens/towers"));
    Play(0.1);
    // Gives the horizontal place of a scene as a share of the screen's width, so a screen at rest
    // is at 0.5 whatever the resolution.
    auto middle = [](const char* scene) { return Scene::Find(scene)->Roots().front()->GetTransform().Position().x / Screen::Size().x; };
    EXPECT_GT(middle("Home"), 0.6f) << "The old screen slides out";
    // Both screens move together, one width apart. If Home has reached 0.8, Towers must be at
    // about -0.2; another distance would show a gap or an overlap between them.
    EXPECT_NEAR(middle("Home") - middle("Towers"), 1, 0.01f);
    Play(0.5);
    // Compares exactly, because a slide that ends only near its goal would leave the screen
    // slightly shifted.
    EXPECT_EQ(middle("Towers"), 0.5f);
    // Towers is already the current screen, so the first round also checks that a tap on the
    // button of the open screen does no harm.
    for (const char* screen : {"Towers", "Base", "Collection"}) {
        Tap(Bar(), screen);
        Play(1);
        EXPECT_NE(Scene::Find(screen), nullptr);
    }
    // Collection was the last screen of the loop and Base the one before it, so this shows that
    // the mark has moved on and was not just added.
    EXPECT_TRUE(Find(*Find(Bar(), "Collection"), "Chosen")->IsActive());
    EXPECT_FALSE(Find(*Find(Bar(), "Base"), "Chosen")->IsActive());
    Tap(Bar(), "Frontier");
    Play(1);
    Tap(Home(), "Play");
    Play(3);
    EXPECT_FALSE(Find(Bar(), "Bar")->IsActive()) << "The navigation bar is hidden in battle";
}

TEST_F(TheGame, FollowsTheSecondOfTwoQuickTaps) {
    UnlockMenu();
    Play(1);
    // The last argument of Tap is the time played after it. With 0, the tap on Play arrives before
    // the change to the shop has got anywhere.
    Tap(*Find(Home(), "Shop"), "Button", 0);
    Tap(Home(), "Play");
    Play(4);
    EXPECT_NE(Scene::Find("Level"), nullptr);
}

// The navigation bar appears below the back button of the armory.
TEST_F(TheGame, LeavesOneScreenForTwoTaps) {
    UnlockMenu();
    // Visits two screens, so that there is a way back of more than one step: from the armory to
    // the towers, and from there further.
    for (const char* screen : {"towers", "armory"}) GoTo(screen);
    // Reads the place of the button once, before the first tap. The second tap has to hit the same
    // point of the screen even if the button is no longer there, so it can't look the button up by
    // name.
    auto corners = RectTransform::Of(*Find(*Scene::Find("Armory")->Roots().front(), "Back")).WorldCorners();
    for (int tap = 0; tap < 2; ++tap) {
        // Corners 0 and 2 are opposite ones, so half of their sum is the centre of the button.
        Input::Tap(Vector2(corners[0] + corners[2]) / 2.f);
        // Long enough for the first tap to take effect, but short enough for the second to fall
        // into the change of screens.
        Play(0.27);
    }
    Play(1);
    // A second step back, or a tap that reached the navigation bar, would have led to another
    // screen than Towers.
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Towers");
}

// The loading screen covers the change to a battle and back. It must not stay longer than necessary, for example because of animations that it hides.
TEST_F(TheGame, HidesTheLoadingScreenWithoutDelay) {
    auto* overlay = AGame::Service<Orvo::View::LoadingOverlay>();
    // Plays single frames until the overlay has the wanted state and returns the seconds that
    // took, to the precision of one frame. It gives up after about 5 seconds, so an overlay that
    // never goes away fails the limits below instead of blocking the test.
    auto wait = [&](bool covered) {
        double waited = 0;
        for (; overlay->CurrentState() != covered && waited < 5; waited += frame) Play(frame);
        return waited;
    };
    Tap(Home(), "Play", 0);
    // The time until the overlay appears is not judged. Waiting for it first makes the next call
    // measure only how long it covers the screen.
    wait(true);
    EXPECT_LT(wait(false), 0.6);
    Play(1);
    AGame::Service<Entities::Level::LevelManager>()->CloseLevelAsync();
    wait(true);
    // The way back gets only half the time of the way into the battle.
    EXPECT_LT(wait(false), 0.3);
}

TEST_F(TheGame, OpensOneWindowForTwoTaps) {
    auto corners = RectTransform::Of(*Find(Home(), "Info")).WorldCorners();
    // No time is played between the taps, so the second one arrives before the first window can
    // cover the button.
    for (int tap = 0; tap < 2; ++tap) Input::Tap(Vector2(corners[0] + corners[2]) / 2.f);
    Play(0.5);
    EXPECT_EQ(AGame::Service<WindowManager>()->OpenedWindows().size(), 1u);
}

TEST_F(TheGame, ChangesTheOrderOfTheTowerSkillList) {
    auto open = [&](const char* id) { return AGame::Service<WindowManager>()->IsWindowOpened(*WindowManager::GetWindowDefinitionFromID(id)); };
    Orvo::Debugging::WindowSamples::Open("data/windows/towerSkills");
    Play(1);
    // Each order of the list is a window of its own. The first tap leads from towerSkills to
    // towerSkillsByLevel and the second one back, which is why the expected IDs come in this
    // sequence.
    for (const char* next : {"towerSkillsByLevel", "towerSkills"}) {
        Tap(*TopWindow(), "Order", 1);
        EXPECT_TRUE(open(next));
        // The new list has to replace the old one. If it were opened on top, the player would have
        // to close two windows.
        EXPECT_EQ(AGame::Service<WindowManager>()->OpenedWindows().size(), 1u);
    }
}

TEST_F(TheGame, DescribesTheTargetsOfATower) {
    UnlockMenu();
    // The flag tells whether the sign for missed flying enemies is expected: shown for the cannon,
    // hidden for the crossbow. One tower of each kind proves that the sign depends on the tower.
    for (const auto& [tower, misses] : {std::pair("cannon", true), std::pair("crossbow", false)}) {
        // Removes the window of the previous tower, so that TopWindow can only be the one opened
        // next.
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Assets::Load<Orvo::View::WindowDefinition>("data/windows/tower")
            ->OpenWindow(Assets::Load<Entities::Loadout::ATowerDefinition>(std::string("data/towers/") + tower));
        Play(1);
        StageObject& aim = *Find(*TopWindow(), "Aim");
        EXPECT_NE(Find(aim, "Text")->GetComponent<Text>()->GetText(), "") << tower;
        EXPECT_EQ(Find(aim, "NotFlying")->IsActive(), misses) << tower;
    }
}

// The tower's window shows the bonus of the next level. A touch on that level in the row of all levels must show the same bonus.
TEST_F(TheGame, ShowsTheBonusOfTheNextTowerLevel) {
    UnlockMenu();
    auto& tower = *Assets::Load<Entities::Loadout::ATowerDefinition>("data/towers/crossbow");
    // A level in the middle of the row, with others before and after it. The names in the row run
    // one behind the levels: with the tower at level 17, the entry of the next level is the one
    // called 17.
    tower.SaveData()->SetCurrentLoadoutLevel(17);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/tower")->OpenWindow(&tower);
    Play(1);
    std::string next = Find(*Find(*TopWindow(), "Step"), "Bonus")->GetComponent<Text>()->GetText();
    Tap(*Find(*TopWindow(), "Road"), "17");
    std::string shown;
    // Describe writes into its last argument. The bubble is part of the top layer of the interface
    // and not of the window, so it is searched there.
    Describe(*Find(AGame::Service<WindowManager>()->TopUI()->GetObject(), "Bubbles"), "", shown);
    // Looks for the bonus within the text, because the description of the bubbles can contain more
    // than that.
    EXPECT_NE(shown.find(next), std::string::npos) << next << " isn't in " << shown;
}

TEST_F(TheGame, ShowsTheLastBonusesOfATowerAtItsHighestLevel) {
    UnlockMenu();
    auto& tower = *Assets::Load<Entities::Loadout::ATowerDefinition>("data/towers/crossbow");
    tower.SaveData()->SetCurrentLoadoutLevel(tower.MaxLoadoutLevel());
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/tower")->OpenWindow(&tower);
    Play(1);
    std::string last;
    // The row can hold entries that are switched off, so the last active child counts and not
    // simply the last one.
    for (const auto& bonus : Find(*Find(*TopWindow(), "Road"), "Levels")->Children()) {
        if (bonus->IsActive()) last = bonus->Name();
    }
    // An entry can be active and still lie outside the visible part of the row. Looking it up
    // among the touchable objects shows that the row has been scrolled to its end.
    EXPECT_TRUE(PlaceOf(last, FindTouchables())) << last << " isn't visible";
}

// The window previews the following level at once, so it must also name what the player has just paid for.
TEST_F(TheGame, ShowsWhatAnUpgradeOfATowerBrought) {
    UnlockMenu();
    auto& tower = *Assets::Load<Entities::Loadout::ATowerDefinition>("data/towers/crossbow");
    auto& loadout = *AGame::Service<Entities::Loadout::LoadoutManager>();
    loadout.AddMaterials(tower, 100);
    // Adds exactly what the next upgrade costs, in every currency it asks for. Together with the
    // materials above, this makes one upgrade affordable.
    for (const auto& price : loadout.GetNextUpgradePrices(tower)) AGame::Service<Orvo::Currencies::ICurrencyManager>()->AddCurrency(price);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/tower")->OpenWindow(&tower);
    Play(1);
    StageObject& reached = *Find(*TopWindow(), "Reached");
    EXPECT_FALSE(reached.IsActive());
    // Copies the texts before the upgrade, because afterwards the same objects describe the level
    // after the new one.
    std::string promised = Find(*Find(*TopWindow(), "Step"), "Bonus")->GetComponent<Text>()->GetText();
    // Searches the text anew with each call, so it reads what the window shows at that moment.
    // "Now" is the value of the current level and "Next" that of the following one.
    auto damage = [this](const char* value) { return Find(*Find(*TopWindow(), "Stat0"), value)->GetComponent<Text>()->GetText(); };
    std::string promisedDamage = damage("Next");
    Tap(*TopWindow(), "Upgrade", 1);
    EXPECT_TRUE(reached.IsActive());
    EXPECT_EQ(Find(reached, "Bonus")->GetComponent<Text>()->GetText(), promised);
    // What stood under "Next" before the purchase has to stand under "Now" after it.
    EXPECT_EQ(damage("Now"), promisedDamage) << "The stats are those of the old level";
}

// Otherwise, they would cover those of Home.
TEST_F(TheGame, ShowsTheBalancesOfAWindowWhenItIsOpen) {
    UnlockMenu();
    // Counts the currencies whose balances the interface is currently asked to show.
    auto countBalances = [] { return AGame::Service<Entities::Global::ViewExtensions>()->GetCurrentlyRequiredCurrencies().size(); };
    WindowManager::GetWindowDefinitionFromID("tower")->OpenWindow(Assets::Load<Entities::Loadout::ATowerDefinition>("data/towers/crossbow"));
    // The window is still opening after 0.05 seconds and must not ask for its balances yet. A
    // second later it is open and does.
    Play(0.05);
    EXPECT_EQ(countBalances(), 0u);
    Play(1);
    EXPECT_EQ(countBalances(), 1u);
    Orvo::Debugging::WindowSamples::Open("data/windows/spend");
    Play(0.05);
    EXPECT_EQ(countBalances(), 1u) << "The balances of the window below already cover those of Home";
    Play(1);
    TopWindow()->GetComponent<Orvo::View::BaseWindowController>()->CloseWindow();
    Play(1);
    // Plays a single frame after the tap, so the balances have to go as soon as the window begins
    // to close, not when its animation has ended.
    Tap(*TopWindow(), "Close", frame);
    EXPECT_EQ(countBalances(), 0u);
}

TEST_F(TheGame, UpdatesTheOpenWindowOfATowerIfABuildingMakesItStronger) {
    using namespace Entities::Buildings;
    UnlockMenu();
    WindowManager::GetWindowDefinitionFromID("tower")->OpenWindow(Assets::Load<Entities::Loadout::ATowerDefinition>("data/towers/crossbow"));
    Play(1);
    // Keeps the text object of the open window. The window isn't opened again before the
    // comparison below, so a new value can only come from the window updating itself.
    auto& damage = *Find(*Find(*TopWindow(), "Stat0"), "Now")->GetComponent<Text>();
    std::string previousDamage = damage.GetText();
    auto& forge = *Assets::Load<BuildingDefinition>("data/buildings/forge");
    // Writes the new level straight into the data of the building and then sends the signal by
    // hand. This stands in for a real upgrade, which would need its price and time.
    forge.GetOrCreateDataModule<BuildingUpgradeData>().SetLevel(7);
    forge.TryGetBuildingModule<UpgradingModule>()->LevelChanged.Dispatch();
    Play(0.1);
    EXPECT_NE(damage.GetText(), previousDamage);
}

// The list of a tower's levels sells the next one. Both windows stay open while the player gets the missing cards and coins.
TEST_F(TheGame, SellsTheNextLevelInTheListOfLevels) {
    UnlockMenu();
    auto& tower = *Assets::Load<Entities::Loadout::ATowerDefinition>("data/towers/crossbow");
    // Starts without coins, so that the test decides when the purchase becomes possible.
    Pocket("coins").Set(0, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Assets::Load<Orvo::View::WindowDefinition>("data/windows/towerTrack")->OpenWindow(Entities::Level::TowerUpgradeTrackWindowContext{&tower});
    Play(1);
    StageObject& list = *TopWindow();
    auto& track = *list.GetComponentInChildren<Entities::Level::TowerUpgradeTrackScrollerController>();
    Tap(track.TryGetNextLevelCellView()->GetObject(), "Card", 1);
    // The tap has opened the window of one level above the list. Its reference is kept, because
    // the checks below ask whether this very window is on top again.
    StageObject& level = *TopWindow();
    Tap(level, "Buy", 1);
    EXPECT_EQ(TopWindow(), &level) << "Coins don't help without cards";
    AGame::Service<Entities::Loadout::LoadoutManager>()->AddMaterials(tower, 100);
    // The colour of the price tells whether the player can pay it. It is read through a lambda,
    // since it is compared before and after the coins arrive.
    auto price = [&] { return Find(*Find(level, "Price1"), "Amount")->GetComponent<Text>()->GetColor(); };
    Color unaffordable = price();
    // Now the cards are there and only coins are missing, so another window has to open above this
    // one.
    Tap(level, "Buy", 1);
    EXPECT_NE(TopWindow(), &level) << "Nothing offers the missing coins";
    Pocket("coins").Set(10000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    // Closes only what was opened above the level. If nothing was, closing the top window would
    // remove the level itself, which the rest of the test needs.
    if (TopWindow() != &level) AGame::Service<WindowManager>()->CloseWindowImmediately(*AGame::Service<WindowManager>()->GetTopWindow());
    Play(1);
    ASSERT_EQ(TopWindow(), &level);
    // The window was open all the time, so it must have noticed the new coins by itself.
    EXPECT_NE(price(), unaffordable);
    auto& bar = *Find(list, "Progress")->GetComponent<Slider>();
    float before = bar.NormalizedValue();
    // Only 0.1 seconds pass, to catch the bar while it moves. The three values must rise: equal
    // first ones would mean that it hasn't started, equal last ones that it skipped the animation.
    Tap(level, "Buy", 0.1);
    EXPECT_EQ(tower.CurrentLoadoutLevel(), 2);
    float during = bar.NormalizedValue();
    Play(1);
    EXPECT_LT(before, during);
    EXPECT_LT(during, bar.NormalizedValue()) << "The bar jumped to the new level";
}

// Each window can be opened at any time, so that designers can look at it. Windows of a battle can only be opened during a battle.
TEST_F(TheGame, CanOpenEachWindowWithSampleData) {
    // A new window that needs a running battle has to be added here; all other definitions are
    // opened by the loop below without any change to this test.
    static const std::set<std::string> ofNights{"magicButton",      "skillChoice",       "skillChoiceElite",
                                                "skillChoiceMulti", "skillTierUnlocked", "towerInfo"};
    HasViewers = true;
    Start();
    UnlockMenu(9);
    SeeWhatOpened();
    expected.emplace_back("example.com");
    auto* windows = AGame::Service<WindowManager>();
    for (const auto& window : Orvo::View::WindowDefinitionsProvider::Instance()->GetDefinitions()) {
        if (ofNights.contains(window->ID())) continue;
        // Closes the previous window and plays two frames, so that each window opens on its own
        // and a failure belongs to the ID in the message.
        windows->CloseAllWindowsImmediately();
        Play(2 * frame);
        EXPECT_NE(window->OpenWindow(Orvo::Debugging::WindowSamples::For(window->ID())), nullptr) << window->ID();
        // Lets the window run for a few frames, because some mistakes only show when it is updated
        // and not when it is opened.
        Play(4 * frame);
    }
    windows->CloseAllWindowsImmediately();
}

TEST_F(TheGame, GoesBackWithTheBackKey) {
    // Presses and releases the key without a frame in between, then waits until windows have
    // finished opening or closing.
    auto pressBack = [&] {
        Input::KeyDown(Key::Escape);
        Input::KeyUp(Key::Escape);
        Play(1.5);
    };
    GoTo("base");
    Play(1);
    pressBack();
    EXPECT_EQ(AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID(), "Home");
    UnlockMenu();
    // Each panel must use up the key press. If the press were also passed on, the question whether
    // to quit would open and TopWindow would not be null.
    for (const char* opensPanel : {"Lines", "Weapon"}) {
        Tap(Home(), opensPanel);
        pressBack();
        EXPECT_EQ(TopWindow(), nullptr) << "The key only closes what was opened by " << opensPanel;
    }
    pressBack();
    EXPECT_NE(TopWindow(), nullptr) << "The game asks whether to quit";
    // The key closes the question as a refusal: the window is gone and the game still runs.
    pressBack();
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_FALSE(application->HasQuit());

    auto openReport = [&] {
        WindowManager::GetWindowDefinitionFromID("bugReport")->OpenWindow();
        Play(1);
    };
    openReport();
    // The tap gives the text field the focus, without which the typed text would have no receiver
    // and the next key press would close the window at once.
    Tap(*TopWindow(), "Story");
    Input::Type("The bridge fell");
    pressBack();
    ASSERT_NE(TopWindow(), nullptr) << "The key only ends typing";
    pressBack();
    EXPECT_EQ(TopWindow(), nullptr);
    openReport();
    // The unfinished story has to survive closing the window, so that an accidental key press
    // doesn't cost the player the text.
    EXPECT_EQ(Find(*TopWindow(), "Story")->GetComponent<InputField>()->GetText(), "The bridge fell");
    pressBack();

    BeginNight();
    // In a battle the key opens a window with the choice to give up, and the next press returns to
    // the fight.
    pressBack();
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_NE(Find(*TopWindow(), "GiveUp"), nullptr);
    pressBack();
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, ClosesThePresentationOfANewFeatureWithTheBackKey) {
    auto* unlock = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
    // Shows the presentation directly instead of making the progress that leads to it, because
    // only the key matters here.
    unlock->DisplayFeatureUnlock(*Assets::Load<Entities::Features::FeatureDefinition>("data/features/patrol"));
    Play(1);
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(2);
    EXPECT_FALSE(unlock->IsVisible());
    EXPECT_EQ(TopWindow(), nullptr) << "The game must not ask whether to quit";
}

TEST_F(TheGame, TakesTheRewardOfANewLevelWithTheBackKey) {
    Pocket("profileXP").Add(10, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    auto* profile = AGame::Service<Entities::Level::ILevelableProfileManager>();
    // Checks that the 10 points were enough for level 2. Without this, the check after the key
    // presses could succeed although there was never a reward.
    ASSERT_TRUE(profile->IsLvlUpRewardClaimable(2));
    WindowManager::GetWindowDefinitionFromID("levelUp")->OpenWindow(Entities::Profile::ProfileLevelUpWindowContext{2});
    Play(2);
    // The second press comes 0.05 seconds after the first, while the window is still busy with it.
    // It must not open the question whether to quit, so no window may be left at the end.
    for (double pause : {0.05, 1.0}) {  // an impatient player presses the key twice
        Input::KeyDown(Key::Escape);
        Input::KeyUp(Key::Escape);
        Play(pause);
    }
    EXPECT_FALSE(profile->IsLvlUpRewardClaimable(2));
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, ReportsAScreenThatCannotBeLoaded) {
    // Refers to a scene that can't be loaded, so the change of screens fails on the way.
    Orvo::View::FetchableRuntimeScreenDefinition lost("lost", AssetReference<Scene>("scenes/lost"));
    AGame::Service<Orvo::View::ScreenManager>()->ChangeScreen(lost);
    Play(1);
    EXPECT_TRUE(Find(Bar(), "Bar")->IsActive());
    auto texts = AGame::Service<Entities::Global::MessagesManager>()->GetObject().GetComponentsInChildren<Text>();
    EXPECT_TRUE(std::ranges::any_of(texts, [](const Text* text) { return text->GetText() == "The way there is blocked. Try again!"; }));
    // Takes the reported error and empties the variable in one step. The error is wanted here, and
    // what remains in it should only be new trouble.
    EXPECT_NE(std::exchange(trouble, ""), "");
    // A failed change must not block later ones, so the way into a battle has to work as before.
    Tap(Home(), "Play");
    Play(3);
    EXPECT_NE(Scene::Find("Level"), nullptr);
}

// Screens stay loaded while the player is on another one. When the player returns, they must show the current state.
TEST_F(TheGame, ShowsCurrentDataOnScreensThatStayLoaded) {
    Time::SetWallClock([now = Time::UtcNow()] { return now; });  // stops the clock, because many buttons show the remaining time
    auto* screens = AGame::Service<Orvo::View::ScreenManager>();
    // Goes to a screen and returns a description of everything on it. Closing one window can bring
    // up the next, so it repeats that until none is left, but at most 20 times in case they never
    // end.
    auto look = [&](const std::string& id) {
        screens->ChangeScreen(*Assets::Load<Orvo::View::ScreenDefinition>("data/screens/" + id));
        Play(4);
        for (int i = 0; i < 20 && TopWindow(); ++i) {
            AGame::Service<WindowManager>()->CloseAllWindows();
            Play(1);
        }
        std::string seen;
        for (const auto& root : screens->ActiveScreen()->LoadedScene()->Roots()) Describe(*root, "", seen);
        // Two empty descriptions would be equal, so this makes sure that there is enough to
        // compare.
        EXPECT_GT(seen.size(), 1000) << id;
        return seen;
    };
    const std::vector<std::string> all{"home", "towers", "base", "equipment", "collection", "armory"};
    // Loads every screen with the data of a new player. Only then can the changes below make a
    // loaded screen outdated.
    for (const auto& id : all) look(id);

    using namespace Entities;
    UnlockMenu(6);
    for (const char* tower : {"cannon", "frost"}) {
        if (auto* definition = Assets::Load<Loadout::ATowerDefinition>(std::string("data/towers/") + tower))
            AGame::Service<Loadout::LoadoutManager>()->AddMaterials(*definition, 30);
    }
    for (const char* currency : {"coins", "gems", "energy", "profileXP"}) {
        auto* pocket = AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(
            Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(std::string("data/currencies/") + currency));
        if (pocket) pocket->Add(5000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    Play(1);
    std::map<std::string, std::string> kept;
    // Records what the screens show after the changes while they are still the ones loaded before.
    for (const auto& id : all) kept[id] = look(id);
    for (const auto& id : all) {
        // Only inactive screens are released, so the test first has to leave the one it is about
        // to load again. Home can't be left by going to Home, hence the exception.
        look(id == "home" ? "base" : "home");
        // If nothing were released, the comparison would hold the old screen against itself and
        // prove nothing.
        EXPECT_GT(screens->ReleasePreloadedInactiveScreens(), 0);
        Play(0.5);
        EXPECT_EQ(kept[id], look(id)) << id;
    }
}

// If a window stays open for days, it must look the same as after opening it again.
TEST_F(TheGame, UpdatesAWindowThatStaysOpenForDays) {
    // The test and the clock share this time, so adding to it moves the clock of the game. Shared
    // ownership keeps it alive for as long as the clock function exists, even beyond the end of
    // the test.
    auto now = std::make_shared<Time::WallTime>(std::chrono::sys_days(std::chrono::January / 10 / 2025) + std::chrono::hours(12));
    Time::SetWallClock([now] { return *now; });
    // Starts the game again under the new clock, so that it doesn't keep times from the real one.
    Start();
    UnlockMenu(30);
    SeeWhatOpened();
    for (const char* id : {"patrol", "dailyPass", "quests", "shop", "vip"}) {
        // Returns an empty text if no window is open. A window that closes itself while the days
        // pass therefore differs from one that opens again.
        auto look = [&] {
            std::string seen;
            if (TopWindow()) Describe(*TopWindow(), "", seen);
            return seen;
        };
        auto open = [&] {
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
            Play(0.1);
            WindowManager::GetWindowDefinitionFromID(id)->OpenWindow(Orvo::Debugging::WindowSamples::For(id));
            Play(1);
        };
        // Days pass only between the two openings, by three for each window: the first lives
        // through days 0 to 3, the second through 3 to 6. The clock stands still while Play runs,
        // so remaining times can't differ between the two descriptions.
        open();
        *now += std::chrono::days(3);
        Play(2);
        std::string kept = look();
        open();
        EXPECT_EQ(kept, look()) << id;
    }
}

TEST_F(TheGame, ClosesThePatrolWindowAfterItsRewardIsClaimed) {
    // The clock only moves when the test moves it. The day added below gives the patrol something
    // to hand out.
    auto now = std::make_shared<Time::WallTime>(Time::UtcNow());
    Time::SetWallClock([now] { return *now; });
    UnlockMenu(30);
    SeeWhatOpened();
    *now += std::chrono::days(1);
    Play(1);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    WindowManager::GetWindowDefinitionFromID("patrol")->OpenWindow();
    Play(1);
    int coins = Pocket("coins").Value();
    // Binds the window that is open now instead of asking for the top one each time, so it still
    // describes the same window while that one is closing.
    auto look = [&window = *TopWindow()] {
        std::string shown;
        Describe(window, "", shown);
        return shown;
    };
    std::string offered = look();
    // Plays one frame only: the reward is taken, but the window is still visible.
    Tap(*TopWindow(), "Take", frame);
    EXPECT_EQ(look(), offered) << "The window must show what was taken until it has closed";
    Play(1);
    EXPECT_GT(Pocket("coins").Value(), coins);
    EXPECT_EQ(TopWindow(), nullptr);
    WindowManager::GetWindowDefinitionFromID("patrol")->OpenWindow();
    Play(frame);
    // The clock hasn't moved since the reward was taken, so the new patrol stands at exactly 0 and
    // needs no tolerance. A bar that still showed the old progress in the first frame would fail.
    EXPECT_EQ(TopWindow()->GetComponentInChildren<Orvo::CustomUI::AnimatedProgressBarController>()->DisplayedProgress(), 0);
}

TEST_F(TheGame, LeavesTheNameFieldEmptyUntilANameIsChosen) {
    // The return type is written out because the lambda would otherwise return a copy of the
    // field. The reference is good only while the window is open, so the callers use it at once.
    auto open = [&]() -> InputField& {
        WindowManager::GetWindowDefinitionFromID("changeName")->OpenWindow();
        Play(1);
        return *TopWindow()->GetComponentInChildren<InputField>();
    };
    EXPECT_EQ(open().GetText(), "");
    EXPECT_FALSE(Find(*TopWindow(), "Take")->GetComponent<Button>()->IsInteractable());
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    // Sets the name through the manager, so the window has to fetch it when it opens again.
    AGame::Service<Entities::Profile::IProfileManager>()->TryChangeName("Berta");
    Play(1);
    EXPECT_EQ(open().GetText(), "Berta");
}

TEST_F(TheGame, DoesNotTakeASecondTapForConsent) {
    // Opens a window and returns the part of the screen that one of its buttons covers once the
    // opening animation is over.
    auto area = [this](const std::string& window, const char* button) {
        Assets::Load<Orvo::View::WindowDefinition>("data/windows/" + window)->OpenWindow();
        Play(1);
        return ScreenRect(RectTransform::Of(*Find(*TopWindow(), button)));
    };
    for (auto [window, button] : {std::pair("terms", "Accept"), std::pair("settings", "Privacy")}) {
        // Remembers the place of the button that leads to the consent window. If an answer lay
        // there too, the second of two quick taps would give it without the player having read the
        // question.
        Rect before = area(window, button);
        for (const char* answer : {"Yes", "No"}) {
            EXPECT_TRUE(before.Common(area("consent", answer)).IsEmpty()) << answer << " is at the place of " << button;
        }
    }
}

TEST_F(TheGame, EquipsOneRuneWithEachTapAndStaysWithTheItem) {
    using namespace Entities::Equipment;
    UnlockMenu(30);
    auto& equipment = *AGame::Service<SocketedEquipmentManager>();
    auto items = SocketedEquipmentManager::AllEquipmentTypeDefinitions();
    std::vector<std::shared_ptr<GemInstance>> runes;
    // The number is the index of the item: two runes belong to the first item and one to the
    // second.
    for (auto [bonus, item] : {std::pair("force", 0), std::pair("vigour", 0), std::pair("force", 1)}) {
        auto* definition = Assets::Load<GemBonusDefinition>(std::string("data/equipment/gems/") + bonus);
        runes.push_back(
            std::make_shared<GemInstance>(*definition, *items[item], *Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/rare")));
        equipment.AddGem(runes.back());
    }
    WindowManager::GetWindowDefinitionFromID("equipmentItem")->OpenWindow(EquipmentItemDetailsWindowContext{items[0], runes[0].get()});
    Play(1);
    // The same button is tapped twice without choosing a rune in between, so after the first tap
    // the window itself has to move on to the next rune that fits.
    for (int i = 0; i < 2; ++i) Tap(*TopWindow(), "SetIn", 1);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(equipment.DetermineGemEquipState(*runes[i]), GemEquipState::Equipped) << i;
    EXPECT_EQ(equipment.DetermineGemEquipState(*runes[2]), GemEquipState::Equippable) << "The player didn't open this item";
}

// If all sockets are full, the player chooses the rune that the new one replaces. A better rune of the same kind needs no such choice.
TEST_F(TheGame, AsksWhichRuneToReplaceOnlyIfThatIsNecessary) {
    using namespace Entities::Equipment;
    UnlockMenu(30);
    auto& equipment = *AGame::Service<SocketedEquipmentManager>();
    auto* item = SocketedEquipmentManager::AllEquipmentTypeDefinitions().front();
    auto add = [&](const std::string& bonus, const std::string& rarity) {
        auto rune = std::make_shared<GemInstance>(*Assets::Load<GemBonusDefinition>("data/equipment/gems/" + bonus), *item,
                                                  *Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/" + rarity));
        equipment.AddGem(rune);
        return rune;
    };
    // Asks the manager and not the window, so the checks cover what was really equipped.
    auto isIn = [&](const auto& rune) { return equipment.DetermineGemEquipState(*rune) == GemEquipState::Equipped; };
    // Three runes of different kinds fill the sockets in this order: force in 0, vigour in 1 and
    // keenness in 2.
    auto force = add("force", "common"), vigour = add("vigour", "common"), keenness = add("keenness", "common");
    for (const auto& rune : {force, vigour, keenness}) equipment.TryEquipGem(*rune);
    // These two arrive when the sockets are full. One shares its kind with an equipped rune and is
    // rarer; the other is of a fourth kind, so nothing tells which rune it should replace.
    auto better = add("force", "epic"), other = add("warding", "common");
    WindowManager::GetWindowDefinitionFromID("equipmentItem")->OpenWindow(EquipmentItemDetailsWindowContext{item, other.get()});
    Play(1);
    StageObject& window = *TopWindow();
    Tap(window, "SetIn");
    EXPECT_TRUE(Find(window, "Replace")->IsActive());
    // Choosing another rune in the list ends the open question. The entry is the better force
    // rune, as the check after the next tap shows.
    Tap(window, "Rune0");
    EXPECT_FALSE(Find(window, "Replace")->IsActive());
    // This time one tap is enough, since the new rune takes the place of the weaker one of its
    // kind.
    Tap(window, "SetIn");
    EXPECT_TRUE(isIn(better) && !isIn(force));

    Tap(window, "Rune1");
    Tap(window, "SetIn");
    // Socket 1 holds vigour. Only that rune may give way, so keenness is checked as well.
    Tap(window, "Socket1");
    EXPECT_TRUE(isIn(other) && !isIn(vigour) && isIn(keenness));
}

TEST_F(TheGame, ShowsTheButtonOfANewFeatureAfterItsPresentation) {
    // Leaves Home and comes back, because the presentation is expected on the return to Home.
    auto comeHome = [this] {
        GoTo("towers");
        Tap(Bar(), "Frontier");
        Play(1.5);
    };
    auto* unlock = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    // Reaches the stage just before the one that matters and dismisses all that opens up to there.
    // What appears after stage 6 is then the new feature alone.
    world->SetHighestStageIndexCompleted(5);
    Entities::Features::FeatureDefinitionsProvider::ReevaluateAllFeatures();
    SeeWhatOpened();
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    world->SetHighestStageIndexCompleted(6);
    comeHome();
    ASSERT_TRUE(unlock->IsVisible());
    // The button stays hidden until the player has continued, or it would give away the feature
    // before its presentation.
    EXPECT_FALSE(Find(Home(), "Patrol")->IsActive());
    Tap(unlock->GetObject(), "Continue");
    Play(1.5);
    EXPECT_TRUE(Find(Home(), "Patrol")->IsActive());
    comeHome();
    EXPECT_FALSE(unlock->IsVisible()) << "The feature is presented only once";
}

TEST_F(TheGame, ShowsTheDetailsOfARewardAndReturnsToTheList) {
    // Puts two rewards into one, so that the window has a list from which to pick one.
    auto reward = std::make_shared<Orvo::Rewards::MultiRewardInstance>();
    for (const char* currency : {"data/currencies/coins", "data/currencies/gems"}) {
        reward->AddReward(
            std::make_shared<Orvo::Rewards::CurrencyIntRewardInstance>(Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(currency), 5));
    }
    AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>()->TryClaim(reward, std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>());
    Play(1);
    ASSERT_NE(TopWindow(), nullptr);
    // One button serves both views, and its label tells what a tap on it will do.
    auto button = [this] { return Find(*Find(*TopWindow(), "Take"), "Label")->GetComponent<Text>()->GetText(); };
    EXPECT_EQ(button(), "Take");
    Tap(*TopWindow(), "Touch");
    EXPECT_TRUE(Find(*TopWindow(), "Detail")->IsActive());
    EXPECT_EQ(button(), "Back");
    Play(0.5);
    // With the details open, this tap only returns to the list. The window must stay, and the same
    // button takes the rewards with the next tap.
    Tap(*TopWindow(), "Take");
    Play(0.5);
    EXPECT_FALSE(Find(*TopWindow(), "Detail")->IsActive());
    ASSERT_EQ(button(), "Take");
    Play(0.5);
    Tap(*TopWindow(), "Take");
    Play(0.5);
    EXPECT_EQ(TopWindow(), nullptr);
}

TEST_F(TheGame, ExplainsItsCurrencies) {
    Tap(Bar(), "Energy");
    StageObject& top = AGame::Service<WindowManager>()->TopUI()->GetObject();
    // The bubble belongs to the top layer and not to a window. It is kept here to check the same
    // one again after it has been hidden.
    auto* bubble = top.GetComponentInChildren<Orvo::InfoBubbles::ABaseInfoBubbleController>();
    ASSERT_TRUE(bubble && bubble->IsVisible());
    EXPECT_EQ(Find(bubble->GetObject(), "Title")->GetComponent<Text>()->GetText(), "Energy");
    // A tap anywhere else has to hide the bubble.
    Tap(Home(), "Place");
    EXPECT_FALSE(bubble->IsVisible());
}

TEST_F(TheGame, RunsControlExpressions) {
    // An expression names an action and, after the asterisk, its argument. The time played
    // afterwards is enough for a window to open or a screen to change.
    auto follow = [this](std::string_view text) {
        EXPECT_TRUE(AGame::Service<Orvo::ControlExpressions::ControlExpressionsManager>()->TryGetExpressionAction(text)->InvokeAction()) << text;
        Play(1.5);
    };
    follow("OpenWindow*settings");
    EXPECT_NE(TopWindow(), nullptr);
    follow("OpenScreen*Towers");
    // Changing the screen also has to close the settings that the first expression opened.
    EXPECT_EQ(TopWindow(), nullptr);
    EXPECT_NE(Scene::Find("Towers"), nullptr);
}

TEST_F(TheGame, SavesAChangedSetting) {
    // Looks up the switch in whatever window is on top, so it works again after the window was
    // closed and reopened.
    auto isOn = [this] { return Find(*TopWindow(), "Switch")->GetComponent<Orvo::StateControls::IToggleable>()->State(); };
    Tap(Home(), "Settings");
    ASSERT_NE(TopWindow(), nullptr);
    EXPECT_TRUE(isOn());
    Tap(*TopWindow(), "Switch");
    EXPECT_FALSE(isOn());
    Tap(*TopWindow(), "Close");
    EXPECT_EQ(TopWindow(), nullptr);
    Tap(Home(), "Settings");
    EXPECT_FALSE(isOn());

    // The window above could still have read the value from memory. After a restart it can only
    // come from what was saved.
    Start();
    Tap(Home(), "Settings");
    EXPECT_FALSE(isOn());
}

TEST_F(TheGame, AddsACrashOnlyToTheNextBugReportThatIsSentOrStored) {
    std::filesystem::path crash = device / "crash.txt";
    WriteFile(crash, "The bridge fell");
    expected = {"Failed to send bug report", "[bugReports] Error", "Application is quitting"};
    // Writes and sends one report, then returns as soon as the window is no longer on top, whether
    // the report succeeded or not.
    auto report = [&] {
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Assets::Load<Orvo::View::WindowDefinition>("data/windows/bugReport")->OpenWindow();
        Play(1);
        StageObject* window = TopWindow();
        Find(*window, "Story")->GetComponent<InputField>()->SetText("It ended");
        Tap(*window, "Send");
        PlayUntil([&] { return TopWindow() != window; }, [&] { Play(frame); });  // it is closed, or shows an error
    };
    // Points the reports at a port of this machine on which nothing is expected to answer, so the
    // first one fails. Removing the variable lets the second one be stored on the device instead.
    setenv("HEXWATCH_BUG_REPORTS", "http://127.0.0.1:1/", 1);
    report();
    unsetenv("HEXWATCH_BUG_REPORTS");
    EXPECT_TRUE(std::filesystem::exists(crash)) << "The next attempt must contain it";
    report();
    // Once a report contains the crash, the file has to go, or every later report would repeat it.
    EXPECT_FALSE(std::filesystem::exists(crash));
    auto stored = std::filesystem::directory_iterator(device / "reports/bugReports");
    EXPECT_EQ(ReadFile(stored->path() / "LastCrash.txt"), "The bridge fell");
}

TEST_F(TheGame, ChangesTheMusicVolumeWithASlider) {
    Tap(Home(), "Settings");
    StageObject& row = *Find(*TopWindow(), "Music");
    auto& slider = *Find(row, "Volume")->GetComponent<Slider>();
    Rect track = ScreenRect(RectTransform::Of(slider.GetObject()));
    // Swipes from the middle of the track to a quarter of its width. On a track that starts at 100
    // and is 400 wide, that is from 300 to 200.
    Input::Swipe(track.Center(), track.min + track.size * Vector2(0.25f, 0.5f));
    Play(0.2);
    // The tolerance allows for the handle and the margins of the track, but it excludes the
    // middle, where the swipe began.
    EXPECT_NEAR(slider.NormalizedValue(), 0.25f, 0.1f);
    EXPECT_TRUE(row.GetComponent<Orvo::StateControls::IToggleable>()->State()) << "The swipe must not toggle the row below the slider";
    // A tap on the label does toggle the row, which proves that the check above didn't pass just
    // because the row ignores all input.
    Tap(row, "Label");
    EXPECT_FALSE(row.GetComponent<Orvo::StateControls::IToggleable>()->State());
}

TEST_F(TheGame, SavesFrameRateAndQualitySettings) {
    Tap(Home(), "Settings");
    Tap(*Find(*TopWindow(), "Frame rate"), "Switch");
    Tap(*Find(*TopWindow(), "Quality"), "Switch");
    // Clicks the button directly, because it is outside the visible part of the list.
    Find(*Find(*TopWindow(), "Ripples"), "Switch")->GetComponent<Button>()->Click();
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(0.5);
    EXPECT_EQ(TopWindow(), nullptr) << "The back key closes it";
    // These values live in static variables and would survive the restart. Setting them to others
    // than those chosen makes sure that Start restores 30 and 0 from the saved settings.
    Application::TargetFrameRate = 60;
    Application::QualityLevel = 1;
    Start();
    // Reads the value and puts the usual one back in the same step, so that later tests in this
    // process don't inherit it.
    EXPECT_EQ(std::exchange(Application::TargetFrameRate, 60), 30);
    EXPECT_EQ(std::exchange(Application::QualityLevel, 1), 0);
    EXPECT_FALSE(Assets::Load<Orvo::DataStructures::AVariable<bool>>("data/variables/tapParticles")->GetValue());
}

TEST_F(TheGame, NeedsFewerFramesWhileNobodyTouchesTheMenu) {
    namespace FrameRateSetter = Orvo::Utils::FrameRateSetter;
    UnlockMenu();
    for (const char* screen : {"Towers", "Frontier"}) {
        Tap(Bar(), screen);
        EXPECT_EQ(FrameRateSetter::GetCurrentFps(), 60) << screen;
        // Twelve seconds without input are long enough for the menu to fall back to 30 frames.
        Play(12);
        EXPECT_EQ(FrameRateSetter::GetCurrentFps(), 30) << screen;
    }
    Input::Scroll({0, 1});
    Play(0.1);
    EXPECT_EQ(FrameRateSetter::GetCurrentFps(), 60);
    // Waits until the rate has dropped again. Otherwise the click below would find 60 frames left
    // over from scrolling.
    Play(12);
    // Presses and releases before any frame is played, so code that only asks whether the button
    // is down would miss it.
    Input::MouseDown();
    Input::MouseUp();
    Play(0.1);
    EXPECT_EQ(FrameRateSetter::GetCurrentFps(), 60) << "A click can be shorter than a frame";
    BeginNight();
    Play(12);
    EXPECT_EQ(FrameRateSetter::GetCurrentFps(), 60) << "A battle moves without touches";
}

TEST_F(TheGame, AsksForConfirmationBeforeItQuits) {
    Tap(Home(), "Lines");
    Tap(Home(), "Quit");
    // The right button refuses and the left one further below confirms.
    Tap(*TopWindow(), "Right");
    EXPECT_FALSE(application->HasQuit());
    EXPECT_EQ(TopWindow(), nullptr);
    // Asks a second time by the back key instead of the menu, so both ways to the question are
    // covered.
    Input::KeyDown(Key::Escape);
    Input::KeyUp(Key::Escape);
    Play(0.5);
    Tap(*TopWindow(), "Left");
    EXPECT_TRUE(application->HasQuit());
}

}  // namespace
