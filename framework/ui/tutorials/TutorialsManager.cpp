/*
 * Starts, queues and ends tutorials, and keeps the lists of completed and begun ones in persistent
 * variables. A start creates a TutorialController from the prefab under the top UI, and
 * _tutorialInstance marks it as active until DeactivateTutorial clears it. Starts that meet a
 * blocker go into _pendingStarts. Removing a blocker or ending a tutorial schedules StartPending
 * for the next frame, which starts at most one of them.
 */
#include "framework/ui/tutorials/TutorialsManager.h"

#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/ui/tutorials/TutorialController.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::Tutorials {

using Core::AGame;

void TutorialsManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    // Registers the concrete type as well, which AGame::Service<TutorialsManager>() looks up.
    // UnregisterService undoes both steps in reverse order.
    RegisterAs<TutorialsManager>();
}

void TutorialsManager::UnregisterService() {
    UnregisterAs<TutorialsManager>();
    ALoadableServiceManager::UnregisterService();
}

bool TutorialsManager::IsTutorialActive() const { return static_cast<bool>(_tutorialInstance); }

ATutorialStepList* TutorialsManager::CurrentTutorialStepList() const { return _tutorialInstance ? _tutorialInstance->StepList() : nullptr; }

// The id is stored when the tutorial starts, so this is also true for one that was later skipped
// or cancelled.
bool TutorialsManager::HasBegun(const ATutorialStepList& stepList) const {
    return _begunTutorials && std::ranges::count(_begunTutorials->GetValue()->List, stepList.AnalyticsID()) > 0;
}

bool TutorialsManager::TryStartTutorialIfReady(ATutorialStepList* stepList, Engine::Action<> onFinished, bool ignoreStartBlockers) {
    return stepList && stepList->IsReadyToStart() && TryStartTutorial(stepList, std::move(onFinished), ignoreStartBlockers);
}

// False can also mean that the start was queued, in which case onFinished is kept for the later
// attempt.
bool TutorialsManager::TryStartTutorial(ATutorialStepList* stepList, Engine::Action<> onFinished, bool ignoreStartBlockers) {
    auto* steps = Engine::As<TutorialStepList>(stepList);
    auto* windows = AGame::Service<View::WindowManager>();
    if (!_tutorialPrefab || !steps || !windows || !windows->TopUI() || IsTutorialActive()) return false;
    if (IsStartBlocked() && !ignoreStartBlockers) {
        // A repeated request replaces the earlier one and moves to the end: with A and B queued,
        // asking for A again gives B, A.
        CancelPendingStart(stepList);
        _pendingStarts.push_back({stepList, std::move(onFinished)});
        return false;
    }
    _tutorialInstance = Engine::Instantiate(*_tutorialPrefab, &windows->TopUI()->GetObject()).GetComponent<TutorialController>();
    if (!_tutorialInstance) return false;
    if (_begunTutorials && !HasBegun(*steps)) {
        _begunTutorials->GetValue()->List.push_back(steps->AnalyticsID());
        _begunTutorials->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }
    // The instance is set and the id recorded before this call, so code that runs during
    // Initialize already sees the tutorial as active and begun.
    _tutorialInstance->Initialize(*steps, std::move(onFinished));
    return true;
}

void TutorialsManager::PopStartBlocker() {
    // Blockers are counted, so each push needs its own pop. A surplus pop leaves 0 instead of -1,
    // with which the next push would only reach 0 and block nothing.
    _startBlockers = std::max(_startBlockers - 1, 0);
    SchedulePendingStarts();
}

void TutorialsManager::CancelPendingStart(const ATutorialStepList* stepList) {
    std::erase_if(_pendingStarts, [&](const PendingStart& pending) { return pending.StepList == stepList; });
}

void TutorialsManager::SchedulePendingStarts() {
    // The flag allows one scheduled call at a time, so several pops in a frame lead to a single
    // StartPending.
    if (_pendingStarts.empty() || _pendingStartScheduled || !IsActiveAndEnabled()) return;
    _pendingStartScheduled = true;
    Core::SceneComponentExtensions::InvokeNextFrame(*this, {this, &TutorialsManager::StartPending});
}

