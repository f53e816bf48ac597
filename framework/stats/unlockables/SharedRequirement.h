#pragma once

#include <memory>
#include <unordered_set>

#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/conditions/CycleGuard.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Orvo::Unlockables {

// A requirement in a data asset, so that several objects can share it. It listens for changes while at least one object uses it.
class SharedRequirementDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<SharedRequirementDefinition>& type);

    IRequirement* Requirement() const { return _requirement.get(); }
    void SetRequirement(std::unique_ptr<IRequirement> requirement) { _requirement = std::move(requirement); }

    void RegisterListeners(const Engine::Tracked& caller);
    void UnregisterListeners(const Engine::Tracked& caller);
    // Returns the signal for changes of the requirement. Returns null if there is no requirement, or if it refers back to this definition.
    Engine::Signal<>* StateChangedSignal();
    RequirementState EvaluateState();

protected:
    void PlayModeStarted() override { _registeredCallers.clear(); }

private:
    std::unique_ptr<IRequirement> _requirement;  // used by all objects that refer to this sheet
    std::unordered_set<Engine::ObjectId> _registeredCallers;
    Conditions::CycleGuard _evaluating;
    Conditions::CycleGuard _registering{1};
    Conditions::CycleGuard _findingSignal{1};
};

class SharedRequirementDefinitionsTranslator
    : public Saving::DefinitionsTranslator<SharedRequirementDefinition, SharedRequirementDefinitionsTranslator> {};

// Refers to the requirement of a definition. Not met if there is none.
class SharedRequirement : public IRequirement {
public:
    static void Describe(Engine::TypeBuilder<SharedRequirement>& type);
    explicit SharedRequirement(SharedRequirementDefinition* definition = nullptr) : _requirementDefinition(definition) {}

    SharedRequirementDefinition* RequirementDefinition() const { return _requirementDefinition.Get(); }
    Engine::Signal<>& StateChangedSignal() override;
    void RegisterListeners() override;
    void UnregisterListeners() override;
    RequirementState EvaluateState() const override;

private:
    bool HasRequirement() const { return _requirementDefinition && _requirementDefinition->Requirement(); }

    Engine::Ref<SharedRequirementDefinition> _requirementDefinition;  // the requirement
    Engine::Signal<> _silentSignal;                                   // returned if there is no requirement to observe
};

}  // namespace Orvo::Unlockables
