#pragma once

#include "framework/ui/window/WindowController.h"
#include "game/level/view/ui/Revive.h"
#include "services/Fwd.h"

namespace Entities::Level {

class ScreenFlashController;

// Offers to revive the hero for a video ad. The countdown only adds pressure: the window stays open when it ends.
class ReviveWindowController : public Orvo::View::WindowController<ReviveConfig> {
public:
    static void Describe(Engine::TypeBuilder<ReviveWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(Context& config) override;
    void OnWindowOpened() override;
    void OnFrame() override;

private:
    void OnVideoClosed(bool watched);
    void ShowNumber(int number);

    Engine::Ref<Engine::Button> _declineButton;
    Engine::Ref<Orvo::Adverts::VideoButton> _reviveVideoButton;
    Engine::Ref<Engine::Text> _countdownNumber;
    Engine::Ref<Engine::Image> _countdownFill;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _countdownTickTween;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _countdownExpiredToggle;
    Engine::Ref<ScreenFlashController> _screenFlash;
    int _countdownSeconds = 10;
    float _countdownTimer = 0;
    bool _isCountdownRunning = false;
};

}  // namespace Entities::Level