void TutorialsManager::StartPending() {
    _pendingStartScheduled = false;
    while (!_pendingStarts.empty() && !IsStartBlocked() && !IsTutorialActive()) {
        // Taken out of the queue before the attempt, because TryStartTutorial may change
        // _pendingStarts itself.
        PendingStart next = std::move(_pendingStarts.front());
        _pendingStarts.erase(_pendingStarts.begin());
        // The conditions are checked again, because they may have changed while the tutorial was
        // queued. An entry that is no longer ready is dropped.
        if (!next.StepList || !next.StepList->IsReadyToStart()) continue;
        // The remaining entries stay queued until this tutorial ends and DeactivateTutorial
        // schedules them again.
        if (TryStartTutorial(next.StepList.Get(), next.Callback)) return;
        Debug::LogWarning(fmt::format("[TutorialsManager] Deferred start of '{}' failed", next.StepList ? next.StepList->Name() : ""));
    }
}

void TutorialsManager::SkipCurrentTutorial() {
    if (_tutorialInstance) _tutorialInstance->Skip();
}

void TutorialsManager::SkipAllTutorials() {
    // The flags come first, so whatever the skip triggers already finds them completed.
    SetAllTutorialFlagsCompleted(true);
    SkipCurrentTutorial();
}

void TutorialsManager::CancelCurrentTutorial() {
    if (_tutorialInstance) _tutorialInstance->Cancel();
}

void TutorialsManager::DeactivateTutorial() {
    if (TutorialController* endedTutorial = _tutorialInstance.Get()) Engine::Destroy(&endedTutorial->GetObject());
    // Cleared before the dispatch, so a listener of TutorialDeactivated can start another tutorial
    // directly. That one goes ahead of the queue, which is only looked at in the next frame.
    _tutorialInstance = nullptr;
    SchedulePendingStarts();
    TutorialDeactivated.Dispatch();
}

bool TutorialsManager::IsTutorialFlagCompleted(const TutorialFlag& flag) const {
    return _tutorialFlags && std::ranges::count(_tutorialFlags->GetValue()->List, flag.Identifier()) > 0;
}

void TutorialsManager::SetTutorialFlagCompleted(TutorialFlag& flag, bool completed) {
    // Ignoring an unchanged state keeps duplicate ids out of the list and dispatches
    // TutorialCompleted only on a real change.
    if (!_tutorialFlags || IsTutorialFlagCompleted(flag) == completed) return;
    auto& flags = _tutorialFlags->GetValue()->List;
    if (completed) flags.push_back(flag.Identifier());
    else std::erase(flags, flag.Identifier());
    _tutorialFlags->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    if (completed) TutorialCompleted.Dispatch(flag);
}

static std::vector<TutorialFlag*> AllFlags() {
    auto* translator = TutorialFlagsTranslator::Instance();
    return translator ? translator->GetDefinitions([](const TutorialFlag&) { return true; }) : std::vector<TutorialFlag*>();
}

void TutorialsManager::SetAllTutorialFlagsCompleted(bool completed) {
    for (TutorialFlag* flag : AllFlags()) SetTutorialFlagCompleted(*flag, completed);
    // A reset also forgets which tutorials have begun, while completing all of them leaves that
    // list as it is.
    if (completed || !_begunTutorials) return;
    _begunTutorials->GetValue()->List.clear();
    _begunTutorials->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
}

bool TutorialsManager::HasAnyUncompletedTutorials() const {
    return std::ranges::any_of(AllFlags(), [this](const TutorialFlag* flag) { return !IsTutorialFlagCompleted(*flag); });
}

void TutorialsManager::Describe(Engine::TypeBuilder<TutorialsManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&TutorialsManager::_tutorialPrefab>().Needed();
    type.Field<&TutorialsManager::_tutorialFlags>().FormerName("tutorialFlagsVariable");
    type.Field<&TutorialsManager::_begunTutorials>();
}

}  // namespace Orvo::Tutorials
