/*
 * Turns a click into one call of IRewardedVideos::Watch and reports its course by signals. The
 * started signal comes first, the watched signal only after a full view, and the closed signal
 * last, with the result.
 */
#include "services/ads/RewardedVideoButton.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "services/ads/IRewardedVideos.h"

namespace Orvo::Ads {

void RewardedVideoButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &RewardedVideoButton::OnClicked});
}

Engine::Task<> RewardedVideoButton::Play() {
    // Checked before the first signal, so that a request that can't run sends none.
    if (IRewardedVideos::IsRunning() || !Core::AGame::IsServiceRegistered<IRewardedVideos>()) co_return;
    // Lives until the coroutine ends, and so covers the whole video.
    Engine::SelectableSleep sleep(_button.Get());
    SignalVideoStarted.Dispatch();
    bool isWatched = co_await IRewardedVideos::Watch(LocationID);
    if (isWatched) SignalVideoWatched.Dispatch();
    SignalVideoClosed.Dispatch(isWatched);
}

void RewardedVideoButton::Describe(Engine::TypeBuilder<RewardedVideoButton>& type) {
    type.Base<AViewBehaviour>();
    type.Field("button", &RewardedVideoButton::_button);
    type.Field("locationID", &RewardedVideoButton::LocationID);
}
static const Engine::Described<RewardedVideoButton> button;

}  // namespace Orvo::Ads
