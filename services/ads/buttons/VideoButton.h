#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Button;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Orvo::Adverts {

enum class AdvertState { Unavailable = 0, Loading = 1, Ready = 2, Disabled = 3 };

// Shows whether there is a video to be watched.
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
    virtual bool IsOpen() const { return !_isDisabled; }

private:
    void OnAvailabilityChange(bool) { UpdateState(); }

    Engine::Ref<StateControls::AMultiStateBehaviour> _availabilityState;  // named after the states
    AdvertState _currentState = AdvertState::Unavailable;
    bool _isDisabled = false;
};

// Plays a video for whoever asks, and says how it ended. What the video pays for is given when it was watched. Where the network tells of that only
// after the end, that comes as another one.
class VideoButton : public VideoDisplay {
public:
    static void Describe(Engine::TypeBuilder<VideoButton>& type);

    std::string LocationID;
    Utils::SafeSignal<> SignalVideoStarted;
    Utils::SafeSignal<> SignalVideoNotAvailable;
    Utils::SafeSignal<> SignalVideoWatched;
    Utils::SafeSignal<> SignalVideoCanceled;
    Utils::SafeSignal<bool> SignalVideoClosed;  // whether it was watched

    // The same as a press.
    void ShowAd() { OnClick(); }
    // As if a video had been watched: for who pays for it in another way.
    void InvokeAdWatch() { TellEnd(this, true); }

protected:
    void OnCreate() override;
    void Show(AdvertState state) override;
    bool IsOpen() const override;  // also by the rules of its place
    virtual bool IsTouchable() const { return CurrentState() != AdvertState::Disabled; }
    virtual void OnClick() { Play(this); }

private:
    static Engine::Task<> Play(Engine::Ref<VideoButton> self);
    static void TellEnd(Engine::Ref<VideoButton> self, bool isWatched);
    void TakeLateReward();

    Engine::Ref<Engine::Button> _button;
};

}  // namespace Orvo::Adverts
