/*
 * Builds a condition from a list of other conditions that it owns, and describes how its data is
 * stored and checked. The base class gets the list through EvaluationCollection and the result of
 * a single member through EvaluationMethod.
 */
#include "framework/stats/conditions/CompoundCondition.h"

#include "engine/types/Type.h"

namespace Orvo::Conditions {

CompoundCondition::CompoundCondition(std::vector<std::unique_ptr<ICondition>> conditions, ListConditionMatchType matchType)
    : _conditions(std::move(conditions)) {
    // The base class declares this member, so the initializer list above can't set it.
    _matchType = matchType;
}

void CompoundCondition::Describe(Engine::TypeBuilder<CompoundCondition>& type) {
    type.SaveName("CompoundCondition").Base<ACompoundCondition<std::unique_ptr<ICondition>>>();
    type.Field<&CompoundCondition::_conditions>();
    type.Saved("Conds", &CompoundCondition::_conditions).FormerName("conditions").Replace();
    type.Check([](const CompoundCondition& compound) {
        // An empty list is reported only for Any. With All, no member can fail.
        const bool isNever = compound._matchType == ListConditionMatchType::Any && compound._conditions.empty();
        return isNever ? "This is never true, because Any needs at least one condition. Add one." : "";
    });
}

void ConstantBooleanCondition::Describe(Engine::TypeBuilder<ConstantBooleanCondition>& type) {
    type.SaveName("ConstantBooleanCondition").FormerName("SimpleCondition").Base<ABoolCondition>();
}

}  // namespace Orvo::Conditions
