/*
 * Plans upgrades step by step and then buys them all at once. Calculate lets TryAddCheapest extend
 * the planned levels and the total cost together, and nothing is paid before TryExecute. Planned
 * levels are relative to the current ones, so an order has to be calculated again when the
 * equipment changes.
 */
#include "game/meta/equipment/QuickUpgradeOrder.h"

#include "framework/core/events/Announce.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/meta/equipment/EquipmentPower.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;

static auto FindItem(auto& levels, const EquipmentItemTypeDefinition* item) {
    return std::ranges::find(levels, item, [](const auto& entry) { return entry.first.Get(); });
}

QuickUpgradeOrder QuickUpgradeOrder::Calculate(const SocketedEquipmentManager& equipment) {
    QuickUpgradeOrder order;
    std::vector<EquipmentItemTypeDefinition*> items = SocketedEquipmentManager::AllEquipmentTypeDefinitions();
    std::erase_if(items, [&](auto* item) { return !equipment.IsLevelUpAvailable(*item); });
    while (!items.empty()) {
        // A failed attempt has sorted the cheapest item to the front, so that one is dropped. The
        // others stay, since they may cost other currencies.
        if (!order.TryAddCheapest(items, equipment)) items.erase(items.begin());
    }
    return order;
}

// If A costs 100 and then 150, B costs 120 and then 160, and the player has 300 coins, A and B are
// added once for 220. The next steps would need 370 and 380, so both fail.
bool QuickUpgradeOrder::TryAddCheapest(std::vector<EquipmentItemTypeDefinition*>& items, const SocketedEquipmentManager& equipment) {
    auto nextPrice = [&](EquipmentItemTypeDefinition* item) { return equipment.GetLevelUpPricing(*item, GetLevelAfterUpgrade(*item, equipment)); };
    std::ranges::stable_sort(items, {}, [&](auto* item) { return SocketedEquipmentManager::SoftPrice(nextPrice(item)); });
    // The whole order is compared with the player's currencies, because its earlier upgrades
    // aren't paid yet. The members change only after this check.
    Prices total = _totalCost, price = nextPrice(items.front());
    total.insert(total.end(), price.begin(), price.end());
    total = CurrencyAmount::SumUp(total);
    // Stops at a free upgrade, because free upgrades would be added forever.
    if (total == _totalCost || !AGame::Service<Orvo::Currencies::ICurrencyManager>()->HasEnoughCurrency(total)) return false;
    _totalCost = std::move(total);
    auto entry = FindItem(_levelsToAdd, items.front());
    if (entry == _levelsToAdd.end()) _levelsToAdd.emplace_back(items.front(), 1);
    else ++entry->second;
    return true;
}

int QuickUpgradeOrder::GetLevelAfterUpgrade(EquipmentItemTypeDefinition& item, const SocketedEquipmentManager& equipment) const {
    auto entry = FindItem(_levelsToAdd, &item);
    return equipment.GetEquipmentByType(item).Level() + (entry == _levelsToAdd.end() ? 0 : entry->second);
}

// An empty order gives the current power. Without the EquipmentPower service, the result is 0.
float QuickUpgradeOrder::GetFutureHeroPower(const SocketedEquipmentManager& equipment) const {
    auto* power = AGame::Service<EquipmentPower>();
    return power ? power->GetPowerWith([&](auto& item) { return GetLevelAfterUpgrade(item, equipment); }) : 0;
}

bool QuickUpgradeOrder::TryExecute(SocketedEquipmentManager& equipment) const {
    std::vector<EventEquipmentQuickUpgradeItemLeveledUp> events;
    EventQuickUpgradeUsed upgradeEvent{{}, _totalCost};
    for (const auto& [item, levels] : _levelsToAdd) {
        // The levels must be read before the purchase. For an item at level 4 with 2 planned
        // levels, GetLevelAfterUpgrade returns 6 now, but would return 8 once they are bought.
        events.push_back({{}, item, equipment.GetEquipmentByType(*item).Level(), GetLevelAfterUpgrade(*item, equipment)});
        upgradeEvent.LevelsAdded += levels;
    }
    if (!equipment.TryBuyLevels(_levelsToAdd, _totalCost)) return false;
    for (const auto& event : events) Orvo::Core::Announce("An item was levelled up", event);
    Orvo::Core::Announce("Items were levelled up", upgradeEvent);
    return true;
}

}  // namespace Entities::Equipment
