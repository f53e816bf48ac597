#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/LoadSetupDefinition.h"

namespace Engine {
class Animation;
class AnimationClip;
}  // namespace Engine
namespace Orvo::CustomUI {
class HoldButton;
}
namespace Orvo::View {
class ScreenDefinition;
}

namespace Entities::IntroAnimation {

// The player has seen the intro, or enough of it.
struct IntroWatchedEvent : Orvo::Core::IEvent {
    IntroWatchedEvent(bool result, float pctWatched) : Result(result), PctWatched(pctWatched) {}
    bool Result;       // false when he skipped it
    float PctWatched;  // from 0 to 1
};

// Plays the intro on its screen, and goes on to where the game begins. Who has seen enough holds the button.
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
    static Engine::Task<> GoOn(Setup setup, Screen playScreen);
    void Skip() { _skipped = true; }

    Engine::Ref<Engine::Animation> _introAnimationDirector;
    Engine::Ref<Engine::AnimationClip> _timeline;
    Engine::Ref<Orvo::CustomUI::HoldButton> _skipButton;
    Setup _loadSetup;    // whose finalizer opens what comes next
    Screen _playScreen;  // where it doesn't
    int _startPauseFrames = 0;  // in which all that will be seen is made
    bool _skipped = false;
};

}  // namespace Entities::IntroAnimation
