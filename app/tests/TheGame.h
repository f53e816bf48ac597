#pragma once

#include <fmt/format.h>

#include <source_location>

#include "app/tests/GameTest.h"
#include "engine/content/Preferences.h"
#include "engine/input/Input.h"
#include "engine/ui/LiftedCovers.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/stats/features/FeatureDefinition.h"
#include "framework/stats/features/FeaturesManager.h"
#include "framework/ui/features/FeatureUnlockOverlay.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Navigation.h"
#include "game/common/ViewExtensions.h"
#include "game/meta/world/WorldManager.h"

namespace App {

using namespace Engine;
using Orvo::Core::AGame;
using Orvo::View::WindowManager;
using Caller = std::source_location;

// An element that a test has searched for, or null. Using null throws an exception instead of crashing the program, so that the following tests still
// run.
class Found {
public:
    Found(StageObject* object, std::string name, Caller caller) : _object(object), _name(std::move(name)), _caller(caller) {}
    operator StageObject*() const { return _object; }
    operator Ref<StageObject>() const { return _object; }
    StageObject* operator->() const { return &**this; }
    StageObject& operator*() const {
        if (!_object) throw std::runtime_error(fmt::format("{}:{}: there is no {}", _caller.file_name(), _caller.line(), _name));
        return *_object;
    }

private:
    StageObject* _object;
    std::string _name;
    Caller _caller;
};

// The complete game, and functions that touch it like a player.
class TheGame : public App::GameTest {
protected:
    TheGame() : GameTest("the-game") { StartAgainFromTheBeginning(); }

    void StartAgainFromTheBeginning() {
        application.reset();
        std::filesystem::remove_all(device);
        Preferences::SetInt("PAConsent", 1);  // accepts the privacy policy
        Start();
        TakeGift();
        if (std::getenv("TEST_RESTART")) Reboot();  // set by ./test --restart
    }

