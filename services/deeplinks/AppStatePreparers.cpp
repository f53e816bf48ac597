/*
 * Brings the game into a state in which a link can be followed. AppStatePrepareSetup runs its
 * preparers one after another, so their order matters, and the first one that isn't ready stops
 * the link. The preparers here wait for loading or close windows.
 */
#include "services/deeplinks/AppStatePreparers.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/window/WindowDetail.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::DeepLinking {

using Core::AGame;

Engine::Task<bool> AppStatePrepareSetup::TryPrepareState(AAppStatePreparer::TargetCheck checkTarget) {
    for (const auto& preparer : _preparers) {
        // An empty entry counts as ready.
        bool isReady = !preparer || co_await preparer->TryPrepareState(checkTarget);
        if (!isReady) co_return false;
    }
    co_return true;
}

void AppStatePrepareSetup::OnLinkEnded() {
    for (const auto& preparer : _preparers) {
        // Also reaches preparers that never ran because an earlier one stopped the link.
        if (preparer) preparer->OnLinkEnded();
    }
}

// Waits until the game has loaded.
class AppLoadedPreparer : public AAppStatePreparer {
public:
    static void Describe(Engine::TypeBuilder<AppLoadedPreparer>& type) { type.Field<&AppLoadedPreparer::_requireLoading>(); }
    Engine::Task<bool> TryPrepareState(TargetCheck) override {
        // If the game has already loaded, the link is refused only when _requireLoading is set.
        if (AGame::IsLoaded()) co_return !_requireLoading;
        co_await Engine::Until(AGame::IsLoaded);
        co_return true;
    }

private:
    bool _requireLoading = false;  // if true, only links that arrive while the game loads are followed
};

// Closes all windows that are completely open. Windows that are still opening can't be closed yet, so CloseAllWindowsPreparer tries again if it waits
// for the animations.
static void CloseOpenWindows(View::WindowManager& windows) {
    // Iterates over a copy, because closing a window can change the list. For the same reason each
    // window is checked again.
    for (auto* window : std::vector(windows.OpenedWindows())) {
        if (windows.IsWindowOpened(*window) && window->State() == View::WindowDetail::WindowState::Opened) windows.CloseWindow(*window);
    }
}

Engine::Task<bool> CloseAllWindowsPreparer::TryPrepareState(TargetCheck) {
    constexpr double LongestWait = 3;
    Engine::Ref<View::WindowManager> windows = AGame::Service<View::WindowManager>();
    if (!windows) co_return true;
    if (_immediately) windows->CloseAllWindowsImmediately();
    else CloseOpenWindows(*windows);
    double end = Engine::Time::UnscaledNow() + LongestWait;
    // Windows that are still open after 3 seconds don't stop the link. The manager is checked
    // again after each frame, because it may be gone by then.
    while (_waitForCloseAnimation && windows && !windows->OpenedWindows().empty() && Engine::Time::UnscaledNow() < end) {
        co_await Engine::NextFrame();
        if (windows) CloseOpenWindows(*windows);
    }
    co_return true;
}

void AppStatePrepareSetup::Describe(Engine::TypeBuilder<AppStatePrepareSetup>& type) { type.Field<&AppStatePrepareSetup::_preparers>(); }
void CloseAllWindowsPreparer::Describe(Engine::TypeBuilder<CloseAllWindowsPreparer>& type) {
    type.Fields<&CloseAllWindowsPreparer::_immediately, &CloseAllWindowsPreparer::_waitForCloseAnimation>();
}

}  // namespace Orvo::DeepLinking
