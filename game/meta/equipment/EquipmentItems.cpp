#include "game/meta/equipment/EquipmentItems.h"

#include "engine/types/Type.h"

namespace Entities::Equipment {

using Orvo::Saving::DirtyFlag;

std::optional<Orvo::Attributes::AttributeValue> EquipmentItemTypeDefinition::TryGetAttributeValue(
    const Orvo::Attributes::AttributeDefinition& attribute, std::optional<int> level) const {
    return _attributeSet.TryGetAttributeValue(attribute, level.value_or(1));
}

void EquipmentItemInstance::SetLevel(int level) {
    _level = level;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

EquipmentItemInstance& SocketedEquipmentSaveData::GetEquipmentInstance(EquipmentItemTypeDefinition& type) {
    auto known = std::ranges::find_if(_equipmentInstances, [&](const auto& item) { return item && item->ItemTypeDefinition() == &type; });
    if (known != _equipmentInstances.end()) return **known;
    auto& item = _equipmentInstances.emplace_back(std::make_shared<EquipmentItemInstance>(&type));
    RegisterNode(item.get());
    return *item;
}

void SocketedEquipmentSaveVariable::OnValueReplaced() {
    APersistentTreeVariable::OnValueReplaced();
    Replaced.Dispatch();
}

void EquipmentItemTypeDefinition::Describe(Engine::TypeBuilder<EquipmentItemTypeDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("visual", &EquipmentItemTypeDefinition::_visual);
    type.Field("attributeSet", &EquipmentItemTypeDefinition::_attributeSet);
    type.Field("modifiers", &EquipmentItemTypeDefinition::_modifiers);
}
void EquipmentItemInstance::Describe(Engine::TypeBuilder<EquipmentItemInstance>& type) {
    type.Saved("Def", &EquipmentItemInstance::_itemTypeDefinition);
    type.Saved("Lvl", &EquipmentItemInstance::_level);
}
void SocketedEquipmentSaveData::Describe(Engine::TypeBuilder<SocketedEquipmentSaveData>& type) {
    type.Saved("EIs", &SocketedEquipmentSaveData::_equipmentInstances);
}
static const Engine::Described<EquipmentItemTypeDefinition> definition;
static const Engine::Described<EquipmentItemTypeDefinitionsTranslator> translator;
static const Engine::Described<SocketedEquipmentSaveVariable> variable;

}  // namespace Entities::Equipment
