#pragma once

#include "game/level/view/ui/LevelView.h"

namespace Entities::WorldProgress {

class StageDisplay;

// Shows the stage that is being played.
class CurrentStageDisplay : public Level::ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentStageDisplay>& type);

protected:
    void OnRunInstanceLinked(Level::RunInstance& run) override;

private:
    Engine::Ref<StageDisplay> _stageDisplay;
};

}  // namespace Entities::WorldProgress
