#pragma once

#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

// Several upgrades that are bought together.
class QuickUpgradeOrder {
public:
    using Prices = LevelUpPricingDefinition::Prices;
    using LevelsToAdd = std::vector<std::pair<Engine::Ref<EquipmentItemTypeDefinition>, int>>;

    // Returns the upgrades that the player can pay for together. Repeatedly adds the cheapest one until the player can't pay for any more.
    static QuickUpgradeOrder Calculate(const SocketedEquipmentManager& equipment);

    bool IsEmpty() const { return _levelsToAdd.empty(); }
    const Prices& TotalCost() const { return _totalCost; }  // one entry for each currency
    const LevelsToAdd& Levels() const { return _levelsToAdd; }
    int GetLevelAfterUpgrade(EquipmentItemTypeDefinition& item, const SocketedEquipmentManager& equipment) const;
    float GetFutureHeroPower(const SocketedEquipmentManager& equipment) const;
    // Takes the price and adds the levels. Returns false and changes nothing if that isn't possible.
    bool TryExecute(SocketedEquipmentManager& equipment) const;

private:
    bool TryAddCheapest(std::vector<EquipmentItemTypeDefinition*>& items, const SocketedEquipmentManager& equipment);

    LevelsToAdd _levelsToAdd;
    Prices _totalCost;
};

}  // namespace Entities::Equipment
