#include "services/deeplinks/ViewDeepLinkSteps.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::DeepLinking {

using Core::AGame;

Engine::Task<> AWindowDeepLinkSubAction::Execute(const LinkData& data) {
    Target target = FindTarget(data);
    auto* windows = AGame::Service<View::WindowManager>();
    auto* window = windows && target.Window ? windows->OpenWindowOnRoot(target.Window, target.Context) : nullptr;
    if (!window) co_return;
    if (window->GetWindowController()) FindPage(window->GetWindowController()->GetObject(), data);
    co_await window->WaitForOpened();
}

AWindowDeepLinkSubAction::Target WindowIdDeepLinkSubAction::FindTarget(const LinkData& data) {
    std::string id = TrimmedValue(data, "id");
    if (id.empty()) id = TrimmedValue(data, "window");
    auto found = std::ranges::find_if(_windows, [&](const auto& window) { return window && window->UniqueID() == id; });
    if (found != _windows.end()) return {found->Get(), {}};
    if (!id.empty()) Debug::LogWarning(fmt::format("[DeepLink] Window definition with id '{}' not found", id));
    Debug::LogWarning("[DeepLink] WindowIdDeepLinkSubAction could not resolve window id.");
    return {};
}

Engine::Task<> AScreenDeepLinkSubAction::Execute(const LinkData& data) {
    Target target = FindTarget(data);
    auto* screens = AGame::Service<View::ScreenManager>();
    // An open screen is only opened again if the link has parameters for it.
    if (!screens || !target.Screen || (target.Params.empty() && screens->CurrentScreenID() == target.Screen->ID())) co_return;
    co_await screens->ChangeScreenAsync(*target.Screen, std::move(target.Params));
}

AScreenDeepLinkSubAction::Target ScreenDeepLinkSubAction::FindTarget(const LinkData&) {
    return {Conditions::ConditionExtensions::TryEvaluate(_unlockRequirement) ? _screen.Get() : nullptr, {}};
}

void WindowDeepLinkSubAction::Describe(Engine::TypeBuilder<WindowDeepLinkSubAction>& type) {
    type.Field<&WindowDeepLinkSubAction::_window>().Needed("The link opens nothing. Set a window, such as data/windows/letters.");
}
void WindowIdDeepLinkSubAction::Describe(Engine::TypeBuilder<WindowIdDeepLinkSubAction>& type) {
    type.Field<&WindowIdDeepLinkSubAction::_windows>().Needed("The link opens nothing. List the windows that links may open.");
}
void ScreenDeepLinkSubAction::Describe(Engine::TypeBuilder<ScreenDeepLinkSubAction>& type) {
    type.Field<&ScreenDeepLinkSubAction::_screen>().Needed("The link opens nothing. Set a screen, such as data/screens/base.");
    type.Field<&ScreenDeepLinkSubAction::_unlockRequirement>();
}

}  // namespace Orvo::DeepLinking
