#pragma once

#include "framework/core/Fwd.h"
#include "game/level/view/ui/LevelView.h"

namespace Entities::Level {

class PlayerLevelController;

// Shows the hero's experience in a run. The bar fills up to each new level, stays full for a moment and starts again at 0, also while the player
// chooses a skill.
class LevelXpViewBehaviour : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LevelXpViewBehaviour>& type);
    void SetProgress(float progress, int level, bool animate);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;
    void OnFrame() override;

private:
    void Refresh(bool animate);
    float SegmentTarget() const { return _pendingLevelUps > 0 ? 1 : _targetProgress; }
    float NextValue(float seconds);
    void BeginNextLevel();
    void ShowTarget() const;

    Engine::Ref<Engine::Slider> _xpProgressBar;
    Engine::Ref<Engine::Slider> _xpDeltaProgressBar;  // a second bar behind _xpProgressBar; shows the final value immediately
    float _catchUpSharpness = 7;                      // speed of the animation: a higher value approaches the target faster
    float _maxFillSpeed = 1;                          // maximum fraction of the bar per second, unless the animation would take too long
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
