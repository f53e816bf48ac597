/*
 * Drives the complete game like a player to find buttons that don't react, are covered or can be
 * touched while invisible, and texts or buttons that don't fit on a small phone. One fixture opens
 * windows with sample data, taps their buttons and compares a text description of the visible game
 * before and after each tap. A second fixture builds on it with a smaller screen, looks at windows
 * and screens in three languages and gathers what it finds in a set, which its destructor expects
 * to be empty. Tests put the game into the wanted state first, then open a window, let some time
 * pass and only then measure. Windows in `othersWait` are skipped, so tests of battle windows must
 * change that set first.
 */
#include <fmt/ranges.h>

#include <set>

#include "app/tests/TheGame.h"
#include "devtools/WindowSamples.h"
#include "engine/Screen.h"
#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"
#include "engine/input/EventSystem.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Instantiate.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/ScrollRect.h"
#include "framework/core/localization/Locale.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/ui/window/InfoBubbleManager.h"
#include "game/level/fight/flow/EnemyWarningUIController.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/ui/AfterLevelAnswer.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/TalentDisplays.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/skins/GachaSkins.h"
#include "game/meta/skins/SkinViews.h"
#include "liveops/challenges/ChallengeProgressRewards.h"
#include "liveops/challenges/CheckpointChallengeModule.h"
#include "liveops/quests/QuestInstance.h"
#include "liveops/seasons/SeasonInstance.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/specialoffers/SpecialOffer.h"
#include "liveops/vip/VipManager.h"
#include "workshop/MissedButtons.h"
#include "workshop/Touchables.h"
#include "workshop/UnreadableTexts.h"

