/*
 * Describes a multiplier's requirement and factor to the type system. The requirement is saved as
 * "condition", which is also the former name of its field.
 */
#include "framework/stats/unlockables/ConditionalMultiplier.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

void ConditionalMultiplier::Describe(Engine::TypeBuilder<ConditionalMultiplier>& type) {
    type.Field<&ConditionalMultiplier::_requirement>().FormerName("condition");
    type.Field<&ConditionalMultiplier::_multiplier>().Needed("Without a number, the value is multiplied by 0. Set one.");
    type.Saved("condition", &ConditionalMultiplier::_requirement);
    type.Saved<&ConditionalMultiplier::_multiplier>();
}

}  // namespace Entities::Utils
