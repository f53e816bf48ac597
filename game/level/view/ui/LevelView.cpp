/*
 * Keeps a view linked to the current run. Showing the view or loading a level compares the current
 * run with the linked one and, if they differ, unlinks the old run before it links the new one.
 */
#include "game/level/view/ui/LevelView.h"

#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

void ALevelViewBehaviour::OnShow() {
    ListenWhileShown(CurrentLevel::Loaded(), {this, &ALevelViewBehaviour::OnLevelLoaded});
    // A level may have loaded before the view was shown, so an existing run is linked without
    // waiting for the signal.
    if (CurrentLevel::Run()) OnLevelLoaded();
}

void ALevelViewBehaviour::OnDestroy() {
    UnlinkRun();
    AViewBehaviour::OnDestroy();
}

void ALevelViewBehaviour::OnLevelLoaded() {
    RunInstance* run = CurrentLevel::Run();
    if (run == _currentRun.get()) return;
    UnlinkRun();
    if (!run) return;
    _currentRun = run->shared_from_this();
    OnRunInstanceLinked(*run);
}

void ALevelViewBehaviour::UnlinkRun() {
    _runSubscriptions.End();
    // Clears _currentRun first, so CurrentRunInstance() is already null inside the callback. The
    // local pointer keeps the run alive until the callback returns.
    if (std::shared_ptr<RunInstance> run = std::exchange(_currentRun, nullptr)) OnRunInstanceWillUnlink(*run);
}

}  // namespace Entities::Level
