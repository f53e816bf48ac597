/*
 * Exchanges the bonus of a gem for another random one at a price. The candidates are the bonuses
 * that suit the gem's rarity and item, without its current one and, if possible, without those of
 * gems beside it. The change itself happens inside the deal, and the equipment service is notified
 * only after the deal is done.
 */
#include "game/meta/equipment/GemBonusRerollManager.h"

#include "engine/types/Type.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/deals/Deal.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/equipment/GemGenerator.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Equipment {

// Returns the bonuses of all gems that share an item with this gem in any equipment set, because an item can have each bonus only once.
static std::vector<GemBonusDefinition*> BonusesOnSameItem(const GemInstance& gem, const SocketedEquipmentManager& equipment) {
    std::vector<GemBonusDefinition*> otherBonuses;
    auto* sets = EquipmentSetDefinitionsTranslator::Instance();
    for (const EquipmentSetDefinition* set : sets ? sets->GetDefinitions([](const auto&) { return true; }) : std::vector<EquipmentSetDefinition*>()) {
        const std::vector<int>& sockets = equipment.GetEquipmentByType(*gem.ItemType()).Sockets(*set);
        auto isInSocket = [&](const GemInstance& gem) { return std::ranges::find(sockets, gem.InstanceID()) != sockets.end(); };
        // Sets without this gem don't matter. For a gem in no socket the result is empty, so no
        // bonus is ruled out.
        if (!isInSocket(gem)) continue;
        for (const auto& other : equipment.AllGems()) {
            if (other.get() != &gem && isInSocket(*other)) otherBonuses.push_back(other->BonusDefinition());
        }
    }
    return otherBonuses;
}

bool GemBonusRerollManager::TryRerollGem(GemInstance& gem) const {
    auto* equipment = Orvo::Core::AGame::Service<SocketedEquipmentManager>();
    if (!equipment || !gem.IsValid() || !IsGemSupported(gem)) return false;
    std::vector<GemBonusDefinition*> bonuses = GemGenerator::GetSupportedGemBonuses(*gem.Rarity(), *gem.ItemType());
    std::erase(bonuses, gem.BonusDefinition());
    if (bonuses.empty()) return Debug::LogError("No possible bonuses available for rerolling.", this), false;
    // Works on a copy, because the full list is still needed if no bonus is free.
    std::vector<GemBonusDefinition*> otherBonuses = BonusesOnSameItem(gem, *equipment), free = bonuses;
    std::erase_if(free, [&](auto* bonus) { return Engine::Holds(otherBonuses, bonus); });
    // Avoiding duplicates is a preference here. If B, C and D are possible and another gem has B,
    // the choice is between C and D. If the others have all three, it is made from B, C and D
    // again.
    if (!free.empty()) bonuses = std::move(free);
    // The bonus is drawn only when the deal calls this function. The list can't be empty here, and
    // the comma makes the function return true to report success.
    auto change = [&] { return gem.SetBonusDefinition(*Orvo::Utils::RandomHelper::RandomItem(bonuses)), true; };
    if (Orvo::Currencies::MakeDeal({.Prices = {_rerollCost}, .Give = change}) != Orvo::Currencies::DealResult::Done) return false;
    equipment->NotifyChanged();
    return true;
}

void GemBonusRerollManager::Describe(Engine::TypeBuilder<GemBonusRerollManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&GemBonusRerollManager::_supportedRarities, &GemBonusRerollManager::_rerollCost>();
}

}  // namespace Entities::Equipment
