#pragma once

#include <map>

#include "engine/tasks/Task.h"
#include "framework/ui/tutorials/TutorialStep.h"

namespace Engine {
class CanvasGroup;
}
namespace Orvo::Localization {
class LocalizeStringEvent;
}
namespace Orvo::VisualPresets {
class VisualPresetDisplay;
}

namespace Orvo::Tutorials {

// Says what a step has to say, in one of several places of the screen.
class TutorialBubbleController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TutorialBubbleController>& type);

    // After the step's delay, in place of one that still waits.
    void ShowBubble(const TutorialStep& step);
    void HideBubble();
    // While something lies over what the bubble speaks of.
    void SetHeldBack(bool heldBack);

private:
    Engine::Task<> ShowAfter(double delay, Localization::EngineLocalizedString text);
    void SetShown(bool shown);
    void Fade();

    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<VisualPresets::VisualPresetDisplay> _visualDisplay;
    Engine::Ref<Localization::LocalizeStringEvent> _bubbleText;
    std::map<BubblePosition, Engine::Ref<Engine::StageObject>> _screenPositions;
    Engine::Ref<Engine::StageObject> _defaultScreenPosition;
    Engine::Task<> _show;
    bool _isShown = false;
    bool _isHeldBack = false;
};

}  // namespace Orvo::Tutorials
