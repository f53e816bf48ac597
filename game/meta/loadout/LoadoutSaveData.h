#pragma once

#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/meta/Fwd.h"

// The towers in the player's save.
namespace Entities::Loadout {

using Equipment::EquipmentSetDefinition;
using Level::ATowerDefinition;
using Level::TowerCategoryDefinition;
using Level::TowerSaveData;

// The equipped towers by category. A slot may be empty.
struct TowerEquipData {
    using Slots = std::vector<Engine::Ref<ATowerDefinition>>;
    static void Describe(Engine::TypeBuilder<TowerEquipData>& type);
    std::map<std::string, Slots> EquippedTowers;
};

class LoadoutSaveData : public Orvo::Saving::APersistentSaveRoot {
public:
    using Slots = TowerEquipData::Slots;
    using Towers = std::vector<ATowerDefinition*>;
    static void Describe(Engine::TypeBuilder<LoadoutSaveData>& type);
    void Initialize() override { RegisterNodes(_towerData); }
    void WriteDefaults() override;

    // Returns the data of the tower. Also finds data that was saved under a former ID of the tower.
    std::shared_ptr<TowerSaveData> GetOrCreateTowerData(const ATowerDefinition& tower);

    // Returns one entry for each slot. An entry is null if the slot is empty or its tower was removed from the game.
    Towers GetSlots(const TowerCategoryDefinition& category, const EquipmentSetDefinition& set);
    // Puts the tower into the slot. If it was in another slot, the two towers are swapped.
    void SetTowerEquipped(int index, ATowerDefinition& tower, const EquipmentSetDefinition& set);

private:
    // Returns all slots in the save. A newer version of the game may have saved more of them than this one has.
    Slots& SlotsOf(const TowerCategoryDefinition& category, const EquipmentSetDefinition& set);

    std::map<std::string, std::shared_ptr<TowerSaveData>> _towerData;
    std::map<std::string, TowerEquipData> _equippedTowersPerSet;
};

class LoadoutSaveDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<LoadoutSaveData>> {};

}  // namespace Entities::Loadout
