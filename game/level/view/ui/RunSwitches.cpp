#include "engine/types/Type.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/view/ui/LevelView.h"

namespace Entities::Level {

// Shows a state for the type of the level: "StageLevelContext", "ChallengeLevelContext", or "None".
class SwitchByLevelContextType : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SwitchByLevelContextType>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&SwitchByLevelContextType::_stateDisplay>();
    }

protected:
    void OnRunInstanceLinked(RunInstance& run) override {
        if (_stateDisplay) _stateDisplay->ApplyState(run.SharedContext() ? run.LevelContext().StateID() : "None");
    }

private:
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateDisplay;
};

// Shows a state for the difficulty mode of the stage. Levels outside the campaign use "Normal".
class SwitchByStageDiffMode : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SwitchByStageDiffMode>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&SwitchByStageDiffMode::_stateDisplay>();
    }

protected:
    void OnRunInstanceLinked(RunInstance& run) override {
        if (_stateDisplay) _stateDisplay->ApplyState(run.LevelContext().CampaignMode().value_or(StageDiffMode::Normal));
    }

private:
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateDisplay;
};

}  // namespace Entities::Level
