/*
 * Stores an on/off state and has UpdateState show it.
 */
#include "framework/common/presentation/AToggleableBehaviour.h"

#include "engine/Type.h"

namespace Orvo::StateControls {

void AToggleableBehaviour::Describe(Engine::TypeBuilder<AToggleableBehaviour>& type) {
    type.Field("description", &AToggleableBehaviour::_description);
    type.Field("state", &AToggleableBehaviour::_state);
}

void AToggleableBehaviour::SetState(bool state, bool immediate) {
    _state = state;
    // Runs even if the state is the same, and after it has been stored.
    UpdateState(immediate);
}

}  // namespace Orvo::StateControls
