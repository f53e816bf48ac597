#include "framework/stats/unlockables/ConditionalMultiplier.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

void ConditionalMultiplier::Describe(Engine::TypeBuilder<ConditionalMultiplier>& type) {
    type.Field<&ConditionalMultiplier::_requirement>().FormerName("condition");
    type.Field<&ConditionalMultiplier::_multiplier>();
    type.Saved("condition", &ConditionalMultiplier::_requirement);
    type.Saved<&ConditionalMultiplier::_multiplier>();
}

}  // namespace Entities::Utils
