/*
 * Chooses between two state presets by evaluating a requirement, on Enable and after each
 * notification.
 */
#include "framework/stats/unlockables/InlineBehaviour.h"

#include "engine/types/Type.h"

namespace Entities::InspectorScripting {

void InlineBehaviour::SetRequirement(std::shared_ptr<Orvo::Unlockables::IRequirement> requirement) {
    // Ends the subscription to the old requirement. The new one isn't observed until Enable is
    // called again.
    Disable();
    _when = std::move(requirement);
}

void InlineBehaviour::Enable() {
    if (!_when) return;
    Disable();
    _when->AddFollower({this, &InlineBehaviour::UpdateState}, _followed);
    UpdateState();
}

void InlineBehaviour::UpdateState() { (_when->Evaluate() ? _then : _else).Apply(); }

void InlineBehaviour::Describe(Engine::TypeBuilder<InlineBehaviour>& type) {
    type.Fields<&InlineBehaviour::_when, &InlineBehaviour::_then, &InlineBehaviour::_else>();
}

}  // namespace Entities::InspectorScripting
