#pragma once

#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/ParentViewBehaviour.h"

namespace Orvo::Conditions {

// Whenever it is shown, another object is activated if the condition holds and deactivated if it doesn't.
class OnShowConditionEnabler : public View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OnShowConditionEnabler>& type);

    std::unique_ptr<ICondition> Condition;
    Engine::Ref<Engine::StageObject> ObjectToEnable;

protected:
    void OnShow() override;
};

// The same for a toggle.
class OnShowConditionToggle : public View::ParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<OnShowConditionToggle>& type);

protected:
    void OnShow() override;

private:
    std::unique_ptr<ICondition> _condition;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

// Keeps a toggle on while the requirement is met, for as long as it is shown.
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
