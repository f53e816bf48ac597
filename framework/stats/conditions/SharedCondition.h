#pragma once

#include <memory>

#include "engine/objects/DataSheet.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/stats/conditions/CircleGuard.h"

namespace Orvo::Conditions {

// One condition for many owners.
class SharedConditionSO : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<SharedConditionSO>& type);

    std::unique_ptr<ICondition> Condition;

private:
    friend class SharedCondition;
    CircleGuard _guard;
};

// Stands for the condition of a data sheet. Without one it doesn't hold.
class SharedCondition : public virtual ICondition {
public:
    static void Describe(Engine::TypeBuilder<SharedCondition>& type);
    explicit SharedCondition(SharedConditionSO* shared = nullptr) : _shared(shared) {}
    bool Evaluate() const override;

private:
    Engine::Ref<SharedConditionSO> _shared;
};

}  // namespace Orvo::Conditions
