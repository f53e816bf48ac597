#include "game/meta/equipment/GemBonusRerollManager.h"

#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/economy/deals/Deal.h"
#include "game/meta/equipment/GemWish.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

bool GemBonusRerollManager::TryRerollGem(GemInstance& gem) const {
    auto* equipment = Orvo::Core::AGame::Service<SocketedEquipmentManager>();
    if (!equipment || !gem.IsValid() || !IsGemSupported(gem)) return false;
    std::vector<GemBonusDefinition*> bonuses = GemWish::GetSupportedGemBonuses(*gem.Rarity(), *gem.ItemType());
    std::erase(bonuses, gem.BonusDefinition());
    if (bonuses.empty()) return false;
    auto change = [&] { return gem.SetBonusDefinition(*Orvo::Utils::RandomHelper::RandomItem(bonuses)), true; };
    if (Orvo::Currencies::MakeDeal({.Prices = {_rerollCost}, .Give = change}) != Orvo::Currencies::DealResult::Done) return false;
    equipment->NotifyChanged();
    return true;
}

void GemBonusRerollManager::Describe(Engine::TypeBuilder<GemBonusRerollManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&GemBonusRerollManager::_supportedRarities, &GemBonusRerollManager::_rerollCost>();
}
static const Engine::Described<GemBonusRerollManager> described;

}  // namespace Entities::Equipment
