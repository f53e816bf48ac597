/*
 * Boots the game, touches its buttons through simulated input and checks that a hasty touch costs
 * no more than the player could see beforehand. A listener on the gem pocket adds up the gems
 * spent, and the fixture's helpers compare that sum before and after each pair of touches with the
 * price on the button. A function that opens a window or screen is handed to TouchAllTwice, which
 * keeps calling it until no reachable button is left untouched. Each opening refills the
 * currencies, so a purchase can't fail for lack of money and hide a double payment. The tests that
 * use TheGame directly check positions, levels and energy instead.
 */
#include <set>

#include "app/tests/TheGame.h"
#include "devtools/WindowSamples.h"
#include "engine/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/ScrollRect.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace {

using namespace App;
using namespace Orvo::Currencies;

// Touches each button twice in a row, like a player who doesn't wait for the result of the first touch. The parameter is the time between the touches
// in seconds. The player may only spend the gems that the button showed before the first touch.
class SecondTouch : public TheGame, public testing::WithParamInterface<double> {
protected:
    SecondTouch() {
        accepted = LogLevel::Exception;
        // Must precede Start, so that the game already boots at noon of this day. The function
        // returns a constant, so the date doesn't change however long a test plays.
        Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 12 / 2027) + std::chrono::hours(12); });
        Start();
        UnlockMenu(200);
        SeeWhatOpened();
        AGame::Service<Orvo::Tutorials::TutorialsManager>()->SetAllTutorialFlagsCompleted(true);
        // A coarse frame saves time, as hundreds of buttons may each need seconds of play. The
        // pauses of the suite are multiples of it: 0.1 is two frames, 0.7 is fourteen.
        frame = 0.05;
        // Counts losses and ignores gains: a change of -30 raises _spent by 30, a change of +50
        // leaves it as it is. A refund or reward therefore can't hide a payment.
        Pocket("gems").SignalOnCurrencyChange.AddListener(
            [this](CurrencyPocket&, const CurrencyChange& change) { _spent -= std::min(0., change.ChangeDelta); });
    }

    // Closes all windows, and lets the player pay all prices. Only rerolls are missing, so that windows with cards sell them.
    void Clear() {
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        for (const auto& currency : CurrencyDefinitionsTranslator::Instance()->GetDefinitions()) {
            // A currency without a pocket is skipped.
            auto* pocket = AGame::Service<ICurrencyManager>()->GetCurrencyPocket(currency.Get());
            if (pocket) pocket->Set(currency->UniqueID() == "rerolls" ? 0 : 1'000'000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        }
        // Lets two frames pass, so that work due at the end of a frame is done before the next
        // window opens.
        Play(2 * frame);
    }
    // Uses the sample context for this id. A test that needs a particular context calls the
    // overload below.
    StageObject* OpenWindow(const std::string& id) { return OpenWindow(id, Orvo::Debugging::WindowSamples::For(id)); }
    StageObject* OpenWindow(const std::string& id, const Orvo::Core::Param& context) {
        // Clearing first matters for the result: with no older window left, TopWindow returns the
        // one opened here, or null if it refused to open.
        Clear();
        WindowManager::GetWindowDefinitionFromID(id)->OpenWindow(context);
        Play(0.8);
        return TopWindow();
    }
    StageObject* OpenScreen(const std::string& id) {
        GoTo(id);
        Play(1);
        // Comes after the change of screen, because arriving there can open windows that would
        // cover its buttons.
        Clear();
        return ScreenRoot();
    }
    // Returns null while no screen is active or its scene isn't loaded, which ends TouchAllTwice.
    static StageObject* ScreenRoot() {
        auto* screen = AGame::Service<Orvo::View::ScreenManager>()->ActiveScreen();
        return screen && screen->LoadedScene() ? screen->LoadedScene()->Roots().front().get() : nullptr;
    }

    // Builds a path such as "Root/Panel/Buy" by recursion up to the root. It stays the same when a
    // window is opened again, so it can identify a button across openings. Siblings with equal
    // names share one path and count as one button.
    static std::string PathOf(const StageObject& object) { return (object.Parent() ? PathOf(*object.Parent()) + "/" : "") + object.Name(); }
    static StageObject* TouchableAt(const Vector2& position) {
        auto hits = EventSystem::RaycastAll(position);
        // Takes the frontmost hit, so for a covered button the result is whatever handles clicks
        // on the cover, or null.
        return hits.empty() ? nullptr : EventSystem::FindHandler<IPointerClickHandler>(hits.front());
    }
    // Scrolls the button into view and returns its position. Returns nullopt if the player can't touch it.
    static std::optional<Vector2> Reach(const Button& button) {
        // A function instead of a value, because scrolling moves the button and its centre has to
        // be measured again.
        auto middle = [&] { return ScreenRect(RectTransform::Of(button.GetObject())).Center(); };
        auto* list = button.GetObject().GetComponentInParent<ScrollRect>();
        if (list && list->Content() && list->Scrolls(Axis::Vertical) && !ScreenRect(list->Viewport()).Contains(middle())) {
            Rect content = ScreenRect(*list->Content()), view = ScreenRect(list->Viewport());
            float hidden = std::max(content.size.y - view.size.y, 1.f);
            // Puts the button in the middle of the view. With a content height of 1000 and a view
            // of 400, 600 are hidden; a button 500 above the lower end gives (500 - 200) / 600 =
            // 0.5. The clamp handles buttons near the ends, and the minimum of 1 for the hidden
            // part prevents a division by zero if everything fits.
            list->SetNormalizedPosition(Axis::Vertical, std::clamp((middle().y - content.min.y - view.size.y / 2) / hidden, 0.f, 1.f));
        }
        Vector2 position = middle();
        bool isSeen = button.IsInteractable() && Rect({0, 0}, Screen::Size()).Contains(position) && TouchableAt(position) == &button.GetObject();
        return isSeen ? std::optional(position) : std::nullopt;
    }
    // Adds up the gem amounts displayed on the button; 30 gems beside 500 coins give 30. A button
    // without a gem display yields 0, so any gem spent after touching it fails the test.
    static double GemsOn(const Button& button) {
        double gems = 0;
        button.GetObject().ForEachInChildren<CurrencyDisplay>(false, [&](const CurrencyDisplay& display) {
            const CurrencyAmount& amount = display.CurrentAmount();
            if (amount.IsDefined() && amount.Definition() == CurrencyGlobalData::Instance()->Gems.Get()) gems += amount.ExactValue();
        });
        return gems;
    }

    void TouchTwice(const Button& button, const Vector2& position) {
        std::string path = PathOf(button.GetObject());
        // Both values must be read before the first touch, which may change the label, close the
        // window or spend gems.
        double price = GemsOn(button), before = _spent;
        Input::Tap(position);
        Play(GetParam());
        // Serves the failure message. The second tap goes to the same position, whatever has
        // appeared there during the pause.
        StageObject* below = TouchableAt(position);
        std::string second = below ? PathOf(*below) : "nothing";
        Input::Tap(position);
        Play(1);
        // Less than the price is fine, because the first touch may merely ask for a confirmation.
        // With a price of 30, two payments make 60 and fail.
        EXPECT_LE(_spent - before, price) << "after touches on " << path << " and " << second;
        // Adds 1 if this pair of touches cost gems, so that a test can prove that it reached real
        // purchases.
        _purchases += _spent > before;
    }
    // Touches all buttons of the window or screen that `open` opens.
    void TouchAllTwice(const std::function<StageObject*()>& open) {
        std::set<std::string> touched;
        // Touches one button that is reachable and new, then returns at once, because the touch
        // may have destroyed the other buttons in the list. Returns false if there is none.
        auto touchNext = [&](StageObject& root) {
            for (Button* button : root.GetComponentsInChildren<Button>()) {
                std::string path = PathOf(button->GetObject());
                std::optional<Vector2> place = touched.contains(path) ? std::nullopt : Reach(*button);
                if (!place) continue;
                // Recorded before the touch, so a button that closes its window isn't chosen again
                // after the reopening. This is what lets the loop end.
                touched.insert(path);
                TouchTwice(*button, *place);
                return true;
            }
            return false;
        };
        // Continues in the same window as long as it is open, because a touch can reveal other buttons.
        for (Ref<StageObject> root = open(); root && touchNext(*root);) {
            // Stops when the touch has destroyed the root or put another window on top of it; root
            // is tested again after each touch for that reason.
            while (root && (TopWindow() ? TopWindow() : ScreenRoot()) == root && touchNext(*root)) {
            }
            // Starts over in a fresh window. The outer loop ends when such a window has no new
            // button to touch.
            root = open();
        }
    }

    double _spent = 0;
    int _purchases = 0;
    // "pause" comes last, because it can end the battle.
    static inline const std::vector<std::string> WindowsOfABattle{
        "magicButton", "skillChoice", "skillChoiceElite", "skillChoiceMulti", "skillTierUnlocked", "towerInfo", "pause"};
};

