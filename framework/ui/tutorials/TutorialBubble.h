#pragma once

#include <map>

#include "engine/tasks/Task.h"
#include "engine/ui/GraphicRaycaster.h"
#include "framework/core/Fwd.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/tutorials/TutorialStep.h"

namespace Orvo::Tutorials {

// Shows the text of a step in one of several positions on the screen. Touches don't reach what is below the bubble.
class TutorialBubbleController : public Engine::Component, public Engine::IRaycastFilter {
public:
    static void Describe(Engine::TypeBuilder<TutorialBubbleController>& type);

    // Shows the bubble after the step's delay. Replaces a bubble that is still waiting.
    void ShowBubble(const TutorialStep& step);
    void HideBubble();
    // Hides the bubble temporarily, for example while something covers the target of the step.
    void SetSuppressed(bool suppressed);
    bool IsSuppressed() const { return _isSuppressed; }
    // Lets touches through while the bubble is hidden, or if another part of the tutorial handles all touches during this step.
    bool IsRaycastValid(const Engine::Vector2&, const Engine::Camera*) const override { return _isShown && !_isSuppressed && !_stepTakesTouches; }

private:
    Engine::Task<> ShowAfter(double delay, Localization::EngineLocalizedString text);
    void SetShown(bool shown);
    void Animate();

    Tweening::TweenAnimationField _showAnimation;
    Tweening::TweenAnimationField _hideAnimation;
    Engine::Ref<VisualPresets::VisualPresetDisplay> _visualDisplay;
    Engine::Ref<Localization::LocalizeStringEvent> _bubbleText;
    std::map<BubblePosition, Engine::Ref<Engine::StageObject>> _screenPositions;
    Engine::Ref<Engine::StageObject> _defaultScreenPosition;
    bool _ignoreTimeScale = true;  // if false, the delay of a step doesn't pass while the game is paused
    Engine::Task<> _show;
    bool _isShown = false;
    bool _isSuppressed = false;
    bool _stepTakesTouches = false;
};

}  // namespace Orvo::Tutorials