namespace {

using namespace App;
namespace Locale = Orvo::Localization::Locale;

// Touches the buttons in each window of the game.
class Fingers : public TheGame {
protected:
    // The base constructor has already started the game once. It is loaded again here because the
    // clock is replaced first, and `UnlockMenu` must come before `SeeWhatOpened`, which dismisses
    // the presentations that the unlocking may cause. The coarser `frame` is set last, so the
    // setup still runs with the previous one.
    Fingers() {
        HasViewers = true;
        accepted = LogLevel::Exception;
        // Returns the same noon at each call, so that seasons and offers don't depend on the day
        // on which the tests run.
        Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 12 / 2027) + std::chrono::hours(12); });
        Start();
        UnlockMenu(30);
        SeeWhatOpened();
        frame = 1.0 / 20;
    }

    // Starts from an empty stack of windows, so that nothing from an earlier test step lies above
    // the new one. The result is whatever is on top after 0.8 seconds, not necessarily the
    // requested window, and it is null if the window is excluded or has already closed. Callers
    // must check for null.
    StageObject* Open(Orvo::View::WindowDefinition& window) {
        if (othersWait.contains(window.ID())) return nullptr;
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(2 * frame);
        window.OpenWindow(Orvo::Debugging::WindowSamples::For(window.ID()));
        Play(0.8);
        return TopWindow();
    }

    // Takes the first hit of the raycast and asks which object handles its click. A button beneath
    // another touchable element therefore doesn't count, although its own rectangle contains the
    // position.
    static bool IsHit(const Button& button, const Vector2& position) {
        auto hits = EventSystem::RaycastAll(position);
        return !hits.empty() && EventSystem::FindHandler<IPointerClickHandler>(hits.front()) == &button.GetObject();
    }
    // Returns the visible and enabled buttons.
    static std::vector<Button*> ButtonsOf(StageObject& place) {
        // A button is listed if its centre is on the screen and a touch there reaches it.
        // `Answers` taps the same point, so a button that is scrolled out of view or covered is
        // left out here instead of being reported as silent later.
        std::vector<Button*> buttons;
        Rect screen({0, 0}, Screen::Size());
        place.ForEachInChildren<Button>(false, [&](Button& button) {
            Vector2 middle = ScreenRect(RectTransform::Of(button.GetObject())).Center();
            if (button.IsInteractable() && screen.Contains(middle) && IsHit(button, middle)) buttons.push_back(&button);
        });
        return buttons;
    }
    // Climbs from the object to the window and joins the names on the way back, for example
    // "Challenge(Clone)/Panel/Now/Play". The object must be the window or lie below it, because
    // the recursion stops nowhere else. Siblings with equal names get the same path.
    static std::string PathIn(const StageObject& window, const StageObject& object) {
        return &object == &window ? object.Name() : PathIn(window, *object.Parent()) + "/" + object.Name();
    }
    // Taps the centre of the button and compares the descriptions from before and 0.4 seconds
    // after. The tap can close the window and destroy the button, so nothing may read `button`
    // after `Input::Tap`. The game stays in the changed state; callers that need a fresh window
    // must open it again.
    bool Answers(const Button& button) {
        std::string before = Look();
        Input::Tap(ScreenRect(RectTransform::Of(button.GetObject())).Center());
        Play(0.4);
        return Look() != before;
    }
    // Returns true for buttons that may have no visible effect, because they leave the game, or because their window is opened without the necessary
    // data.
    static bool CanStaySilent(const std::string& path) {
        // The whole path is compared, as `PathIn` builds it and without the window's ID. If an
        // element in one of these windows is renamed or moved, its entry here has to follow.
        static const std::set<std::string> known{"LevelUp(Clone)/Panel/Take", "Ranks end(Clone)/Panel/Take", "Reminders(Clone)/Panel/Device",
                                                 "Reroll(Clone)/Panel/Carve", "Sharing(Clone)/Panel/Tell",   "SkinUnlocked(Clone)/Panel/Skip"};
        return known.contains(path);
    }
    // Returns true if the button selects one of several options and is already selected. Then it must react after another option was selected.
    bool IsChosen(Orvo::View::WindowDefinition& window, const std::string& path) {
        // Each round tries another sibling in a newly opened window. With the silent button A and
        // its siblings B and C, round 0 taps A, B, A and round 1 taps A, C, A. In round 2 no
        // sibling is left, so A is tapped once more and the answer is false. It is true as soon as
        // A reacts.
        for (std::size_t other = 0;; ++other) {
            StageObject* root = Open(window);
            std::vector<Button*> group = root ? ButtonsOf(*root) : std::vector<Button*>();
            auto first = std::ranges::find(group, path, [&](Button* button) { return PathIn(*root, button->GetObject()); });
            if (first == group.end()) return false;
            // Copied out of the vector before `erase_if` moves the elements and makes `first`
            // invalid. A `Ref` is used because the taps below can destroy the button, which the
            // later test of `chosen` notices.
            Ref<Button> chosen = *first;
            // Options of one choice are expected to share a parent, so buttons elsewhere in the
            // window aren't tried as siblings.
            std::erase_if(group, [&](Button* button) { return button == chosen || button->GetObject().Parent() != chosen->GetObject().Parent(); });
            Ref<Button> sibling = other < group.size() ? group[other] : nullptr;
            // A reaction in a fresh window is enough. The button may have been silent in
            // `SilentButtons` only because other buttons had been tapped before it.
            if (Answers(*chosen)) return true;
            if (other >= group.size()) return false;
            // The order of the conditions is the order of the taps. The sibling must react, and
            // the same window must still be on top, before the button is tapped again. Otherwise
            // that tap would land in another window.
            if (sibling && Answers(*sibling) && chosen && TopWindow() == root && Answers(*chosen)) return true;
        }
    }

    // Taps each path once. A button that reacts has changed the window, so the pass stops and the
    // window is opened again for the rest. With A reacting and B and C silent, the first pass taps
    // A, and the second skips A and records B and C. Another pass needs a path that wasn't touched
    // before, so the loop ends when a pass finds no further reaction.
    std::vector<std::string> SilentButtons(Orvo::View::WindowDefinition& window) {
        std::set<std::string> touched;
        std::vector<std::string> silent;
        for (bool isNew = true; isNew;) {
            isNew = false;
            StageObject* root = Open(window);
            for (Button* button : root ? ButtonsOf(*root) : std::vector<Button*>()) {
                std::string path = PathIn(*root, button->GetObject());
                // Inserted before the tap, so that a button that closes the window isn't tapped
                // again in the next pass.
                if (!touched.insert(path).second) continue;
                isNew = Answers(*button);
                if (isNew) break;
                silent.push_back(path);
            }
        }
        // `IsChosen` opens the window several times, so it is asked only about paths that aren't
        // in the list of known exceptions.
        std::erase_if(silent, [&](const std::string& path) { return CanStaySilent(path) || IsChosen(window, path); });
        // The window's ID is added last, because both checks above compare paths without it.
        for (std::string& path : silent) path = window.ID() + ": " + path;
        return silent;
    }

    // Returns a description of everything by which a player can see that something has happened, without permanent animations.
    static std::string Look() {
        // The description is only compared with another one, so its format is free as long as
        // equal states give equal text. Names and texts come from `Describe`, which leaves out
        // inactive elements; opening or closing something therefore adds or removes lines. An
        // element that merely moves isn't noticed, except for the vertical position of lists.
        std::string seen = AGame::Service<Orvo::View::ScreenManager>()->CurrentScreenID();
        for (const auto& scene : Scene::All()) {
            for (const auto& root : scene->Roots()) {
                Describe(*root, "", seen);
                root->ForEachInChildren<Selectable>(false,
                                                    [&](const Selectable& selectable) { seen += selectable.IsInteractable() ? "on\n" : "off\n"; });
                // Two decimals hide tiny movements of a list: 0.501 and 0.504 both become 0.50.
                root->ForEachInChildren<ScrollRect>(
                    false, [&](const ScrollRect& list) { seen += fmt::format("{:.2f}\n", list.NormalizedPosition(Axis::Vertical)); });
                root->ForEachInChildren<Image>(false, [&](const Image& image) {
                    const Color& color = image.GetColor();
                    // The address stands for the identity of the sprite, so a changed picture is
                    // noticed even if its colour stays the same. Colours are rounded to one
                    // decimal, so that a slight shimmer such as 0.98 to 1.00 doesn't count as a
                    // reaction.
                    seen += fmt::format("{} {:.1f} {:.1f} {:.1f} {:.1f}\n", fmt::ptr(image.ShownSprite()), color.r, color.g, color.b, color.a);
                });
            }
        }
        return seen;
    }

    // These windows aren't tested. Windows of a battle can only be opened during a battle, and "video" stands for ads, whose buttons belong to the ad
    // networks.
    std::set<std::string> othersWait{"magicButton",       "pause",     "skillChoice", "skillChoiceElite", "skillChoiceMulti",
                                     "skillTierUnlocked", "towerInfo", "video"};
};

