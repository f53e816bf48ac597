#pragma once

#include "game/level/view/ui/LevelView.h"

namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Entities::Level {

// Shows one of several states by what is played: "StageLevelContext", "ChallengeLevelContext", or "None".
class SwitchByLevelContextType : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SwitchByLevelContextType>& type);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;

private:
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateDisplay;
};

// The same by how hard the stage is. What is no stage of the campaign is "Normal".
class SwitchByStageDiffMode : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SwitchByStageDiffMode>& type);

protected:
    void OnRunInstanceLinked(RunInstance& run) override;

private:
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateDisplay;
};

}  // namespace Entities::Level
