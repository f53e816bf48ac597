/*
 * Plays at most one video at a time through the registered IRewardedVideos service. Watch is the
 * public way to the protected Show, and it turns an exception or a cancellation into a plain
 * false.
 */
#include "services/ads/IRewardedVideos.h"

#include "engine/Log.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Ads {

static bool isRunning = false;
bool IRewardedVideos::IsRunning() { return isRunning; }

Engine::Task<bool> IRewardedVideos::Watch(std::string locationID) {
    auto* videos = Core::AGame::Service<IRewardedVideos>();
    if (!videos || isRunning) co_return false;
    // The destructor clears the flag on each way out, also after an exception or if the suspended
    // coroutine is destroyed.
    struct Running {
        Running() { isRunning = true; }
        ~Running() { isRunning = false; }
    } running;
    try {
        bool isWatched = co_await videos->Show(locationID);
        if (isWatched) Core::Announce("A video was watched", EventVideoWatched{{}, locationID});
        co_return isWatched;
    } catch (const std::exception&) {
        Engine::ReportGuarded("Showing a video", std::current_exception());
    } catch (const Engine::Cancelled&) {
        // Its network has given up. Whoever waits for it hears that.
    }
    co_return false;
}

}  // namespace Orvo::Ads
