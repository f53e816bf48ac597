/*
 * Switches objects and toggles on or off according to a condition. ConditionalDisabler tests its
 * condition whenever it is enabled and again when it starts, while the other two components test
 * theirs a single time in OnCreate and don't follow later changes.
 */
#include "framework/stats/conditions/ConditionComponents.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::Conditions {

// A missing condition counts as false, so the object is deactivated. If other code activates the
// object again, OnEnable leads back here and the condition is tested anew.
void ConditionalDisabler::UpdateActive() { GetObject().SetActive(EnabledIfTrue && EnabledIfTrue->Evaluate()); }

void AwakeConditionEnabler::OnCreate() { GetObject().SetActive(ConditionExtensions::TryEvaluate(_condition)); }

// Sets a toggle to the state of the condition once, when the component is created.
class AwakeConditionToggle : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AwakeConditionToggle>& type) {
        type.Name("Orvo.Conditions.Utils.AwakeConditionToggle");
        type.Field<&AwakeConditionToggle::_condition>().Needed();
        type.Field<&AwakeConditionToggle::_toggle>().Needed();
    }

protected:
    void OnCreate() override {
        // Without a toggle, the condition isn't evaluated at all.
        if (_toggle) _toggle->SetState(ConditionExtensions::TryEvaluate(_condition));
    }

private:
    std::unique_ptr<ICondition> _condition;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

void ConditionalDisabler::Describe(Engine::TypeBuilder<ConditionalDisabler>& type) { type.Field<&ConditionalDisabler::EnabledIfTrue>().Needed(); }

void AwakeConditionEnabler::Describe(Engine::TypeBuilder<AwakeConditionEnabler>& type) {
    type.Name("Orvo.Conditions.Utils.AwakeConditionEnabler");
    type.Field<&AwakeConditionEnabler::_condition>().Needed();
}

}  // namespace Orvo::Conditions
