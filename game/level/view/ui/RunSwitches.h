#pragma once

#include "game/level/view/ui/LevelView.h"

namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Entities::Level {

// Shows a state for the type of the level: "StageLevelContext", "ChallengeLevelContext", or "None".
class SwitchByLevelContextType : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SwitchByLevelContextType>& type);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;

private:
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateDisplay;
};

// Shows a state for the difficulty mode of the stage. Levels outside the campaign use "Normal".
class SwitchByStageDiffMode : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SwitchByStageDiffMode>& type);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;

private:
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateDisplay;
};

}  // namespace Entities::Level
