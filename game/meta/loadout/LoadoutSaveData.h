#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/TowerCategories.h"

namespace Entities::Equipment {
class EquipmentSetDefinition;
}

// What a player's save holds of his towers.
namespace Entities::Loadout {

using Equipment::EquipmentSetDefinition;
using Level::ATowerDefinition;
using Level::TowerCategoryDefinition;
using Level::TowerSaveData;

// Who stands in the places of each category. A place may be empty.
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

    // Also that of a tower which had another ID before.
    std::shared_ptr<TowerSaveData> GetOrCreateTowerData(const ATowerDefinition& tower);

    // One for each place, none for an empty one. A tower that has left the game leaves its place empty.
    Towers GetSlots(const TowerCategoryDefinition& category, const EquipmentSetDefinition& set);
    // It changes places with whoever stood there, when it had one itself.
    void SetTowerEquipped(int index, ATowerDefinition& tower, const EquipmentSetDefinition& set);

private:
    Slots& SlotsOf(const TowerCategoryDefinition& category, const EquipmentSetDefinition& set);

    std::map<std::string, std::shared_ptr<TowerSaveData>> _towerData;
    std::map<std::string, TowerEquipData> _equippedTowersPerSet;
};

class LoadoutSaveDataVariable : public Orvo::Saving::TellsWhenReplaced<Orvo::Saving::APersistentTreeVariable<LoadoutSaveData>> {};

}  // namespace Entities::Loadout
