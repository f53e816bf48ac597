#pragma once

#include "game/meta/equipment/EquipmentItems.h"

namespace Entities::Equipment {

// Generates gems with the given properties. Properties that are null are chosen randomly.
struct GemGenerator {
    // Creates a gem, but doesn't add it to the player's gems. If no gem fits, logs an error and returns null.
    std::shared_ptr<GemInstance> TryGenerate() const;
    // Returns all bonuses that a gem with this rarity and item can have, including locked ones.
    static std::vector<GemBonusDefinition*> GetSupportedGemBonuses(const Orvo::Rewards::RarityDefinition& rarity,
                                                                   const EquipmentItemTypeDefinition& item);

    Orvo::Rewards::RarityDefinition* MinRarity = nullptr;
    Orvo::Rewards::RarityDefinition* MaxRarity = nullptr;
    EquipmentItemTypeDefinition* ItemType = nullptr;
    GemBonusDefinition* Bonus = nullptr;

private:
    GemBonusDefinition* ChooseBonus() const;
};

}  // namespace Entities::Equipment
