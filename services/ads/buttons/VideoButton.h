#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::Adverts {

enum class AdvertState { Unavailable = 0, Loading = 1, Ready = 2, Disabled = 3 };

// Shows whether a video is available.
class VideoDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VideoDisplay>& type);

    AdvertState CurrentState() const { return _currentState; }
    bool IsDisabled() const { return _isDisabled; }
    void SetDisabled(bool isDisabled);
    void UpdateState();
    Utils::SafeSignal<> SignalStateUpdated;

protected:
    void OnShow() override;
    virtual void Show(AdvertState state);
    virtual bool CanBeUsed() const { return !_isDisabled; }

private:
    Engine::Ref<StateControls::AMultiStateBehaviour> _availabilityState;  // its states are named after AdvertState
    AdvertState _currentState = AdvertState::Unavailable;
    bool _isDisabled = false;
};

// Plays a video, and dispatches whether it was watched, so that the listener can grant the reward. If the network reports the reward late,
// the signal is dispatched again.
class VideoButton : public VideoDisplay {
public:
    static void Describe(Engine::TypeBuilder<VideoButton>& type);

    std::string LocationID;
    // Seconds to wait for the reward after a video has closed. If none arrives, the video is reported as canceled.
    float OnCloseDispatchDelay = 0.5f;
    Utils::SafeSignal<> SignalVideoStarted;
    Utils::SafeSignal<> SignalVideoNotAvailable;
    Utils::SafeSignal<> SignalVideoWatched;
    Utils::SafeSignal<> SignalVideoCanceled;
    Utils::SafeSignal<bool> SignalVideoClosed;  // true if the video was watched to the end

    // Plays the video, as if the player had clicked the button.
    void ShowAd() { OnClick(); }
    // Acts as if the player had watched the video. Used if the player pays to skip it.
    void InvokeAdWatch() { NotifyEnded(this, true); }

protected:
    void OnCreate() override;
    void Show(AdvertState state) override;
    bool CanBeUsed() const override;  // returns false if the location grants no reward now, for example because its usage limit is reached
    virtual bool IsTouchable() const { return CurrentState() != AdvertState::Disabled; }
    virtual void OnClick() { Play(this); }

private:
    static Engine::Task<> Play(Engine::Ref<VideoButton> self);
    static void NotifyEnded(Engine::Ref<VideoButton> self, bool isWatched);
    void TakeLateReward();

    Engine::Ref<Engine::Button> _button;
};

}  // namespace Orvo::Adverts
