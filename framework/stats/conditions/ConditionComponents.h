#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::Conditions {

// Its object is active only while the condition holds, which is looked at whenever the object is to become active.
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

// Switches its object off for good when the condition doesn't hold at its creation.
class AwakeConditionEnabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AwakeConditionEnabler>& type);

protected:
    void OnCreate() override;

private:
    std::unique_ptr<ICondition> _condition;
};

// Sets a toggle once, when it is created.
class AwakeConditionToggle : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AwakeConditionToggle>& type);

protected:
    void OnCreate() override;

private:
    std::unique_ptr<ICondition> _condition;
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

}  // namespace Orvo::Conditions
