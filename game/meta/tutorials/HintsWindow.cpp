#include "game/meta/tutorials/HintsWindow.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::Tutorials {

using Orvo::Core::AGame;
using WorldProgress::WorldManager;

void HintsWindowAttachedBehaviour::OnWindowOpened() {
    auto* world = AGame::Service<WorldManager>();
    if (world && _lostRunsCountLastShown) _lostRunsCountLastShown->SetValue(world->LostRunsCount(), Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void HintsWindowShownAtThisLostRunsCountCondition::RegisterListeners() {
    if (_lostRunsCountLastShown) Follow(*_lostRunsCountLastShown);
}

bool HintsWindowShownAtThisLostRunsCountCondition::GetValue() const {
    auto* world = AGame::Service<WorldManager>();
    return world && _lostRunsCountLastShown && _lostRunsCountLastShown->GetValue() == world->LostRunsCount();
}

void HintsWindowAttachedBehaviour::Describe(Engine::TypeBuilder<HintsWindowAttachedBehaviour>& type) {
    type.Base<AViewBehaviour>().Field("lostRunsCountLastShown", &HintsWindowAttachedBehaviour::_lostRunsCountLastShown);
}
void HintsWindowShownAtThisLostRunsCountCondition::Describe(Engine::TypeBuilder<HintsWindowShownAtThisLostRunsCountCondition>& type) {
    type.FormerName("Entities.WorldProgress.Conditions.HintsWindowShownAtThisLostRunsCountCondition").Base<ABoolRequirement>();
    type.Field<&HintsWindowShownAtThisLostRunsCountCondition::_lostRunsCountLastShown>();
}
static const Engine::Described<HintsWindowAttachedBehaviour> window;
static const Engine::Described<HintsWindowShownAtThisLostRunsCountCondition> condition;

}  // namespace Entities::Tutorials
