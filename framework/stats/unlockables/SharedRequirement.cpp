/*
 * Lets many SharedRequirement objects use the one requirement that a definition owns. Each call
 * goes from the reference to the definition and from there to the requirement. The definition
 * keeps the IDs of its registered callers, so that the requirement listens once for all of them.
 * Cycle guards surround these calls, because the requirement can lead back to the same definition.
 */
#include "framework/stats/unlockables/SharedRequirement.h"

#include "engine/types/Type.h"

namespace Orvo::Unlockables {

void SharedRequirementDefinition::RegisterListeners(const Engine::Tracked& caller) {
    if (!_requirement) return;
    _registering.Run(Name(), [&] {
        // Must be checked before the insertion, which makes the set non-empty. If A and then B
        // register, only A starts the listeners. Registering A twice leaves one entry, so a single
        // UnregisterListeners removes it.
        if (_registeredCallers.empty()) _requirement->RegisterListeners();
        _registeredCallers.insert(caller.Id());
    });
}

void SharedRequirementDefinition::UnregisterListeners(const Engine::Tracked& caller) {
    if (!_requirement) return;
    _registering.Run(Name(), [&] {
        _registeredCallers.erase(caller.Id());
        // Checked after the removal, so that the last caller to leave stops the listeners.
        if (_registeredCallers.empty()) _requirement->UnregisterListeners();
    });
}

Engine::Signal<>* SharedRequirementDefinition::StateChangedSignal() {
    if (!_requirement) return nullptr;
    return _findingSignal.Run(Name(), [this] { return &_requirement->StateChangedSignal(); });
}

// Needs a requirement. SharedRequirement::EvaluateState makes sure of that with HasRequirement.
RequirementState SharedRequirementDefinition::EvaluateState() {
    return _evaluating.Run(Name(), [this] { return _requirement->EvaluateState(); });
}

Engine::Signal<>& SharedRequirement::StateChangedSignal() {
    Engine::Signal<>* signal = HasRequirement() ? _requirementDefinition->StateChangedSignal() : nullptr;
    // The signal is also null if the search for it came back to the same definition. Followers
    // then get a signal that is never dispatched here.
    return signal ? *signal : _silentSignal;
}

void SharedRequirement::RegisterListeners() {
    if (HasRequirement()) _requirementDefinition->RegisterListeners(*this);
}

void SharedRequirement::UnregisterListeners() {
    if (HasRequirement()) _requirementDefinition->UnregisterListeners(*this);
}

RequirementState SharedRequirement::EvaluateState() const { return HasRequirement() ? _requirementDefinition->EvaluateState() : RequirementState(); }

void SharedRequirementDefinition::Describe(Engine::TypeBuilder<SharedRequirementDefinition>& type) {
    type.Name("Orvo.Unlockables.Requirements.SharedRequirementDefinition").Base<SavedDefinition>();
    type.BothCapitalized<&SharedRequirementDefinition::_requirement>().field.Needed("Requirement missing!");
}

void SharedRequirement::Describe(Engine::TypeBuilder<SharedRequirement>& type) {
    type.Name("Orvo.Unlockables.Requirements.SharedRequirement");
    type.Field("definition", &SharedRequirement::_requirementDefinition).FormerName("requirementDefinition").Needed("Requirement missing!");
    type.Saved("Def", &SharedRequirement::_requirementDefinition);
}
static const Engine::Described<SharedRequirementDefinitionsTranslator> described;

}  // namespace Orvo::Unlockables
