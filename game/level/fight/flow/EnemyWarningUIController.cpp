#include "game/level/fight/flow/EnemyWarningUIController.h"

#include "engine/types/Type.h"
#include "framework/ui/prerendering/PrerenderManager.h"

namespace Entities::Level {

// Prepares the textures first, so that the warning is complete from the first frame.
Engine::Task<> EnemyWarningUIController::Play() {
    Orvo::Render::PrerenderManager::Prepare(GetObject());
    return _animationController ? _animationController->PlayAsync() : Engine::Task<>();
}

void EnemyWarningUIController::Describe(Engine::TypeBuilder<EnemyWarningUIController>& type) {
    type.Field<&EnemyWarningUIController::_animationController>();
}

}  // namespace Entities::Level
