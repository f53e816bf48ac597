#pragma once

#include "game/meta/equipment/EquipmentItems.h"

namespace Entities::Equipment {

// What a new gem must be. None for any; luck chooses the rest.
struct GemWish {
    // Not the player's yet. None, and an error in the log, when nothing fits.
    std::shared_ptr<GemInstance> TryGenerate() const;
    // All that such a gem may have, also those that are still locked.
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
