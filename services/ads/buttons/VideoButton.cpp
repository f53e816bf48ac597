/*
 * Shows whether a rewarded video can be had, and plays one on a click. UpdateState computes the
 * state from the services again whenever one of their signals arrives. Play runs WatchVideo and
 * passes the result to NotifyEnded, and TakeLateReward does the same for a reward that arrives
 * after the video has closed. Listeners may destroy the button meanwhile, so Play and NotifyEnded
 * hold a Ref instead of relying on this.
 */
#include "services/ads/buttons/VideoButton.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/StringExtensions.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/network/NetworkConnectivityManager.h"

namespace Orvo::Adverts {

using Core::AGame;

// Availability

void VideoDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* network = AGame::Service<Networking::NetworkConnectivityManager>())
        ListenWhileShown(network->ConnectionChangedSignal, {this, &VideoDisplay::UpdateState});
    if (auto* ads = AGame::Service<IAds>()) {
        ListenWhileShown(ads->Signals(AdType::RewardedVideo).AvailabilityChange, {this, &VideoDisplay::UpdateState});
        ListenWhileShown(ads->ForceRemoveAdsChangeSignal, {this, &VideoDisplay::UpdateState});
    }
    // The listeners only hear of later changes, so the first state is computed here.
    UpdateState();
}

void VideoDisplay::SetDisabled(bool isDisabled) {
    if (std::exchange(_isDisabled, isDisabled) != isDisabled) UpdateState();
}

void VideoDisplay::UpdateState() {
    auto* ads = AGame::Service<IAds>();
    auto* network = AGame::Service<Networking::NetworkConnectivityManager>();
    // The order decides which state wins: a disabled button without a connection shows Disabled,
    // not Unavailable. If there is no network service, a connection is assumed.
    if (!CanBeUsed() || (ads && ads->ForceRemoveAds())) Show(AdvertState::Disabled);
    else if (!ads || (network && !network->IsConnected())) Show(AdvertState::Unavailable);
    else Show(ads->IsRewardedVideoReady() ? AdvertState::Ready : AdvertState::Loading);
    SignalStateUpdated.Dispatch();
}

void VideoDisplay::Show(AdvertState state) {
    _currentState = state;
    if (_availabilityState) _availabilityState->ApplyState(state);
}

// The button

// Returns a location for buttons without an ID, calculated from the path of the object. The format must not change, because analytics stores it.
static std::string LocationOf(const Engine::StageObject& object) {
    // The same path gives the same number in each session, but moving or renaming the object
    // changes it. The cast to a signed type means that the number can be negative.
    return fmt::format("undefined_{}", static_cast<std::int32_t>(Orvo::Core::StringExtensions::StableHash(object.Path())));
}

void VideoButton::OnCreate() {
    VideoDisplay::OnCreate();
    if (LocationID.empty()) LocationID = LocationOf(GetObject());
    if (!_button) _button = GetComponent<Engine::Button>();
    if (_button) _button->Clicked.AddListener({this, &VideoButton::ShowAd});
}

bool VideoButton::CanBeUsed() const {
    auto* ads = AGame::Service<IAds>();
    // Without an ads service the location can't be checked and is accepted, so that UpdateState
    // shows Unavailable instead of Disabled.
    return VideoDisplay::CanBeUsed() && (!ads || ads->GrantsRewardAt(LocationID));
}

void VideoButton::Show(AdvertState state) {
    VideoDisplay::Show(state);
    if (_button) _button->SetInteractable(IsTouchable());
}

Engine::Task<> VideoButton::Play(Engine::Ref<VideoButton> self) {
    if (IsVideoRunning()) co_return;
    Engine::SelectableSleep sleep(self->_button.Get());
    // Copied because it is still needed after the button may have been destroyed.
    std::string location = self->LocationID;
    Engine::Task<bool> video = WatchVideo(location, self->OnCloseDispatchDelay);
    // A task that is already done with false never opened a video. One that is done with true has
    // found a reward from earlier and goes on below like a watched video.
    if (video.IsDone() && !video.Result()) {
        self->UpdateState();
        self->SignalVideoNotAvailable.Dispatch();
        co_return;
    }
    self->UpdateState();
    self->SignalVideoStarted.Dispatch();
    bool isWatched = co_await video;
    if (!self) {
        // WatchVideo has already taken the reward, so it would be lost if it weren't handed back.
        if (auto* ads = AGame::Service<IAds>(); ads && isWatched) ads->KeepReward(location);  // granted with the next request at this location
        co_return;
    }
    // Must come before NotifyEnded, whose listeners may destroy the button. Listeners can thus
    // hear that a video was canceled and later that it was watched.
    if (!isWatched) CallWhenRewardArrives(location, *self, {self.Get(), &VideoButton::TakeLateReward});
    NotifyEnded(self, isWatched);
}

// Dispatches the signals for a reward that the network has reported late. If the button is disabled at the moment, the next click grants the reward.
void VideoButton::TakeLateReward() {
    auto* ads = AGame::Service<IAds>();
    bool canGive = !_button || _button->IsInteractable();
    // TakeReward comes last because it uses the reward up. If an earlier condition fails, the
    // reward stays where it is.
    if (canGive && ads && ads->TakeReward(LocationID)) NotifyEnded(this, true);
}

// Reports the reward first, because each of the other listeners may destroy the button.
void VideoButton::NotifyEnded(Engine::Ref<VideoButton> self, bool isWatched) {
    if (isWatched) self->SignalVideoWatched.Dispatch();
    else self->SignalVideoCanceled.Dispatch();
    if (self) self->UpdateState();
    if (self) self->SignalVideoClosed.Dispatch(isWatched);
}

void VideoDisplay::Describe(Engine::TypeBuilder<VideoDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&VideoDisplay::_availabilityState>().Shows<AdvertState>();
}
void VideoButton::Describe(Engine::TypeBuilder<VideoButton>& type) {
    type.Base<VideoDisplay>();
    type.Field<&VideoButton::_button>();
    // The former name lets data stored under locationID still find this field.
    type.Field("uniqueLocationID", &VideoButton::LocationID).FormerName("locationID").Names("ad placement");
    type.Action<&VideoButton::ShowAd>();
    type.Field<&VideoButton::OnCloseDispatchDelay>().Between(0, 10);
}

}  // namespace Orvo::Adverts
