/*
 * Ties a view to the run of the current level. While shown, it listens for loaded levels and
 * passes a new run to OnRunInstanceLinked, after the old one has gone through
 * OnRunInstanceWillUnlink. Hiding ends the listening but keeps the run; destroying the view
 * unlinks it.
 */
#include "game/level/ui/LevelView.h"

#include "game/level/lifecycle/LevelManager.h"
#include "game/level/run/RunInstance.h"

namespace Entities::Level {

void ALevelViewBehaviour::OnLinked(Orvo::View::IParentViewBehaviour* parentView) {
    AViewBehaviour::OnLinked(parentView);
    _levelManager = Orvo::Core::AGame::Service<Level::LevelManager>();
}

LevelSceneHandler* ALevelViewBehaviour::SceneHandler() const { return _levelManager ? _levelManager->SceneHandler() : nullptr; }

void ALevelViewBehaviour::OnShow() {
    AViewBehaviour::OnShow();
    if (!_levelManager) return;
    _levelManager->LevelLoadedSignal().AddListener({this, &ALevelViewBehaviour::OnLevelLoaded});
    // Catches up with a level that was loaded before the view was shown or while it was hidden.
    if (_levelManager->CurrentRunInstance()) OnLevelLoaded();
}

void ALevelViewBehaviour::OnHide() {
    if (_levelManager) _levelManager->LevelLoadedSignal().RemoveListener({this, &ALevelViewBehaviour::OnLevelLoaded});
    AViewBehaviour::OnHide();
}

void ALevelViewBehaviour::OnDestroy() {
    Unlink();
    AViewBehaviour::OnDestroy();
}

void ALevelViewBehaviour::OnLevelLoaded() {
    RunInstance* run = _levelManager->CurrentRunInstance();
    if (run == _currentRun.get()) return;
    Unlink();
    if (!run) return;
    _currentRun = run->shared_from_this();
    OnRunInstanceLinked(*run);
}

void ALevelViewBehaviour::Unlink() {
    // The field is cleared first, while the local pointer keeps the run alive for the hook.
    if (std::shared_ptr<RunInstance> run = std::exchange(_currentRun, nullptr)) OnRunInstanceWillUnlink(*run);
}

}  // namespace Entities::Level
