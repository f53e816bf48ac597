/*
 * Builds requirements out of other requirements, out of conditions and out of a constant. A
 * compound follows its entries and passes each of their changes on to its own followers, but
 * computes its value anew from the entries whenever it is asked. The adapters for conditions only
 * translate the result of a condition into a RequirementState. They send no notifications, so
 * whoever uses them must evaluate them again to see a change.
 */
#include "framework/stats/unlockables/Requirements.h"

#include "engine/types/Type.h"
#include "framework/stats/conditions/CompoundCondition.h"

namespace Orvo::Unlockables {

namespace ConditionExtensions = Conditions::ConditionExtensions;

void CompoundRequirement::RegisterListeners() {
    for (const auto& requirement : _requirements) {
        // Empty entries in the list are skipped here, since there is nothing to follow.
        if (requirement) requirement->AddFollower({this, &CompoundRequirement::OnEntryChanged}, _sources);
    }
}

// Needs _guard, because shared requirements can refer to each other, so that this requirement observes itself.
void CompoundRequirement::OnEntryChanged() {
    // Dispatches without comparing values. Followers are therefore also told when an entry changes
    // but the combined result stays the same, for example when one of two unmet entries of an All
    // list becomes met.
    _guard.Run("A compound requirement", [this] { DispatchStateChanged(); });
}

bool CompoundRequirement::GetValue() const {
    return Conditions::Matches(_matchType, _requirements, [](const auto& requirement) { return requirement->Evaluate(); });
}

RequirementState ConditionAsRequirement::EvaluateState() const { return RequirementState::Of(ConditionExtensions::TryEvaluate(_condition)); }
// Uses several conditions as a requirement.
class CompoundConditionAsRequirement : public Conditions::CompoundCondition, public IRequirement {
public:
    static void Describe(Engine::TypeBuilder<CompoundConditionAsRequirement>& type) {
        type.Name("Orvo.Unlockables.Requirements.CompoundConditionAsRequirement").SaveName("CondRequirement").Base<CompoundCondition>();
    }
    using CompoundCondition::CompoundCondition;
    // Nothing in this class dispatches the signal. It exists because the interface must return a
    // reference.
    Engine::Signal<>& StateChangedSignal() override { return _stateChangedSignal; }
    void RegisterListeners() override {}
    void UnregisterListeners() override {}
    // Both base classes have an Evaluate, and this override serves both. The qualified name is
    // needed, because a plain Evaluate() would call this method again without end.
    bool Evaluate() const override { return CompoundCondition::Evaluate(); }
    RequirementState EvaluateState() const override { return RequirementState::Of(Evaluate()); }

private:
    Engine::Signal<> _stateChangedSignal;
};

void CompoundRequirement::Describe(Engine::TypeBuilder<CompoundRequirement>& type) {
    type.Name("Orvo.Unlockables.Requirements.CompoundRequirement").SaveName("CompoundRequirement").Base<ABoolRequirement>();
    type.Field<&CompoundRequirement::_matchType>().FormerName("operator");
    type.Field<&CompoundRequirement::_requirements>();
    type.Saved("Op", &CompoundRequirement::_matchType).FormerName("operator");
    type.Saved("Conds", &CompoundRequirement::_requirements).Replace();
    type.Check([](const CompoundRequirement& compound) {
        // Only Any with an empty list is reported. All with an empty list passes the check.
        const bool isNever = compound._matchType == Conditions::ListConditionMatchType::Any && compound._requirements.empty();
        return isNever ? "This is never met, because Any needs at least one requirement. Add one." : "";
    });
}

void ConstantBooleanRequirement::Describe(Engine::TypeBuilder<ConstantBooleanRequirement>& type) {
    type.Name("Orvo.Unlockables.Requirements.ConstantBooleanRequirement").SaveName("ConstantBooleanRequirement").Base<ABoolRequirement>();
}

void ConditionAsRequirement::Describe(Engine::TypeBuilder<ConditionAsRequirement>& type) {
    type.Name("Orvo.Unlockables.Requirements.ConditionAsRequirement").SaveName("CondAsRequirement");
    type.Field<&ConditionAsRequirement::_condition>();
    type.Saved("cond", &ConditionAsRequirement::_condition);
}

}  // namespace Orvo::Unlockables
