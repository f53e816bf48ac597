/*
 * Sells item levels and keeps count of the items whose next level the player can pay for. A
 * purchase runs from the price calculation through a deal, which adds the levels, to a recount and
 * EquipmentChangedSignal. Changes of currencies start the same recount, but send the signal only
 * if the count differs. LoadRoutine must run first, because it connects these listeners and makes
 * the first count.
 */
#include "game/meta/equipment/SocketedEquipmentManager.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "game/meta/equipment/EquipmentSetsManager.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;

Engine::Task<> SocketedEquipmentManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    _equipmentSets = AGame::Service<EquipmentSetsManager>();
    // Fails the load here, because the listener below dereferences _equipmentSets.
    if (!_equipmentSets) throw std::runtime_error("SocketedEquipmentManager needs EquipmentSetsManager");
    WatchCurrencies();
    // A replaced save can hold other levels and gems, so everything is recounted and announced.
    _save->Replaced.AddListener({this, &SocketedEquipmentManager::NotifyChanged});
    _equipmentSets->ActiveEquipmentSetChangedSignal.AddListener({this, &SocketedEquipmentManager::NotifyChanged});
    RefreshLevelUpAvailability();
    co_return;
}

std::vector<EquipmentItemTypeDefinition*> SocketedEquipmentManager::AllEquipmentTypeDefinitions() {
    auto* types = EquipmentItemTypeDefinitionsTranslator::Instance();
    return types ? types->GetDefinitions([](const auto&) { return true; }) : std::vector<EquipmentItemTypeDefinition*>();
}

std::vector<Orvo::Currencies::CurrencyDefinitionInt*> SocketedEquipmentManager::BlueprintCurrencies() {
    std::vector<Orvo::Currencies::CurrencyDefinitionInt*> currencies;
    for (const EquipmentItemTypeDefinition* type : AllEquipmentTypeDefinitions()) {
        // Items without a blueprint currency are skipped, so the result holds no null pointers.
        if (type->BlueprintUpgradeCurrency()) currencies.push_back(type->BlueprintUpgradeCurrency());
    }
    return currencies;
}

void SocketedEquipmentManager::ResetInventory() {
    _save->GetValue()->WriteDefaults();
    _save->GetValue()->SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    NotifyChanged();
}

// Recounts first, so that listeners already read the new AvailableUpgradeCount. If the count has
// changed, the signal is sent twice: by the recount and then here.
void SocketedEquipmentManager::NotifyChanged() {
    RefreshLevelUpAvailability();
    DispatchChanged();
}

// Notifies the listeners of EquipmentChangedSignal. Catches their exceptions, so that they can't interrupt an exchange of gems.
void SocketedEquipmentManager::DispatchChanged() {
    Engine::Guarded("A listener of changed equipment", [this] { EquipmentChangedSignal.Dispatch(); });
}

// Starts from the price list shared by all items and puts the item's own blueprints in place of
// the placeholder currency, with the same amount. Without a pricing definition the result is
// empty.
SocketedEquipmentManager::Prices SocketedEquipmentManager::GetLevelUpPricing(EquipmentItemTypeDefinition& type, int level) const {
    Prices prices = _defaultLevelUpPricingDefinition ? _defaultLevelUpPricingDefinition->GetPricing(level) : Prices();
    for (auto& price : prices) {
        if (price.Definition() == _unknownBlueprintCurrency.Get()) price = {type.BlueprintUpgradeCurrency(), price.ExactValue()};
    }
    // Drops amounts of zero, so callers see just what must really be paid.
    std::erase_if(prices, &Orvo::Currencies::CurrencyAmount::IsFree);
    return prices;
}

bool SocketedEquipmentManager::IsLevelUpAvailable(EquipmentItemTypeDefinition& type) const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    // A level of INT_MAX can't be raised, because adding 1 would overflow.
    return currencies && GetEquipmentByType(type).Level() < INT_MAX && currencies->HasEnoughCurrencyTotal(GetLevelUpPricing(type));
}

