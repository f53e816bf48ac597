#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/ui/tutorials/TutorialFlag.h"

namespace Orvo::Saving {
class PersistentStringListVariable;
}

namespace Orvo::Tutorials {

class TutorialController;
class TutorialStepList;

// Runs one tutorial at a time, and keeps in the save which ones the player has been through. What asks to start while somebody
// holds tutorials back waits until he lets go, in the order in which it asked.
class TutorialsManager : public Loader::ALoadableServiceManager<ITutorialsManager>, public ITutorialsManager {
public:
    static void Describe(Engine::TypeBuilder<TutorialsManager>& type);

    bool IsTutorialActive() const override;
    ATutorialStepList* CurrentTutorialStepList() const override;
    bool HasBegun(const ATutorialStepList& stepList) const override;
    TutorialController* TutorialInstance() const { return _tutorialInstance.Get(); }

    bool TryStartTutorialIfReady(ATutorialStepList* stepList, Engine::Action<> onFinished = {}, bool ignoreStartBlockers = false) override;
    // Whatever its conditions say.
    bool TryStartTutorial(ATutorialStepList* stepList, Engine::Action<> onFinished = {}, bool ignoreStartBlockers = false);
    void PushStartBlocker() override { ++_startBlockers; }
    void PopStartBlocker() override;
    bool IsStartBlocked() const { return _startBlockers > 0; }
    void CancelPendingStart(const ATutorialStepList* stepList);

    // The player has had enough of it: what it would have done for him is done.
    void SkipCurrentTutorial();
    void SkipAllTutorials();
    // The game needs it gone.
    void CancelCurrentTutorial();
    // The controller says that it is done.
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
