#include "game/meta/world/CurrentStageDisplay.h"

#include "engine/types/Type.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/meta/world/StageDisplay.h"

namespace Entities::WorldProgress {

void CurrentStageDisplay::OnRunInstanceLinked(Level::RunInstance& run) {
    if (_stageDisplay) _stageDisplay->SetStage(run.LevelContext().Stage(), StageDiffMode::Normal);
}

void CurrentStageDisplay::Describe(Engine::TypeBuilder<CurrentStageDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&CurrentStageDisplay::_stageDisplay>();
}
static const Engine::Described<CurrentStageDisplay> described;

}  // namespace Entities::WorldProgress
