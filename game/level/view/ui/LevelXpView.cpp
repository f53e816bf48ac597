/*
 * Moves an experience bar towards the hero's progress, one level at a time. Signals of the level
 * controller lead through Refresh to SetProgress, which only records the target and the number of
 * levels still to fill. OnFrame then does the movement: it fills the bar to the end of the
 * segment, holds it there after a level-up and starts the next segment at 0. SegmentTarget links
 * both halves, as it stays at 1 while level-ups are pending.
 */
#include "game/level/view/ui/LevelXpView.h"

#include "engine/Time.h"
#include "engine/types/Type.h"
#include "engine/ui/Slider.h"
#include "game/level/draft/progression/PlayerLevelController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

void LevelXpViewBehaviour::OnRunInstanceLinked(RunInstance&) {
    _controller = CurrentLevel::Get<PlayerLevelController>();
    if (!_controller) {
        SetToggle(_toggleVisible, false);
        return SetToggle(_toggleFullVisual, false);
    }
    _runSubscriptions.Listen(_controller->StateChangedSignal(), {this, [this] { Refresh(true); }});
    // The first values appear without animation, so the bar doesn't run from the values of a
    // previous run to those of this one.
    Refresh(false);
}

void LevelXpViewBehaviour::Refresh(bool animate) {
    SetProgress(_controller->XpProgress(), _controller->PlayerLevel(), animate);
    SetToggle(_toggleVisible, _controller->CanLevelUp());
    SetToggle(_toggleFullVisual, _controller->IsSkillChoiceInProgress());
}

// Animates only rising values. If the experience drops within a level, the bar jumps to the new value.
void LevelXpViewBehaviour::SetProgress(float progress, int level, bool animate) {
    if (!_xpProgressBar) return;
    // std::exchange stores the new level and returns the old one: going from 3 to 5 gives 2, and
    // going from 5 to 1 gives 0 instead of a negative count.
    int gainedLevels = std::max(level - std::exchange(_playerLevel, level), 0);
    float change = std::abs(progress - std::exchange(_targetProgress, progress));
    bool isSameTarget = gainedLevels == 0 && change <= 1e-6f * std::abs(progress);
    if (!animate || !_xpDeltaProgressBar) {
        _pendingLevelUps = 0;
        _fullHoldTimer = _animationElapsed = 0;
        _isCatchingUp = false;
        _xpProgressBar->SetValue(progress);
    } else {
        // A repeated signal with an unchanged target keeps the elapsed time. Otherwise frequent
        // signals would keep extending the animation beyond _maxAnimationDuration.
        if (!isSameTarget) _animationElapsed = 0;
        _pendingLevelUps += gainedLevels;
        // With the bar at 0.8 and a new progress of 0.3, the bar jumps back only if no level-up is
        // pending. With one pending, it must first fill to 1.
        if (_pendingLevelUps == 0 && progress < _xpProgressBar->Value()) _xpProgressBar->SetValue(progress);
        _isCatchingUp = true;
    }
    ShowTarget();
}

void LevelXpViewBehaviour::ShowTarget() const {
    if (_xpDeltaProgressBar) _xpDeltaProgressBar->SetValue(SegmentTarget());
}

void LevelXpViewBehaviour::OnFrame() {
    if (!_isCatchingUp) return;
    auto seconds = static_cast<float>(_useUnscaledTime ? Engine::Time::UnscaledDelta() : Engine::Time::Delta());
    if (_fullHoldTimer > 0) {
        _fullHoldTimer -= seconds;
        if (_fullHoldTimer <= 0) BeginNextLevel();
        return;
    }
    float value = NextValue(seconds);
    float target = SegmentTarget();
    if (std::abs(target - value) > _catchUpSnapThreshold) return _xpProgressBar->SetValue(value);
    _xpProgressBar->SetValue(target);
    if (_pendingLevelUps == 0) {
        _isCatchingUp = false;
        return;
    }
    _fullHoldTimer = _fullHoldDuration;
    // A hold duration of 0 starts the next level in the same frame, because the timer branch above
    // only handles positive values.
    if (_fullHoldTimer <= 0) BeginNextLevel();
}

// Returns the next value of the animation. It slows down towards the target, but reaches it within _maxAnimationDuration.
float LevelXpViewBehaviour::NextValue(float seconds) {
    _animationElapsed += seconds;
    float current = _xpProgressBar->Value();
    float distance = SegmentTarget() - current;
    float timeLeft = _maxAnimationDuration - _animationElapsed;
    // Ends the animation on its last frame, and also keeps timeLeft positive for the division
    // below.
    if (timeLeft <= seconds) return SegmentTarget();
    float eased = std::abs(distance) * (1 - std::exp(-_catchUpSharpness * seconds));
    // The speed limit caps the eased step, but the step never falls below what is needed to arrive
    // in time. With the default settings, a distance of 0.5 and a first frame of 0.02 s, the eased
    // step is about 0.065, the cap makes it 0.02, and the time left of 0.38 s raises it to about
    // 0.026.
    float step = std::max(std::min(eased, seconds * _maxFillSpeed), seconds * std::abs(distance) / timeLeft);
    return current + std::copysign(std::min(step, std::abs(distance)), distance);
}

void LevelXpViewBehaviour::BeginNextLevel() {
    // The count must drop before ShowTarget, which reads it: the second bar stays at 1 while more
    // levels are pending and shows the real progress after the last one.
    --_pendingLevelUps;
    _animationElapsed = 0;
    _xpProgressBar->SetValue(0);
    ShowTarget();
}

void LevelXpViewBehaviour::Describe(Engine::TypeBuilder<LevelXpViewBehaviour>& type) {
    using Self = LevelXpViewBehaviour;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_xpProgressBar, &Self::_xpDeltaProgressBar, &Self::_catchUpSharpness, &Self::_maxFillSpeed, &Self::_maxAnimationDuration,
                &Self::_catchUpSnapThreshold, &Self::_fullHoldDuration, &Self::_useUnscaledTime, &Self::_toggleFullVisual, &Self::_toggleVisible>();
}

}  // namespace Entities::Level
