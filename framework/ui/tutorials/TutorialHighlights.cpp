#include "engine/Time.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/tutorials/TutorialController.h"
#include "framework/ui/tutorials/TutorialUtils.h"

namespace Orvo::Tutorials {

using Engine::CanvasGroup;
using Engine::RectTransform;
using Engine::Vector2;
using Engine::Vector3;

// Shows brackets at the corners of the object that the player must touch, and an arrow that points at it. Place it inside the object that covers the target.
class TutorialHighlightCornersController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TutorialHighlightCornersController>& type);

protected:
    void OnCreate() override;

private:
    void OnStepEntered(TutorialStep& step, int);
    void OnWillExitStep(TutorialStep&, int) { Reset(); }
    void Reset();

    Engine::Ref<TutorialController> _tutorialController;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<StateControls::AToggleableBehaviour> _arrowHighlight;
    std::vector<Engine::Ref<Engine::RectTransform>> _cornerTransforms;
    float _standardCornerSize = 49;
    float _fadeInDuration = 0.3f;
};

// Shows a pulsating frame around an object, and follows it.
class TutorialPulsatingHighlightController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TutorialPulsatingHighlightController>& type);

protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    void OnStepEntered(TutorialStep& step, int);
    void OnWillExitStep(TutorialStep&, int) { Reset(); }
    void Reset();

    Engine::Ref<TutorialController> _tutorialController;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::RectTransform> _frame;
    float _fadeInDuration = 0.3f;
    float _pulseScale = 0.06f;
    float _pulseFrequency = 1.2f;

    Engine::Ref<Engine::StageObject> _target;
    OffsetRecord _padding;
    float _showScale = 0;
    float _pulseTime = 0;
};

static void FadeIn(CanvasGroup* group, float duration, const Engine::Tracked* key) {
    if (group)
        Engine::Animate(*group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1, duration)
            .SetEase(Engine::Ease::InOutCubic)
            .SetUnscaled()
            .SetTarget(key);
}

void TutorialHighlightCornersController::OnCreate() {
    Reset();
    if (!_tutorialController) return;
    _tutorialController->SignalOnStepEntered.AddListener({this, &TutorialHighlightCornersController::OnStepEntered});
    _tutorialController->SignalOnWillExitStep.AddListener({this, &TutorialHighlightCornersController::OnWillExitStep});
}

void TutorialHighlightCornersController::Reset() {
    Engine::Tweens::KillTarget(this);
    GetTransform().SetLocalScale(Vector3(0));
    if (_canvasGroup) _canvasGroup->SetAlpha(0);
    if (_arrowHighlight) _arrowHighlight->SetState(false);
}

void TutorialHighlightCornersController::OnStepEntered(TutorialStep& step, int) {
    Reset();
    if (!step.IsButtonClickStep() || step.TargetHighlightType != TargetHighlightType::RectangularCorners || !step.HighlightCorners) return;
    RectTransform& area = RectTransform::Of(GetObject());
    area.SetOffsets({step.CornersPadding.Left, step.CornersPadding.Bottom}, {step.CornersPadding.Right, step.CornersPadding.Top});
    float size = std::min({_standardCornerSize, area.Size().x, area.Size().y});
    for (const auto& corner : _cornerTransforms) {
        if (corner) corner->SetSizeDelta(Vector2(size));
    }
    Engine::Scale(area, Vector3(1), _fadeInDuration).SetEase(Engine::Ease::OutBack).SetUnscaled().SetTarget(this);
    FadeIn(_canvasGroup.Get(), _fadeInDuration, this);
    if (_arrowHighlight) _arrowHighlight->SetState(true);
}

void TutorialPulsatingHighlightController::OnCreate() {
    Reset();
    if (!_tutorialController) return;
    _tutorialController->SignalOnStepEntered.AddListener({this, &TutorialPulsatingHighlightController::OnStepEntered});
    _tutorialController->SignalOnWillExitStep.AddListener({this, &TutorialPulsatingHighlightController::OnWillExitStep});
}

void TutorialPulsatingHighlightController::Reset() {
    Engine::Tweens::KillTarget(this);
    _target = {};
    if (_canvasGroup) _canvasGroup->SetAlpha(0);
    if (_frame) _frame->SetLocalScale(Vector3(0));
}

void TutorialPulsatingHighlightController::OnStepEntered(TutorialStep& step, int) {
    Reset();
    _target = step.PulsatingHighlightTarget ? step.PulsatingHighlightTarget->GetValue() : nullptr;
    if (!_target) return;
    _padding = step.PulsatingHighlightPadding;
    _showScale = _pulseTime = 0;
    Engine::Animate(0, 1, _fadeInDuration, [this](float scale) { _showScale = scale; })
        .SetEase(Engine::Ease::OutBack)
        .SetUnscaled()
        .SetSubject(*this);
    FadeIn(_canvasGroup.Get(), _fadeInDuration, this);
}

void TutorialPulsatingHighlightController::OnLateFrame() {
    if (!_target || !_target->IsActiveInHierarchy() || !_frame || !TutorialUtils::MatchPosition(GetObject(), *_target)) return;
    RectTransform& area = RectTransform::Of(GetObject());
    Vector2 growth(_padding.Left + _padding.Right, _padding.Top + _padding.Bottom);
    area.SetSizeDelta(area.SizeDelta() + growth);
    area.SetAnchoredPosition(area.AnchoredPosition() + area.Pivot() * growth - Vector2(_padding.Left, _padding.Bottom));
    _pulseTime += static_cast<float>(Engine::Time::UnscaledDelta());
    _frame->SetLocalScale(Vector3(_showScale * (1 + _pulseScale * std::sin(_pulseTime * _pulseFrequency * 2 * std::numbers::pi_v<float>))));
}

void TutorialHighlightCornersController::Describe(Engine::TypeBuilder<TutorialHighlightCornersController>& type) {
    using Self = TutorialHighlightCornersController;
    type.Fields<&Self::_tutorialController, &Self::_canvasGroup, &Self::_arrowHighlight, &Self::_cornerTransforms, &Self::_standardCornerSize,
                &Self::_fadeInDuration>();
}
void TutorialPulsatingHighlightController::Describe(Engine::TypeBuilder<TutorialPulsatingHighlightController>& type) {
    using Self = TutorialPulsatingHighlightController;
    type.Fields<&Self::_tutorialController, &Self::_canvasGroup, &Self::_frame, &Self::_fadeInDuration, &Self::_pulseScale, &Self::_pulseFrequency>();
}

}  // namespace Orvo::Tutorials