// Players touch buttons to find out what they do. A button that has no effect at the moment must look disabled.
TEST_F(Fingers, EachButtonReactsToATouch) {
    std::vector<std::string> dead;
    for (const auto& window : Orvo::View::WindowDefinitionsProvider::Instance()->GetDefinitions())
        std::ranges::move(SilentButtons(*window), std::back_inserter(dead));
    // Comparing the joined list with an empty string makes a failure print each silent button at
    // once, instead of stopping at the first.
    EXPECT_EQ(fmt::format("{}", fmt::join(dead, "\n")), "");
}

// Battle windows need a running battle, so stage 0 is started and its first drafts are answered
// before the windows are opened with sample data.
TEST_F(Fingers, EachButtonOfABattleWindowReactsToATouch) {
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    auto night = std::make_shared<Entities::Level::StageLevelContext>(world->GetStageDefinition(0, Entities::Level::StageDiffMode::Normal), 0);
    AGame::Service<Entities::Level::LevelManager>()->StartLevel(std::move(night));
    Play(4);
    Tap(Level(), "Go");
    Play(2);
    AnswerDrafts();
    // Without this, `Open` would return null for these windows, and the test would pass without
    // touching a button.
    othersWait.clear();
    std::vector<std::string> dead;
    for (const char* window : {"skillChoice", "skillChoiceMulti", "skillTierUnlocked", "towerInfo"})
        std::ranges::move(SilentButtons(*WindowManager::GetWindowDefinitionFromID(window)), std::back_inserter(dead));
    EXPECT_EQ(fmt::format("{}", fmt::join(dead, "\n")), "");
}

// Opens the claim window again for each kind of card, so that no card is affected by the touch of
// the previous one. The explanation appears outside the window, in the bubbles of the top UI, and
// is read from there.
TEST_F(Fingers, TouchingAClaimedRewardExplainsIt) {
    auto* bubbles = AGame::Service<Orvo::InfoBubbles::InfoBubbleManager>();
    for (const char* card : {"Skin(Clone)", "Tower(Clone)", "TowerCards(Clone)", "Chest(Clone)", "Currency(Clone)"}) {
        StageObject* window = Open(*WindowManager::GetWindowDefinitionFromID("claim"));
        Play(5);
        Find(*Find(*window, card), "Touch")->GetComponent<Button>()->Click();
        Play(0.5);
        std::string said;
        Describe(*Find(AGame::Service<WindowManager>()->TopUI()->GetObject(), "Bubbles"), "", said);
        // `Describe` writes a text as its element's name, a colon and the content. "Title: " is
        // therefore found only if a visible element whose name ends with "Title" has a text
        // component.
        EXPECT_NE(said.find("Title: "), std::string::npos) << card << " says " << said;
        // Otherwise the bubble of this card could still be open and let the next card pass.
        bubbles->HideAllBubbles();
    }
}

// The player's balances are drawn above all windows, and the shop shows many of them. They must not cover the buttons of a window.
TEST_F(Fingers, ShopBalancesDoNotCoverTheButtonsOfWindows) {
    // Windows are opened above the shop, so its balances stay on the screen during the whole loop.
    GoTo("shop");
    othersWait.insert("afterLevel");  // this window is never opened above a screen
    std::set<std::string> covered;
    for (const auto& window : Orvo::View::WindowDefinitionsProvider::Instance()->GetDefinitions()) {
        StageObject* root = Open(*window);
        if (!root) continue;
        root->ForEachInChildren<Button>(false, [&](Button& button) {
            Rect whole = ScreenRect(RectTransform::Of(button.GetObject()));
            // Probes three points on the vertical middle line of the button, because a balance may
            // cover just its upper or lower part. On a button 100 high they are at 20, 50 and 80.
            // The set keeps one entry even if several points are covered.
            for (float height : {0.2f, 0.5f, 0.8f}) {
                auto hits = EventSystem::RaycastAll(whole.At({0.5f, height}));
                // A first hit outside the window's tree means that something else would receive
                // the touch. Disabled buttons don't matter here.
                if (button.IsInteractable() && !hits.empty() && !hits.front()->IsUnder(*root))
                    covered.insert(window->ID() + ": " + PathIn(*root, button.GetObject()));
            }
        });
    }
    EXPECT_EQ(fmt::format("{}", fmt::join(covered, "\n")), "");
}

// On a tablet, both neighbours of the selected night are on the screen, but invisible.
TEST_F(Fingers, ButtonsOutOfSightCannotBeTouchedOnATablet) {
    // The ratio of 3:4 is wider than that of a phone, which brings the neighbours into view.
    Screen::SetSize(600, 800);
    std::set<std::string> invisible;
    for (const char* screen : {"home", "base", "towers", "equipment", "collection", "shop"}) {
        GoTo(screen);
        Play(1);
        for (const auto& [object, place] : FindTouchables()) {
            // `FindTouchables` lists what a touch can reach at present. An element in that list
            // with an alpha of 0 would react although the player can't see it.
            if (CanvasGroup::On(*object).alpha == 0) invisible.insert(fmt::format("{}: {}", screen, object->Name()));
        }
    }
    EXPECT_EQ(fmt::format("{}", fmt::join(invisible, "\n")), "");
}

// Tests the game on a small phone, because texts and buttons have the least space there.
class SmallPhone : public Fingers {
protected:
    // Runs after the constructor of `Fingers`, so the game is already started and unlocked when
    // the screen shrinks.
    SmallPhone() { Screen::SetSize(540, 960); }
    // Checking at the end lets one run report the flaws of all windows of a test, also when an
    // `ASSERT` has left the test early. It has to be an `EXPECT`, because the `ASSERT` macros
    // return from the function, which GoogleTest doesn't support in a destructor.
    ~SmallPhone() override { EXPECT_EQ(fmt::format("{}", fmt::join(_flaws, "\n")), ""); }

