#pragma once

#include <memory>

#include "engine/callbacks/Listeners.h"
#include "engine/types/TypeFwd.h"
#include "framework/core/definitions/ICondition.h"

namespace Orvo::Conditions {

// A designers' condition that code can put further tests in front of for a while.
class ConditionEvaluator {
public:
    // Says no by setting the flag to false.
    using EvaluateCondition = Engine::Action<bool&>;

    static void Describe(Engine::TypeBuilder<ConditionEvaluator>& type);
    explicit ConditionEvaluator(std::unique_ptr<ICondition> condition = nullptr, bool defaultValue = false)
        : _defaultValue(defaultValue), _condition(std::move(condition)) {}

    // The default where there is no condition, and when something throws.
    bool Evaluate() const;
    void RegisterCondition(EvaluateCondition test) { _temporaryConditions.push_back(std::move(test)); }
    void UnregisterCondition(const EvaluateCondition& test);

private:
    bool DoTemporaryConditionsPass() const;

    bool _defaultValue;
    std::unique_ptr<ICondition> _condition;
    std::vector<EvaluateCondition> _temporaryConditions;
};

}  // namespace Orvo::Conditions
