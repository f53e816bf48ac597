#include "game/level/view/ui/RunSwitches.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

void SwitchByLevelContextType::OnRunInstanceLinked(RunInstance& run) {
    if (_stateDisplay) _stateDisplay->ApplyState(run.SharedContext() ? run.LevelContext().StateID() : "None");
}

void SwitchByStageDiffMode::OnRunInstanceLinked(RunInstance& run) {
    if (_stateDisplay) _stateDisplay->ApplyState(run.LevelContext().CampaignMode().value_or(StageDiffMode::Normal));
}

void SwitchByLevelContextType::Describe(Engine::TypeBuilder<SwitchByLevelContextType>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&SwitchByLevelContextType::_stateDisplay>();
}
void SwitchByStageDiffMode::Describe(Engine::TypeBuilder<SwitchByStageDiffMode>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&SwitchByStageDiffMode::_stateDisplay>();
}
static const Engine::Described<SwitchByLevelContextType> byContext;
static const Engine::Described<SwitchByStageDiffMode> byMode;

}  // namespace Entities::Level