    // Finds texts that are unreadable in at least one language, and buttons that are hard to hit with a thumb. Scrolls through the longest list.
    void Look(const std::string& location, Ref<StageObject> root) {
        // Hides the `Look` of `Fingers` for calls within this class and its tests, while `Answers`
        // keeps using the other one. `root` is a `Ref`, so that a window that closes during the
        // wait is noticed.
        Ref<ScrollRect> list = LongestList(*root);
        // The number of viewport heights that the content fills, or 1 without a list. Content of
        // 1000 in a viewport of 400 gives 2.5 pages.
        float pages = list ? list->Content()->Size().y / list->Viewport().Size().y : 1;
        // The first page is looked at even if the content is empty. An overhang of up to a tenth
        // of a page gets no step of its own.
        for (float page = 0; page == 0 || page < pages - 0.1f; ++page) {
            // Position 1 is the top and 0 the bottom. With 2.5 pages the steps are 1, then 1 - 1 /
            // 1.5 = 0.33, then 0, since 2 / 1.5 is limited to 1. The condition also prevents a
            // division by zero at exactly one page and the use of a missing list.
            if (pages > 1) list->SetNormalizedPosition(Axis::Vertical, 1 - std::min(1.f, page / (pages - 1)));
            // English comes last, so that the check of the buttons below and the following steps
            // of the test run in English.
            for (const char* language : {"de", "uk", "en"}) {
                Locale::Select(language);
                Play(4 * frame);
                if (!root) return;  // some windows close automatically
                for (const std::string& text : FindUnreadableTexts(*root)) _flaws.insert(fmt::format("{} ({}): {}", location, language, text));
            }
            // Buttons are checked on the first page only, texts on each page.
            if (page > 0) continue;
            for (const std::string& button : FindMissedButtons(*root)) _flaws.insert(location + ": " + button);
        }
    }
    // Picks the vertical list with the tallest content, or null if there is none. Lists without a
    // viewport height are ignored, because `Look` divides by it.
    static ScrollRect* LongestList(const StageObject& root) {
        ScrollRect* longest = nullptr;
        root.ForEachInChildren<ScrollRect>(false, [&](ScrollRect& list) {
            if (!list.Content() || !list.Scrolls(Axis::Vertical) || list.Viewport().Size().y <= 0) return;
            if (!longest || list.Content()->Size().y > longest->Content()->Size().y) longest = &list;
        });
        return longest;
    }
    // Opens the window with its sample data and does nothing if it is excluded or has closed by
    // itself. The window can also close during `Look`, so it is checked again before the search
    // for faint texts.
    void LookAtWindow(const std::string& id) {
        Ref root = Open(*WindowManager::GetWindowDefinitionFromID(id));
        if (!root) return;
        if (id == "afterLevel") Play(1);  // its buttons appear after the reward
        Look(id, root);
        if (!root) return;
        for (const std::string& text : FindFaintTexts({&*root})) _flaws.insert(id + ": " + text);
    }
    // Asks the active screen for its scene after the wait, so callers get the root of the screen
    // that is really shown.
    StageObject& OnScreen(const std::string& screen) {
        GoTo(screen);
        Play(1);
        return *AGame::Service<Orvo::View::ScreenManager>()->ActiveScreen()->LoadedScene()->Roots().front();
    }

    // Stops before "Go" is tapped, so that a test can look at the start of the night first. The
    // stage and the mode go both into the search for the definition and into the context, and must
    // agree there.
    void EnterNight(int stage, Entities::Level::StageDiffMode mode) {
        auto* definition = AGame::Service<Entities::WorldProgress::WorldManager>()->GetStageDefinition(stage, mode);
        AGame::Service<Entities::Level::LevelManager>()->StartLevel(std::make_shared<Entities::Level::StageLevelContext>(definition, stage, mode));
        Play(4);
    }

    // A set, because the same flaw is often found on several pages of a list. The entries are also
    // sorted in the output.
    std::set<std::string> _flaws;
};

// Checks the talents while they are locked, and at level 11 of the school, at which the last talent is unlocked.
TEST_F(SmallPhone, HasRoomForEachTalent) {
    using namespace Entities::Buildings;
    // Looks at the tab of the screen and then at the window of the school. The window is closed at
    // the end, so that the second call starts with a free screen.
    auto lookAtBoth = [this](const std::string& state) {
        StageObject& towers = OnScreen("towers");
        Find(*Find(towers, "Tabs"), "Talents")->GetComponent<Button>()->Click();
        Play(1);
        // Ensures that the tab really shows talents; an empty page would have no unreadable texts
        // either.
        EXPECT_EQ(Find(*Find(towers, "Pages"), "Talents")->GetComponentsInChildren<TalentButtonController>().size(), 5);
        Look("towers, talents, " + state, &towers);
        LookAtWindow("buildingTalents");
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    };
    lookAtBoth("locked");
    auto& school = *Assets::Load<BuildingDefinition>("data/buildings/school");
    // The state and the level are written directly into the data, without the game's own way of
    // building and upgrading. The signals therefore have to be dispatched by hand, so that
    // listeners learn of the change.
    school.GetOrCreateDataModule<ConstructionModuleData>().SetState(ConstructionState::Constructed);
    school.TryGetBuildingModule<ConstructionModule>()->StateChanged.Dispatch();
    school.GetOrCreateDataModule<BuildingUpgradeData>().SetLevel(11);
    school.TryGetBuildingModule<UpgradingModule>()->LevelChanged.Dispatch();
    lookAtBoth("open");
    for (const TalentUnlockEntry& entry : school.TryGetBuildingModule<TalentModule>()->TalentEntries()) {
        // Opened with its own context instead of by `Open`, which would show the same sample each
        // time.
        WindowManager::GetWindowDefinitionFromID("talent")->OpenWindow(
            TalentUpgradeWindowContext{entry.TalentDefinition, school.TryGetBuildingModule<TalentModule>()});
        Play(0.8);
        Look("talent " + entry.TalentDefinition->UniqueID(), TopWindow());
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    }
}

