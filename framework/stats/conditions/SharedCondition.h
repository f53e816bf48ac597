#pragma once

#include <memory>

#include "engine/objects/DataSheet.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/stats/conditions/CycleGuard.h"

namespace Orvo::Conditions {

// A condition in a data asset, so that several objects can share it.
class SharedConditionSO : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<SharedConditionSO>& type);

    std::unique_ptr<ICondition> Condition;

private:
    friend class SharedCondition;
    CycleGuard _guard;
};

// Refers to the condition in a SharedConditionSO. Doesn't hold if there is no condition.
class SharedCondition : public virtual ICondition {
public:
    static void Describe(Engine::TypeBuilder<SharedCondition>& type);
    explicit SharedCondition(SharedConditionSO* shared = nullptr) : _shared(shared) {}
    bool Evaluate() const override;

private:
    Engine::Ref<SharedConditionSO> _shared;
};

}  // namespace Orvo::Conditions
