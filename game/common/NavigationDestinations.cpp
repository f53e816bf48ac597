/*
 * Brings the player to a place in the game in one or more steps, such as a screen and then a
 * window on it. NavigateTo goes through the destinations in order, asks each with IsValid whether
 * it can be reached, and waits for its Navigate before it starts the next. WindowNavigationButton
 * starts this on a click.
 */
#include "game/common/NavigationDestinations.h"

#include "engine/objects/Component.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Navigation.h"

namespace Entities::Global {

using Orvo::Core::AGame;
using Orvo::View::ScreenManager;
using Orvo::View::WindowManager;

// The Navigate functions below call this before they open anything, so that the new window isn't
// closed as well. A later step with _closeActiveWindows set also closes windows that earlier steps
// opened.
void ANavigationDestination::CloseWindows() const {
    auto* windows = _closeActiveWindows ? AGame::Service<WindowManager>() : nullptr;
    if (windows) windows->CloseAllWindowsImmediately();
}

class ScreenNavigationDestination : public ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<ScreenNavigationDestination>& type) {
        type.Base<ANavigationDestination>();
        type.Field<&ScreenNavigationDestination::_screenDefinition>();
        type.Saved("_ScreenDefinition", &ScreenNavigationDestination::_screenDefinition);
        type.Both<&ScreenNavigationDestination::_parameters>();
    }
    // Returns false while the screen is locked.
    bool IsValid() const override {
        // A screen that isn't a NavigationScreenDefinition has no unlock requirement here, so it
        // only has to be set.
        auto* menuScreen = Engine::As<NavigationScreenDefinition>(_screenDefinition.Get());
        return _screenDefinition && (!menuScreen || menuScreen->IsUnlocked());
    }
    // Needs a valid destination, as _screenDefinition is used without a check. If the screen is
    // already open, at most the windows are closed.
    Engine::Task<> Navigate() override {
        CloseWindows();
        auto* screens = AGame::Service<ScreenManager>();
        if (screens && screens->CurrentScreenID() != _screenDefinition->ID())
            co_await screens->ChangeScreenAsync(*_screenDefinition, Orvo::Core::Params(_parameters.begin(), _parameters.end()));
    }

private:
    Engine::Ref<Orvo::View::ScreenDefinition> _screenDefinition;  // the screen to open
    std::vector<std::shared_ptr<AScreenParameter>> _parameters;   // passed to the screen unless it is already open, for example to select a tab
};

class WindowNavigationDestination : public ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<WindowNavigationDestination>& type) {
        type.Base<ANavigationDestination>();
        type.Field<&WindowNavigationDestination::_windowDefinition>();
        type.Saved("_windowDefinition", &WindowNavigationDestination::_windowDefinition);
    }
    bool IsValid() const override { return static_cast<bool>(_windowDefinition); }
    Engine::Task<> Navigate() override {
        CloseWindows();
        if (auto* windows = AGame::Service<WindowManager>()) windows->OpenWindowOnRoot(_windowDefinition.Get());
        // Lets a frame pass before the next destination starts.
        co_await Engine::NextFrame();
    }

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;  // the window to open
};

// Takes the list by value, because the task can go on for many frames and must not depend on the
// caller's list. IsValid is asked right before each step, so an earlier step can influence the
// result. Invalid steps are skipped and don't stop the rest.
Engine::Task<> NavigateTo(NavigationDestinations destinations) {
    for (const auto& destination : destinations) {
        if (destination && destination->IsValid()) co_await destination->Navigate();
    }
}

class WindowNavigationButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowNavigationButton>& type) {
        type.Fields<&WindowNavigationButton::_navigateButton, &WindowNavigationButton::_navigationDestinations>();
    }
    // Uses the same test as NavigateTo, so false means that a click would do nothing at the
    // moment.
    bool HasValidNavigation() const {
        return std::ranges::any_of(_navigationDestinations, [](const auto& destination) { return destination && destination->IsValid(); });
    }

protected:
    void OnCreate() override {
        if (_navigateButton) _navigateButton->Clicked.AddListener({this, &WindowNavigationButton::TryStartNavigation});
    }

private:
    void TryStartNavigation() { NavigateTo(_navigationDestinations); }

    Engine::Ref<Engine::Button> _navigateButton;
    NavigationDestinations _navigationDestinations;
};

void ANavigationDestination::Describe(Engine::TypeBuilder<ANavigationDestination>& type) {
    type.Both("CloseActiveWindows", &ANavigationDestination::_closeActiveWindows);
}

}  // namespace Entities::Global