TEST_F(SmallPhone, HasRoomForBuildingsBeforeAndDuringAnUpgrade) {
    using namespace Entities::Buildings;
    // Pairs each building with the window that is opened for it.
    const std::pair<const char*, const char*> windows[] = {{"wall", "gatehouse"},
                                                           {"forge", "buildingBonuses"},
                                                           {"granary", "buildingEarnings"},
                                                           {"mine", "buildingStorage"},
                                                           {"school", "buildingTalents"}};
    // Holds the tasks until the test ends, so that none is destroyed while its upgrade is still
    // needed for the second look.
    std::vector<Engine::Task<bool>> upgrades;
    for (const auto& [name, window] : windows) {
        auto& building = *Assets::Load<BuildingDefinition>(std::string("data/buildings/") + name);
        building.GetOrCreateDataModule<ConstructionModuleData>().SetState(ConstructionState::Constructed);
        building.TryGetBuildingModule<ConstructionModule>()->StateChanged.Dispatch();
        building.GetOrCreateDataModule<BuildingUpgradeData>().SetLevel(24);
        auto* upgrading = building.TryGetBuildingModule<UpgradingModule>();
        upgrading->LevelChanged.Dispatch();
        // The first look must come before the upgrade starts, the second follows below when
        // upgrades have been started in all five buildings.
        LookAtWindow(window);
        upgrades.push_back(upgrading->TryStartUpgrade(false));
        ASSERT_TRUE(upgrading->IsUpgradeInProgress()) << name;
    }
    // Two hours in steps of 30 seconds are 240 steps; at 1/60 they would be 432,000. The short
    // frame must return before the next look, because `Look` waits for four frames, which would be
    // two minutes.
    frame = 30;
    Play(2 * 3600);  // until the granary has earned something
    frame = 1.0 / 60;
    for (const auto& [name, window] : windows) LookAtWindow(window);
}

TEST_F(SmallPhone, HasRoomForEachLevelOfATower) {
    for (auto* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
        for (int level = 1; level <= 11; ++level) {
            // Set before the window opens, so that the window is built with this level. It is
            // closed after each level for the same reason.
            tower->SaveData()->SetCurrentLoadoutLevel(level);
            WindowManager::GetWindowDefinitionFromID("tower")->OpenWindow(tower);
            Play(0.5);
            Look(fmt::format("{} {}", tower->UniqueID(), level), TopWindow());
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        }
    }
}

// The language is selected first, because a change of language prepares the window again, which hides the last upgrade.
TEST_F(SmallPhone, HasRoomForWhatAnUpgradeOfATowerBrought) {
    for (const char* language : {"de", "uk", "en"}) {
        Locale::Select(language);
        for (auto* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
            // Back to level 1 for each language, so that the step to level 2 is an upgrade again.
            tower->SaveData()->SetCurrentLoadoutLevel(1);
            WindowManager::GetWindowDefinitionFromID("tower")->OpenWindow(tower);
            Play(0.5);
            for (int level = 2; level <= 11; ++level) {
                tower->SaveData()->SetCurrentLoadoutLevel(level);
                // The window stays open during the loop and learns of the new level through this
                // signal.
                AGame::Service<Entities::Loadout::LoadoutManager>()->StateChangedSignal.Dispatch();
                Play(4 * frame);
                // Calls the search directly, because `Look` would change the language and so hide
                // the upgrade.
                for (const std::string& text : FindUnreadableTexts(*TopWindow()))
                    _flaws.insert(fmt::format("{} {} ({}): {}", tower->UniqueID(), level, language, text));
            }
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        }
    }
}

TEST_F(SmallPhone, HasRoomForEachSkin) {
    StageObject& collection = OnScreen("collection");
    for (const char* tab : {"Heroes", "Walls", "Relics"}) {
        Find(*Find(collection, "Tabs"), tab)->GetComponent<Button>()->Click();
        Play(1);
        StageObject& page = *Find(*Find(collection, "Pages"), tab);
        auto cards = page.GetComponentsInChildren<Entities::Skins::SkinSelectorEntryView>();
        // Without cards the loop below would check nothing and pass.
        EXPECT_FALSE(cards.empty()) << tab;
        for (auto* card : cards) {
            card->GetComponent<Button>()->Click();
            Play(0.5);
            // A click on a card may open a window or just change the page, so whichever is in
            // front is examined.
            Look(tab, TopWindow() ? TopWindow() : &page);
            AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        }
    }
}

