#pragma once

#include <span>

#include "framework/stats/conditions/ABoolCondition.h"

namespace Orvo::Conditions {

// Applies a test to all entries of a list. If _matchType is All, the condition holds if all entries pass the test. If it is Any, at least one entry
// must pass.
template <class T>
class ACompoundCondition : public ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<ACompoundCondition>& type) {
        type.template Base<ABoolCondition>();
        type.template Field<&ACompoundCondition::_matchType>().FormerName("operator");
        type.Saved("Op", &ACompoundCondition::_matchType).FormerName("operator");
    }

protected:
    bool GetValue() const override {
        return Matches(_matchType, EvaluationCollection(), [this](const T& entry) { return EvaluationMethod(entry); });
    }
    virtual std::span<const T> EvaluationCollection() const = 0;
    virtual bool EvaluationMethod(const T& entry) const = 0;

    ListConditionMatchType _matchType = ListConditionMatchType::All;
};

}  // namespace Orvo::Conditions
