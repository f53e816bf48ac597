/*
 * Shows a rewarded video for this button's location and reports its course by signals. Play
 * dispatches SignalVideoStarted, waits for the video service, then dispatches SignalVideoWatched
 * if the video was watched and SignalVideoClosed in either case.
 */
#include "game/level/ads/RewardedVideoButton.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "game/level/ads/IRewardedVideos.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void RewardedVideoButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &RewardedVideoButton::OnClicked});
}

Engine::Task<> RewardedVideoButton::Play() {
    auto* videos = AGame::Service<IRewardedVideos>();
    if (!videos || _isPlaying) co_return;
    _isPlaying = true;
    SignalVideoStarted.Dispatch();
    bool isWatched = false;
    try {
        isWatched = co_await videos->Show(LocationID);
    } catch (const std::exception& error) {
        // A failed video counts as not watched, and SignalVideoClosed still follows with false.
        Debug::LogException(error, this);
    }
    // Cleared before the signals, so that a listener can start the next video at once.
    _isPlaying = false;
    if (isWatched) SignalVideoWatched.Dispatch();
    SignalVideoClosed.Dispatch(isWatched);
}

void RewardedVideoButton::Describe(Engine::TypeBuilder<RewardedVideoButton>& type) {
    type.Base<AViewBehaviour>();
    type.Field("button", &RewardedVideoButton::_button);
    type.Field("locationID", &RewardedVideoButton::LocationID);
}
static const Engine::Described<RewardedVideoButton> button;

}  // namespace Entities::Level
