#pragma once

#include <cstdint>
#include <optional>

#include "engine/Fwd.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/stats/conditions/ActivationRules.h"

namespace Orvo::Conditions {

// Compares the current value of something in the game with the activation value, for example "current value > activation value". Doesn't hold if the
// current value isn't available.
template <class T>
class AComparingCondition : public virtual ICondition {
public:
    static void Describe(Engine::TypeBuilder<AComparingCondition>& type) {
        type.template Field<&AComparingCondition::_activationRule>();
        type.template Saved<&AComparingCondition::_activationRule>().FormerName("_ActivationRule");
    }
    bool Evaluate() const override {
        std::optional<T> value = TryGetValue();
        return value && ComparisonActivationRuleExtension::Allows(_activationRule, Compare(*value, ActivationValue()));
    }

protected:
    virtual std::optional<T> TryGetValue() const = 0;
    virtual T ActivationValue() const = 0;
    // Override this function to compare values in another order than that of their type.
    virtual std::partial_ordering Compare(const T& value, const T& activationValue) const { return value <=> activationValue; }

    ComparisonActivationRule _activationRule = ComparisonActivationRule::GreaterOrEqualsTo;  // how the value is compared with activationVal
};

// The base of conditions whose activation value is set by designers:
//
//     class PlaytimeCondition : public AIntCondition {
//         std::optional<int> TryGetValue() const override { return ...; }
//     };
template <class T>
class AConstComparingCondition : public AComparingCondition<T> {
public:
    static void Describe(Engine::TypeBuilder<AConstComparingCondition>& type) {
        type.template Base<AComparingCondition<T>>();
        type.template Field<&AConstComparingCondition::_activationVal>();
        type.template Saved<&AConstComparingCondition::_activationVal>().FormerName("_ActivationVal");
    }

protected:
    T ActivationValue() const override { return _activationVal; }

    T _activationVal{};  // the value with which the current one is compared
};

using AIntCondition = AConstComparingCondition<int>;
using ALongCondition = AConstComparingCondition<std::int64_t>;
using AFloatCondition = AConstComparingCondition<float>;

}  // namespace Orvo::Conditions
