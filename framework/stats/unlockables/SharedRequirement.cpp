#include "framework/stats/unlockables/SharedRequirement.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"

namespace Orvo::Unlockables {

void SharedRequirementDefinition::RegisterListeners(const Engine::Tracked& caller) {
    if (!_requirement) return Debug::LogError("Requirement missing!", this);
    _registering.Run(Name(), [&] {
        if (_registeredCallers.empty()) _requirement->RegisterListeners();
        _registeredCallers.insert(caller.Id());
    });
}

void SharedRequirementDefinition::UnregisterListeners(const Engine::Tracked& caller) {
    if (!_requirement) return Debug::LogError("Requirement missing!", this);
    _registering.Run(Name(), [&] {
        _registeredCallers.erase(caller.Id());
        if (_registeredCallers.empty()) _requirement->UnregisterListeners();
    });
}

Engine::Signal<>* SharedRequirementDefinition::StateChangedSignal() {
    if (!_requirement) return nullptr;
    return _findingSignal.Run(Name(), [this] { return &_requirement->StateChangedSignal(); });
}

RequirementState SharedRequirementDefinition::EvaluateState() {
    return _evaluating.Run(Name(), [this] { return _requirement->EvaluateState(); });
}

Engine::Signal<>& SharedRequirement::StateChangedSignal() {
    if (!HasRequirement()) {
        std::string_view name = _requirementDefinition ? std::string_view(_requirementDefinition->Name()) : "null";
        Debug::LogError(fmt::format("{}Requirement missing in SharedRequirementDefinition '{}'!", Core::Log::I(this), name));
        return _silentSignal;
    }
    Engine::Signal<>* signal = _requirementDefinition->StateChangedSignal();
    return signal ? *signal : _silentSignal;
}

void SharedRequirement::RegisterListeners() {
    if (HasRequirement()) _requirementDefinition->RegisterListeners(*this);
}

void SharedRequirement::UnregisterListeners() {
    if (HasRequirement()) _requirementDefinition->UnregisterListeners(*this);
}

RequirementState SharedRequirement::EvaluateState() const {
    if (HasRequirement()) return _requirementDefinition->EvaluateState();
    Debug::LogError("Requirement missing!", this);
    return {};
}

void SharedRequirementDefinition::Describe(Engine::TypeBuilder<SharedRequirementDefinition>& type) {
    type.Name("Orvo.Unlockables.Requirements.SharedRequirementDefinition").Base<SavedDefinition>();
    type.Field<&SharedRequirementDefinition::_requirement>();
    type.Saved("Requirement", &SharedRequirementDefinition::_requirement);
}

void SharedRequirement::Describe(Engine::TypeBuilder<SharedRequirement>& type) {
    type.Name("Orvo.Unlockables.Requirements.SharedRequirement");
    type.Field("definition", &SharedRequirement::_requirementDefinition).FormerName("requirementDefinition");
    type.Saved("Def", &SharedRequirement::_requirementDefinition);
}
static const Engine::Described<SharedRequirementDefinitionsTranslator> described;

}  // namespace Orvo::Unlockables
