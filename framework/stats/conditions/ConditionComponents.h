#pragma once

#include "framework/core/definitions/ICondition.h"

namespace Orvo::Conditions {

// Keeps its object inactive while the condition doesn't hold. The condition is evaluated only when the object is activated.
class ConditionalDisabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ConditionalDisabler>& type);

    std::unique_ptr<ICondition> EnabledIfTrue;

protected:
    void OnEnable() override { UpdateActive(); }
    void OnStart() override { UpdateActive(); }

private:
    void UpdateActive();
};

// Deactivates its object permanently if the condition doesn't hold when the object is created.
class AwakeConditionEnabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AwakeConditionEnabler>& type);

protected:
    void OnCreate() override;

private:
    std::unique_ptr<ICondition> _condition;
};

}  // namespace Orvo::Conditions