// Checks the windows with numbers that grow with the player's progress.
TEST_F(SmallPhone, HasRoomForTheNumbersOfTheSecondMonth) {
    using namespace Entities;
    // Raises the progress far above the stage 30 of the constructor, so that values that depend on
    // it get longer.
    UnlockMenu(430);
    AGame::Service<Vip::VipManager>()->TryHandleVipPurchase(Vip::VipType::Premium);
    for (auto* tower : Loadout::LoadoutManager::AllTowers()) tower->SaveData()->SetCurrentLoadoutLevel(23);
    auto* equipment = AGame::Service<Equipment::SocketedEquipmentManager>();
    for (auto* item : Equipment::SocketedEquipmentManager::AllEquipmentTypeDefinitions()) equipment->GetEquipmentByType(*item).SetLevel(50);
    for (const auto& module : AGame::Service<Skins::SkinManager>()->SkinModules()) {
        for (const auto& each : module->AvailableSkins()) {
            // Other kinds of skins give null here and are skipped.
            auto* skin = As<Skins::AGachaSkinDefinition>(each.Get());
            if (!skin) continue;
            skin->AddGachaCurrency(10000);
            skin->TryUnlockWithCurrency();
            // The upgrade itself is in the condition. The loop ends when the skin refuses another
            // star, for example because the added currency is used up.
            while (skin->TryUpgradeStarLevel()) {
            }
        }
    }
    for (const char* window : {"patrol", "collectionBonuses", "publicProfile", "equipmentItem", "towerStep", "pictures"}) LookAtWindow(window);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    Look("equipment", &OnScreen("equipment"));
}

TEST_F(SmallPhone, HasRoomForTheSkillsOfEachTower) {
    auto* windows = AGame::Service<WindowManager>();
    for (auto* tower : Entities::Loadout::LoadoutManager::AllTowers()) {
        for (const char* id : {"tower", "towerSkills", "towerStats"}) {
            // Closes the previous window and waits two frames, as `Open` does. `Open` itself can't
            // be used, because it passes sample data instead of this tower.
            windows->CloseAllWindowsImmediately();
            Play(2 * frame);
            WindowManager::GetWindowDefinitionFromID(id)->OpenWindow(tower);
            Play(0.8);
            Look(std::string(id) + " " + tower->UniqueID(), TopWindow());
        }
    }
}

TEST_F(SmallPhone, HasRoomForEachOffer) {
    StageObject& shop = OnScreen("shop");
    for (const char* tab : {"Today", "Journey", "Stores"}) {
        Find(*Find(shop, "Tabs"), tab)->GetComponent<Button>()->Click();
        Play(1);
        Look(std::string("shop, ") + tab, &shop);
    }
    // The path is relative, so the test must run in the directory that contains `content`;
    // otherwise the iterator throws. A file name without its extension becomes the last part of
    // the asset's ID.
    for (const auto& file : std::filesystem::directory_iterator("content/data/specialOffers")) {
        std::string id = "data/specialOffers/" + file.path().stem().string();
        auto* definition = As<Entities::Economy::SpecialOfferDefinition>(&Assets::Get(id));
        if (!definition) continue;
        // The offer lives for one round of the loop, and the window is closed before the round
        // ends, so the window isn't left open with an offer that no longer exists.
        Entities::Economy::SpecialOfferInstance offer(*definition, false);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        WindowManager::GetWindowDefinitionFromID("specialOffer")->OpenWindow(offer.GetOfferWindowContext(true));
        Play(0.8);
        Look(id, TopWindow());
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        const std::string& view = definition->Main().SpecialOfferShopDisplayRef.Key();
        // Such an offer has no card in the shop, so the window was all there is to check.
        if (view.empty()) continue;
        StageObject& card = Instantiate(Assets::GetTemplate(view), &shop);
        Play(0.5);
        Look(id + ", card", &card);
        // Removed at once, so that the next card isn't placed beside this one.
        DestroyNow(&card);
    }
}

TEST_F(SmallPhone, HasRoomForTheTitleOfEachQuest) {
    // One row is reused for all quests, because only the text of its title changes.
    StageObject& row = Instantiate(Assets::GetTemplate("templates/quests/row"), Find(OnScreen("base"), "Base"));
    Text& title = *Find(row, "Title")->GetComponent<Text>();
    std::set<std::string> tooLong;
    for (const auto& definition : Orvo::QuestSystem::QuestDefinitionsTranslator::Instance()->GetDefinitions()) {
        auto quest = definition->CreateInstance();
        for (const char* language : {"de", "uk", "en"}) {
            Locale::Select(language);
            title.SetText(quest->Title().ToString());
            // Estimates the width at the smallest permitted font size, as width grows in
            // proportion to size. A title that is 300 wide at size 30 needs 200 at a minimum of
            // 20, and fits into a row with 210.
            float width = title.PreferredSize().x * title.MinFontSize() / title.FontSize();
            if (width > title.GetRectTransform().Size().x) tooLong.insert(fmt::format("{}: {} ({:.0f})", language, title.GetText(), width));
        }
    }
    EXPECT_EQ(fmt::format("{}", fmt::join(tooLong, "\n")), "");
}

