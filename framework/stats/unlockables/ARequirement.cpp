/*
 * Describes the activation rule of bool requirements to the type system, as a field and as saved
 * data.
 */
#include "framework/stats/unlockables/ARequirement.h"

#include "engine/types/Type.h"

namespace Orvo::Unlockables {

void ABoolRequirement::Describe(Engine::TypeBuilder<ABoolRequirement>& type) {
    type.Field<&ABoolRequirement::_activationRule>();
    type.Saved("_ActivationRule", &ABoolRequirement::_activationRule);
}

}  // namespace Orvo::Unlockables