// Runs each TEST_P of this suite with four pauses, so the second touch meets the window in
// different phases of its reaction.
INSTANTIATE_TEST_SUITE_P(Pauses, SecondTouch, testing::Values(0.1, 0.3, 0.5, 0.7));

TEST_P(SecondTouch, SpendsNoGemsThatTheFirstOneDidNotAnnounce) {
    for (const char* name : {"forge", "granary", "mine", "school"}) {
        using namespace Entities::Buildings;
        auto* building = Assets::Load<BuildingDefinition>(std::string("data/buildings/") + name);
        building->GetOrCreateDataModule<ConstructionModuleData>().SetState(ConstructionState::Constructed);
        building->GetOrCreateDataModule<BuildingUpgradeData>().SetLevel(1);
        // The data was written directly, so the event is dispatched by hand to tell listeners
        // about the finished building.
        building->TryGetBuildingModule<ConstructionModule>()->StateChanged.Dispatch();
    }
    for (const auto& window : Orvo::View::WindowDefinitionsProvider::Instance()->GetDefinitions()) {
        // The windows of a battle are left to the last test, which opens them while a battle runs.
        bool isOfBattle = std::ranges::find(WindowsOfABattle, window->ID()) != WindowsOfABattle.end();
        // The buttons of "video" belong to the ad networks.
        if (!isOfBattle && window->ID() != "video") TouchAllTwice([&] { return OpenWindow(window->ID()); });
    }
    for (const char* screen : {"home", "towers", "base", "equipment", "collection", "armory", "shop"})
        TouchAllTwice([&] { return OpenScreen(screen); });
    // Guards against a run in which nothing was for sale and the comparisons proved nothing.
    EXPECT_GT(_purchases, 5);
}