// Reads level and prices before the purchase, because both depend on the current level. At level 4
// the player pays the price from level 4, and the event reports 4 to 5. Read afterwards, they
// would describe the next upgrade.
bool SocketedEquipmentManager::TryLevelUp(EquipmentItemTypeDefinition& type) {
    int level = GetEquipmentByType(type).Level();
    Prices prices = GetLevelUpPricing(type);
    if (!IsLevelUpAvailable(type) || !TryBuyLevels({{&type, 1}}, prices)) return false;
    Orvo::Core::Announce("An item was levelled up", EventEquipmentLeveledUp{{}, &type, level, level + 1, std::move(prices)});
    return true;
}

// The caller must pass prices that belong to these levels, because nothing here compares the two.
bool SocketedEquipmentManager::TryBuyLevels(const std::vector<std::pair<Engine::Ref<EquipmentItemTypeDefinition>, int>>& levels,
                                            const Prices& prices) {
    auto give = [&] {
        // Reads the current level for each entry, so an item listed twice gets the sum: from level
        // 3, entries of 1 and 2 lead to 6.
        for (const auto& [item, count] : levels) GetEquipmentByType(*item).SetLevel(GetEquipmentByType(*item).Level() + count);
        return true;
    };
    // An empty order is refused before the deal is made, so no price is taken for nothing.
    if (levels.empty() || Orvo::Currencies::MakeDeal({.Prices = prices, .Give = give}) != Orvo::Currencies::DealResult::Done) return false;
    NotifyChanged();
    return true;
}

double SocketedEquipmentManager::SoftPrice(const Prices& prices) {
    auto* softCurrency = Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get();
    // Finds the first entry in soft currency. Prices without one count as 0.
    auto price = std::ranges::find(prices, softCurrency, &Orvo::Currencies::CurrencyAmount::Definition);
    return price == prices.end() ? 0 : price->ExactValue();
}

void SocketedEquipmentManager::WatchCurrencies() {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (!currencies || !_defaultLevelUpPricingDefinition) return;
    auto watch = [&](Orvo::Currencies::ABaseCurrencyDefinition* currency) {
        auto* pocket = currencies->GetCurrencyPocket(currency);
        if (pocket) pocket->SignalOnCurrencyChange.AddListener({this, &SocketedEquipmentManager::RefreshLevelUpAvailability});
    };
    // The shared price list may name blueprints just by the placeholder, so the real blueprint
    // currencies of the items are watched separately.
    for (const LevelUpCurrencyPreset& price : _defaultLevelUpPricingDefinition->PricingPerCurrency()) watch(price.Currency.Get());
    for (auto* currency : BlueprintCurrencies()) watch(currency);
}

void SocketedEquipmentManager::RefreshLevelUpAvailability() {
    auto types = AllEquipmentTypeDefinitions();
    int previousCount = _availableUpgradeCount;
    // Counts items, not levels: an item that the player could upgrade five times adds 1.
    _availableUpgradeCount = static_cast<int>(std::ranges::count_if(types, [this](auto* type) { return IsLevelUpAvailable(*type); }));
    // The new count is stored before the signal, so a listener that causes another recount doesn't
    // start an endless loop.
    if (_availableUpgradeCount != previousCount) DispatchChanged();
}

void SocketedEquipmentManager::Describe(Engine::TypeBuilder<SocketedEquipmentManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&SocketedEquipmentManager::_save>().Needed();
    // Optional: without it, prices are empty and WatchCurrencies connects nothing.
    type.Field<&SocketedEquipmentManager::_defaultLevelUpPricingDefinition>();
    type.Field<&SocketedEquipmentManager::_gemSocketCount>().AtLeast(0);
    type.Field<&SocketedEquipmentManager::_unknownBlueprintCurrency>();
}

}  // namespace Entities::Equipment
