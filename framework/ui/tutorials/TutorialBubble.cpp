/*
 * Places, fills and animates the tutorial bubble. A new step moves it at once, while its text and
 * appearance wait for the step's delay. Whether the bubble is seen depends on two flags, shown and
 * suppressed, which Animate combines, so a change to either ends there.
 */
#include "framework/ui/tutorials/TutorialBubble.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Orvo::Tutorials {

void TutorialBubbleController::ShowBubble(const TutorialStep& step) {
    auto found = _screenPositions.find(step.BubblePosition);
    // A position without an entry uses the default parent. If the result is null, the bubble keeps
    // its current parent.
    Engine::StageObject* parent = found != _screenPositions.end() ? found->second.Get() : _defaultScreenPosition.Get();
    if (parent) GetObject().SetParent(parent, false);
    Engine::RectTransform::Of(GetObject()).SetAnchoredPosition(step.BubbleOffset);
    if (_visualDisplay) _visualDisplay->ApplyPresets(&step.VisualPreset);
    _stepTakesTouches = step.TakesTouches();
    _show.Cancel();
    _show = ShowAfter(step.BubbleShowDelay, step.BubbleMessage);
}

// The text is taken by value because the coroutine may resume after the caller's step is gone.
Engine::Task<> TutorialBubbleController::ShowAfter(double delay, Localization::EngineLocalizedString text) {
    if (delay > 0 && _ignoreTimeScale) co_await Engine::UnscaledSeconds(delay);
    else if (delay > 0) co_await Engine::Seconds(delay);
    if (_bubbleText) _bubbleText->SetTerm(text);
    SetShown(true);
}

void TutorialBubbleController::HideBubble() {
    // Without this, a bubble still waiting for its delay would appear after being hidden.
    _show.Cancel();
    SetShown(false);
}

void TutorialBubbleController::SetShown(bool shown) {
    _isShown = shown;
    Animate();
}

void TutorialBubbleController::SetSuppressed(bool suppressed) {
    // Animates only on a real change, so repeated calls don't restart the animation.
    if (std::exchange(_isSuppressed, suppressed) != suppressed) Animate();
}

void TutorialBubbleController::Animate() {
    bool isVisible = _isShown && !_isSuppressed;
    (isVisible ? _hideAnimation : _showAnimation).Kill();
    (isVisible ? _showAnimation : _hideAnimation).Play();
}

void TutorialBubbleController::Describe(Engine::TypeBuilder<TutorialBubbleController>& type) {
    using Self = TutorialBubbleController;
    type.Fields<&Self::_showAnimation, &Self::_hideAnimation, &Self::_visualDisplay, &Self::_bubbleText, &Self::_ignoreTimeScale>();
    type.Field<&Self::_screenPositions>().FormerName("screenPositionParents");
    type.Field<&Self::_defaultScreenPosition>().FormerName("defaultScreenParent");
}

}  // namespace Orvo::Tutorials