// A player who wants to touch a button of the screen below may touch a price instead.
TEST_P(SecondTouch, SpendsNoGemsInAWindowThatHasJustOpenedAutomatically) {
    int prices = 0;
    for (const auto& window : Orvo::View::WindowDefinitionsProvider::Instance()->GetDefinitions()) {
        Clear();
        Orvo::TaskQueue::WindowPopupTask task(0, window.Get(), false, Orvo::Debugging::WindowSamples::For(window->ID()));
        auto opening = task.Execute({});
        // Waits between 0.45 seconds for the shortest pause and 1.35 seconds for the longest.
        Play(0.3 + 1.5 * GetParam());
        if (!TopWindow()) continue;
        for (Button* button : TopWindow()->GetComponentsInChildren<Button>()) {
            std::optional<Vector2> place = GemsOn(*button) > 0 ? Reach(*button) : std::nullopt;
            if (!place) continue;
            Input::Tap(*place);
            ++prices;
        }
        Play(0.5);
        // Resets the sum while comparing it, so a payment is blamed on the window that caused it
        // and not on the following ones.
        EXPECT_EQ(std::exchange(_spent, 0), 0) << window->ID();
    }
    EXPECT_GT(prices, 5);
}

// Opens the window that sells video tickets by a touch at each height of the screen.
TEST_F(TheGame, NeverSellsATicketWhereThePlayerTouchedTheVideo) {
    StageObject& pane = StageObject::Create("Pane");  // takes the touches, so that they have no other effect
    pane.AddComponent<Canvas>().SetSortingOrder(10'000);
    pane.AddComponent<Image>();
    for (float height = 0.1f; height < 0.9f; height += 0.02f) {
        Vector2 position = Screen::Size() * Vector2(0.5f, height);
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(0.5);
        Input::Tap(position);
        // Opens right after the tap with no frame played between, so the touch is still the latest
        // one when the window chooses its place.
        WindowManager::GetWindowDefinitionFromID("skipsOffer")->OpenWindow();
        Play(1);
        Rect buy = ScreenRect(RectTransform::Of(*Find(*TopWindow(), "Buy")));
        EXPECT_FALSE(buy.Contains(position)) << height;
        // Avoiding the touch must not push the panel over the lower edge.
        EXPECT_GT(ScreenRect(RectTransform::Of(*Find(*TopWindow(), "Panel"))).min.y, 0) << height;
    }
}

// The first victory ends with a new rank, whose button is at the place where Home has the one that starts the next night.
TEST_F(TheGame, StartsNoNightWithASecondTouchOnTheRankOfTheFirstNight) {
    BeginNight();
    AnswerDrafts();
    Entities::Level::CurrentLevel::Run()->ForceWin();
    Play(5);
    Tap(*TopWindow(), "Leave", 2);
    ASSERT_TRUE(Find(*TopWindow(), "Rank"));
    int energy = Pocket("energy").Value();
    // Kept as a position, because the button is gone once the first touch has worked, and the
    // later ones should hit what lies behind it.
    Vector2 take = ScreenRect(RectTransform::Of(*Find(*TopWindow(), "Take"))).Center();
    for (int touch = 0; touch < 5; ++touch) {
        Input::Tap(take);
        Play(0.35);
    }
    Play(3);
    // Starting a night costs energy, while a reward may add some, hence no test for equality.
    EXPECT_GE(Pocket("energy").Value(), energy);
    EXPECT_EQ(Scene::Find("Level"), nullptr);
}

TEST_F(TheGame, ASecondTouchBuysNoFurtherLevelOfATowerAndOffersNoGems) {
    using namespace Entities::Loadout;
    UnlockMenu(20);
    SeeWhatOpened();
    AGame::Service<Orvo::Tutorials::TutorialsManager>()->SetAllTutorialFlagsCompleted(true);
    GoTo("towers");
    auto* loadout = AGame::Service<LoadoutManager>();
    auto& tower = *loadout->AllEquippedTowers().front();
    loadout->AddMaterials(tower, 1000);
    auto priceInCoins = [&] { return loadout->GetNextUpgradePrices(tower).front().ExactValue(); };
    // Exactly one level is affordable. The materials added above are plentiful, so coins are the
    // limit that the second touch runs into.
    Pocket("coins").Set(priceInCoins(), Orvo::Saving::DirtyFlag::OnEndOfFrame);
    loadout->TowerWindow()->OpenWindow(&tower);
    Play(1);
    StageObject* window = TopWindow();
    Vector2 improve = ScreenRect(RectTransform::Of(*Find(*window, "Upgrade"))).Center();
    auto touch = [&](double pause) {
        Input::Tap(improve);
        Play(pause);
    };
    int level = tower.CurrentLoadoutLevel();
    touch(0.15);
    touch(1);
    EXPECT_EQ(tower.CurrentLoadoutLevel(), level + 1);
    EXPECT_EQ(TopWindow(), window) << "The second touch offers gems";

    Pocket("coins").Set(1'000'000, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    for (int i = 0; i < 3; ++i) touch(0.35);
    // One level from the first pair of touches plus three from these, which are 0.35 seconds apart
    // instead of 0.15.
    EXPECT_EQ(tower.CurrentLoadoutLevel(), level + 4) << "Steady touches buy level after level";
}

TEST_P(SecondTouch, SpendsNoGemsDuringABattle) {
    auto* world = AGame::Service<Entities::WorldProgress::WorldManager>();
    world->SetCurrentStage(world->GetStageInstance(0));  // an easy one, so that the battle doesn't end
    BeginNight();
    AnswerDrafts();
    using namespace Entities::Level;
    // The loop below opens this window again with its sample context. The touched paths are kept
    // per call, so its buttons are tried in both variants.
    TouchAllTwice([&] { return OpenWindow("skillChoiceElite", SkillChoiceWindowContext{.SkillChoiceType = SkillChoiceType::EliteClaimAll}); });
    for (const std::string& window : WindowsOfABattle) TouchAllTwice([&] { return OpenWindow(window); });
    EXPECT_GT(_purchases, 0);
}

}  // namespace
