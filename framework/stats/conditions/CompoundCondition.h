#pragma once

#include <memory>
#include <vector>

#include "framework/stats/conditions/ACompoundCondition.h"

namespace Orvo::Conditions {

// Combines several conditions. If the match type is All, all of them must hold. If it is Any, at least one of them must hold.
class CompoundCondition : public ACompoundCondition<std::unique_ptr<ICondition>> {
public:
    static void Describe(Engine::TypeBuilder<CompoundCondition>& type);
    CompoundCondition() = default;
    explicit CompoundCondition(std::vector<std::unique_ptr<ICondition>> conditions, ListConditionMatchType matchType = ListConditionMatchType::All);

protected:
    std::span<const std::unique_ptr<ICondition>> EvaluationCollection() const override { return _conditions; }
    bool EvaluationMethod(const std::unique_ptr<ICondition>& condition) const override { return condition->Evaluate(); }

private:
    std::vector<std::unique_ptr<ICondition>> _conditions;  // the conditions to combine
};

// Always holds, or never if its rule is IsFalse.
class ConstantBooleanCondition : public ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<ConstantBooleanCondition>& type);
    explicit ConstantBooleanCondition(BoolActivationRule rule = BoolActivationRule::IsTrue) { _activationRule = rule; }

protected:
    bool GetValue() const override { return true; }
};

}  // namespace Orvo::Conditions
