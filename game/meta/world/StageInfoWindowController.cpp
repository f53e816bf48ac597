/*
 * Previews one stage in a window where the player can switch modes before deciding. Opening stores
 * the stage, starts in the mode selected on it and refreshes. A later switch goes through
 * SetStageMode, which stores the mode, signals it and refreshes display, button and lock label.
 * WorldManager is only read until OnChooseClicked passes it the stage and the mode.
 */
#include "game/meta/world/StageInfoWindowController.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "game/meta/world/StageDisplay.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

using Orvo::Core::AGame;

void StageInfoWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_chooseButton) _chooseButton->Clicked.AddListener({this, &StageInfoWindowController::OnChooseClicked});
}

void StageInfoWindowController::PrepareToOpenWindow(const StageInfoWindowContext& context) {
    _stage = context.Stage;
    _currentStageDiffMode = _stage->SelectedDiffMode();
    if (_stageModeSwitcher) {
        // The context points back to this controller for the getter, the setter and the signal, so
        // it must not be used after the controller is gone.
        _stageModeSwitcher->Context = std::make_shared<StageScrollerContext>(StageScrollerContext{
            [this] { return _currentStageDiffMode; }, {this, &StageInfoWindowController::SetStageMode}, &StageModeChangedSignal});
    }
    Refresh();
}

void StageInfoWindowController::SetStageMode(StageDiffMode mode) {
    _currentStageDiffMode = mode;
    // The mode is stored before the signal, so listeners that ask for CurrentStageDiffMode get the
    // new one.
    StageModeChangedSignal.Dispatch(mode);
    Refresh();
}

void StageInfoWindowController::Refresh() {
    if (_stageDisplay) _stageDisplay->SetStage(_stage, _currentStageDiffMode);
    if (_stageModeSwitcher) _stageModeSwitcher->Refresh();
    auto* world = AGame::Service<WorldManager>();
    if (!_chooseButton || !world) return;
    // Compares mode and stage, so the current stage can still be chosen in its other mode.
    bool isChosen = world->CurrentStageDiffMode() == _currentStageDiffMode && world->GetCurrentStage() == _stage;
    bool isLocked = !world->IsStageDiffModeUnlocked(_currentStageDiffMode, _stage->StageIndex());
    _chooseButton->GetObject().SetActive(!isChosen && !isLocked);
    ShowLock(*world, isLocked);
}

void StageInfoWindowController::ShowLock(const WorldManager& world, bool isLocked) {
    if (!_lockLabel) return;
    _lockLabel->GetObject().SetActive(isLocked);
    if (!isLocked) return;
    int nextHardStage = world.GetHighestCompletedStageIndex(StageDiffMode::Hard) + 1;
    bool isNextUnlocked = world.IsStageDiffModeUnlocked(StageDiffMode::Hard, nextHardStage);
    auto reason = isNextUnlocked ? _otherStageMessage : _hardModeLockedMessage;
    // Turns an index into a number for the player: if Hard mode is completed up to index 4, the
    // next index is 5 and the text names stage 6.
    reason.SetParameterValue("STAGE", isNextUnlocked ? nextHardStage + 1 : WorldManager::StageNumberForHardMode(nextHardStage));
    _lockLabel->SetTerm(reason);
}

void StageInfoWindowController::OnChooseClicked() {
    AGame::Service<WorldManager>()->SetCurrentStage(_stage, _currentStageDiffMode);
    CloseWindow();
}

void StageInfoWindowController::Describe(Engine::TypeBuilder<StageInfoWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&StageInfoWindowController::_stageDisplay>().FormerName("worldDisplay");
    type.Fields<&StageInfoWindowController::_stageModeSwitcher, &StageInfoWindowController::_chooseButton, &StageInfoWindowController::_lockLabel>();
    type.Field<&StageInfoWindowController::_otherStageMessage>().Placeholders({"STAGE"});
    type.Field<&StageInfoWindowController::_hardModeLockedMessage>().Placeholders({"STAGE"});
}

}  // namespace Entities::WorldProgress
