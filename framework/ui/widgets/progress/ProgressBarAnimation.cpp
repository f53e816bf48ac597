/*
 * Plays one tween at a time that moves a bar's displayed value to its stored progress. Start wraps
 * the tween and the delay in an action and hands it to the global sequencer; this object keeps a
 * share of the action so that Stop can remove it again. Start calls Stop first, so a restart
 * replaces the earlier animation.
 */
#include "framework/ui/widgets/progress/ProgressBarAnimation.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/sequencer/SequenceActions.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/ui/widgets/progress/AProgressController.h"

namespace Orvo::CustomUI {

using SequenceActions::IGlobalSequencer;

bool ProgressBarAnimation::Start(AProgressController& bar) {
    Stop();
    auto* sequencer = Core::AGame::Service<IGlobalSequencer>();
    if (!sequencer) return false;
    // The end value is read once, here. A later change of the progress needs ChangeEnd or a new
    // Start.
    _tween = &Engine::Animate(bar, &AProgressController::DisplayedProgress, &AProgressController::SetDisplayedProgress, bar.Progress(), Duration);
    _tween->SetEase(Ease);
    _action = std::make_shared<SequenceActions::FluentSequenceAction>(_tween.Get(), Delay);
    _action->StringID = "AnimProgress";
    sequencer->AddSingleImmediate(_action);
    return true;
}

void ProgressBarAnimation::Stop() {
    if (_tween) _tween->Kill();
    auto* sequencer = Core::AGame::Service<IGlobalSequencer>();
    if (_action && sequencer) sequencer->RemoveSingleImmediate(*_action);
    _action = nullptr;
}

// Uses _tween without a check, so callers test IsRunning first.
void ProgressBarAnimation::ChangeEnd(float progress) { _tween->ChangeEnd(progress); }

void ProgressBarAnimation::Describe(Engine::TypeBuilder<ProgressBarAnimation>& type) {
    type.Fields<&ProgressBarAnimation::Duration, &ProgressBarAnimation::Delay, &ProgressBarAnimation::Ease>();
}

}  // namespace Orvo::CustomUI
