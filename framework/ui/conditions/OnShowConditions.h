#pragma once

#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/ParentViewBehaviour.h"

namespace Orvo::Conditions {

// Activates another object if the condition holds, and deactivates it otherwise. The condition is evaluated whenever the view is shown.
class OnShowConditionEnabler : public View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OnShowConditionEnabler>& type);

    std::unique_ptr<ICondition> Condition;
    Engine::Ref<Engine::StageObject> ObjectToEnable;

protected:
    void OnShow() override;
};

// Keeps a toggle on while the requirement is met. Updated as long as the view is shown.
class OnShowRequirementToggle : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OnShowRequirementToggle>& type);

protected:
    void OnShow() override;

private:
    void UpdateToggle();

    std::unique_ptr<Unlockables::IRequirement> _requirement;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

}  // namespace Orvo::Conditions
