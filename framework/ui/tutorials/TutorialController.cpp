/*
 * Drives a list of tutorial steps. EnterStep sets up a step; a click, a drag, a condition or a
 * timer then calls InvokeStepFinish, and after a short pause the next step is entered, until
 * FinishTutorial ends the list or starts the chained one. Actions and listeners may skip, cancel
 * or end the tutorial in the middle of a function, so code that runs them compares _stepCounter
 * with an earlier copy before it goes on. _routine holds the task of the current step or of the
 * pause, and OnFrame watches conditions and target while a step waits.
 */
#include "framework/ui/tutorials/TutorialController.h"

#include "engine/Time.h"
#include "engine/input/EventSystem.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/tutorials/TutorialBubble.h"
#include "framework/ui/tutorials/TutorialInput.h"
#include "framework/ui/tutorials/TutorialSpotlight.h"
#include "framework/ui/tutorials/TutorialUtils.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "framework/ui/window/CachedRenderTextures.h"

namespace Orvo::Tutorials {

using Core::AGame;
using Engine::StageObject;

// These four times are in seconds of unscaled time.
static constexpr double PauseBetweenSteps = 0.2;
static constexpr double PauseBetweenChecks = 0.2;  // conditions may search all objects, which is too slow for each frame
static constexpr double MissingTargetTimeout = 1;
static constexpr double BlockedScreenTimeout = 20;
// Initialize counts a list before it knows whether a step will stay open. With a limit of 8, the
// eighth such list in a row doesn't start its chained list, so lists that chain to each other
// can't recurse forever.
static constexpr int MaxEmptyListsInARow = 8;

void TutorialController::Initialize(TutorialStepList& stepList, Engine::Action<> onFinished) {
    _stepList = &stepList;
    _conditionsToContinue = stepList.ConditionsToContinue();
    _onFinished = std::move(onFinished);
    _startTime = Engine::Time::UnscaledNow();
    HideTutorial();
    if (_tapToContinueButton) _tapToContinueButton->Clicked.AddListener({this, &TutorialController::InvokeStepFinish});
    // Steps at the start that are already completed are passed over, whether or not they have
    // SkipOnlyIfPreviousSkipped. If steps 0 and 1 are completed and step 2 isn't, the tutorial
    // begins at index 2.
    int first = 0;
    while (TutorialStep* step = StepAt(first)) {
        if (!step->CheckAlreadyCompleted()) break;
        ++first;
    }
    _currentStepIndex = first;
    ++_emptyListsInARow;
    if (!CurrentStep()) return FinishTutorial();
    EnterStep(first);  // starts the chained tutorial if this one ends at once
    if (_isOver) return;
    _emptyListsInARow = 0;
    Core::Announce("A tutorial began", OnTutorialInitialize());
    if (auto* tutorials = AGame::Service<TutorialsManager>()) tutorials->TutorialInitialized.Dispatch();
}

bool TutorialController::IsCovered() const { return _bubble && _bubble->IsSuppressed(); }

bool TutorialController::StillApplies() const { return std::ranges::all_of(_conditionsToContinue, &TutorialStep::IsMet); }

// Returns the index of the next step to enter, or the first index without a step if none is left.
// Once the conditions are no longer met, only steps of type None can still be entered, so their
// actions run but the player isn't asked for anything.
int TutorialController::FollowingIndex(int index) const {
    int next = index + 1;
    bool stillApplies = StillApplies();
    for (TutorialStep* step = StepAt(next); step; step = StepAt(++next)) {
        if (!stillApplies && step->StepType != TutorialStepType::None) continue;
        // A step with SkipOnlyIfPreviousSkipped is passed over only if the step before it was,
        // too. After step 2, a completed step 3 with this flag is entered, because step 2 has just
        // run. If step 3 lacks the flag and is completed, a completed step 4 with the flag is also
        // passed over.
        bool mayBeSkipped = !step->SkipOnlyIfPreviousSkipped || next > index + 1;
        if (!mayBeSkipped || !step->CheckAlreadyCompleted()) break;
    }
    return next;
}

void TutorialController::Execute(const TutorialStep::Actions& actions) const {
    // Iterates over a copy, so that an action that changes or destroys the list of actions can't
    // invalidate the loop.
    for (const auto& action : TutorialStep::Actions(actions)) {
        if (action) Engine::Guarded(Name(), [&] { action->Execute(); });
    }
}

// The index must belong to an existing step, because the step is dereferenced without a check.
// While the state is SettingUp, InvokeStepFinish only records that the step is done.
void TutorialController::EnterStep(int index) {
    _currentStepIndex = index;
    _stepState = StepState::SettingUp;
    _stepStart = Engine::Time::UnscaledNow();
    TutorialStep& step = *CurrentStep();
    std::uint32_t stepCounter = ++_stepCounter;
    Execute(step.ExecuteOnEnter);
    if (stepCounter != _stepCounter) return;
    try {
        SetUp(step);
    } catch (const std::exception& error) {
        Debug::LogError(
            fmt::format("Tutorial '{}' step at index '{}' failed to start, step will be skipped. Exception follows", _stepList->Name(), index),
            _stepList.Get());
        Debug::LogException(error);
        // A step that can't be set up ends the whole tutorial. If the counter has changed, another
        // step or tutorial is already in charge and must not be ended here.
        if (stepCounter == _stepCounter) FinishTutorial();
        return;
    }
    if (stepCounter != _stepCounter) return;
    SignalOnStepEntered.Dispatch(step, index);
    EventTutorialStepEntered event;
    event.StepList = _stepList;
    event.StepIndex = index;
    Core::Announce("A step of a tutorial began", event);
    // The state becomes Waiting before InvokeStepFinish is called, which would otherwise only
    // record the end again. The counter is compared first, so that the state of a newer step isn't
    // overwritten.
    if (stepCounter == _stepCounter && std::exchange(_stepState, StepState::Waiting) == StepState::EndsAtOnce) InvokeStepFinish();
}

void TutorialController::SetUp(TutorialStep& step) {
    if (_bubble && step.ShowBubble && !step.BubbleMessage.IsEmpty()) _bubble->ShowBubble(step);
    SetUpOverlay(step);
    switch (step.StepType) {
        case TutorialStepType::TapToContinue:
            FocusSpotlight(step);
            _routine = OfferToContinue(step.TapToContinueDelay, step.ShowTapToContinueText);
            return;
        case TutorialStepType::ClickButton: return WaitForClick(step);
        case TutorialStepType::Drag: return WaitForDrag(step);
        // Ends with the click or with the condition, whichever comes first. InvokeStepFinish
        // ignores the other one, because the step is then already finished.
        case TutorialStepType::ClickButtonWithExpiration:
            WaitForClick(step);
            if (step.WaitUntil) step.WaitUntil->RegisterCallback({this, &TutorialController::InvokeStepFinish});
            return;
        case TutorialStepType::WaitUntil:
            FocusSpotlight(step);
            if (step.WaitUntil) return step.WaitUntil->RegisterCallback({this, &TutorialController::InvokeStepFinish});
            Debug::LogError("Step " + step.GetStepSummary() + " is set to WaitUntil, but there is no wait-until condition selected.");
            return InvokeStepFinish();
        case TutorialStepType::WaitForSeconds:
        case TutorialStepType::None: {
            FocusSpotlight(step);
            // A step of type None, or one with a wait of zero or less, completes during its
            // set-up, so EnterStep ends it right after its listeners were notified.
            double seconds = step.StepType == TutorialStepType::None ? 0 : step.SecondsToWait;
            if (seconds <= 0) return InvokeStepFinish();
            _routine = FinishAfter(seconds);
            return;
        }
    }
    // Reached only if the type has none of the values above. EnterStep catches the exception.
    throw std::out_of_range(fmt::format("There is no type {} of steps", static_cast<int>(step.StepType)));
}

void TutorialController::SetUpOverlay(const TutorialStep& step) {
    SetBlocksRaycasts(step.TakesTouches());
    if (_raycastFilter) _raycastFilter->SetFilterEnabled(step.BlockRaycastsOutsideOfSpotlight);
    Fade(_backgroundDarkener.Get(), step.OverlayType == TutorialOverlayType::DarkenBg, 0.3f);
    if (!_spotlight) return;
    if (!step.HasSpotlight()) return _spotlight->SetFocused(false);
    _spotlight->Ellipse = step.EllipseSpotlight;
    _spotlight->Pulsate = step.PulsatingSpotlight;
    _spotlight->MaxCornerRadius = step.SpotlightMaxCornerRadius;
    _spotlight->Feather = step.SpotlightFeather();
}

// Targets of the step that can't be found are left out with a warning, so the step still works
// without them. The ownTargets must not be null; callers pass objects that Resolve has found. A
// drag with one additional target focuses three objects.
void TutorialController::FocusSpotlight(const TutorialStep& step, std::initializer_list<StageObject*> ownTargets) {
    if (!_spotlight || !step.HasSpotlight()) return;
    TutorialSpotlightController::Targets targets;
    for (const auto& reference : step.AdditionalSpotlightTargets) {
        if (!reference) continue;
        if (StageObject* target = reference->GetValue()) targets.emplace_back(target);
        else {
            Debug::LogWarning(fmt::format("[TutorialController] Spotlight target '{}' resolved to null in step '{}', skipping.", reference->Name(),
                                          step.GetStepSummary()));
        }
    }
    for (StageObject* target : ownTargets) targets.emplace_back(target);
    _spotlight->FocusAt(std::move(targets), step.SpotlightPadding);
    if (step.InstantSpotlight) _spotlight->SnapToTargets();
}

// Unlike an additional spotlight target, a missing object is an error here, because the player
// couldn't complete the step without it. The exception ends the tutorial in EnterStep.
static StageObject& Resolve(const TutorialStep::Reference& reference, std::string_view role) {
    StageObject* target = reference ? reference->GetValue() : nullptr;
    if (!target) throw std::runtime_error(fmt::format("Value of {} {} is null", role, reference ? reference->Name() : "NULL"));
    return *target;
}

void TutorialController::WaitForClick(const TutorialStep& step) {
    StageObject& target = Resolve(step.ClickTarget, "ClickTarget");
    _target = &target;
    // Starts the timeout anew. With the time from an earlier step, OnFrame could cancel the
    // tutorial at once if the target is still inactive.
    _targetLastSeen = Engine::Time::UnscaledNow();
    FocusSpotlight(step, {&target});
    if (!_buttonHelper) return;
    _buttonHelper->GetObject().SetActive(true);
    TutorialUtils::MatchPosition(_buttonHelper->GetObject(), target);
    _buttonHelper->Forward(target, step.ClickTargetEvent, {this, &TutorialController::InvokeStepFinish});
}

void TutorialController::WaitForDrag(const TutorialStep& step) {
    StageObject& from = Resolve(step.DragFrom, "DragFrom");
    StageObject& to = Resolve(step.DragTo, "DragTo");
    // Only the object to drag is watched by OnFrame, and the helper follows it. The object to
    // which it is dragged isn't watched.
    _target = &from;
    _targetLastSeen = Engine::Time::UnscaledNow();
    FocusSpotlight(step, {&from, &to});
    if (!_dragHelper) return;
    _dragHelper->GetObject().SetActive(true);
    TutorialUtils::MatchPosition(_dragHelper->GetObject(), from);
    _dragHelper->AssignDragSubject(&from, &to);
    _dragHelper->OnDragSuccess.AddListener({this, &TutorialController::InvokeStepFinish});
}

Engine::Task<> TutorialController::FinishAfter(double seconds) {
    while (seconds > 0) {
        co_await Engine::NextFrame();
        // Time counts only while the step is visible. If a step of 2 seconds is covered after 1
        // second for 3 seconds, it ends after about 5.
        if (!IsCovered()) seconds -= Engine::Time::UnscaledDelta();
    }
    InvokeStepFinish();
}

// Until the delay has passed, the button can't be clicked, but its graphic can already block
// touches.
Engine::Task<> TutorialController::OfferToContinue(double delay, bool showText) {
    co_await Engine::UnscaledSeconds(delay);
    if (_tapToContinueButton) _tapToContinueButton->SetInteractable(true);
    if (showText) Fade(_tapToContinueHint.Get(), true, _tapToContinueFadeDuration);
}

void TutorialController::OnFrame() {
    HideWhileCovered();
    if (_isOver || IsCurrentStepFinished() || !CurrentStep()) return;
    double now = Engine::Time::UnscaledNow();
    if (now >= _nextCheck) {
        _nextCheck = now + PauseBetweenChecks;
        // Ends the current step normally, with its exit actions. FollowingIndex then leaves out
        // the remaining steps that aren't of type None.
        if (!StillApplies()) return InvokeStepFinish();
    }
    // Stops blocking touches after a while, because a wait that never ends must not lock the player out.
    if (CurrentStep()->StepType == TutorialStepType::WaitUntil && now > _stepStart + BlockedScreenTimeout) SetBlocksRaycasts(false);
    if (!_target.WasSet()) return;
    if (_target && _target->IsActiveInHierarchy()) {
        _targetLastSeen = now;
        if (_buttonHelper && _buttonHelper->GetObject().IsActive()) TutorialUtils::MatchPosition(_buttonHelper->GetObject(), *_target);
        if (_dragHelper && _dragHelper->GetObject().IsActive()) TutorialUtils::MatchPosition(_dragHelper->GetObject(), *_target);
    } else if (now > _targetLastSeen + MissingTargetTimeout) {
        Engine::Log::Info(fmt::format("Tutorial '{}' ends because the target of step {} has disappeared", _stepList->Name(), _currentStepIndex));
        Cancel();
    }
}

void TutorialController::InvokeStepFinish() {
    TutorialStep* step = CurrentStep();
    if (IsCurrentStepFinished() || _isOver || !step) return;
    if (_stepState != StepState::Waiting) {
        _stepState = StepState::EndsAtOnce;
        return;
    }
    // Set before any callback runs, so that a nested call, or a second click during the pause,
    // returns at the top and can't finish the step twice.
    _stepState = StepState::Finished;
    std::uint32_t stepCounter = _stepCounter;
    _routine.Cancel();
    // The callback of a condition finishes whichever step is current, so one that stayed
    // registered could end a later step.
    if (step->WaitUntil) Engine::Guarded(Name(), [&] { step->WaitUntil->Cancel(); });
    SignalOnWillExitStep.Dispatch(*step, _currentStepIndex);
    if (stepCounter != _stepCounter) return;
    if (_bubble) _bubble->HideBubble();
    if (_raycastFilter) _raycastFilter->SetFilterEnabled(false);
    Execute(step->ExecuteOnExit);
    if (stepCounter != _stepCounter) return;

    // Chosen after the exit actions, so that their effects count when the steps are checked for
    // completion.
    int next = FollowingIndex(_currentStepIndex);
    Leave(*step, StepAt(next));
    if (StepAt(next)) {
        _routine = EnterAfterPause(next);
    } else {
        // Moves the index past the last step, so CurrentStep returns null. After a list of three
        // steps, the completed event reports index 3.
        _currentStepIndex = next;
        FinishTutorial();
    }
}

// The darkening and the spotlight stay on during the pause if the next step uses them as well, so
// they don't flicker between two such steps.
void TutorialController::Leave(const TutorialStep& step, const TutorialStep* next) {
    if (!next || next->OverlayType != TutorialOverlayType::DarkenBg) Fade(_backgroundDarkener.Get(), false, 0.3f);
    if (_spotlight && (!next || !next->HasSpotlight())) _spotlight->SetFocused(false);
    HideTutorial();
    // Also blocks touches in the pause between the steps if one of them does. Hints never block them.
    SetBlocksRaycasts(next && (step.TakesTouches() || next->TakesTouches()));
}

void TutorialController::HideTutorial() {
    // Stops OnFrame from cancelling the tutorial because of a target that no longer matters.
    _target = {};
    if (_tapToContinueButton) _tapToContinueButton->SetInteractable(false);
    Fade(_tapToContinueHint.Get(), false, _tapToContinueFadeDuration);
    if (_buttonHelper) {
        _buttonHelper->RemoveAllListeners();
        _buttonHelper->GetObject().SetActive(false);
    }
    if (_dragHelper) {
        // Removes the listener, because a drag that is still in progress could otherwise finish the next step.
        _dragHelper->OnDragSuccess.RemoveListener({this, &TutorialController::InvokeStepFinish});
        _dragHelper->GetObject().SetActive(false);
    }
}

Engine::Task<> TutorialController::EnterAfterPause(int index) {
    co_await Engine::UnscaledSeconds(PauseBetweenSteps);
    EnterStep(index);
}

void TutorialController::Skip() {
    if (_isOver || !_stepList) return;
    // Incremented first, so that a function further up the call stack, whose action or listener
    // called Skip, notices it and stops.
    std::uint32_t stepCounter = ++_stepCounter;
    _routine.Cancel();
    if (_bubble) _bubble->HideBubble();
    if (TutorialStep* step = CurrentStep()) SignalOnWillExitStep.Dispatch(*step, _currentStepIndex);
    bool wasSkipped = false;
    for (int index = _currentStepIndex; TutorialStep* step = StepAt(index); ++index) {
        // Applies the same rule as FollowingIndex, so that only steps that would have been entered
        // run their skip actions. If step 1 isn't completed, its actions run, and so do those of a
        // completed step 2 with SkipOnlyIfPreviousSkipped. A completed step 3 without the flag
        // runs none.
        wasSkipped = (!step->SkipOnlyIfPreviousSkipped || wasSkipped) && step->CheckAlreadyCompleted();
        if (!wasSkipped) Execute(step->ExecuteOnManualSkip);
    }
    Execute(_stepList->SkipActions());
    _stepList->CancelAnyActiveWaitUntils();
    if (stepCounter == _stepCounter) FinishTutorial();
}

// Unlike Skip, runs only the cancel actions of the current step and none of the steps after it. A
// chained tutorial can still follow.
void TutorialController::Cancel() {
    if (_isOver || !_stepList) return;
    std::uint32_t stepCounter = ++_stepCounter;
    _routine.Cancel();
    if (TutorialStep* step = CurrentStep()) Execute(step->ExecuteOnCancel);
    _stepList->CancelAnyActiveWaitUntils();
    if (stepCounter == _stepCounter) FinishTutorial();
}

void TutorialController::FinishTutorial() {
    if (_isOver) return;
    std::uint32_t stepCounter = ++_stepCounter;
    _routine.Cancel();
    EventTutorialCompleted event;
    event.StepList = _stepList;
    event.StepIndex = _currentStepIndex;
    event.Duration = static_cast<float>((Engine::Time::UnscaledNow() - _startTime) * 1000);
    Core::Announce("A tutorial ended", event);
    // The callback is taken out before it is called, so it runs at most once. A chained list is
    // started without one, so the caller is notified after the first list, not after the whole
    // chain.
    Engine::Guarded(Name(), [&] { std::exchange(_onFinished, {})(); });
    if (stepCounter != _stepCounter) return;
    HideTutorial();
    if (_bubble) _bubble->HideBubble();

    TutorialStepList* chained = _stepList ? _stepList->ChainedStepList() : nullptr;
    if (chained && chained->IsReadyToStart()) {
        if (_emptyListsInARow < MaxEmptyListsInARow) return Initialize(*chained);
        Debug::LogError(fmt::format("Tutorial '{}' is part of a long chain with nothing left to do", _stepList->Name()), _stepList.Get());
    }
    _isOver = true;
    if (auto* tutorials = AGame::Service<TutorialsManager>()) tutorials->DeactivateTutorial();
    Core::Announce("All tutorials ended", OnTutorialDeactivate());
}

void TutorialController::SetBlocksRaycasts(bool blocks) {
    Engine::Graphic* blocker = _tapToContinueButton ? _tapToContinueButton->GetComponent<Engine::Graphic>() : nullptr;
    if (blocker) blocker->SetRaycastTarget(blocks);
}

void TutorialController::OnEnable() {
    ListenWhileEnabled(View::CachedRenderTextures::SignalWillRenderBlurredBackground, {this, &TutorialController::HideForPicture});
    ListenWhileEnabled(View::CachedRenderTextures::SignalBlurredBackgroundRenderingFinished, {this, &TutorialController::ShowAfterPicture});
}

void TutorialController::HideWhileCovered() {
    auto* group = GetComponent<Engine::CanvasGroup>();
    if (!group) return;
    // Equal values mean that the group has the wrong setting, so it is written only when the cover
    // appears or disappears.
    if (group->BlocksRaycasts() == IsCovered()) group->SetBlocksRaycasts(!IsCovered());
    auto delta = static_cast<float>(Engine::Time::UnscaledDelta());
    // Fades out in about 0.17 seconds and in within 0.25 seconds.
    group->SetAlpha(glm::clamp(group->Alpha() + delta * (IsCovered() ? -6 : 4), 0.f, 1.f));
}

void TutorialController::HideForPicture() {
    if (auto* group = GetComponent<Engine::CanvasGroup>()) group->SetAlpha(0);
}

void TutorialController::ShowAfterPicture() {
    if (auto* group = GetComponent<Engine::CanvasGroup>()) group->SetAlpha(IsCovered() ? 0 : 1);
}

void TutorialController::Fade(Engine::CanvasGroup* group, bool visible, float duration) {
    if (!group) return;
    // Ends a fade that is still running, which would otherwise work against the new one.
    Engine::Tweens::KillTarget(group);
    if (group->Alpha() != (visible ? 1 : 0))
        Engine::Animate(*group, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, visible, duration).SetUnscaled();
}

void TutorialController::Describe(Engine::TypeBuilder<TutorialController>& type) {
    using Self = TutorialController;
    type.Fields<&Self::_tapToContinueButton, &Self::_raycastFilter, &Self::_tapToContinueHint, &Self::_backgroundDarkener, &Self::_spotlight,
                &Self::_bubble, &Self::_buttonHelper, &Self::_dragHelper>();
    type.Field<&Self::_tapToContinueFadeDuration>().AtLeast(0);
}

}  // namespace Orvo::Tutorials
