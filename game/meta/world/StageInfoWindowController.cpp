#include "game/meta/world/StageInfoWindowController.h"

#include "engine/types/Type.h"
#include "game/meta/world/StageDisplay.h"

namespace Entities::WorldProgress {

void StageInfoWindowController::PrepareToOpenWindow(const StageInfoWindowContext& context) {
    _stage = context.Stage;
    _currentStageDiffMode = _stage->SelectedDiffMode();
    if (_stageModeSwitcher) {
        _stageModeSwitcher->Context = std::make_shared<StageScrollerContext>(StageScrollerContext{
            [this] { return _currentStageDiffMode; }, {this, &StageInfoWindowController::SetStageMode}, &StageModeChangedSignal});
    }
    Refresh();
}

void StageInfoWindowController::SetStageMode(StageDiffMode mode) {
    _currentStageDiffMode = mode;
    StageModeChangedSignal.Dispatch(mode);
    Refresh();
}

void StageInfoWindowController::Refresh() {
    if (_stageDisplay) _stageDisplay->SetStage(_stage, _currentStageDiffMode);
    if (_stageModeSwitcher) _stageModeSwitcher->Refresh();
}

void StageInfoWindowController::Describe(Engine::TypeBuilder<StageInfoWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&StageInfoWindowController::_stageDisplay>().FormerName("worldDisplay");
    type.Field<&StageInfoWindowController::_stageModeSwitcher>();
}

}  // namespace Entities::WorldProgress
