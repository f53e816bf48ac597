#include "framework/stats/unlockables/ConditionalMultiplier.h"

#include "engine/types/Type.h"

namespace Entities::Utils {

void ConditionalMultiplier::RegisterListeners() const {
    if (_requirement) _requirement->RegisterListeners();
}

void ConditionalMultiplier::UnregisterListeners() const {
    if (_requirement) _requirement->UnregisterListeners();
}

void ConditionalMultiplier::Describe(Engine::TypeBuilder<ConditionalMultiplier>& type) {
    type.Field("requirement", &ConditionalMultiplier::_requirement).FormerName("condition");
    type.Field("multiplier", &ConditionalMultiplier::_multiplier);
    type.Saved("condition", &ConditionalMultiplier::_requirement);
    type.Saved("multiplier", &ConditionalMultiplier::_multiplier);
}

}  // namespace Entities::Utils
