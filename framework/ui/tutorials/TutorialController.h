#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/tutorials/TutorialStep.h"

namespace Orvo::Tutorials {

class TutorialBubbleController;
class TutorialDragHelper;
class TutorialPointerEventListener;
class TutorialSpotlightController;
class TutorialSpotlightRaycastFilter;

struct EventTutorialStepEntered : Core::IEvent {
    Engine::Ref<TutorialStepList> StepList;
    int StepIndex = 0;
};
// Sent when a tutorial ends, even if it was skipped or cancelled.
struct EventTutorialCompleted : Core::IEvent {
    Engine::Ref<TutorialStepList> StepList;
    int StepIndex = 0;   // index of the step at which the tutorial ended
    float Duration = 0;  // in milliseconds
};

struct OnTutorialInitialize : Core::IEvent {};  // sent after the first step is shown
struct OnTutorialDeactivate : Core::IEvent {};  // sent when no further tutorial follows

// Runs the steps of a tutorial, and then the tutorials that are chained to it. It is shown above everything else. No error can block the player: a
// failed action is skipped, and the tutorial ends if a step can't be shown or if its target disappears.
class TutorialController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TutorialController>& type);

    void Initialize(TutorialStepList& stepList, Engine::Action<> onFinished = {});
    TutorialStepList* StepList() const { return _stepList.Get(); }
    int CurrentStepIndex() const { return _currentStepIndex; }  // not a valid index if the tutorial has no steps left
    TutorialStep* CurrentStep() const { return StepAt(_currentStepIndex); }
    bool IsCurrentStepFinished() const { return _stepState == StepState::Finished; }
    // Returns true if something covers the target of the current step, or its text if it has no target, such as a window. The bubble is hidden for this
    // time, and steps that end after some seconds wait.
    bool IsCovered() const;

    // Finishes the current step. Called when the player has done what the step asks for.
    void InvokeStepFinish();
    void Skip();
    void Cancel();
    void FinishTutorial();

    Utils::SafeSignal<TutorialStep&, int> SignalOnStepEntered;
    Utils::SafeSignal<TutorialStep&, int> SignalOnWillExitStep;

protected:
    void OnEnable() override;
    void OnFrame() override;

private:
    // EndsAtOnce means that the step was completed while it was being set up. It ends after its listeners have been notified of its beginning.
    enum class StepState : std::uint8_t { SettingUp, EndsAtOnce, Waiting, Finished };
    TutorialStep* StepAt(int index) const { return _stepList ? _stepList->TryGetStep(index) : nullptr; }
    int FollowingIndex(int index) const;
    // Returns false if the list ends with its start conditions and one of them is no longer met.
    bool StillApplies() const;
    void EnterStep(int index);
    Engine::Task<> EnterAfterPause(int index);
    void SetUp(TutorialStep& step);
    void SetUpOverlay(const TutorialStep& step);
    void WaitForClick(const TutorialStep& step);
    void WaitForDrag(const TutorialStep& step);
    void FocusSpotlight(const TutorialStep& step, std::initializer_list<Engine::StageObject*> ownTargets = {});
    void Leave(const TutorialStep& step, const TutorialStep* next);
    void HideTutorial();
    Engine::Task<> FinishAfter(double seconds);
    Engine::Task<> OfferToContinue(double delay, bool showText);
    void Execute(const TutorialStep::Actions& actions) const;

    void SetBlocksRaycasts(bool blocks);
    // Hides the tutorial and lets touches through while something covers the current step, such as the pause window.
    void HideWhileCovered();
    // Hide the tutorial while the blurred background of a window is rendered.
    void HideForPicture();
    void ShowAfterPicture();
    void Fade(Engine::CanvasGroup* group, bool visible, float duration);

    Engine::Ref<Engine::Button> _tapToContinueButton;  // covers the whole screen, so that it can also block touches
    Engine::Ref<TutorialSpotlightRaycastFilter> _raycastFilter;
    Engine::Ref<Engine::CanvasGroup> _tapToContinueHint;
    float _tapToContinueFadeDuration = 0.1f;
    Engine::Ref<Engine::CanvasGroup> _backgroundDarkener;
    Engine::Ref<TutorialSpotlightController> _spotlight;
    Engine::Ref<TutorialBubbleController> _bubble;
    Engine::Ref<TutorialPointerEventListener> _buttonHelper;
    Engine::Ref<TutorialDragHelper> _dragHelper;

    Engine::Ref<TutorialStepList> _stepList;
    TutorialStep::Conditions _conditionsToContinue;
    Engine::Action<> _onFinished;
    double _nextCheck = 0;  // the time of the next check of these conditions
    double _startTime = 0;
    int _currentStepIndex = 0;
    StepState _stepState = StepState::Waiting;
    bool _isOver = false;
    int _emptyListsInARow = 0;                 // number of chained tutorials in a row that ended immediately
    std::uint32_t _stepCounter = 0;            // incremented for each step, so that a function can detect that a callback has changed the step
    Engine::Task<> _routine;                   // the task that the current step waits for
    Engine::Ref<Engine::StageObject> _target;  // the object that the player must touch or drag
    double _targetLastSeen = 0;
    double _stepStart = 0;
};

}  // namespace Orvo::Tutorials
