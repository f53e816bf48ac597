#include "game/level/fight/flow/EnemyWarningUIController.h"

#include "engine/types/Type.h"
#include "framework/ui/prerendering/PrerenderManager.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

void EnemyWarningUIController::SetLeader(const EnemyDefinition& enemy) { _leader.ApplyPresets(&enemy.Visuals()); }

// Prepares the textures first, so that the warning is complete from the first frame.
Engine::Task<> EnemyWarningUIController::Play() {
    Orvo::Render::PrerenderManager::Prepare(GetObject());
    return _animationController ? _animationController->PlayAsync() : Engine::Task<>();
}

void EnemyWarningUIController::Describe(Engine::TypeBuilder<EnemyWarningUIController>& type) {
    type.Fields<&EnemyWarningUIController::_animationController, &EnemyWarningUIController::_leader>();
}

}  // namespace Entities::Level
