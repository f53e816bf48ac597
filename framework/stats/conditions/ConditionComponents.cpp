#include "framework/stats/conditions/ConditionComponents.h"

#include "engine/types/Type.h"

namespace Orvo::Conditions {

void ConditionalDisabler::UpdateActive() { GetObject().SetActive(EnabledIfTrue && EnabledIfTrue->Evaluate()); }

void AwakeConditionEnabler::OnCreate() { GetObject().SetActive(ConditionExtensions::TryEvaluate(_condition)); }

void AwakeConditionToggle::OnCreate() {
    if (_toggle) _toggle->SetState(ConditionExtensions::TryEvaluate(_condition));
}

void ConditionalDisabler::Describe(Engine::TypeBuilder<ConditionalDisabler>& type) { type.Field<&ConditionalDisabler::EnabledIfTrue>().Needed(); }

void AwakeConditionEnabler::Describe(Engine::TypeBuilder<AwakeConditionEnabler>& type) {
    type.Name("Orvo.Conditions.Utils.AwakeConditionEnabler");
    type.Field<&AwakeConditionEnabler::_condition>().Needed();
}

void AwakeConditionToggle::Describe(Engine::TypeBuilder<AwakeConditionToggle>& type) {
    type.Name("Orvo.Conditions.Utils.AwakeConditionToggle");
    type.Field<&AwakeConditionToggle::_condition>().Needed();
    type.Field<&AwakeConditionToggle::_toggle>().Needed();
}

}  // namespace Orvo::Conditions
