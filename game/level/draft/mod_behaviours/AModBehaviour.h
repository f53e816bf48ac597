#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/stats/modifiers/ModifiableVariable.h"
#include "game/level/draft/mod_behaviours/ModBehaviourFilters.h"
#include "game/level/fight/hit_modifiers/Attack.h"

namespace Entities::Level {

// Base of all mod behaviours: special rules of a battle that designers define in data. If an upgrade of a tower adds a rule, it replaces the tower's
// earlier rules of the same type. Subclasses can change this in IsConflictingWith.
class ABaseModBehaviourTemplate : public IModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<ABaseModBehaviourTemplate>& type);
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisuals() const override { return {&_visual}; }
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override { return typeid(*this) == typeid(other); }

private:
    Orvo::VisualPresets::VisualPresetDefinedBundle _visual;  // the texts and icon of the rule, if windows show it
};

// Base of rules about hits. Designers define the attackers and targets that a rule applies to.
class AModBehaviourTemplateWithFilter : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<AModBehaviourTemplateWithFilter>& type);
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> defaultFilter = nullptr) const final;
    // Returns the towers that attackerFilter names, or null if it isn't a filter for towers.
    std::shared_ptr<ITowerFilter> TowerFilter() const;
    // Returns whether the rule is for certain damage types, and affects all hits of this one.
    bool IsForDamageType(const DamageTypeDefinition& type) const;

protected:
    virtual std::shared_ptr<IModBehaviourInstance> GenerateInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter) const = 0;

private:
    void ConvertOldTowerFilter();

    std::shared_ptr<ITowerFilter> _legacyTowerFilter;  // read from older data, and then converted to attackerFilter
    // The rule only affects hits of these attackers. If the filter names no towers and the rule belongs to a tower or its upgrade, this tower
    // replaces the filter.
    std::shared_ptr<AAttackerFilter> _attackerFilter;
    std::shared_ptr<ATargetFilter> _targetFilter;  // only affects hits on these targets; all if null
};

// Base of all active rules. Stores the rule's definition and notifies when the rule's stats change.
class AModBehaviourInstance : public IModBehaviourInstance {
public:
    explicit AModBehaviourInstance(IModBehaviourDefinition& definition) : _definition(&definition) {}
    IModBehaviourDefinition* Definition() const override { return _definition.Get(); }
    Engine::Signal<>& StateUpdated() override { return _stateUpdated; }
    void Initialize() override;
    void Terminate() override { _subscriptions.End(); }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {}; }

protected:
    Engine::Subscriptions _subscriptions;  // subscriptions to events; they end when the rule is terminated

private:
    Engine::Ref<IModBehaviourDefinition> _definition;
    Engine::Signal<> _stateUpdated;
};

// Processes every hit of the level.
class AAttackProcessorBehaviourInstance : public AModBehaviourInstance {
public:
    using AModBehaviourInstance::AModBehaviourInstance;
    void Initialize() override;
    void Terminate() override;

protected:
    virtual AttackProcessorType ProcessorType() const { return AttackProcessorType::PreHit; }
    virtual int ProcessorPriority() const { return 0; }
    virtual void ProcessAttack(AttackProcessingData& hit) = 0;

private:
    AttackProcessor _attackProcessor;
};

// Processes only hits that pass the filter. A bonus for certain towers only changes the stats of this rule if the filter names these towers.
class AAttackProcessorBehaviourInstanceWithFilter : public AAttackProcessorBehaviourInstance, public Orvo::Modifiers::IModifierReceiverFilter {
public:
    AAttackProcessorBehaviourInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter)
        : AAttackProcessorBehaviourInstance(definition), _filter(std::move(filter)) {}
    void Initialize() override;
    void Terminate() override;
    std::vector<std::string>& ModifierFiltersList() override { return _modifierFilters; }

protected:
    void ProcessAttack(AttackProcessingData& hit) final {
        if (_filter.Check(hit)) ProcessFilteredAttack(hit);
    }
    virtual void ProcessFilteredAttack(AttackProcessingData& hit) = 0;

private:
    HitFilter _filter;
    std::vector<std::string> _modifierFilters;
};

}  // namespace Entities::Level
