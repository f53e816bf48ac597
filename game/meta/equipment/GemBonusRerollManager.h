#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "game/meta/equipment/EquipmentItems.h"

namespace Entities::Equipment {

// For a price, luck gives a gem another bonus. It keeps all else, also its socket.
class GemBonusRerollManager : public Orvo::Core::AServiceManager<GemBonusRerollManager> {
public:
    static void Describe(Engine::TypeBuilder<GemBonusRerollManager>& type);
    const Orvo::Currencies::CurrencyAmount& RerollCost() const { return _rerollCost; }
    bool IsGemSupported(const GemInstance& gem) const { return Engine::Holds(_supportedRarities, gem.Rarity()); }
    bool TryRerollGem(GemInstance& gem) const;

private:
    std::vector<Engine::Ref<Orvo::Rewards::RarityDefinition>> _supportedRarities;
    Orvo::Currencies::CurrencyAmount _rerollCost;
};

}  // namespace Entities::Equipment
