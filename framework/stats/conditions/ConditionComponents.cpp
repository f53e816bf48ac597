#include "framework/stats/conditions/ConditionComponents.h"

#include "engine/types/Type.h"

namespace Orvo::Conditions {

void ConditionalDisabler::UpdateActive() { GetObject().SetActive(EnabledIfTrue && EnabledIfTrue->Evaluate()); }

void AwakeConditionEnabler::OnCreate() { GetObject().SetActive(ConditionExtensions::TryEvaluate(_condition)); }

void AwakeConditionToggle::OnCreate() {
    if (_toggle) _toggle->SetState(ConditionExtensions::TryEvaluate(_condition));
}

void ConditionalDisabler::Describe(Engine::TypeBuilder<ConditionalDisabler>& type) { type.Field<&ConditionalDisabler::EnabledIfTrue>(); }

void AwakeConditionEnabler::Describe(Engine::TypeBuilder<AwakeConditionEnabler>& type) {
    type.Name("Orvo.Conditions.Utils.AwakeConditionEnabler");
    type.Field<&AwakeConditionEnabler::_condition>();
}

void AwakeConditionToggle::Describe(Engine::TypeBuilder<AwakeConditionToggle>& type) {
    type.Name("Orvo.Conditions.Utils.AwakeConditionToggle");
    type.Fields<&AwakeConditionToggle::_condition, &AwakeConditionToggle::_toggle>();
}

}  // namespace Orvo::Conditions