    void Start() {
        Load();
        Play(2);
        if (startsAtHome) return;
        for (const char* answer : {"Accept", "Yes"}) {  // each question is only asked once
            if (TopWindow() && Find(*TopWindow(), answer)) Tap(*TopWindow(), answer);
        }
        Play(1.5);
        while (seesIntro && Scene::Find("Intro")) Play(0.5);
    }
    // Ends the game as if its process had been killed, so that unsaved changes are lost.
    void KillGame() {
        std::filesystem::path saved = device.string() + "-saved";
        std::filesystem::remove_all(saved);
        for (const auto& file : std::filesystem::recursive_directory_iterator(device)) {
            if (!file.is_regular_file()) continue;
            std::filesystem::path copy = saved / std::filesystem::relative(file.path(), device);
            std::filesystem::create_directories(copy.parent_path());
            std::filesystem::copy_file(file.path(), copy);
        }
        application.reset();
        std::filesystem::remove_all(device);
        std::filesystem::rename(saved, device);
    }
    // Sets a date on which a season is running, because there is none on some days.
    void BeginInASeason() {
        Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 10 / 2025); });
        Start();
        UnlockMenu();
    }
    // Skips tutorials and the presentation of new features, so that all screens of the menu can be opened.
    void UnlockMenu(int stage = 14) {
        for (const char* feature : {"week", "patrol", "stages", "wall"}) {
            AGame::Service<Entities::Features::FeaturesManager>()->RecordFeatureVisit(
                *Assets::Load<Entities::Features::FeatureDefinition>("data/features/" + std::string(feature)));
        }
        AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(stage);
        Entities::Features::FeatureDefinitionsProvider::ReevaluateAllFeatures();
        Play(0.1);
    }
    static Found Find(const StageObject& root, std::string_view name, Caller caller = Caller::current()) {
        return {Search(root, name), fmt::format("{} in {}", name, root.Name()), caller};
    }
    void Tap(const StageObject& root, std::string_view name, double seen = 0.5, Caller caller = Caller::current()) {
        StageObject* object = &*Find(root, name, caller);
        auto place = [&] {
            auto corners = RectTransform::Of(*object).WorldCorners();
            return Vector2(corners[0] + corners[2]) / 2.f;
        };
        auto isStillComing = [&] { return LiftedCovers::IgnoresTap(*object, place()) || object->GetTransform().LossyScale().x == 0; };
        for (Ref still = object; still && isStillComing();) Play(frame);  // waits until the element is visible
        Input::Tap(place());
        Play(seen);
    }
    // Appends a description of all visible elements, one line for each.
    static void Describe(const StageObject& object, const std::string& indent, std::string& into) {
        if (!object.IsActive()) return;
        auto* text = object.GetComponent<Text>();
        into += indent + object.Name() + (text ? ": " + text->GetText() : "") + "\n";
        for (const auto& child : object.Children()) Describe(*child, indent + "  ", into);
    }
    void TakeGift() {
        ASSERT_NE(TopWindow(), nullptr) << "The welcome gift didn't open";
        Tap(*TopWindow(), "Take");
        Play(1.5);
        auto* unlock = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
        ASSERT_TRUE(unlock->IsVisible()) << "The frontier wasn't presented";
        Tap(unlock->GetObject(), "Continue");
        Play(1);
    }
    // Leaves the report after a battle with the button `way`. Also closes the window for a new rank, if there is one.
    void EndNight(std::string_view way = "Leave", double seen = 0.5) {
        Tap(*TopWindow(), way);
        auto hasNewRank = [this] { return TopWindow() && Find(*TopWindow(), "Rank"); };
        for (int i = 0; i < 6 && !hasNewRank(); ++i) Play(0.5);
        if (hasNewRank()) Tap(*TopWindow(), "Take", 2);
        Play(seen);
    }
    // Takes the reward in the top window. Currencies are taken automatically.
    void ClaimOpenRewards() {
        if (StageObject* take = Find(*TopWindow(), "Take")) Tap(*TopWindow(), take->Name());
        Play(1.5);
    }
    // Touches the screen until Home has presented all new features.
    void SeeWhatOpened() {
        auto* unlock = AGame::Service<Entities::Features::FeatureUnlockOverlay>();
        for (int i = 0; i < 10; ++i) {
            if (unlock->IsVisible()) Tap(unlock->GetObject(), "Continue");
            Play(1);
        }
    }
    static StageObject& RootOf(const char* scene, Caller caller = Caller::current()) {
        Scene* found = Scene::Find(scene);
        return *Found(found ? found->Roots().front().get() : nullptr, scene, caller);
    }
    StageObject& Home(Caller caller = Caller::current()) { return RootOf("Home", caller); }
    StageObject& Level(Caller caller = Caller::current()) { return RootOf("Level", caller); }
    void BeginNight() {
        Tap(Home(), "Play");
        Play(3);
        Tap(Level(), "Go");
        Play(2);
    }
    // Answers a window during a battle: takes the first card of a draft, or closes the window with what a card has unlocked.
    void AnswerBattle() { Tap(*TopWindow(), Find(*TopWindow(), "Card(Clone)") ? "Card(Clone)" : "Done"); }
    void AnswerDrafts() {
        for (int i = 0; i < 20 && TopWindow(); ++i) {
            AnswerBattle();
            Play(1.5);
        }
    }
    // Returns the navigation bar.
    StageObject& Bar() { return AGame::Service<Entities::Global::ViewExtensions>()->Navigation()->GetObject(); }
    // Opens a screen, even if the player hasn't unlocked it yet.
    void GoTo(const std::string& screen) {
        AGame::Service<Orvo::View::ScreenManager>()->ChangeScreen(*Assets::Load<Orvo::View::ScreenDefinition>("data/screens/" + screen));
        Play(0.5);
    }
    // Returns the player's balance of a currency.
    static Orvo::Currencies::CurrencyPocket& Pocket(const std::string& currency) {
        auto* definition = Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>("data/currencies/" + currency);
        return *AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(definition);
    }
    Found TopWindow(Caller caller = Caller::current()) {
        auto* window = AGame::Service<WindowManager>()->GetTopWindow();
        return {window ? &window->GetWindowController()->GetObject() : nullptr, "window", caller};
    }

    // Returns the root of the shop, which can be a screen or a window.
    StageObject& Shop() { return TopWindow() ? *TopWindow() : RootOf("Shop"); }

    bool seesIntro = true;  // if true, the introduction is played to its end

private:
    static StageObject* Search(const StageObject& root, std::string_view name) {
        if (root.Name() == name) return const_cast<StageObject*>(&root);
        for (const auto& child : root.Children()) {
            if (StageObject* found = Search(*child, name)) return found;
        }
        return nullptr;
    }
};

}  // namespace App
