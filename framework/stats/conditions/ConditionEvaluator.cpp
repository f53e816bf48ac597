/*
 * Evaluates a condition from content together with tests that code has added. The added tests run
 * first, and the condition is asked only if they all pass. Exceptions from either step end in the
 * default value.
 */
#include "framework/stats/conditions/ConditionEvaluator.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Conditions {

bool ConditionEvaluator::Evaluate() const {
    try {
        // A failed test gives false even if the default value is true.
        if (!DoTemporaryConditionsPass()) return false;
        return _condition ? _condition->Evaluate() : _defaultValue;
    } catch (const std::exception& error) {
        Debug::LogError("Evaluation of condition failed, returning default value!");
        Debug::LogException(error);
        return _defaultValue;
    }
}

bool ConditionEvaluator::DoTemporaryConditionsPass() const {
    auto passes = [](const EvaluateCondition& test) {
        // The flag starts as true, so a test that doesn't touch it passes.
        bool result = true;
        test(result);
        return result;
    };
    // The loop runs over a copy, so a test may register or unregister tests without invalidating
    // the iterators.
    return std::ranges::all_of(std::vector(_temporaryConditions), passes);
}

void ConditionEvaluator::UnregisterCondition(const EvaluateCondition& test) {
    auto found = std::ranges::find(_temporaryConditions, test);
    // Removes one entry only. A test that was registered twice stays active once.
    if (found != _temporaryConditions.end()) _temporaryConditions.erase(found);
}

void ConditionEvaluator::Describe(Engine::TypeBuilder<ConditionEvaluator>& type) {
    type.Fields<&ConditionEvaluator::_defaultValue, &ConditionEvaluator::_condition>();
}

}  // namespace Orvo::Conditions
