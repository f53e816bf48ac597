#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/economy/Fwd.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/stats/attributes/AttributeSet.h"
#include "game/meta/equipment/Gems.h"

// The items of the hero's equipment and their saved state.
namespace Entities::Equipment {

// A type of equipment. The hero has exactly one item of each type.
class EquipmentItemTypeDefinition : public Orvo::Saving::SavedDefinition, public Orvo::Attributes::IAttributeSetHolder {
public:
    using Bonuses = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;
    static void Describe(Engine::TypeBuilder<EquipmentItemTypeDefinition>& type);

    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }
    const Bonuses& Modifiers() const { return _modifiers; }
    // Returns the currency that only upgrades of this item cost.
    Orvo::Currencies::CurrencyDefinitionInt* BlueprintUpgradeCurrency() const { return _blueprintUpgradeCurrency.Get(); }
    const Orvo::Attributes::IAttributeSet& GetAttributeSet() const override { return _attributeSet; }
    std::optional<Orvo::Attributes::AttributeValue> TryGetAttributeValue(const Orvo::Attributes::AttributeDefinition& attribute,
                                                                         std::optional<int> level = {}) const override;
    using IAttributeSetHolder::TryGetAttributeValue;

private:
    Orvo::VisualPresets::VisualPresetBundle _visual;                                 // name and icon
    Orvo::Attributes::AttributeSet _attributeSet;                                    // one of the attributes counts towards the hero's power
    Bonuses _modifiers;                                                              // applied in every battle, at the level of the item
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _blueprintUpgradeCurrency;  // the blueprints that upgrades of this item cost
};

class EquipmentItemTypeDefinitionsTranslator
    : public Orvo::Saving::DefinitionsTranslator<EquipmentItemTypeDefinition, EquipmentItemTypeDefinitionsTranslator> {};

class EquipmentSetDefinition;

// The IDs of the gems in an item, for each equipment set. Saves store them as a list of sets; older saves used an object.
struct GemSockets {
    bool operator==(const GemSockets&) const = default;
    std::map<std::string, std::vector<int>> OfSets;
};
void WriteJson(Engine::JsonWriter& writer, const GemSockets& sockets);
void ReadJson(const Engine::JsonReader& reader, GemSockets& sockets);

class EquipmentItemInstance : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<EquipmentItemInstance>& type);
    explicit EquipmentItemInstance(EquipmentItemTypeDefinition* type = nullptr) : _itemTypeDefinition(type) {}

    // Returns the type of the item. It isn't valid if the type was removed from the game.
    EquipmentItemTypeDefinition* ItemTypeDefinition() const { return _itemTypeDefinition.Get(); }
    int Level() const { return std::max(_level, 1); }
    void SetLevel(int level);
    // Returns the IDs of the gems in the item's sockets in one equipment set.
    const std::vector<int>& Sockets(const EquipmentSetDefinition& set);
    void SetSockets(const EquipmentSetDefinition& set, std::vector<int> gems);
    bool IsInSocket(int gem) const;   // checks all sets, including those that are locked because the player is no VIP member
    void RemoveFromSockets(int gem);  // in all sets

private:
    Engine::Ref<EquipmentItemTypeDefinition> _itemTypeDefinition;
    int _level = 1;
    GemSockets _sockets;
};

class SocketedEquipmentSaveData : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<SocketedEquipmentSaveData>& type);
    void Initialize() override;
    void WriteDefaults() override;
    // Creates the item when it is first requested.
    EquipmentItemInstance& GetEquipmentInstance(EquipmentItemTypeDefinition& type);

    // Returns the gems in the order in which the player got them.
    const std::vector<std::shared_ptr<GemInstance>>& AllGems() const { return _allGems; }
    void AddGem(std::shared_ptr<GemInstance> gem);
    void RemoveGems(const std::vector<GemInstance*>& gems);

private:
    void AssignID(GemInstance& gem);
    GemInstance::Gems PiledGems() const { return GemInstance::PileUp(_allGems); }
    void SetPiledGems(const GemInstance::Gems& piles) { _allGems = GemInstance::SpreadOut(piles); }

    std::vector<std::shared_ptr<EquipmentItemInstance>> _equipmentInstances;
    std::vector<std::shared_ptr<GemInstance>> _allGems;
    int _nextUniqueId = 1;
};

class SocketedEquipmentSaveVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<SocketedEquipmentSaveData>> {};

}  // namespace Entities::Equipment
