#pragma once

#include <unordered_map>

#include "framework/stats/attributes/AttributeFields.h"
#include "framework/stats/modifiers/IModifierReceiver.h"
#include "framework/stats/modifiers/ModifiableVariable.h"

namespace Orvo::Attributes {

// The tags that constraints of modifiers check (see IModifierReceiverFilter). All attributes of an object share one list.
using ModifierFilters = std::shared_ptr<std::vector<std::string>>;

// An attribute as a stat that modifiers can change. Its destructor removes it from the ModifierManager.
class IAttributeInstance : public Engine::Tracked, public Modifiers::IModifierReceiverFilter {
public:
    virtual AttributeDefinition* Attribute() const = 0;
    virtual AttributeValue ObjectValue() const = 0;
    virtual void MultiplyBaseValue(float multiplier) = 0;
};

// Stores one attribute and its current value. TVariable is a FloatModifiableVariable or an IntModifiableVariable.
template <class TVariable>
class AttributeInstance final : public IAttributeInstance {
public:
    using T = typename TVariable::Value;

    AttributeInstance(AttributeDefinition* attribute, T baseValue, ModifierFilters filters)
        : _filters(std::move(filters)), _attribute(attribute), _modifiableVariable(baseValue) {}
    ~AttributeInstance() override;

    T BaseValue() const { return _modifiableVariable.BaseValue(); }
    T Value() const { return _modifiableVariable.CurrentValue(); }
    TVariable& ModifiableVariable() { return _modifiableVariable; }

    AttributeDefinition* Attribute() const override { return _attribute.Get(); }
    AttributeValue ObjectValue() const override { return Value(); }
    void MultiplyBaseValue(float multiplier) override;
    std::vector<std::string>& ModifierFiltersList() override { return *_filters; }
    std::vector<Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {&_modifiableVariable}; }

private:
    ModifierFilters _filters;
    Engine::Ref<AttributeDefinition> _attribute;
    TVariable _modifiableVariable;
};

// A copy of all values at one moment.
class AttributeValuesSnapshot : public IAttributeValuesProvider {
public:
    using Values = std::unordered_map<Engine::Ref<const AttributeDefinition>, AttributeValue>;
    explicit AttributeValuesSnapshot(Values values) : _values(std::move(values)) {}

private:
    std::optional<AttributeValue> Find(const AttributeDefinition& definition) const override;

    Values _values;
};

// The attributes of an object at its level, as stats that modifiers can change.
class RuntimeAttributeSet : public IAttributeValuesProvider {
public:
    explicit RuntimeAttributeSet(ModifierFilters filters = std::make_shared<std::vector<std::string>>()) : _filters(std::move(filters)) {}

    // Add attributes with their values at `level`. If the set already has an attribute, it is replaced and loses its multipliers and modifiers.
    void SetAttributeValues(const AttributeSet::Fields& fields, int level);
    void SetAttributeValue(const IAttributeField* field, int level);
    // Multiply the base values of attributes. Multipliers for attributes that aren't in this set are ignored.
    void ApplyMultiplier(const AttributeMultiplier& multiplier);
    void ApplyMultipliers(std::span<const AttributeMultiplier> multipliers);
    AttributeValuesSnapshot GetAttributeValuesSnapshot() const;

private:
    std::optional<AttributeValue> Find(const AttributeDefinition& definition) const override;
    std::string NameOfType(const AttributeValue& value) const override;

    ModifierFilters _filters;
    std::unordered_map<Engine::Ref<const AttributeDefinition>, std::unique_ptr<IAttributeInstance>> _instances;
};

}  // namespace Orvo::Attributes
