#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/tutorials/TutorialStep.h"

namespace Engine {
class Button;
class CanvasGroup;
}  // namespace Engine

namespace Orvo::Tutorials {

class TutorialBubbleController;
class TutorialDragHelper;
class TutorialPointerEventListener;
class TutorialSpotlightController;
class TutorialSpotlightRaycastFilter;
class TutorialsManager;

struct EventTutorialStepEntered : Core::IEvent {
    Engine::Ref<TutorialStepList> StepList;
    int StepIndex = 0;
};
// Also when it was skipped or cancelled.
struct EventTutorialCompleted : Core::IEvent {
    Engine::Ref<TutorialStepList> StepList;
    int StepIndex = 0;  // that it had come to
    float Duration = 0;  // milliseconds
};

struct OnTutorialInitialize : Core::IEvent {};  // its first step is there
struct OnTutorialDeactivate : Core::IEvent {};  // the player is by himself again

// Leads the player through the steps of one tutorial after the other, as long as they are chained. It lies above everything else.
// Whatever goes wrong in it, the player gets on: an action that fails is passed over, a step that can't be shown ends the tutorial,
// and so does a target that has gone.
class TutorialController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TutorialController>& type);

    void Initialize(TutorialStepList& stepList, Engine::Action<> onFinished = {});
    TutorialStepList* StepList() const { return _stepList.Get(); }
    int CurrentStepIndex() const { return _currentStepIndex; }  // that of no step when none is left
    TutorialStep* CurrentStep() const { return StepAt(_currentStepIndex); }
    bool IsCurrentStepFinished() const { return _isCurrentStepFinished; }

    // What the step waited for has happened.
    void InvokeStepFinish();
    void Skip();
    void Cancel();
    void FinishTutorial();

    Utils::SafeSignal<TutorialStep&, int> SignalOnStepEntered;
    Utils::SafeSignal<TutorialStep&, int> SignalOnWillExitStep;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    TutorialStep* StepAt(int index) const { return _stepList ? _stepList->TryGetStep(index) : nullptr; }
    int FollowingIndex(int index) const;
    void EnterStep(int index);
    Engine::Task<> EnterAfterPause(int index);
    void SetUp(TutorialStep& step);
    void SetUpOverlay(const TutorialStep& step);
    void WaitForClick(const TutorialStep& step);
    void WaitForDrag(const TutorialStep& step);
    void FocusSpotlight(const TutorialStep& step, std::initializer_list<Engine::StageObject*> ownTargets = {});
    void Leave(const TutorialStep& step, const TutorialStep* next);
    void PutAway();
    Engine::Task<> FinishAfter(double seconds);
    Engine::Task<> OfferToContinue(double delay, bool showText);
    void Execute(const TutorialStep::Actions& actions) const;

    void SetBlocksRaycasts(bool blocks);
    // It must not be seen in the blurred picture behind a window.
    void HideForPicture();
    void ShowAfterPicture();
    void Fade(Engine::CanvasGroup* group, bool visible, float duration);

    Engine::Ref<Engine::Button> _tapToContinueButton;  // over the whole screen, so that it keeps touches off as well
    Engine::Ref<TutorialSpotlightRaycastFilter> _raycastFilter;
    Engine::Ref<Engine::CanvasGroup> _tapToContinueHint;
    Engine::Ref<Engine::CanvasGroup> _backgroundDarkener;
    Engine::Ref<TutorialSpotlightController> _spotlight;
    Engine::Ref<TutorialBubbleController> _bubble;
    Engine::Ref<TutorialPointerEventListener> _buttonHelper;
    Engine::Ref<TutorialDragHelper> _dragHelper;

    Engine::Ref<TutorialStepList> _stepList;
    Engine::Action<> _onFinished;
    double _startTime = 0;
    int _currentStepIndex = 0;
    bool _isCurrentStepFinished = false;
    bool _isOver = false;
    int _listsWithNothingToDo = 0;  // in a row
    std::uint32_t _turn = 0;  // counts the steps, so that what calls others knows whether it may go on
    Engine::Task<> _routine;  // that the step waits for
    Engine::Ref<Engine::StageObject> _target;  // under one of the helpers
    double _targetSeen = 0;
    double _stepStart = 0;
};

}  // namespace Orvo::Tutorials
