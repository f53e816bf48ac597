#include "game/common/NavigationDestinations.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Navigation.h"

namespace Entities::Global {

using Orvo::Core::AGame;
using Orvo::View::ScreenManager;
using Orvo::View::WindowManager;

void ANavigationDestination::CloseWindows() const {
    auto* windows = _closeActiveWindows ? AGame::Service<WindowManager>() : nullptr;
    if (windows) windows->CloseAllWindowsImmediately();
}

bool ScreenNavigationDestination::IsValid() const {
    auto* menuScreen = Engine::As<NavigationScreenDefinition>(_screenDefinition.Get());
    return _screenDefinition && (!menuScreen || menuScreen->IsUnlocked());
}

Engine::Task<> ScreenNavigationDestination::Navigate() {
    CloseWindows();
    auto* screens = AGame::Service<ScreenManager>();
    if (screens && screens->CurrentScreenID() != _screenDefinition->ID())
        co_await screens->ChangeScreenAsync(*_screenDefinition, Orvo::Core::Params(_parameters.begin(), _parameters.end()));
}

Engine::Task<> WindowNavigationDestination::Navigate() {
    CloseWindows();
    if (auto* windows = AGame::Service<WindowManager>()) windows->OpenWindowOnRoot(_windowDefinition.Get());
    co_await Engine::NextFrame();
}

Engine::Task<> NavigateTo(NavigationDestinations destinations) {
    for (const auto& destination : destinations) {
        if (destination && destination->IsValid()) co_await destination->Navigate();
    }
}

void WindowNavigationButton::OnCreate() {
    if (_navigateButton) _navigateButton->Clicked.AddListener({this, &WindowNavigationButton::TryStartNavigation});
}

bool WindowNavigationButton::HasValidNavigation() const {
    return std::ranges::any_of(_navigationDestinations, [](const auto& destination) { return destination && destination->IsValid(); });
}

void WindowNavigationButton::TryStartNavigation() { NavigateTo(_navigationDestinations); }

void ANavigationDestination::Describe(Engine::TypeBuilder<ANavigationDestination>& type) {
    type.Both("CloseActiveWindows", &ANavigationDestination::_closeActiveWindows);
}
void ScreenNavigationDestination::Describe(Engine::TypeBuilder<ScreenNavigationDestination>& type) {
    type.Base<ANavigationDestination>();
    type.Field<&ScreenNavigationDestination::_screenDefinition>();
    type.Saved("_ScreenDefinition", &ScreenNavigationDestination::_screenDefinition);
    type.Both<&ScreenNavigationDestination::_parameters>();
}
void WindowNavigationDestination::Describe(Engine::TypeBuilder<WindowNavigationDestination>& type) {
    type.Base<ANavigationDestination>();
    type.Field<&WindowNavigationDestination::_windowDefinition>();
    type.Saved("_windowDefinition", &WindowNavigationDestination::_windowDefinition);
}
void WindowNavigationButton::Describe(Engine::TypeBuilder<WindowNavigationButton>& type) {
    type.Fields<&WindowNavigationButton::_navigateButton, &WindowNavigationButton::_navigationDestinations>();
}

}  // namespace Entities::Global
