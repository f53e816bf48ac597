#pragma once

#include "framework/core/Fwd.h"
#include "framework/ui/tutorials/TutorialController.h"

namespace Orvo::Tutorials {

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

}  // namespace Orvo::Tutorials
