#pragma once

#include <memory>
#include <unordered_set>

#include "framework/saving/DefinitionsTranslator.h"
#include "framework/stats/conditions/CircleGuard.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Orvo::Unlockables {

// One requirement for many users. It listens to its sources from the first user to the last.
class SharedRequirementDefinition : public Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<SharedRequirementDefinition>& type);

    IRequirement* Requirement() const { return _requirement.get(); }
    void SetRequirement(std::unique_ptr<IRequirement> requirement) { _requirement = std::move(requirement); }

    void RegisterListeners(const Engine::Tracked& caller);
    void UnregisterListeners(const Engine::Tracked& caller);
    // None without a requirement, and where that leads back to here.
    Engine::Signal<>* StateChangedSignal();
    RequirementState EvaluateState();

protected:
    void PlayModeStarted() override { _registeredCallers.clear(); }

private:
    std::unique_ptr<IRequirement> _requirement;
    std::unordered_set<Engine::ObjectId> _registeredCallers;
    Conditions::CircleGuard _evaluating;
    Conditions::CircleGuard _registering{1};
    Conditions::CircleGuard _findingSignal{1};
};

class SharedRequirementDefinitionsTranslator
    : public Saving::DefinitionsTranslator<SharedRequirementDefinition, SharedRequirementDefinitionsTranslator> {};

// Stands for the requirement of a definition. Without one it isn't met.
class SharedRequirement : public IRequirement {
public:
    static void Describe(Engine::TypeBuilder<SharedRequirement>& type);
    explicit SharedRequirement(SharedRequirementDefinition* definition = nullptr)
        : _requirementDefinition(definition) {}

    SharedRequirementDefinition* RequirementDefinition() const { return _requirementDefinition.Get(); }
    Engine::Signal<>& StateChangedSignal() override;
    void RegisterListeners() override;
    void UnregisterListeners() override;
    RequirementState EvaluateState() const override;

private:
    bool HasRequirement() const { return _requirementDefinition && _requirementDefinition->Requirement(); }

    Engine::Ref<SharedRequirementDefinition> _requirementDefinition;
    Engine::Signal<> _silentSignal;  // for those who listen while there is nothing to listen to
};

}  // namespace Orvo::Unlockables
