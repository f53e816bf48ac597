#pragma once

#include <optional>

#include "engine/types/TypeFwd.h"
#include "framework/stats/conditions/ActivationRules.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Orvo::Unlockables {

using Conditions::BoolActivationRule;
using Conditions::ComparisonActivationRule;
using Conditions::ListConditionMatchType;

// A requirement listens to its sources between RegisterListeners and UnregisterListeners, and dispatches when one
// changes.
class ARequirement : public IRequirement {
public:
    Engine::Signal<>& StateChangedSignal() override { return _stateChangedSignal; }

protected:
    void DispatchStateChanged() { _stateChangedSignal.Dispatch(); }

private:
    Engine::Signal<> _stateChangedSignal;
};

// Something is so, or by its rule isn't.
//
//     void VipRequirement::RegisterListeners() { vip.Changed.AddListener({this,
//     &VipRequirement::DispatchStateChanged}); } void VipRequirement::UnregisterListeners() {
//     vip.Changed.RemoveListener({this, &VipRequirement::DispatchStateChanged}); } bool VipRequirement::GetValue()
//     const { return vip.IsActive(); }
class ABoolRequirement : public ARequirement {
public:
    static void Describe(Engine::TypeBuilder<ABoolRequirement>& type);
    RequirementState EvaluateState() const override {
        return RequirementState::Of(GetValue() == (_activationRule == BoolActivationRule::IsTrue));
    }

protected:
    virtual bool GetValue() const = 0;

    BoolActivationRule _activationRule = BoolActivationRule::IsTrue;
};

// A value of the game, on the left, compared with the one that opens. While there is none to be had it isn't met.
template <class T>
class AComparingRequirement : public ARequirement {
public:
    static void Describe(Engine::TypeBuilder<AComparingRequirement>& type) {
        type.template Field<&AComparingRequirement::_activationRule>();
        type.Saved("_ActivationRule", &AComparingRequirement::_activationRule);
    }
    RequirementState EvaluateState() const override {
        std::optional<T> value = TryGetValue();
        if (!value) return {};
        bool isMet =
            Conditions::ComparisonActivationRuleExtension::CompareValues<T>(_activationRule, *value, ActivationValue());
        return {isMet, GetRequirementProgress(isMet)};
    }
    ComparisonActivationRule ActivationRule() const { return _activationRule; }
    virtual T ActivationValue() const = 0;

protected:
    virtual std::optional<T> TryGetValue() const = 0;
    virtual float GetRequirementProgress(bool isMet) const { return RequirementState::Of(isMet).progress; }

    ComparisonActivationRule _activationRule = ComparisonActivationRule::GreaterOrEqualsTo;
};

template <class T>
class AConstComparingRequirement : public AComparingRequirement<T> {
public:
    static void Describe(Engine::TypeBuilder<AConstComparingRequirement>& type) {
        type.template Base<AComparingRequirement<T>>();
        type.template Field<&AConstComparingRequirement::_activationVal>();
        type.Saved("_ActivationVal", &AConstComparingRequirement::_activationVal);
    }
    T ActivationValue() const override { return _activationVal; }

protected:
    T _activationVal{};
};

using AIntRequirement = AConstComparingRequirement<int>;

}  // namespace Orvo::Unlockables
