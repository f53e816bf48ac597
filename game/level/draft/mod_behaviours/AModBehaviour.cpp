/*
 * Connects the data of battle rules with the hits and stats of a running level. A template with
 * filter settles which attackers and targets count and hands them to its subclass as one
 * HitFilter, from which the subclass builds the active instance. Initialize makes the instance
 * forward changes of its stats and registers its attack processor, and Terminate undoes both, so
 * subclasses that override them have to call the base version.
 */
#include "game/level/draft/mod_behaviours/AModBehaviour.h"

#include "engine/types/Type.h"
#include "game/level/fight/towers/TowerFilters.h"

namespace Entities::Level {

// The replacement goes into a local pointer, so the template stays unchanged and can generate
// further instances for other towers.
std::shared_ptr<IModBehaviourInstance> AModBehaviourTemplateWithFilter::GenerateInstance(IModBehaviourDefinition& definition,
                                                                                         std::shared_ptr<ITowerFilter> defaultFilter) const {
    std::shared_ptr<AAttackerFilter> attacker = _attackerFilter;
    if (defaultFilter && !TowerFilter()) attacker = std::make_shared<TowerAttackerFilter>(std::move(defaultFilter));
    return GenerateInstanceWithFilter(definition, {std::move(attacker), _targetFilter});
}

// A TowerAttackerFilter whose own TowerFilter is null also gives null, so GenerateInstance lets
// the default filter replace it.
std::shared_ptr<ITowerFilter> AModBehaviourTemplateWithFilter::TowerFilter() const {
    auto* towers = Engine::As<TowerAttackerFilter>(_attackerFilter.get());
    return towers ? towers->TowerFilter : nullptr;
}

bool AModBehaviourTemplateWithFilter::IsForDamageType(const DamageTypeDefinition& type) const {
    auto* types = Engine::As<DamageTypeAttackerFilter>(_attackerFilter.get());
    // A target filter could exclude some hits of the type, so a rule with one gives false.
    return types && !_targetFilter && Engine::Holds(types->AllowedDamageTypes, &type);
}

void AModBehaviourTemplateWithFilter::ConvertOldTowerFilter() {
    // An attacker filter that was loaded takes precedence. std::exchange empties the old field, so
    // the filter isn't kept in two places.
    if (_legacyTowerFilter && !_attackerFilter) _attackerFilter = std::make_shared<TowerAttackerFilter>(std::exchange(_legacyTowerFilter, nullptr));
}

// Asks a virtual method for the variables, so it has to run after the constructors, when the
// subclass and its stats exist.
void AModBehaviourInstance::Initialize() {
    for (auto* variable : GetAllModifiableVariables()) _subscriptions.Listen(variable->ValueChanged(), {&_stateUpdated, &Engine::Signal<>::Dispatch});
}

void AAttackProcessorBehaviourInstance::Initialize() {
    AModBehaviourInstance::Initialize();
    // ProcessorType and ProcessorPriority are virtual and would give the base values in a
    // constructor, so the processor is filled here, before it is registered.
    _attackProcessor.ProcessAction = {this, &AAttackProcessorBehaviourInstance::ProcessAttack};
    _attackProcessor.Type = ProcessorType();
    _attackProcessor.Priority = ProcessorPriority();
    _attackProcessor.Register();
}

void AAttackProcessorBehaviourInstance::Terminate() {
    AModBehaviourInstance::Terminate();
    _attackProcessor.Unregister();
}

void AAttackProcessorBehaviourInstanceWithFilter::Initialize() {
    AAttackProcessorBehaviourInstance::Initialize();
    ClearModifierFilters();
    for (const std::string& id : _filter.GetModifierFilterIDs()) AddModifierFilter(id);
}

void AAttackProcessorBehaviourInstanceWithFilter::Terminate() {
    AAttackProcessorBehaviourInstance::Terminate();
    ClearModifierFilters();
}

void ABaseModBehaviourTemplate::Describe(Engine::TypeBuilder<ABaseModBehaviourTemplate>& type) { type.Field<&ABaseModBehaviourTemplate::_visual>(); }

void AModBehaviourTemplateWithFilter::Describe(Engine::TypeBuilder<AModBehaviourTemplateWithFilter>& type) {
    type.Base<ABaseModBehaviourTemplate>();
    type.Field<&AModBehaviourTemplateWithFilter::_legacyTowerFilter>().FormerName("towerFilter");
    type.Fields<&AModBehaviourTemplateWithFilter::_attackerFilter, &AModBehaviourTemplateWithFilter::_targetFilter>();
    type.AfterLoad(&AModBehaviourTemplateWithFilter::ConvertOldTowerFilter);
}

// A rule that is defined in its own asset.
class ModBehaviourDefinition : public Orvo::Saving::SavedDefinition, public IModBehaviourDefinition {
public:
    static void Describe(Engine::TypeBuilder<ModBehaviourDefinition>& type) {
        type.Base<SavedDefinition>().Field("template", &ModBehaviourDefinition::_template);
    }
    const std::string& UniqueID() const override { return SavedDefinition::UniqueID(); }
    std::shared_ptr<IModBehaviourInstance> GenerateBehaviourInstance() { return _template ? _template->GenerateInstance(*this) : nullptr; }

private:
    std::shared_ptr<IModBehaviourTemplate> _template;
};

}  // namespace Entities::Level
