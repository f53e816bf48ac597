/*
 * Connects the stored progress of a bar with what its fills show. A change arrives in
 * HandleProgressChanged, which either fills the display at once or starts the Animation; the
 * animation then calls SetDisplayedProgress for its steps, and that updates the fills and
 * dispatches OnChangeEvent. The animated controllers therefore hold two values, the stored
 * progress and _displayedProgress, which differ while an animation is under way.
 * DeltaProgressBarController shows both through a DeltaProgressBarView.
 */
#include "framework/ui/widgets/progress/ProgressBars.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/widgets/progress/ProgressBarDisplays.h"

namespace Orvo::CustomUI {

static void Fill(const Engine::Ref<ABasicProgressBarDisplay>& display, float progress) {
    if (display) display->SetProgress(progress);
}

static void Paint(const Engine::Ref<ABasicProgressBarDisplay>& display, const Engine::Color& color) {
    if (display) display->SetFillColor(color);
}

void BasicProgressBarController::HandleProgressChanged(float delta) {
    Fill(Progress());
    AProgressBarController::HandleProgressChanged(delta);
}

// The qualification is needed because this member hides the free function of the same name.
void BasicProgressBarController::Fill(float progress) const { CustomUI::Fill(_progressBarDisplay, progress); }
void BasicProgressBarController::SetFillColor(const Engine::Color& color) { Paint(_progressBarDisplay, color); }

void AnimatedProgressBarController::SetDisplayedProgress(float progress) {
    // NaN is replaced by the stored progress. It would otherwise reach the display, and it never
    // compares equal to Progress() in HandleProgressChanged.
    _displayedProgress = std::isnan(progress) ? Progress() : progress;
    Fill(_displayedProgress);
    OnChangeEvent.Dispatch(*this);
}

void AnimatedProgressBarController::JumpToProgress(float progress) {
    Animation.Stop();
    StoreProgress(progress);
    SetDisplayedProgress(progress);
    // The qualified call bypasses the override below, so a jump can't start an animation.
    BasicProgressBarController::HandleProgressChanged(0);
}

void AnimatedProgressBarController::HandleProgressChanged(float delta) {
    if (_displayedProgress == Progress()) {
        Animation.Stop();
    } else if (!Animation.Start(*this)) {
        Debug::LogWarning(fmt::format("[{}] ISequencer is not registered in GameManager!", Engine::Type::NameOf(*this)), this);
    }
    // Skips BasicProgressBarController's version on purpose: that one fills the display with the
    // end value at once, ahead of the animation.
    AProgressBarController::HandleProgressChanged(delta);
}

void DeltaProgressBarController::SetDisplayedProgress(float progress) {
    if (progress == _displayedProgress) return;
    _displayedProgress = Constrained(progress);
    _progressBarView->SetDeltaProgress(_displayedProgress);
    OnChangeEvent.Dispatch(*this);
}

void DeltaProgressBarController::SetFillColor(const Engine::Color& color) { _progressBarView->SetMainFillColor(color); }
void DeltaProgressBarController::SetDeltaFillColor(const Engine::Color& color) { _progressBarView->SetDeltaFillColor(color); }

void DeltaProgressBarController::JumpToProgress(float progress) {
    Animation.Stop();
    StoreProgress(progress);
    // Writes the field and sets up the view directly, because SetDisplayedProgress returns early
    // for an equal value. In OnCreate with a progress of 0, the fills would otherwise not be set.
    _displayedProgress = Progress();
    _progressBarView->Setup(Progress(), _displayedProgress);
    OnChangeEvent.Dispatch(*this);
}

// Replaces both values before the change is handled, so the animation starts at from, whatever the
// bar showed before. From 0.2 to 0.8 is handled as a change of 0.6.
void DeltaProgressBarController::SetProgressFromTo(float from, float to) {
    StoreProgress(to);
    _displayedProgress = Constrained(from);
    HandleProgressChanged(to - from);
}

void DeltaProgressBarController::SetStaticProgress(float progress) {
    // The flag is off only during SetProgress, so that HandleProgressChanged stops the animation
    // and leaves _displayedProgress where it is. SetAnimated isn't used because turning it on
    // again would start the animation.
    bool animate = std::exchange(_animate, false);
    SetProgress(progress);
    _animate = animate;
}

void DeltaProgressBarController::SetAnimated(bool animate) {
    if (std::exchange(_animate, animate) == animate) return;
    // Switching on also animates a difference that was left while the animation was off.
    animate ? StartAnimation() : Animation.Stop();
}

void DeltaProgressBarController::HandleProgressChanged(float delta) {
    // Must come before the branches: it decides which fill is the moving one, and
    // SetDisplayedProgress below relies on that.
    _progressBarView->Setup(Progress(), _displayedProgress);
    if (!_animate) {
        Animation.Stop();
    } else if (std::abs(delta) >= MinimumDeltaAnimation) {
        StartAnimation();
    } else if (Animation.IsRunning()) {
        // A tiny change redirects the running animation instead of restarting it with its delay.
        // With a minimum of 0.01, a change of 0.005 ends up here, or in the jump below if nothing
        // is running.
        Animation.ChangeEnd(Progress());
    } else {
        SetDisplayedProgress(Progress());
    }
    AProgressBarController::HandleProgressChanged(delta);
}

void DeltaProgressBarController::StartAnimation() {
    // Tests the distance still to be shown, not the size of the last change. If the bar shows 0.5
    // on its way to 0.8 and the progress is set to 0.505, the change is large but only 0.005 is
    // left, so it jumps.
    if (std::abs(Progress() - _displayedProgress) >= MinimumDeltaAnimation) {
        Animation.Start(*this);
    } else {
        Animation.Stop();
        SetDisplayedProgress(Progress());
    }
}

void DeltaProgressBarView::Setup(float targetFill, float currentFill) {
    _isDecreasing = targetFill < currentFill;
    // The target goes to the fill that stays still. From 0.8 to 0.3, the main fill is set to 0.3
    // and the delta fill shrinks from 0.8. From 0.3 to 0.8, the delta fill is set to 0.8 and the
    // main fill grows from 0.3.
    Fill(_isDecreasing ? _mainFill : _deltaFill, targetFill);
    SetDeltaProgress(currentFill);
}

// Depends on the direction stored by the last Setup; a new target needs a new Setup first.
void DeltaProgressBarView::SetDeltaProgress(float currentFill) { Fill(_isDecreasing ? _deltaFill : _mainFill, currentFill); }
void DeltaProgressBarView::SetMainFillColor(const Engine::Color& color) { Paint(_mainFill, color); }
void DeltaProgressBarView::SetDeltaFillColor(const Engine::Color& color) { Paint(_deltaFill, color); }

void BasicProgressBarController::Describe(Engine::TypeBuilder<BasicProgressBarController>& type) {
    type.Base<AProgressController>();
    type.Field("display", &BasicProgressBarController::_progressBarDisplay).FormerName("progressBarDisplay").Needed();
}

void AnimatedProgressBarController::Describe(Engine::TypeBuilder<AnimatedProgressBarController>& type) {
    type.Base<BasicProgressBarController>();
    type.Field<&AnimatedProgressBarController::Animation>();
}

void DeltaProgressBarController::Describe(Engine::TypeBuilder<DeltaProgressBarController>& type) {
    type.Base<AProgressController>();
    type.Field("view", &DeltaProgressBarController::_progressBarView).FormerName("progressBarView").Needed();
    type.Fields<&DeltaProgressBarController::Animation, &DeltaProgressBarController::MinimumDeltaAnimation>();
}

void DeltaProgressBarView::Describe(Engine::TypeBuilder<DeltaProgressBarView>& type) {
    type.Field("main", &DeltaProgressBarView::_mainFill).FormerName("mainFill").Needed();
    type.Field("delta", &DeltaProgressBarView::_deltaFill).FormerName("deltaFill").Needed();
}

}  // namespace Orvo::CustomUI