TEST_F(SmallPhone, HasRoomForTheWarningOfEachLeader) {
    using namespace Entities::Level;
    StageObject& canvas = *Find(OnScreen("base"), "Base");
    for (const auto& enemy : EnemyDefinitionsTranslator::Instance()->GetDefinitions()) {
        // Enemies of the default class are skipped; the others get the boss warning or the elite
        // warning, depending on their class.
        if (enemy->EnemyClass() == EnemyClassDefinition::Default()) continue;
        bool isBoss = enemy->EnemyClass()->UniqueID() == "boss";
        StageObject& warning =
            Instantiate(Assets::GetTemplate(isBoss ? "templates/level_ui/bossWarning" : "templates/level_ui/eliteWarning"), &canvas);
        warning.GetComponent<EnemyWarningUIController>()->SetLeader(*enemy);
        Play(0.5);
        // Set after the wait, so that the texts are examined at full opacity, whatever the alpha
        // was by then.
        warning.GetComponent<CanvasGroup>()->SetAlpha(1);
        for (const char* language : {"de", "uk", "en"}) {
            Locale::Select(language);
            // An empty text would be perfectly readable for the search below, so a missing
            // translation needs its own check.
            EXPECT_NE(Find(warning, "Text")->GetComponent<Text>()->GetText(), "") << enemy->Name();
            for (const std::string& text : FindUnreadableTexts(warning)) _flaws.insert(fmt::format("{} ({}): {}", enemy->Name(), language, text));
        }
        DestroyNow(&warning);
    }
}

// The report of a challenge has more counters than that of a night.
TEST_F(SmallPhone, HasRoomForTheReportOfEachChallenge) {
    using namespace Entities::Level;
    auto* seasons = AGame::Service<Orvo::Seasonality::SeasonalityManager>();
    for (const char* name : {"ogre", "rust", "wings"}) {
        auto* id = Assets::Load<Orvo::Seasonality::SeasonModuleID>(std::string("data/challenges/modules/") + name);
        Entities::Seasonality::CheckpointChallengeModule* challenge = nullptr;
        // Moves the clock forward by a day at a time until the challenge is in progress, starting
        // at noon on 12 January; day 2, for example, is 60 hours after midnight, which is noon on
        // the 14th. The clock keeps the day that was found. `day` is captured by value, because
        // the function is still called after the loop.
        for (int day = 0; day < 60 && !challenge; ++day) {
            Time::SetWallClock([day] { return std::chrono::sys_days(std::chrono::January / 12 / 2027) + std::chrono::hours(12 + 24 * day); });
            seasons->RefreshSeasons(true);
            challenge = seasons->TryGetActiveUniqueModule<Entities::Seasonality::CheckpointChallengeModule>(id);
            // A challenge can be active while its season isn't in progress. It is discarded, so
            // that the search goes on to the next day.
            if (challenge && challenge->ParentSeason()->CurrentState() != Orvo::Seasonality::SeasonState::InProgress) challenge = nullptr;
        }
        ASSERT_NE(challenge, nullptr) << name;
        AGame::Service<LevelManager>()->StartLevel(challenge->GenerateLevelContext());
        Play(4);
        Look(std::string(name) + ", start", Find(Level(), "Screen"));
        Tap(Level(), "Go");
        Play(3);
        AnswerDrafts();
        Look(name, Find(Level(), "Screen"));
        // Plays until the report with "Leave" is open, at most 40 rounds. Open windows are
        // answered first, and a win is forced only in the battle state, since the run passes
        // through other states in between.
        for (int i = 0; i < 40 && !(TopWindow() && Find(*TopWindow(), "Leave")); ++i) {
            if (TopWindow()) AnswerBattle();
            else if (CurrentLevel::States()->CurrentStateType() == LevelStateType::Battle) CurrentLevel::Run()->ForceWin();
            Play(2);
        }
        ASSERT_NE(TopWindow(), nullptr);
        Play(2);
        Look(std::string(name) + ", report", TopWindow());
        EndNight("Leave", 3);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();  // closes the question which card the player keeps
        Play(4);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    }
}

