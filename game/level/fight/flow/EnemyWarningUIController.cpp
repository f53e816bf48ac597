#include "game/level/fight/flow/EnemyWarningUIController.h"

#include "engine/types/Type.h"
#include "framework/ui/prerendering/PrerenderManager.h"

namespace Entities::Level {

// Its picture is there from the first moment, also where nobody has seen it yet.
Engine::Task<> EnemyWarningUIController::Play() {
    Orvo::Render::PrerenderManager::Prepare(GetObject());
    return _animationController ? _animationController->PlayAsync() : Engine::Task<>();
}

void EnemyWarningUIController::Describe(Engine::TypeBuilder<EnemyWarningUIController>& type) {
    type.Field<&EnemyWarningUIController::_animationController>();
}
static const Engine::Described<EnemyWarningUIController> described;

}  // namespace Entities::Level
