/*
 * Stores an on/off state and leaves its display to UpdateState in derived classes.
 */
#include "framework/core/presentation/AToggleableBehaviour.h"

#include "engine/types/Type.h"

namespace Orvo::StateControls {

void AToggleableBehaviour::Describe(Engine::TypeBuilder<AToggleableBehaviour>& type) {
    type.Fields<&AToggleableBehaviour::_description, &AToggleableBehaviour::_state>();
    type.Action<bool>("SetState", [](AToggleableBehaviour& toggle, bool state) { toggle.SetState(state); });
}

void AToggleableBehaviour::SetState(bool state, bool immediate) {
    // Set first, since UpdateState isn't given the state and has to read it from State.
    _state = state;
    UpdateState(immediate);
}

}  // namespace Orvo::StateControls
