#include "framework/ui/conditions/OnShowConditions.h"

#include "engine/types/Type.h"

namespace Orvo::Conditions {

void OnShowConditionEnabler::OnShow() {
    ParentViewBehaviour::OnShow();
    if (ObjectToEnable && Condition) ObjectToEnable->SetActive(Condition->Evaluate());
}

void OnShowConditionToggle::OnShow() {
    ParentViewBehaviour::OnShow();
    if (_toggle && _condition) _toggle->SetState(_condition->Evaluate());
}

void OnShowRequirementToggle::OnShow() {
    AViewBehaviour::OnShow();
    UpdateToggle();
    if (_requirement) ListenWhileShown(*_requirement, {this, &OnShowRequirementToggle::UpdateToggle});
}

void OnShowRequirementToggle::UpdateToggle() {
    if (_toggle) _toggle->SetState(ConditionExtensions::TryEvaluate(_requirement));
}

void OnShowConditionEnabler::Describe(Engine::TypeBuilder<OnShowConditionEnabler>& type) {
    type.Name("Orvo.Conditions.Utils.View.OnShowConditionEnabler").Base<ParentViewBehaviour>();
    type.Fields<&OnShowConditionEnabler::Condition, &OnShowConditionEnabler::ObjectToEnable>();
}

void OnShowConditionToggle::Describe(Engine::TypeBuilder<OnShowConditionToggle>& type) {
    type.Name("Orvo.Conditions.Utils.View.OnShowConditionToggle").Base<ParentViewBehaviour>();
    type.Fields<&OnShowConditionToggle::_condition, &OnShowConditionToggle::_toggle>();
}

void OnShowRequirementToggle::Describe(Engine::TypeBuilder<OnShowRequirementToggle>& type) {
    type.Name("Orvo.Conditions.Utils.View.OnShowRequirementToggle").Base<AViewBehaviour>();
    type.Fields<&OnShowRequirementToggle::_requirement, &OnShowRequirementToggle::_toggle>();
}

}  // namespace Orvo::Conditions
