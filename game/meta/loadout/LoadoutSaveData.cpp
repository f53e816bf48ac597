/*
 * Keeps each tower's progress under the tower's save ID, and the equipped towers under the IDs of
 * the equipment set and the category. Entries are created when first asked for, and changes made
 * here mark the save as dirty until the end of the frame.
 */
#include "game/meta/loadout/LoadoutSaveData.h"

#include "engine/types/Type.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/meta/equipment/EquipmentSetsManager.h"

namespace Entities::Loadout {

using Orvo::Saving::DirtyFlag;

void LoadoutSaveData::WriteDefaults() {
    _towerData.clear();
    _equippedTowersPerSet.clear();
}

std::shared_ptr<TowerSaveData> LoadoutSaveData::GetOrCreateTowerData(const ATowerDefinition& tower) {
    // This adds an empty entry if there is none. The reference stays valid while former IDs are
    // extracted below, because removing other entries of a std::map doesn't move this one.
    std::shared_ptr<TowerSaveData>& data = _towerData[tower.SaveID()];
    if (data) return data;
    if (auto* towers = Level::TowerDefinitionsTranslator::Instance()) {
        for (const std::string& formerID : towers->FormerIDs(tower)) {
            auto former = _towerData.extract(formerID);
            if (former && former.mapped()) {
                data = std::move(former.mapped());
                break;
            }
        }
    }
    if (!data) {
        data = std::make_shared<TowerSaveData>();
        RegisterNode(data.get());
    }
    SetDirty(DirtyFlag::OnEndOfFrame);
    return data;
}

LoadoutSaveData::Slots& LoadoutSaveData::SlotsOf(const TowerCategoryDefinition& category, const EquipmentSetDefinition& set) {
    Slots& slots = _equippedTowersPerSet[set.SaveID()].EquippedTowers[category.SaveID()];
    // The list only grows: 3 saved slots become 5 if the category has 5, but 5 saved slots stay if
    // it has 3. GetSlots hides the surplus.
    slots.resize(std::max(std::ssize(slots), std::ptrdiff_t{category.MaxEquipSlotCount()}));
    return slots;
}

LoadoutSaveData::Towers LoadoutSaveData::GetSlots(const TowerCategoryDefinition& category, const EquipmentSetDefinition& set) {
    Towers towers;
    for (const auto& tower : SlotsOf(category, set)) towers.push_back(tower && tower->IsValid() ? tower.Get() : nullptr);
    towers.resize(std::max(category.MaxEquipSlotCount(), 0));
    return towers;
}

void LoadoutSaveData::SetTowerEquipped(int index, ATowerDefinition& tower, const EquipmentSetDefinition& set) {
    if (!tower.Category()) return;
    Slots& slots = SlotsOf(*tower.Category(), set);
    if (index < 0 || index >= std::ssize(slots)) return;
    auto before = std::ranges::find(slots, &tower, [](const auto& slot) { return slot.Get(); });
    // Swapping keeps a tower from being in two slots. With A and B equipped, putting B into slot 0
    // gives B and A; if the target is empty, the tower's old slot becomes empty.
    if (before != slots.end()) std::swap(*before, slots[index]);
    else slots[index] = &tower;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void TowerEquipData::Describe(Engine::TypeBuilder<TowerEquipData>& type) { type.Saved("EquippedTowers", &TowerEquipData::EquippedTowers); }
void LoadoutSaveData::Describe(Engine::TypeBuilder<LoadoutSaveData>& type) {
    type.Saved("Towers", &LoadoutSaveData::_towerData);
    type.Saved("EqTowCatPerSet", &LoadoutSaveData::_equippedTowersPerSet);
}
static const Engine::Described<LoadoutSaveDataVariable> described;

}  // namespace Entities::Loadout
