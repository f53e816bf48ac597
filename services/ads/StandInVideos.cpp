/*
 * Replaces a video by a window that runs for some seconds. Show opens the window and waits for its
 * result. Run closes it with true when the time is up, and a window closed without that result
 * counts as not watched.
 */
#include "services/ads/StandInVideos.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Slider.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Ads {

using Core::AGame;

void StandInVideos::RegisterService() {
    AServiceManager::RegisterService();
    // Watch looks the service up by this interface, so its own type isn't enough.
    RegisterAs<IRewardedVideos>();
}

void StandInVideos::UnregisterService() {
    UnregisterAs<IRewardedVideos>();
    AServiceManager::UnregisterService();
}

Engine::Task<bool> StandInVideos::Show(std::string) {
    auto* windows = AGame::Service<View::WindowManager>();
    View::WindowDetail* video = windows ? windows->OpenWindowOnRoot(_window.Get()) : nullptr;
    if (!video) co_return false;
    View::WindowReturnData answer = co_await video->WaitForClosed();
    // The pointer is null if the window was closed without a bool.
    const bool* isWatched = answer.TryCastResult<bool>();
    co_return isWatched && *isWatched;
}

void StandInVideoWindow::OnWindowOpened() {
    WindowController::OnWindowOpened();
    // The task is kept so that OnWindowClosing can cancel it.
    _video = Run();
}

void StandInVideoWindow::OnWindowClosing() {
    _video.Cancel();
    WindowController::OnWindowClosing();
}

Engine::Task<> StandInVideoWindow::Run() {
    // Unscaled time keeps the window running while game time is stopped. With 3 seconds and frames
    // of 0.5, the last progress is 2.5 / 3, about 0.83, and the window closes at 3. If _seconds is
    // 0, the loop and its division are skipped.
    for (double watched = 0; watched < _seconds; watched += Engine::Time::UnscaledDelta()) {
        if (_progress) _progress->SetValue(static_cast<float>(watched) / _seconds);
        co_await Engine::NextFrame();
    }
    CloseWindow(true);
}

void StandInVideos::Describe(Engine::TypeBuilder<StandInVideos>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("window", &StandInVideos::_window);
}
void StandInVideoWindow::Describe(Engine::TypeBuilder<StandInVideoWindow>& type) {
    type.Base<View::BaseWindowController>();
    type.Field("progress", &StandInVideoWindow::_progress);
    type.Field("seconds", &StandInVideoWindow::_seconds);
}
static const Engine::Described<StandInVideos> videos;
static const Engine::Described<StandInVideoWindow> window;

}  // namespace Orvo::Ads
