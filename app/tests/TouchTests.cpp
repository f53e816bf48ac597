#include <fmt/ranges.h>

#include <set>

#include "app/tests/TheGame.h"
#include "devtools/WindowSamples.h"
#include "engine/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScreenRect.h"

namespace {

using namespace App;

// A finger in each window of the game.
class Fingers : public TheGame {
protected:
    Fingers() {
        HasSpectators = true;
        accepted = LogLevel::Exception;
        Time::SetWallClock([] { return std::chrono::sys_days(std::chrono::January / 10 / 2025) + std::chrono::hours(12); });
        Start();
        KnowTheWay(30);
        SeeWhatOpened();
        frame = 1.0 / 20;
    }

    // None for those of a night, which need one.
    StageObject* Open(Orvo::View::WindowDefinition& window) {
        static const std::set<std::string> ofNights{"magicButton", "skillChoice", "skillChoiceElite", "skillChoiceMulti", "skillTierUnlocked", "towerInfo"};
        if (ofNights.contains(window.ID())) return nullptr;
        AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
        Play(2 * frame);
        window.OpenWindow(Orvo::Debugging::WindowSamples::For(window.ID()));
        Play(0.8);
        return TopWindow();
    }

    static bool IsHit(const Button& button, const Vector2& place) {
        auto hits = EventSystem::RaycastAll(place);
        return !hits.empty() && EventSystem::FindHandler<IPointerClickHandler>(hits.front()) == &button.GetObject();
    }
    // Not one on which it stands.
    static bool IsOther(const Button& button, const Vector2& place) {
        auto hits = EventSystem::RaycastAll(place);
        StageObject* other = hits.empty() ? nullptr : EventSystem::FindHandler<IPointerClickHandler>(hits.front());
        return other && !button.GetObject().IsUnder(*other);
    }
    // Those that can be seen and used.
    static std::vector<Button*> ButtonsOf(StageObject& place) {
        std::vector<Button*> buttons;
        Rect screen({0, 0}, Screen::Size());
        place.ForEachInChildren<Button>(false, [&](Button& button) {
            Vector2 middle = ScreenRect(RectTransform::Of(button.GetObject())).Center();
            if (button.IsInteractable() && screen.Contains(middle) && IsHit(button, middle)) buttons.push_back(&button);
        });
        return buttons;
    }
    static std::string PathIn(const StageObject& window, const StageObject& object) {
        return &object == &window ? object.Name() : PathIn(window, *object.Parent()) + "/" + object.Name();
    }
};

// On a small phone, where a unit of the layout is 0.054 mm.
TEST_F(Fingers, HitWhatTheyMean) {
    constexpr float Thumb = 93;  // 5 mm
    float unit = Screen::Size().x / 1080;
    std::set<std::string> small;
    auto look = [&](const std::string& place, StageObject& root) {
        for (Button* button : ButtonsOf(root)) {
            Vector2 middle = ScreenRect(RectTransform::Of(button->GetObject())).Center();
            auto reach = [&](Vector2 direction) {
                constexpr float step = 3;
                float far = 0;
                for (; far < Thumb && IsHit(*button, middle + direction * far * unit); far += step) {
                }
                bool endsAtAnother = far < Thumb && IsOther(*button, middle + direction * far * unit);
                return endsAtAnother ? Thumb : far + step;
            };
            float width = reach({1, 0}) + reach({-1, 0}), height = reach({0, 1}) + reach({0, -1});
            if (std::min(width, height) < Thumb) small.insert(fmt::format("{}: {} {:.0f} x {:.0f}", place, PathIn(root, button->GetObject()), width, height));
        }
    };
    for (const auto& window : Orvo::View::WindowDefinitionsProvider::Instance()->GetDefinitions()) {
        if (StageObject* root = Open(*window)) look(window->ID(), *root);
    }
    AGame::Service<WindowManager>()->CloseAllWindowsImmediately();
    for (const char* screen : {"home", "towers", "base", "equipment", "collection"}) {
        GoTo(screen);
        Play(1);
        look(screen, *AGame::Service<Orvo::View::ScreenManager>()->ActiveScreen()->LoadedScene()->Roots().front());
    }
    look("bar", Bar());
    EXPECT_EQ(fmt::format("{}", fmt::join(small, "\n")), "");
}

}  // namespace
