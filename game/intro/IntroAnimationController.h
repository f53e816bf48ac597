#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/LoadSetupDefinition.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/ui/Fwd.h"

namespace Entities::IntroAnimation {

// Sent when the intro has ended or was skipped.
struct IntroWatchedEvent : Orvo::Core::IEvent {
    IntroWatchedEvent(bool result, float pctWatched) : Result(result), PctWatched(pctWatched) {}
    bool Result;       // false if the player skipped the intro
    float PctWatched;  // from 0 to 1
};

// Plays the intro on its screen, then opens the next screen. The player can hold the button to skip the intro.
class IntroAnimationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<IntroAnimationController>& type);
    bool Skipped() const { return _skipped; }

protected:
    void OnCreate() override;

private:
    using Setup = Engine::Ref<Orvo::Loader::LoadSetupDefinition>;
    using Screen = Engine::Ref<Orvo::View::ScreenDefinition>;
    Engine::Task<> PlayIntroAnimationAsync();
    static Engine::Task<> OpenNextScreen(Setup setup, Screen playScreen);

    Engine::Ref<Engine::Animation> _introAnimationDirector;
    Engine::Ref<Engine::AnimationClip> _timeline;
    Engine::Ref<Orvo::CustomUI::HoldButton> _skipButton;
    Setup _loadSetup;                                         // the loading setup whose finalizer opens the screen after the intro
    Screen _playScreen;                                       // opened if the finalizer opens no screen
    Engine::Ref<Orvo::Saving::PersistentBoolVariable> _seen;  // set to true when the intro has ended or was skipped
    int _startPauseFrames = 0;  // number of frames before the animation starts, so that loading its objects doesn't make it stutter
    bool _skipped = false;
};

}  // namespace Entities::IntroAnimation
