/*
 * Connects tutorials to the interface in two ways: a toggle that follows the tutorial now running,
 * and a window that leads through a lesson step by step. The toggle asks the manager for the
 * current tutorial when it is shown and when the manager signals a change. The window keeps one
 * index into a list of state ids; opening it and pressing the next button both go through
 * ShowStep, which keeps the index in range and swaps the next button for the close button at the
 * end.
 */
#include "framework/ui/tutorials/TutorialViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/Announce.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::Tutorials {

using Core::AGame;

// Turns a toggle on while a tutorial is running, or only for specific tutorials if there are any in the list.
class ToggleWhenTutorialRunning : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ToggleWhenTutorialRunning>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&ToggleWhenTutorialRunning::_toggleState>().Needed();
        type.Field<&ToggleWhenTutorialRunning::_specificTutorials>();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        // This first refresh covers a tutorial that was already running before the listeners are
        // added, and turns the toggle off if there is no manager.
        Refresh();
        auto* tutorials = AGame::Service<TutorialsManager>();
        if (!tutorials) return;
        ListenWhileShown(tutorials->TutorialInitialized, {this, &ToggleWhenTutorialRunning::Refresh});
        ListenWhileShown(tutorials->TutorialDeactivated, {this, &ToggleWhenTutorialRunning::Refresh});
    }

private:
    void Refresh() {
        auto* tutorials = AGame::Service<TutorialsManager>();
        ATutorialStepList* current = tutorials ? tutorials->CurrentTutorialStepList() : nullptr;
        if (_toggleState) _toggleState->SetState(current && (_specificTutorials.empty() || Engine::Holds(_specificTutorials, current)));
    }
    std::vector<Engine::Ref<ATutorialStepList>> _specificTutorials;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggleState;
};

void TutorialWindowController::OnWindowOpening() {
    WindowController::OnWindowOpening();
    ShowStep(0);
    if (_nextStepButton) ListenWhileShown(_nextStepButton->Clicked, {this, &TutorialWindowController::OnNextStepClicked});
    // Without an id the window still shows its steps, as the first step and the button are already
    // set up, but no event is announced.
    if (_conversionTutorialId.empty()) return Debug::LogError("Conversion tutorial ID is null or empty.", this);
    EventTutorialWindowShown event;
    event.TutorialId = _conversionTutorialId;
    Core::Announce("A lesson opens", event);
}

void TutorialWindowController::OnNextStepClicked() { ShowStep(_currentStepIndex + 1); }

void TutorialWindowController::ShowStep(int index) {
    int last = static_cast<int>(_stepStateIds.size()) - 1;
    // With three states, an index of 5 becomes 2. With no states, last is -1 and the index becomes
    // 0, so no state is applied and the close button shows.
    _currentStepIndex = std::max(std::min(index, last), 0);
    if (_stepsMultiState && last >= 0) _stepsMultiState->ApplyState(_stepStateIds[_currentStepIndex]);
    bool isLast = _currentStepIndex >= last;
    if (_nextStepButton) _nextStepButton->GetObject().SetActive(!isLast);
    if (_closeWindowButton) _closeWindowButton->GetObject().SetActive(isLast);
}

void TutorialWindowController::OnWindowClosing() {
    EventTutorialWindowClosed event;
    event.TutorialId = _conversionTutorialId;
    // This mirrors the opening: without an id, no event is announced.
    if (!event.TutorialId.empty()) Core::Announce("A lesson closes", event);
    WindowController::OnWindowClosing();
}

void TutorialWindowController::Describe(Engine::TypeBuilder<TutorialWindowController>& type) {
    using Self = TutorialWindowController;
    type.Base<BaseWindowController>();
    type.Field<&Self::_conversionTutorialId>().Needed("Conversion tutorial ID is null or empty. Set one, such as hints.");
    type.Fields<&Self::_nextStepButton, &Self::_closeWindowButton, &Self::_stepsMultiState>();
    // The order of the ids is the order of the steps, as ShowStep uses the step index to pick one.
    type.Field<&Self::_stepStateIds>().NamesPartOf("stepsMultiState");
}

}  // namespace Orvo::Tutorials
