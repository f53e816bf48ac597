/*
 * Hands the stage of a run to a StageDisplay when the run is linked to the level view.
 */
#include "engine/types/Type.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/view/ui/LevelView.h"
#include "game/meta/world/StageDisplay.h"

namespace Entities::WorldProgress {

// Shows the stage that is being played.
class CurrentStageDisplay : public Level::ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentStageDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&CurrentStageDisplay::_stageDisplay>().Needed();
    }

protected:
    void OnRunInstanceLinked(Level::RunInstance& run) override {
        // The stage comes from the context of the linked run, not from the WorldManager, so the
        // display matches this run.
        if (_stageDisplay) _stageDisplay->SetStage(run.LevelContext().Stage(), StageDiffMode::Normal);
    }

private:
    Engine::Ref<StageDisplay> _stageDisplay;
};

}  // namespace Entities::WorldProgress
