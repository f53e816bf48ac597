/*
 * Passes the results of conditions to the UI when a view is shown. The two behaviours that hold a
 * condition evaluate it once per showing, so a change while the view stays visible has no effect
 * until it is shown again. The one that holds a requirement also listens to it and sets its toggle
 * anew on each signal.
 */
#include "framework/ui/conditions/OnShowConditions.h"

#include "engine/types/Type.h"

namespace Orvo::Conditions {

void OnShowConditionEnabler::OnShow() {
    ParentViewBehaviour::OnShow();
    // Without a condition the object keeps its active state, rather than being switched off.
    if (ObjectToEnable && Condition) ObjectToEnable->SetActive(Condition->Evaluate());
}

// Sets a toggle to the state of the condition whenever the view is shown.
class OnShowConditionToggle : public View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OnShowConditionToggle>& type) {
        type.Name("Orvo.Conditions.Utils.View.OnShowConditionToggle").Base<ParentViewBehaviour>();
        type.Fields<&OnShowConditionToggle::_condition, &OnShowConditionToggle::_toggle>();
    }

protected:
    void OnShow() override {
        ParentViewBehaviour::OnShow();
        if (_toggle && _condition) _toggle->SetState(_condition->Evaluate());
    }

private:
    std::unique_ptr<ICondition> _condition;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

void OnShowRequirementToggle::OnShow() {
    AViewBehaviour::OnShow();
    UpdateToggle();
    // The toggle was already set above, so it is right from the start and doesn't have to wait for
    // a first signal.
    if (_requirement) ListenWhileShown(*_requirement, {this, &OnShowRequirementToggle::UpdateToggle});
}

void OnShowRequirementToggle::UpdateToggle() {
    // Hands over the requirement even if it is null. TryEvaluate then decides the result, and the
    // toggle is still set, unlike in the two classes with a condition, which leave their target
    // alone.
    if (_toggle) _toggle->SetState(ConditionExtensions::TryEvaluate(_requirement));
}

void OnShowConditionEnabler::Describe(Engine::TypeBuilder<OnShowConditionEnabler>& type) {
    type.Name("Orvo.Conditions.Utils.View.OnShowConditionEnabler").Base<ParentViewBehaviour>();
    type.Fields<&OnShowConditionEnabler::Condition, &OnShowConditionEnabler::ObjectToEnable>();
}

void OnShowRequirementToggle::Describe(Engine::TypeBuilder<OnShowRequirementToggle>& type) {
    type.Name("Orvo.Conditions.Utils.View.OnShowRequirementToggle").Base<AViewBehaviour>();
    type.Fields<&OnShowRequirementToggle::_requirement, &OnShowRequirementToggle::_toggle>();
}

}  // namespace Orvo::Conditions
