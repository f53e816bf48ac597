#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Button;
}

namespace Orvo::Ads {

// Plays a video for whoever asks, and says how it ended.
class RewardedVideoButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<RewardedVideoButton>& type);
    std::string LocationID;
    Engine::Signal<> SignalVideoStarted;
    Engine::Signal<> SignalVideoWatched;
    Engine::Signal<bool> SignalVideoClosed;  // whether it was watched

protected:
    void OnCreate() override;

private:
    void OnClicked() { Play(); }
    Engine::Task<> Play();

    Engine::Ref<Engine::Button> _button;
};

}  // namespace Orvo::Ads
