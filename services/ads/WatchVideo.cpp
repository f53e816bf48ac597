/*
 * Takes a rewarded video from the request to the reward, one at a time. WatchVideo first uses a
 * reward that is left at the location; otherwise it shows an advert, waits until it is gone and
 * gives the network a moment to report. WaitForReward handles later reports and gives up when
 * another video starts.
 */
#include "services/ads/WatchVideo.h"

#include "engine/Time.h"
#include "engine/objects/Component.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "services/ads/IAds.h"

namespace Orvo::Adverts {

static bool isRunning = false;
bool IsVideoRunning() { return isRunning; }

// Returns whether the caller still holds the task of this coroutine.
struct IsAwaited {
    // Returning false leads to await_suspend, which gets the handle and so the promise. That
    // returns false too, so the coroutine continues at once.
    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) {
        _isAwaited = handle.promise().Holders() > 1;
        return false;
    }
    bool await_resume() const { return _isAwaited; }

private:
    bool _isAwaited = false;
};

Engine::Task<bool> WatchVideo(std::string locationID, double rewardDelay) {
    Engine::Ref<IAds> ads = Core::AGame::Service<IAds>();
    if (!ads || isRunning) co_return false;
    // Comes before GrantsRewardAt, so that a reward already earned is paid even if the location
    // grants none now.
    if (ads->TakeReward(locationID)) co_return true;
    if (!ads->GrantsRewardAt(locationID)) co_return false;
    struct Turn {
        Turn() { isRunning = true; }
        ~Turn() { isRunning = false; }
    } turn;
    if (!ads->ShowRewardedVideoIfReady(locationID)) {
        Core::Announce("No video was available", EventVideoMissing{{}, locationID});
        co_return false;
    }
    co_await Engine::Until([&] { return !ads || !(ads->IsVisible(AdType::RewardedVideo) || ads->IsVisible(AdType::RewardedInterstitial)); });
    // The delay counts from the closing: at 100 with a delay of 0.5, the wait ends at 100.5 at the
    // latest.
    double limit = Engine::Time::UnscaledNow() + rewardDelay;
    co_await Engine::Until([&] { return !ads || ads->HasReward(locationID) || Engine::Time::UnscaledNow() >= limit; });
    // The order matters: if nobody holds the task any more, TakeReward isn't called and the reward
    // stays for the next request.
    co_return co_await IsAwaited() && ads && ads->TakeReward(locationID);
}

static Engine::Task<> WaitForReward(std::string locationID, Engine::Ref<Engine::Component> owner, Engine::Action<> onReward) {
    constexpr double LongestDelay = 60;
    double limit = Engine::Time::UnscaledNow() + LongestDelay;
    auto isPaid = [&] {
        auto* ads = Core::AGame::Service<IAds>();
        return ads && ads->HasReward(locationID);
    };
    co_await Engine::Until([&] { return !owner || isRunning || isPaid() || Engine::Time::UnscaledNow() >= limit; });
    // The wait can end for four reasons, so each condition is tested again. HasReward leaves the
    // reward in place, and onReward has to take it.
    if (owner && owner->IsActiveAndEnabled() && !isRunning && isPaid()) onReward();
}

void CallWhenRewardArrives(std::string locationID, Engine::Component& owner, Engine::Action<> onReward) {
    WaitForReward(std::move(locationID), &owner, std::move(onReward));
}

}  // namespace Orvo::Adverts
