/*
 * Declares a window that explains something page by page, and two events that identify a tutorial
 * by its string id. The controller keeps its position as an index that starts at 0, next to a list
 * of state ids and the multi-state behaviour for the pages.
 */
#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/events/IEvent.h"
#include "framework/ui/window/WindowController.h"

namespace Orvo::Tutorials {

struct EventTutorialWindowShown : Core::IEvent {
    std::string TutorialId;
};
struct EventTutorialWindowClosed : Core::IEvent {
    std::string TutorialId;
};

// Explains something on several pages. Only the last page has the button that closes the window.
class TutorialWindowController : public View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<TutorialWindowController>& type);

protected:
    void OnWindowOpening() override;
    void OnWindowClosing() override;

private:
    void OnNextStepClicked();
    void ShowStep(int index);

    Engine::Ref<Engine::Button> _nextStepButton;
    Engine::Ref<Engine::Button> _closeWindowButton;
    Engine::Ref<StateControls::AMultiStateBehaviour> _stepsMultiState;
    std::string _conversionTutorialId;
    std::vector<std::string> _stepStateIds;
    int _currentStepIndex = 0;
};

}  // namespace Orvo::Tutorials
