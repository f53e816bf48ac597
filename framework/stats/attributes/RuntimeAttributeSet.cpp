/*
 * Turns the fields of designers into live stats, with one instance per definition that holds a
 * base value and a current value. Values have to be set before multipliers are applied, because
 * setting an attribute again builds a new instance. Lookups and snapshots both read the current
 * value, and all instances of a set share its filter list.
 */
#include "framework/stats/attributes/RuntimeAttributeSet.h"

#include "framework/core/game/AGame.h"
#include "framework/core/numbers/Operator.h"
#include "framework/stats/modifiers/ModifierManager.h"

namespace Orvo::Attributes {

template <class TVariable>
AttributeInstance<TVariable>::~AttributeInstance() {
    // The service can be null, so it is checked. Otherwise the receiver is removed while its
    // variable still exists.
    if (auto* manager = Core::AGame::Service<Modifiers::ModifierManager>()) manager->RemoveReceiver(*this);
}

template <class TVariable>
void AttributeInstance<TVariable>::MultiplyBaseValue(float multiplier) {
    // Each call starts from the base value that the previous one left, so multipliers accumulate:
    // a float base of 10 becomes 15 after 1.5 and 30 after a further 2.
    _modifiableVariable.SetBaseValue(Utils::Operator::Multiply(BaseValue(), multiplier));
}

// The template's members are defined in this source file, so a further variable type needs its own
// line here to link.
template class AttributeInstance<Modifiers::IntModifiableVariable>;
template class AttributeInstance<Modifiers::FloatModifiableVariable>;

std::optional<AttributeValue> AttributeValuesSnapshot::Find(const AttributeDefinition& definition) const {
    auto found = _values.find(&definition);
    return found == _values.end() ? std::nullopt : std::optional(found->second);
}

void RuntimeAttributeSet::SetAttributeValues(const AttributeSet::Fields& fields, int level) {
    for (const auto& field : fields) SetAttributeValue(field.get(), level);
}

void RuntimeAttributeSet::SetAttributeValue(const IAttributeField* field, int level) {
    AttributeDefinition* definition = field ? field->Definition() : nullptr;
    if (!definition) return;
    // Read before the map is touched: if GetValue throws, no empty entry is left for the methods
    // below, which use instances without a null check.
    AttributeValue value = field->GetValue(level);
    std::unique_ptr<IAttributeInstance>& instance = _instances[definition];
    if (const int* whole = std::get_if<int>(&value)) {
        instance = std::make_unique<AttributeInstance<Modifiers::IntModifiableVariable>>(definition, *whole, _filters);
    } else {
        float number = std::get<float>(value);
        instance = std::make_unique<AttributeInstance<Modifiers::FloatModifiableVariable>>(definition, number, _filters);
    }
}

void RuntimeAttributeSet::ApplyMultiplier(const AttributeMultiplier& multiplier) {
    auto found = _instances.find(multiplier.Attribute());
    if (found != _instances.end()) found->second->MultiplyBaseValue(multiplier.Multiplier());
}

void RuntimeAttributeSet::ApplyMultipliers(std::span<const AttributeMultiplier> multipliers) {
    for (const AttributeMultiplier& multiplier : multipliers) ApplyMultiplier(multiplier);
}

AttributeValuesSnapshot RuntimeAttributeSet::GetAttributeValuesSnapshot() const {
    AttributeValuesSnapshot::Values values;
    for (const auto& [definition, instance] : _instances) values.emplace(definition, instance->ObjectValue());
    return AttributeValuesSnapshot(std::move(values));
}

std::optional<AttributeValue> RuntimeAttributeSet::Find(const AttributeDefinition& definition) const {
    auto found = _instances.find(&definition);
    return found == _instances.end() ? std::nullopt : std::optional(found->second->ObjectValue());
}

std::string RuntimeAttributeSet::NameOfType(const AttributeValue& value) const {
    return fmt::format("IAttributeInstance<{}>", IAttributeValuesProvider::NameOfType(value));
}

}  // namespace Orvo::Attributes
