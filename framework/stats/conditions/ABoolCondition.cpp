/*
 * Registers the designer-set fields of two condition bases, ABoolCondition and AStringCondition,
 * with the type system.
 */
#include "framework/stats/conditions/ABoolCondition.h"

#include "engine/types/Type.h"
#include "framework/stats/conditions/AStringCondition.h"

namespace Orvo::Conditions {

void ABoolCondition::Describe(Engine::TypeBuilder<ABoolCondition>& type) {
    type.Field<&ABoolCondition::_activationRule>();
    // The saved key differs from the field's name, so renaming the member leaves this key as it
    // is.
    type.Saved("AtcRl", &ABoolCondition::_activationRule).FormerName("activationRule");
}

void AStringCondition::Describe(Engine::TypeBuilder<AStringCondition>& type) { type.Both("ActivationVal", &AStringCondition::ActivationVal); }

}  // namespace Orvo::Conditions
