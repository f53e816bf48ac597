/*
 * Describes EnemyWarningUIController to the engine's type system, with its animation controller as
 * the one field set by name.
 */
#include "game/level/feedback/EnemyWarningUIController.h"

#include "engine/types/Type.h"

namespace Entities::Level {

void EnemyWarningUIController::Describe(Engine::TypeBuilder<EnemyWarningUIController>& type) {
    type.Field("animationController", &EnemyWarningUIController::_animationController);
}
static const Engine::Described<EnemyWarningUIController> described;

}  // namespace Entities::Level
