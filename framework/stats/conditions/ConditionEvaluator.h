#pragma once

#include <memory>

#include "engine/Fwd.h"
#include "engine/callbacks/Listeners.h"
#include "framework/core/definitions/ICondition.h"

namespace Orvo::Conditions {

// A condition from content, to which code can temporarily add further tests.
class ConditionEvaluator {
public:
    // A test that code adds. The test receives a flag, and fails if it sets this flag to false.
    using EvaluateCondition = Engine::Action<bool&>;

    static void Describe(Engine::TypeBuilder<ConditionEvaluator>& type);
    explicit ConditionEvaluator(std::unique_ptr<ICondition> condition = nullptr, bool defaultValue = false)
        : _defaultValue(defaultValue), _condition(std::move(condition)) {}

    // Returns false if an added test fails. Otherwise returns whether the condition holds. Returns the default value if there is no condition or if
    // an exception is thrown.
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
