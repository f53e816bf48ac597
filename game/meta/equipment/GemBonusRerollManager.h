#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "game/meta/equipment/EquipmentItems.h"

namespace Entities::Equipment {

// Replaces the bonus of a gem with a random other one for a price. The gem keeps everything else, including its socket.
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
