/*
 * Keeps the saved state of the hero's equipment: the level of each item, the gems in its sockets
 * for each equipment set, and all gems that the player owns. Sockets refer to gems by ID, so two
 * gems must not share an ID, and a gem that goes away has to leave the sockets as well. Initialize
 * restores these rules on the loaded lists and registers their nodes. AddGem and
 * GetEquipmentInstance register what is added later.
 */
#include "game/meta/equipment/EquipmentItems.h"

#include "engine/content/AssetReview.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/types/Type.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "game/meta/equipment/EquipmentSetsManager.h"

namespace Entities::Equipment {

using Orvo::Saving::DirtyFlag;

std::optional<Orvo::Attributes::AttributeValue>
EquipmentItemTypeDefinition::TryGetAttributeValue(const Orvo::Attributes::AttributeDefinition& attribute, std::optional<int> level) const {
    // Without a level, the value for level 1 is returned.
    return _attributeSet.TryGetAttributeValue(attribute, level.value_or(1));
}

void EquipmentItemInstance::SetLevel(int level) {
    // Stored as given. Level() raises anything below 1 to 1 when it is read.
    _level = level;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

// The map creates an empty list for a set that it doesn't know yet, which is why this method can't
// be const. The reference stays valid when other sets are added, but its content changes with
// SetSockets and RemoveFromSockets.
const std::vector<int>& EquipmentItemInstance::Sockets(const EquipmentSetDefinition& set) { return _sockets.OfSets[set.SaveID()]; }

void EquipmentItemInstance::SetSockets(const EquipmentSetDefinition& set, std::vector<int> gems) {
    _sockets.OfSets[set.SaveID()] = std::move(gems);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

bool EquipmentItemInstance::IsInSocket(int gem) const {
    return std::ranges::any_of(_sockets.OfSets, [&](const auto& set) { return std::ranges::find(set.second, gem) != set.second.end(); });
}

void EquipmentItemInstance::RemoveFromSockets(int gem) {
    for (auto& [set, gems] : _sockets.OfSets) {
        // std::erase returns how many IDs it removed, so an item that didn't hold the gem isn't
        // marked as changed.
        if (std::erase(gems, gem)) SetDirty(DirtyFlag::OnEndOfFrame);
    }
}

namespace {

// Wraps an ID, so that a gem is saved as an object with an "ID" field instead of a bare number.
struct GemNumber {
    static void Describe(Engine::TypeBuilder<GemNumber>& type) { type.Saved("ID", &GemNumber::Number); }
    int Number = 0;
};
struct SocketsOfSet {
    static void Describe(Engine::TypeBuilder<SocketsOfSet>& type) {
        type.Saved("Set", &SocketsOfSet::Set);
        type.Saved("Gems", &SocketsOfSet::Gems);
    }
    std::string Set;
    std::vector<GemNumber> Gems;
};

}  // namespace

// Turns the map into a list with one entry per set. For example, gems 3 and 7 in set "A" become
// one entry with Set "A" and Gems [{ID 3}, {ID 7}].
void WriteJson(Engine::JsonWriter& writer, const GemSockets& sockets) {
    std::vector<SocketsOfSet> list;
    for (const auto& [set, gems] : sockets.OfSets) {
        // The key initializes the first member, so Set has to stay the first one in SocketsOfSet.
        SocketsOfSet& entry = list.emplace_back(set);
        for (int gem : gems) entry.Gems.push_back({gem});
    }
    writer.Write(list);
}

void ReadJson(const Engine::JsonReader& reader, GemSockets& sockets) {
    // An object is the older format, which maps each set directly to its list of IDs.
    if (reader.Value().is_object()) return reader.Read(sockets.OfSets);
    for (const SocketsOfSet& entry : reader.Read<std::vector<SocketsOfSet>>()) {
        std::vector<int>& gems = sockets.OfSets[entry.Set];
        // If a set occurs twice in the list, the last entry wins instead of adding its gems to the
        // first.
        gems.clear();
        for (const GemNumber& gem : entry.Gems) gems.push_back(gem.Number);
    }
}

void SocketedEquipmentSaveData::Initialize() {
    // Empty entries have to go first, because the loops below use each gem without a check.
    std::erase(_allGems, nullptr);
    std::erase(_equipmentInstances, nullptr);
    RegisterNodes(_equipmentInstances);
    RegisterNodes(_allGems);
    // 0 counts as taken, so a gem with ID 0 gets a new one.
    std::set<int> usedIDs{0};
    // The counter must be above all existing IDs before the first new one is given out, or a new
    // ID could equal that of a later gem. For example, with the IDs 0, 5 and 5 the counter rises
    // to 6. The first gem then gets 6, the second keeps 5 and the third gets 7.
    for (const auto& gem : _allGems) _nextUniqueId = std::max(_nextUniqueId, gem->InstanceID() + 1);
    for (const auto& gem : _allGems) {
        if (!usedIDs.insert(gem->InstanceID()).second) AssignID(*gem);
    }
}

void SocketedEquipmentSaveData::WriteDefaults() {
    _equipmentInstances.clear();
    _allGems.clear();
    _nextUniqueId = 1;
}

void SocketedEquipmentSaveData::AssignID(GemInstance& gem) {
    gem.SetInstanceID(_nextUniqueId++);
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void SocketedEquipmentSaveData::AddGem(std::shared_ptr<GemInstance> gem) {
    // Replaces any ID that the gem had before, so it can't clash with the gems already in the
    // list.
    AssignID(*gem);
    // Has to come before the move below, which leaves the pointer empty.
    RegisterNode(gem.get());
    _allGems.push_back(std::move(gem));
}

// The pointers must not be null. Duplicates do no harm, as they are collected in a set.
void SocketedEquipmentSaveData::RemoveGems(const std::vector<GemInstance*>& gems) {
    std::set<const GemInstance*> removedGems(gems.begin(), gems.end());
    // The sockets are emptied first, because erasing the shared pointers can destroy the gems, and
    // then their IDs could no longer be read.
    for (const auto& item : _equipmentInstances) {
        for (const GemInstance* gem : removedGems) item->RemoveFromSockets(gem->InstanceID());
    }
    std::erase_if(_allGems, [&](const auto& gem) { return removedGems.contains(gem.get()); });
    SetDirty(DirtyFlag::OnEndOfFrame);
}

EquipmentItemInstance& SocketedEquipmentSaveData::GetEquipmentInstance(EquipmentItemTypeDefinition& type) {
    auto found = std::ranges::find_if(_equipmentInstances, [&](const auto& item) { return item && item->ItemTypeDefinition() == &type; });
    if (found != _equipmentInstances.end()) return **found;
    auto& item = _equipmentInstances.emplace_back(std::make_shared<EquipmentItemInstance>(&type));
    RegisterNode(item.get());
    // The item lives in its own shared pointer, so the reference stays valid when the list grows.
    return *item;
}

void EquipmentItemTypeDefinition::Describe(Engine::TypeBuilder<EquipmentItemTypeDefinition>& type) {
    using Self = EquipmentItemTypeDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_visual, &Self::_attributeSet>();
    type.Saved("Attrs", &Self::_attributeSet);
    type.Field<&Self::_modifiers>().Needed("The item has no effect. Set modifiers, such as a FloatLevelableModifierTemplate<MaxHealthModifier>.");
    type.Field<&Self::_blueprintUpgradeCurrency>().Needed();
}
void EquipmentItemInstance::Describe(Engine::TypeBuilder<EquipmentItemInstance>& type) {
    type.Saved("Def", &EquipmentItemInstance::_itemTypeDefinition);
    type.Saved("Lvl", &EquipmentItemInstance::_level).Between(1, 100'000);
    type.Saved("Sets", &EquipmentItemInstance::_sockets);
}
void SocketedEquipmentSaveData::Describe(Engine::TypeBuilder<SocketedEquipmentSaveData>& type) {
    type.Saved("EIs", &SocketedEquipmentSaveData::_equipmentInstances);
    // Gems are saved in piles and spread out into single gems again on loading, so this entry uses
    // a getter and a setter instead of _allGems itself.
    type.Saved("gs", &SocketedEquipmentSaveData::PiledGems, &SocketedEquipmentSaveData::SetPiledGems).Replace();
    type.Saved("nID", &SocketedEquipmentSaveData::_nextUniqueId).Between(1, GemInstance::HighestID);
}
// The item is const here, so the checks can only report a problem and not repair it. Exactly two
// modifiers still pass.
static const Engine::Reviewed<EquipmentItemTypeDefinition> reviewedItem([](const EquipmentItemTypeDefinition& item, Engine::AssetReview& review) {
    if (item.GetAttributeSet().GetAttributes().empty())
        review.Report("The item adds nothing to the hero's power. Set { \"$from\": \"parts/heroPower\" }.", "attributeSet");
    if (item.Modifiers().size() > 2) review.Report("The window of the item only has room for two modifiers.", "modifiers");
});
static const Engine::Described<EquipmentItemTypeDefinitionsTranslator, SocketedEquipmentSaveVariable> described;

}  // namespace Entities::Equipment