TEST_F(SmallPhone, HasRoomForANight) {
    using namespace Entities::Level;
    // Permits the battle windows, which are excluded by default.
    othersWait = {"video"};
    auto& loadout = *AGame::Service<Entities::Loadout::LoadoutManager>();
    // Adds more cards than the towers need, so that the night pays money for surplus cards.
    auto completeTowers = [&] {
        for (auto* tower : loadout.AllUnlockedTowers()) loadout.AddMaterials(*tower, 100'000);
    };
    completeTowers();
    LookAtWindow("stageInfo");
    for (StageDiffMode mode : {StageDiffMode::Normal, StageDiffMode::Hard}) {
        std::string night = mode == StageDiffMode::Hard ? "hard night" : "night";
        // Stage 29 is below the stage 30 that the constructor has marked as completed.
        EnterNight(29, mode);
        completeTowers();  // those that the last nights have unlocked, too
        // Looked up again in each round, because each night has its own screen.
        StageObject& hud = *Find(Level(), "Screen");
        Look(night + ", start", &hud);
        Tap(Level(), "Go");
        Play(2);
        AnswerDrafts();
        Look(night, &hud);
        // Activated directly, so that the tools are examined without a tap that opens them.
        Find(hud, "Tools")->SetActive(true);
        Look(night + ", tools", &hud);
        AGame::Service<AutoPlayManager>()->SetAutoPlayActive(true);  // adds an explanation to the windows with cards
        EXPECT_TRUE(AGame::Service<AutoPlayManager>()->IsAutoPlayActiveForCurrentRun());
        for (const char* window :
             {"pause", "skillChoice", "skillChoiceMulti", "skillChoiceElite", "skillTierUnlocked", "towerInfo", "magicButton", "revive"})
            LookAtWindow(window);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        AGame::Service<AutoPlayManager>()->SetAutoPlayActive(false);
        // One night is lost and the other won, so that both kinds of report are examined.
        mode == StageDiffMode::Hard ? CurrentLevel::Run()->Surrender() : CurrentLevel::Run()->ForceWin();
        Play(8);
        ASSERT_NE(TopWindow(), nullptr);
        Look(night + ", report", TopWindow());
        EXPECT_EQ(Find(*TopWindow(), "Spare cards")->GetComponentsInChildren<Text>().size(), 2) << "The report shows the coins for spare cards";
        EndNight("Leave", 3);
    }
}

TEST_F(SmallPhone, HasRoomForTheLargestRewardOfANight) {
    using namespace Entities::Level;
    Orvo::Rewards::Reward largest;
    std::size_t most = 0;
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    for (StageDiffMode mode : {StageDiffMode::Normal, StageDiffMode::Hard}) {
        // Draws each of the stages 0 to 24 twenty times per mode and keeps the reward with the
        // most parts.
        for (int draw = 0; draw < 500; ++draw) {
            int stage = draw % 25;
            RunRewardContext victory(stage, RunResultType::Win, 1, 600);
            auto reward = world->GetStageDefinition(stage, mode)->GetRunRewardGenerator(mode)->GenerateReward(true, &victory);
            std::size_t parts = Orvo::Rewards::RewardUtils::FlattenRewardInstanceToList(reward).size();
            // Must come before `most` is raised, or the comparison would never hold.
            if (parts > most) largest = reward;
            most = std::max(most, parts);
        }
    }
    WindowManager::GetWindowDefinitionFromID("afterLevel")
        ->OpenWindow(AfterLevelWindowContext{.ResultType = RunResultType::Win, .Reward = largest, .DoubleRewardForDisplay = largest});
    Play(4);
    StageObject& panel = *Find(*TopWindow(), "Panel");
    auto area = [](StageObject& object) { return ScreenRect(RectTransform::Of(object)); };
    const auto& cards = Find(panel, "Rewards")->Children();
    // Proves that each part has a card, so that the positions below are checked for the complete
    // reward.
    EXPECT_EQ(cards.size(), most);
    for (const auto& card : cards) {
        // The y axis points upwards: the top of a card must not be above the bottom of the title,
        // and its bottom not below the top of the button.
        EXPECT_LE(area(*card).Max().y, area(*Find(panel, "Title")).min.y) << card->Name() << " covers the title";
        EXPECT_GE(area(*card).min.y, area(*Find(panel, "Double")).Max().y) << card->Name() << " is under the button";
        EXPECT_GE(area(*card).min.x, area(panel).min.x) << card->Name();
    }
    Look("largest reward", TopWindow());
}

TEST_F(Fingers, ChallengeHighlightsClaimableRewardsFirst) {
    // The test changes this season and then reads the window, which `Open` fills with a sample of
    // its own. Both must therefore refer to the same season.
    auto* season = Orvo::Debugging::WindowSamples::For("challenge").Get<Orvo::Seasonality::SeasonInstance>();
    ASSERT_TRUE(season);
    auto& challenge = *season->TryGetModule<Entities::Seasonality::CheckpointChallengeModule>();
    auto& rewards = *season->TryGetModule<Entities::Seasonality::AChallengeProgressRewardsModule>();
    StageObject* window = Open(*WindowManager::GetWindowDefinitionFromID("challenge"));
    if (Find(*window, "Done")) Tap(*window, "Done", 1);  // closes the rules
    window = TopWindow();
    // Returns the paths of the highlighted buttons without a separator, so two highlights at once
    // fail the comparison as well. Windows above the challenge are closed first, which requires
    // that the challenge itself is still open.
    auto amber = [&] {
        while (TopWindow() != window) AGame::Service<WindowManager>()->CloseWindowImmediately(*AGame::Service<WindowManager>()->GetTopWindow());
        Play(0.5);
        std::string found;
        window->ForEachInChildren<Button>(false, [&](Button& button) {
            auto* image = button.GetComponent<Image>();
            if (image && image->ShownSprite() == Assets::Load<Sprite>("data/ui/button")) found += PathIn(*window, button.GetObject());
        });
        return found;
    };
    // The expectations below fix the order: the checkpoint comes before the best result, and
    // "Play" is highlighted only when nothing can be claimed.
    EXPECT_EQ(amber(), "Challenge(Clone)/Panel/Now/Play");
    rewards.TryUpdateProgress(3);
    EXPECT_EQ(amber(), "Challenge(Clone)/Panel/Best/Take");
    challenge.ForceSetCurrentStage(challenge.CheckpointStageInterval());
    EXPECT_EQ(amber(), "Challenge(Clone)/Panel/Checkpoint/Take");
    challenge.TryToClaimIntervalReward();
    EXPECT_EQ(amber(), "Challenge(Clone)/Panel/Best/Take");
    rewards.ClaimAllRewards();
    EXPECT_EQ(amber(), "Challenge(Clone)/Panel/Now/Play");

    // The player has taken all rewards before an update made the challenge advance automatically.
    const JsonSerializer designers({.form = DataForm::Fields});
    // Changes this setting in the existing challenge. Without the automatic advance, no button is
    // highlighted after the second checkpoint has been claimed.
    designers.Populate(R"({"autoAdvance": false})", challenge);
    challenge.ForceSetCurrentStage(2 * challenge.CheckpointStageInterval());
    challenge.TryToClaimIntervalReward();
    EXPECT_EQ(amber(), "");
    designers.Populate(R"({"autoAdvance": true})", challenge);
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    // The old window is closed, so the pointer must be replaced. `amber` captures it by reference
    // and uses the new one.
    window = Open(*WindowManager::GetWindowDefinitionFromID("challenge"));
    EXPECT_EQ(amber(), "Challenge(Clone)/Panel/Now/Play");
}

}  // namespace
