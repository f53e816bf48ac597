#pragma once

#include <memory>
#include <vector>

#include "framework/stats/conditions/CycleGuard.h"
#include "framework/stats/unlockables/ARequirement.h"

namespace Orvo::Unlockables {

// Combines several requirements. If _matchType is All, all of them must be met. If it is Any, at least one of them must be met. Notifies its
// followers whenever one of the requirements changes.
class CompoundRequirement : public ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<CompoundRequirement>& type);
    CompoundRequirement() = default;
    explicit CompoundRequirement(std::vector<std::unique_ptr<IRequirement>> requirements,
                                 ListConditionMatchType matchType = ListConditionMatchType::All)
        : _matchType(matchType), _requirements(std::move(requirements)) {}

    const std::vector<std::unique_ptr<IRequirement>>& Requirements() const { return _requirements; }
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    void OnEntryChanged();

    ListConditionMatchType _matchType = ListConditionMatchType::All;  // whether all or any of the requirements must be met
    std::vector<std::unique_ptr<IRequirement>> _requirements;         // the requirements to combine
    Conditions::CycleGuard _guard;
};

// Always met, or never if its rule is IsFalse.
class ConstantBooleanRequirement : public ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<ConstantBooleanRequirement>& type);
    explicit ConstantBooleanRequirement(BoolActivationRule rule = BoolActivationRule::IsTrue) { _activationRule = rule; }

protected:
    bool GetValue() const override { return true; }
};

// Uses a condition as a requirement. It never notifies of changes, because conditions don't either.
class ConditionAsRequirement : public ARequirement {
public:
    static void Describe(Engine::TypeBuilder<ConditionAsRequirement>& type);
    explicit ConditionAsRequirement(std::unique_ptr<Conditions::ICondition> condition = nullptr) : _condition(std::move(condition)) {}
    RequirementState EvaluateState() const override;

private:
    std::unique_ptr<Conditions::ICondition> _condition;
};

}  // namespace Orvo::Unlockables
