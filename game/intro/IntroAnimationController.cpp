#include "game/intro/IntroAnimationController.h"

#include "engine/animation/Animation.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/widgets/buttons/HoldButton.h"

namespace Entities::IntroAnimation {

using Orvo::Core::AGame;
using Orvo::View::ScreenManager;

static constexpr std::string_view Intro = "intro";

void IntroAnimationController::OnCreate() {
    _skipButton->Clicked.AddListener({this, [this] { _skipped = true; }});
    PlayIntroAnimationAsync();
}

Engine::Task<> IntroAnimationController::PlayIntroAnimationAsync() {
    Engine::Animation& director = *_introAnimationDirector;
    director.AddClip(*_timeline, Intro);
    director.Wrap = Engine::WrapMode::Once;  // the next screen opens when it ends
    director.Play(Intro);
    director.SetSpeed(Intro, 0);
    for (int frame = 0; frame < _startPauseFrames && !_skipped; ++frame) co_await Engine::NextFrame();
    if (!_skipped) director.SetSpeed(Intro, 1);
    while (!_skipped && director.IsPlaying()) co_await Engine::NextFrame();
    auto watchedFraction = _skipped ? static_cast<float>(director.NormalisedTime(Intro).value_or(0)) : 1;
    Orvo::Core::Announce("The intro was watched", IntroWatchedEvent(!_skipped, watchedFraction));
    if (_seen) _seen->SetValue(true);  // saved only now, so that a player who closes the game during the intro sees it again
    OpenNextScreen(_loadSetup, _playScreen);
}

// Opens the next screen. Static, because this object is destroyed with the intro's screen while the function is still running.
Engine::Task<> IntroAnimationController::OpenNextScreen(Setup setup, Screen playScreen) {
    Engine::Ref screens = &co_await AGame::WaitForService<ScreenManager>();
    // If the player skips the intro quickly, the transition to the intro's screen may still be running.
    co_await Engine::While([screens] { return screens && screens->IsChanging(); });
    if (!screens) co_return;  // the game is rebooting and opens its first screen again
    bool hasBegun = false;
    try {
        if (setup && setup->Finalizer()) hasBegun = co_await setup->Finalizer()->TryFinalizeLoad();
    } catch (const std::exception&) {
        Debug::LogException(std::current_exception());
    }
    if (!hasBegun && screens) screens->ChangeScreen(*playScreen);
}

void IntroAnimationController::Describe(Engine::TypeBuilder<IntroAnimationController>& type) {
    using Self = IntroAnimationController;
    type.Fields<&Self::_introAnimationDirector, &Self::_timeline, &Self::_skipButton, &Self::_loadSetup, &Self::_playScreen, &Self::_startPauseFrames,
                &Self::_seen>();
}

}  // namespace Entities::IntroAnimation
