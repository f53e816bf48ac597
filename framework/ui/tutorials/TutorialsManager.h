#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/Fwd.h"
#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/ui/tutorials/TutorialFlag.h"

namespace Orvo::Tutorials {

class TutorialController;

// Runs one tutorial at a time, and stores which ones the player has completed. Tutorials that should start while starts are blocked are queued, and
// start in order when the last blocker is removed.
class TutorialsManager : public Loader::ALoadableServiceManager<ITutorialsManager>, public ITutorialsManager {
public:
    static void Describe(Engine::TypeBuilder<TutorialsManager>& type);

    bool IsTutorialActive() const override;
    ATutorialStepList* CurrentTutorialStepList() const override;
    bool HasBegun(const ATutorialStepList& stepList) const override;
    TutorialController* TutorialInstance() const { return _tutorialInstance.Get(); }

    bool TryStartTutorialIfReady(ATutorialStepList* stepList, Engine::Action<> onFinished = {}, bool ignoreStartBlockers = false) override;
    // Starts the tutorial regardless of its start conditions. Only if it must wait for start blockers, the conditions are checked afterwards.
    bool TryStartTutorial(ATutorialStepList* stepList, Engine::Action<> onFinished = {}, bool ignoreStartBlockers = false);
    void PushStartBlocker() override { ++_startBlockers; }
    void PopStartBlocker() override;
    bool IsStartBlocked() const { return _startBlockers > 0; }
    void CancelPendingStart(const ATutorialStepList* stepList);

    // Skips the tutorial for the player. Its skip actions are executed, so that the result is the same as after completing it.
    void SkipCurrentTutorial();
    void SkipAllTutorials();
    // Cancels the tutorial because the game requires it. The skip actions aren't executed.
    void CancelCurrentTutorial();
    // Called by the TutorialController when its tutorial has ended.
    void DeactivateTutorial();

    bool IsTutorialFlagCompleted(const TutorialFlag& flag) const;
    void SetTutorialFlagCompleted(TutorialFlag& flag, bool completed);
    void SetAllTutorialFlagsCompleted(bool completed);
    bool HasAnyUncompletedTutorials() const;

    Engine::Signal<> TutorialInitialized;
    Engine::Signal<TutorialFlag&> TutorialCompleted;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override { co_return; }
    void RegisterService() override;
    void UnregisterService() override;

private:
    struct PendingStart {
        Engine::Ref<ATutorialStepList> StepList;
        Engine::Action<> Callback;
    };
    void SchedulePendingStarts();
    void StartPending();

    Engine::Ref<Engine::StageObject> _tutorialPrefab;
    Engine::Ref<Saving::PersistentStringListVariable> _tutorialFlags;
    Engine::Ref<Saving::PersistentStringListVariable> _begunTutorials;

    Engine::Ref<TutorialController> _tutorialInstance;
    int _startBlockers = 0;
    std::vector<PendingStart> _pendingStarts;
    bool _pendingStartScheduled = false;
};

}  // namespace Orvo::Tutorials
