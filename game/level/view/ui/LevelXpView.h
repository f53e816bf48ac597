#pragma once

#include "game/level/view/ui/LevelView.h"

namespace Engine {
class Slider;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Entities::Level {

class PlayerLevelController;

// The hero's experience in a run. The bar fills up to each new level, rests there for a moment and begins anew, also while the
// player chooses the skill that he has earned.
class LevelXpViewBehaviour : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LevelXpViewBehaviour>& type);
    void SetProgress(float progress, int level, bool animate);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;
    void OnRunInstanceWillUnlink(RunInstance& run) override;
    void OnFrame() override;

private:
    void OnStateChanged() { Refresh(true); }
    void Refresh(bool animate);
    float SegmentTarget() const { return _pendingLevelUps > 0 ? 1 : _targetProgress; }
    float NextValue(float seconds);
    void WrapAround();
    void ShowTarget() const;

    Engine::Ref<Engine::Slider> _xpProgressBar;
    Engine::Ref<Engine::Slider> _xpDeltaProgressBar;  // behind it: shows at once how far it will go
    float _catchUpSharpness = 7;                      // how late it slows down
    float _maxFillSpeed = 1;                          // parts of the bar in a second, unless that takes too long
    float _maxAnimationDuration = 0.4f;
    float _catchUpSnapThreshold = 0.005f;
    float _fullHoldDuration = 0.2f;
    bool _useUnscaledTime = true;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleFullVisual;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleVisible;

    Engine::Ref<PlayerLevelController> _controller;
    float _targetProgress = 0;
    int _playerLevel = 0;
    int _pendingLevelUps = 0;
    float _fullHoldTimer = 0;
    float _animationElapsed = 0;
    bool _isCatchingUp = false;
};

}  // namespace Entities::Level
