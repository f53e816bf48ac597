/*
 * Adds colours, a percentage text and segments to a progress bar. The colour controllers and the
 * percentage display listen to the bar's OnChangeEvent and compute their output from its stored
 * and displayed progress. Each of them also updates once by itself when it attaches, because the
 * event reports only later changes. Segments don't follow the progress; their number is set from
 * outside.
 */
#include "framework/ui/widgets/progress/ProgressBarDecorators.h"

#include "engine/content/AssetReview.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::CustomUI {

static const Engine::NeedsComponent<DeltaProgressBarColorController, DeltaProgressBarController> colorsNeedBar;

void DeltaProgressBarColorController::OnCreate() {
    auto* bar = GetComponent<DeltaProgressBarController>();
    if (!bar) return;
    bar->OnChangeEvent.AddListener({this, &DeltaProgressBarColorController::OnChange});
    OnChange(*bar);
}

void DeltaProgressBarColorController::OnChange(AProgressController& bar) const {
    // A stored value below the displayed one means that the bar still has to shrink: 0.3 stored
    // and 0.7 displayed gives DecreasingColor. Equal values give IncreasingColor.
    bool isDecreasing = bar.Progress() < bar.DisplayedProgress();
    // The cast holds because OnCreate adds this listener only to a DeltaProgressBarController.
    static_cast<DeltaProgressBarController&>(bar).SetDeltaFillColor(isDecreasing ? DecreasingColor : IncreasingColor);
}

// Colours the bar on its object according to its progress.
class ProgressBarGradientColorController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarGradientColorController>& type) {
        type.Field("empty", &ProgressBarGradientColorController::EmptyColor).FormerName("emptyColor");
        type.Field("full", &ProgressBarGradientColorController::FullColor).FormerName("fullColor");
    }

    Engine::Color EmptyColor{1, 0, 0, 1};
    Engine::Color FullColor{0, 1, 0, 1};

protected:
    void OnCreate() override {
        auto* bar = GetComponent<AProgressBarController>();
        if (!bar) return;
        bar->OnChangeEvent.AddListener({this, &ProgressBarGradientColorController::OnChange});
        OnChange(*bar);
    }
    // Squaring keeps the colour near EmptyColor for longer: half a bar gives 0.25, a quarter of
    // the way to FullColor. The limit of 1 applies when the displayed value exceeds the range.
    virtual Engine::Color GetColor(float part) const { return Engine::Between(EmptyColor, FullColor, std::min(part * part, 1.0f)); }

private:
    void OnChange(AProgressController& bar) const {
        // Divides by the y of the range, so that bars that don't end at 1 use the whole gradient:
        // 50 with a y of 200 gives a part of 0.25.
        static_cast<AProgressBarController&>(bar).SetFillColor(GetColor(bar.DisplayedProgress() / bar.RangeConstraint().y));
    }
};
static const Engine::NeedsComponent<ProgressBarGradientColorController, AProgressBarController> gradientNeedsBar;

void ProgressBarPercentageDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (!ProgressBarController) return;
    ListenWhileShown(ProgressBarController->OnChangeEvent, {this, &ProgressBarPercentageDisplay::OnProgressChanged});
    // A newly shown display starts at the current progress without counting up to it.
    _target = ProgressBarController->Progress();
    DisplayPercentage(_target);
}

void ProgressBarPercentageDisplay::OnHide() {
    AViewBehaviour::OnHide();
    if (_counting) _counting->Kill();
}

void ProgressBarPercentageDisplay::OnProgressChanged(AProgressController& bar) {
    // A bar also dispatches its event for each step of its own animation, while Progress() stays
    // the same. Without this check, every step would end the count and start a new one.
    if (bar.Progress() == _target) return;
    _target = bar.Progress();
    if (_counting) _counting->Kill();
    auto* moving = Engine::As<DeltaProgressBarController>(&bar);
    if (!moving || !moving->IsAnimated()) return DisplayPercentage(_target);
    // Counts from the number now on screen, not from the previous target. If a count from 0.2 to
    // 0.8 is interrupted at 0.5 by a new progress of 0.3, it goes on from 0.5 down to 0.3.
    _counting = &Engine::Animate(_lastShownValue, _target, moving->Animation.Duration, [this](float value) { DisplayPercentage(value); })
                     .SetEase(Engine::Ease::OutCubic)
                     .SetTarget(this);
}

void ProgressBarPercentageDisplay::DisplayPercentage(float valueBetweenZeroOne) {
    _lastShownValue = valueBetweenZeroOne;
    // Rounds to the nearest whole percent, so 0.456 is shown as 46.
    if (ValueText) ValueText->SetText(Utils::FormatHelper::FormatPercent(std::lround(valueBetweenZeroOne * 100)));
}

void ProgressBarSegmentsController::SetSegmentCount(int count) {
    // The list gets this object as its parent on first use, unless it already has one.
    if (!_segments.Parent()) _segments.SetParent(&GetObject());
    _segments.UpdateActiveStates(count);
}

void DeltaProgressBarColorController::Describe(Engine::TypeBuilder<DeltaProgressBarColorController>& type) {
    type.Field("increasing", &DeltaProgressBarColorController::IncreasingColor).FormerName("increasingColor");
    type.Field("decreasing", &DeltaProgressBarColorController::DecreasingColor).FormerName("decreasingColor");
}

void ProgressBarPercentageDisplay::Describe(Engine::TypeBuilder<ProgressBarPercentageDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field("bar", &ProgressBarPercentageDisplay::ProgressBarController).FormerName("progressBarController").Needed();
    type.Field("text", &ProgressBarPercentageDisplay::ValueText).FormerName("valueText").Needed();
}

void ProgressBarSegmentsController::Describe(Engine::TypeBuilder<ProgressBarSegmentsController>& type) {
    type.Field<&ProgressBarSegmentsController::_segments>();
}

}  // namespace Orvo::CustomUI
