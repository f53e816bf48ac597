/*
 * Implements the steps that open windows and screens. The two Execute methods fix the sequence:
 * they ask FindTarget what to open, get the manager from the game, open the target and wait for
 * it. The concrete steps only decide which target the link means and whether it is unlocked. A
 * locked target arrives in Execute as null, so the step ends without moving the player.
 */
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
namespace ConditionExtensions = Conditions::ConditionExtensions;

LinkTargetState StateForRequirement(const std::shared_ptr<Unlockables::IRequirement>& unlockRequirement) {
    return ConditionExtensions::TryEvaluate(unlockRequirement) ? LinkTargetState::Available : LinkTargetState::Locked;
}

Engine::Task<> AWindowDeepLinkSubAction::Execute(const LinkData& data) {
    Target target = FindTarget(data);
    auto* windows = AGame::Service<View::WindowManager>();
    // A missing manager and a missing target both lead to a null window, and the step then counts
    // as done, so the action continues with its next step.
    auto* window = windows && target.Window ? windows->OpenWindowOnRoot(target.Window, target.Context) : nullptr;
    if (!window) co_return;
    // Chooses the page without waiting for the opening to finish.
    if (window->GetWindowController()) ShowPage(window->GetWindowController()->GetObject(), data);
    co_await window->WaitForOpened();
}

// "id" takes precedence over "window". A blank value counts as absent, so "id= &window=settings"
// gives "settings".
static std::string WindowID(const LinkData& data) {
    std::string id = TrimmedValue(data, "id");
    return id.empty() ? TrimmedValue(data, "window") : id;
}

// Opens a window by its ID: "id=settings" or "window=settings". Only listed windows can be opened.
class WindowIdDeepLinkSubAction : public AWindowDeepLinkSubAction {
public:
    static void Describe(Engine::TypeBuilder<WindowIdDeepLinkSubAction>& type) {
        type.Field<&WindowIdDeepLinkSubAction::_windows>().Needed("The link opens nothing. List the windows that links may open.");
    }
    LinkTargetState TargetState(const LinkData& data) const override {
        const LinkedWindow* linked = FindWindow(data);
        // An ID that isn't listed counts as Available here. FindTarget reports it later, when the
        // step runs.
        return linked ? StateForRequirement(linked->unlockRequirement) : LinkTargetState::Available;
    }

protected:
    Target FindTarget(const LinkData& data) override {
        // Tests the requirement again, because an action without a prepare setup runs its steps
        // without asking for TargetState first. A locked window gives null without a warning; the
        // warnings below are for IDs that aren't listed.
        if (const LinkedWindow* linked = FindWindow(data)) return {IsAvailable(data) ? linked->window.Get() : nullptr, {}};
        std::string id = WindowID(data);
        if (!id.empty()) Debug::LogWarning(fmt::format("[DeepLink] Window definition with id '{}' not found", id));
        Debug::LogWarning("[DeepLink] WindowIdDeepLinkSubAction could not resolve window id.");
        return {};
    }

private:
    // A window that links may open, with the requirement that must be met first.
    struct LinkedWindow {
        static void Describe(Engine::TypeBuilder<LinkedWindow>& type);
        Engine::Ref<View::WindowDefinition> window;
        std::shared_ptr<Unlockables::IRequirement> unlockRequirement;
    };
    const LinkedWindow* FindWindow(const LinkData& data) const {
        auto found =
            std::ranges::find_if(_windows, [id = WindowID(data)](const auto& linked) { return linked.window && linked.window->UniqueID() == id; });
        // Points into _windows, so the result is valid only while the list doesn't change.
        return found == _windows.end() ? nullptr : &*found;
    }

    std::vector<LinkedWindow> _windows;
};

Engine::Task<> AScreenDeepLinkSubAction::Execute(const LinkData& data) {
    Target target = FindTarget(data);
    auto* screens = AGame::Service<View::ScreenManager>();
    // An open screen is only opened again if the link has parameters for it.
    if (!screens || !target.Screen || (target.Params.empty() && screens->CurrentScreenID() == target.Screen->ID())) co_return;
    // Awaited, so the next step of the action begins only after the screen change has ended.
    co_await screens->ChangeScreenAsync(*target.Screen, std::move(target.Params));
}

// Opens one screen that is set in the data, whatever the link's parameters are. Its Params are
// always empty, so nothing happens if that screen is already open.
class ScreenDeepLinkSubAction : public AScreenDeepLinkSubAction {
public:
    static void Describe(Engine::TypeBuilder<ScreenDeepLinkSubAction>& type) {
        type.Field<&ScreenDeepLinkSubAction::_screen>().Needed("The link opens nothing. Set a screen, such as data/screens/base.");
        type.Field<&ScreenDeepLinkSubAction::_unlockRequirement>();
    }
    LinkTargetState TargetState(const LinkData&) const override { return StateForRequirement(_unlockRequirement); }

protected:
    Target FindTarget(const LinkData& data) override { return {IsAvailable(data) ? _screen.Get() : nullptr, {}}; }

private:
    Engine::Ref<View::ScreenDefinition> _screen;
    std::shared_ptr<Unlockables::IRequirement> _unlockRequirement;
};

void WindowDeepLinkSubAction::Describe(Engine::TypeBuilder<WindowDeepLinkSubAction>& type) {
    type.Field<&WindowDeepLinkSubAction::_window>().Needed("The link opens nothing. Set a window, such as data/windows/letters.");
    type.Field<&WindowDeepLinkSubAction::_unlockRequirement>();
}
void WindowIdDeepLinkSubAction::LinkedWindow::Describe(Engine::TypeBuilder<LinkedWindow>& type) {
    type.Field<&LinkedWindow::window>().Needed();
    type.Field<&LinkedWindow::unlockRequirement>();
}

}  // namespace Orvo::DeepLinking
