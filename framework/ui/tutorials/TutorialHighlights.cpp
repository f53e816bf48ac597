/*
 * Shows the highlights of a tutorial step, either brackets around the touched object or a
 * pulsating frame around a chosen target. The shared base listens to the controller: each new step
 * first resets a highlight and then shows it only if the step asks for it, and leaving a step
 * resets it again. Fades and growth run on unscaled time, so they also play while the game time is
 * stopped. The frame is placed again in each late frame, while the brackets are laid out once per
 * step.
 */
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

// The base of highlights, which fade in when a step begins that needs them.
class ATutorialHighlight : public Engine::Component {
protected:
    // Calls the derived Reset, so the highlight starts out hidden even if no controller is set.
    // Without a controller it stays hidden.
    void OnCreate() override {
        Reset();
        if (!_tutorialController) return;
        _tutorialController->SignalOnStepEntered.AddListener({this, &ATutorialHighlight::OnStepEntered});
        _tutorialController->SignalOnWillExitStep.AddListener({this, &ATutorialHighlight::OnWillExitStep});
    }
    virtual void OnStepEntered(TutorialStep& step, int index) = 0;
    // Overrides call this version first and then clear their own state. It must be harmless to
    // call twice, because both the end of a step and the start of the next one call it.
    virtual void Reset() {
        // Must come before the alpha is set. A fade that is still running would otherwise raise
        // the alpha again after the reset.
        Engine::Tweens::KillTarget(this);
        if (_canvasGroup) _canvasGroup->SetAlpha(0);
    }
    void FadeIn() {
        if (!_canvasGroup) return;
        // Runs from the current alpha, which Reset has just set to 0. SetTarget(this) is what
        // allows Reset to find and stop this tween.
        Engine::Animate(*_canvasGroup, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1, _fadeInDuration)
            .SetEase(Engine::Ease::InOutCubic)
            .SetUnscaled()
            .SetTarget(this);
    }

    Engine::Ref<TutorialController> _tutorialController;
    Engine::Ref<CanvasGroup> _canvasGroup;
    float _fadeInDuration = 0.3f;

private:
    void OnWillExitStep(TutorialStep&, int) { Reset(); }
};

// Shows brackets at the corners of the object that the player must touch, and an arrow that points at it. Place it inside the object that covers the target.
class TutorialHighlightCornersController : public ATutorialHighlight {
public:
    static void Describe(Engine::TypeBuilder<TutorialHighlightCornersController>& type) {
        using Self = TutorialHighlightCornersController;
        type.Fields<&Self::_tutorialController, &Self::_canvasGroup, &Self::_arrowHighlight, &Self::_cornerTransforms, &Self::_standardCornerSize,
                    &Self::_fadeInDuration>();
    }

private:
    void OnStepEntered(TutorialStep& step, int) override {
        Reset();
        // Reset has already run here, so a step that fails one of these tests leaves the brackets
        // hidden.
        if (!step.IsButtonClickStep() || step.TargetHighlightType != TargetHighlightType::RectangularCorners || !step.HighlightCorners) return;
        RectTransform& area = RectTransform::Of(GetObject());
        area.SetOffsets({step.CornersPadding.Left, step.CornersPadding.Bottom}, {step.CornersPadding.Right, step.CornersPadding.Top});
        // Read after the offsets are set, because they change the area. The smallest value wins:
        // with a standard size of 49, an area of 120 by 30 gets brackets of 30 by 30.
        float size = std::min({_standardCornerSize, area.Size().x, area.Size().y});
        for (const auto& corner : _cornerTransforms) {
            if (corner) corner->SetSizeDelta(Vector2(size));
        }
        // Grows from the scale of 0 that Reset has set. OutBack goes slightly beyond 1 before it
        // settles.
        Engine::Scale(area, Vector3(1), _fadeInDuration).SetEase(Engine::Ease::OutBack).SetUnscaled().SetTarget(this);
        FadeIn();
        if (_arrowHighlight) _arrowHighlight->SetState(true);
    }
    void Reset() override {
        ATutorialHighlight::Reset();
        GetTransform().SetLocalScale(Vector3(0));
        if (_arrowHighlight) _arrowHighlight->SetState(false);
    }

    Engine::Ref<StateControls::AToggleableBehaviour> _arrowHighlight;
    std::vector<Engine::Ref<RectTransform>> _cornerTransforms;
    float _standardCornerSize = 49;
};

// Shows a pulsating frame around an object, and follows it.
class TutorialPulsatingHighlightController : public ATutorialHighlight {
public:
    static void Describe(Engine::TypeBuilder<TutorialPulsatingHighlightController>& type) {
        using Self = TutorialPulsatingHighlightController;
        type.Fields<&Self::_tutorialController, &Self::_canvasGroup, &Self::_frame, &Self::_fadeInDuration, &Self::_pulseScale,
                    &Self::_pulseFrequency>();
    }

protected:
    // Relies on MatchPosition to set size and position anew in each frame. The padding is added to
    // its result, so without that the frame would keep growing.
    void OnLateFrame() override {
        if (!_target || !_target->IsActiveInHierarchy() || !_frame || !TutorialUtils::MatchPosition(GetObject(), *_target)) return;
        RectTransform& area = RectTransform::Of(GetObject());
        Vector2 growth(_padding.Left + _padding.Right, _padding.Top + _padding.Bottom);
        area.SetSizeDelta(area.SizeDelta() + growth);
        // Shifts the pivot so that each side gets its own padding. With a pivot of 0.5, left 10
        // and right 20, the width grows by 30 and the centre moves by 0.5 * 30 - 10 = 5, so the
        // left edge moves out by 10 and the right edge by 20.
        area.SetAnchoredPosition(area.AnchoredPosition() + area.Pivot() * growth - Vector2(_padding.Left, _padding.Bottom));
        _pulseTime += static_cast<float>(Engine::Time::UnscaledDelta());
        // With the default values the factor swings between 0.94 and 1.06, about once in 0.83
        // seconds. Multiplying by _showScale lets the pulse run while the frame is still growing.
        _frame->SetLocalScale(Vector3(_showScale * (1 + _pulseScale * std::sin(_pulseTime * _pulseFrequency * 2 * std::numbers::pi_v<float>))));
    }

private:
    void OnStepEntered(TutorialStep& step, int) override {
        Reset();
        // Looked up once, when the step begins. If the step names no target or the reference
        // yields null, nothing is shown.
        _target = step.PulsatingHighlightTarget ? step.PulsatingHighlightTarget->GetValue() : nullptr;
        if (!_target) return;
        _padding = step.PulsatingHighlightPadding;
        _showScale = _pulseTime = 0;
        // Changes only _showScale. OnLateFrame combines it with the pulse and is the one that
        // scales the frame.
        Engine::Animate(0, 1, _fadeInDuration, [this](float scale) { _showScale = scale; })
            .SetEase(Engine::Ease::OutBack)
            .SetUnscaled()
            .SetSubject(*this);
        FadeIn();
    }
    void Reset() override {
        ATutorialHighlight::Reset();
        // Without a target OnLateFrame returns early, so it can't undo the zero scale set below.
        _target = {};
        if (_frame) _frame->SetLocalScale(Vector3(0));
    }

    Engine::Ref<RectTransform> _frame;
    float _pulseScale = 0.06f;
    float _pulseFrequency = 1.2f;

    Engine::Ref<Engine::StageObject> _target;
    OffsetRecord _padding;
    float _showScale = 0;
    float _pulseTime = 0;
};

}  // namespace Orvo::Tutorials
