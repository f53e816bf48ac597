#include "game/meta/equipment/SocketedEquipmentManager.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/stats/modifiers/AModifier.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/attributes/GlobalAttributes.h"
#include "game/level/lifecycle/GameplayGlobalData.h"
#include "game/level/units/IEquippedSkins.h"
#include "game/meta/equipment/EquipmentSetsManager.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Modifiers::ModifierManager;

void SocketedEquipmentManager::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    dependencies.insert({typeid(ICurrencyManager), typeid(ModifierManager), typeid(EquipmentSetsManager)});
}

Engine::Task<> SocketedEquipmentManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    _equipmentSets = AGame::Service<EquipmentSetsManager>();
    if (!_equipmentSets) throw std::runtime_error("The equipment needs its sets");
    WatchCurrencies();
    _heroPower.SetBaseValue(SumPower({}));
    _heroPower.ValueChanged().AddEOFListener({this, &SocketedEquipmentManager::OnPowerChanged});
    _save->Replaced.AddListener({this, &SocketedEquipmentManager::OnEquipmentChanged});
    _equipmentSets->ActiveEquipmentSetChangedSignal.AddListener({this, &SocketedEquipmentManager::OnEquipmentChanged});
    AGame::WhenService<Level::IEquippedSkins>().Then({this, &SocketedEquipmentManager::OnSkins});
    if (auto* modifiers = AGame::Service<ModifierManager>()) {
        modifiers->AddReceiver(*this);
        modifiers->AddProvider(this);
    }
    // Once a frame, for a merge brings many gems.
    EquipmentChangedSignal.AddEOFListener({this, &SocketedEquipmentManager::RefreshGemNotifications});
    RefreshLevelUpAvailability();
    RefreshGemNotifications();
    co_return;
}

void SocketedEquipmentManager::OnSkins(Level::IEquippedSkins& skins) {
    skins.HeroChangedSignal.AddListener({this, &SocketedEquipmentManager::OnEquipmentChanged});
    OnEquipmentChanged();
}

void SocketedEquipmentManager::OnDestroy() {
    if (auto* modifiers = AGame::Service<ModifierManager>()) {
        modifiers->RemoveProvider(this);
        modifiers->RemoveReceiver(*this);
    }
    ALoadableServiceManager::OnDestroy();
}

std::vector<EquipmentItemTypeDefinition*> SocketedEquipmentManager::AllEquipmentTypeDefinitions() {
    auto* types = EquipmentItemTypeDefinitionsTranslator::Instance();
    return types ? types->GetDefinitions([](const auto&) { return true; }) : std::vector<EquipmentItemTypeDefinition*>();
}

std::vector<Orvo::Currencies::CurrencyDefinitionInt*> SocketedEquipmentManager::BlueprintCurrencies() {
    std::vector<Orvo::Currencies::CurrencyDefinitionInt*> currencies;
    for (const EquipmentItemTypeDefinition* type : AllEquipmentTypeDefinitions()) {
        if (type->BlueprintUpgradeCurrency()) currencies.push_back(type->BlueprintUpgradeCurrency());
    }
    return currencies;
}

void SocketedEquipmentManager::OnEquipmentChanged() {
    _heroPower.SetBaseValue(SumPower({}));
    _modifiersUpdated.Dispatch(*this);
    RefreshLevelUpAvailability();
    EquipmentChangedSignal.Dispatch();
}

// Levels

SocketedEquipmentManager::Prices SocketedEquipmentManager::GetLevelUpPricing(EquipmentItemTypeDefinition& type, int level) const {
    Prices prices = _defaultLevelUpPricingDefinition ? _defaultLevelUpPricingDefinition->GetPricing(level) : Prices();
    for (auto& price : prices) {
        if (price.Definition() == _unknownBlueprintCurrency.Get()) price = {type.BlueprintUpgradeCurrency(), price.ExactValue()};
    }
    std::erase_if(prices, &Orvo::Currencies::CurrencyAmount::IsFree);
    return prices;
}

bool SocketedEquipmentManager::IsLevelUpAvailable(EquipmentItemTypeDefinition& type) const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    return currencies && GetEquipmentByType(type).Level() < INT_MAX && currencies->HasEnoughCurrencyTotal(GetLevelUpPricing(type));
}

bool SocketedEquipmentManager::TryLevelUp(EquipmentItemTypeDefinition& type) {
    int level = GetEquipmentByType(type).Level();
    Prices prices = GetLevelUpPricing(type);
    if (!IsLevelUpAvailable(type) || !TryBuy({{{&type, 1}}, prices})) return false;
    Orvo::Core::Announce("An item was levelled up", EventEquipmentLeveledUp{{}, &type, level, level + 1, std::move(prices)});
    return true;
}

bool SocketedEquipmentManager::TryExecuteQuickUpgradeOrder(const QuickUpgradeOrder& order) {
    std::vector<EventEquipmentQuickUpgradeItemLeveledUp> events;
    EventQuickUpgradeUsed whole{{}, order.TotalCost};
    for (const auto& [item, levels] : order.LevelsToAdd) {
        events.push_back({{}, item, GetEquipmentByType(*item).Level(), GetLevelAfterUpgrade(*item, order)});
        whole.LevelsAdded += levels;
    }
    if (!TryBuy(order)) return false;
    for (const auto& event : events) Orvo::Core::Announce("An item was levelled up", event);
    Orvo::Core::Announce("Items were levelled up", whole);
    return true;
}

bool SocketedEquipmentManager::TryBuy(const QuickUpgradeOrder& order) {
    // Whoever hears of the payment may ask for the same levels again.
    if (_isLevelingUp || order.LevelsToAdd.empty()) return false;
    _isLevelingUp = true;
    bool isPaid = AGame::Service<ICurrencyManager>()->TrySpendCurrency(order.TotalCost);
    for (const auto& [item, levels] : order.LevelsToAdd) {
        if (isPaid) GetEquipmentByType(*item).SetLevel(GetEquipmentByType(*item).Level() + levels);
    }
    _isLevelingUp = false;
    if (isPaid) OnEquipmentChanged();
    return isPaid;
}

int SocketedEquipmentManager::GetLevelAfterUpgrade(EquipmentItemTypeDefinition& item, const QuickUpgradeOrder& order) const {
    auto entry = std::ranges::find(order.LevelsToAdd, &item, [](const auto& one) { return one.first.Get(); });
    return GetEquipmentByType(item).Level() + (entry == order.LevelsToAdd.end() ? 0 : entry->second);
}

double SocketedEquipmentManager::SoftPrice(const Prices& prices) {
    auto* soft = Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get();
    auto price = std::ranges::find(prices, soft, &Orvo::Currencies::CurrencyAmount::Definition);
    return price == prices.end() ? 0 : price->ExactValue();
}

QuickUpgradeOrder SocketedEquipmentManager::RecalculateOrder() const {
    QuickUpgradeOrder order;
    auto* currencies = AGame::Service<ICurrencyManager>();
    auto next = [&](EquipmentItemTypeDefinition* item) { return GetLevelUpPricing(*item, GetLevelAfterUpgrade(*item, order)); };
    std::vector<EquipmentItemTypeDefinition*> items = AllEquipmentTypeDefinitions();
    std::erase_if(items, [this](auto* item) { return !IsLevelUpAvailable(*item); });
    while (!items.empty()) {
        std::ranges::stable_sort(items, {}, [&](auto* item) { return SoftPrice(next(item)); });
        Prices total = order.TotalCost, price = next(items.front());
        total.insert(total.end(), price.begin(), price.end());
        total = Orvo::Currencies::CurrencyAmount::SumUp(total);
        // What costs nothing would never end.
        if (total == order.TotalCost || !currencies->HasEnoughCurrency(total)) {
            items.erase(items.begin());
            continue;
        }
        order.TotalCost = std::move(total);
        auto entry = std::ranges::find(order.LevelsToAdd, items.front(), [](const auto& one) { return one.first.Get(); });
        if (entry == order.LevelsToAdd.end()) order.LevelsToAdd.emplace_back(items.front(), 1);
        else ++entry->second;
    }
    return order;
}

float SocketedEquipmentManager::GetFutureHeroPower(const QuickUpgradeOrder& order) const {
    Orvo::Modifiers::FloatModifiableVariable future = _heroPower;
    future.SetBaseValue(SumPower(order));
    return future;
}

void SocketedEquipmentManager::WatchCurrencies() {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (!currencies || !_defaultLevelUpPricingDefinition) return;
    auto watch = [&](Orvo::Currencies::ABaseCurrencyDefinition* currency) {
        auto* pocket = currencies->GetCurrencyPocket(currency);
        if (pocket) pocket->SignalOnCurrencyChange.AddListener({this, &SocketedEquipmentManager::OnCurrencyChanged});
    };
    for (const LevelUpCurrencyPreset& price : _defaultLevelUpPricingDefinition->PricingPerCurrency()) watch(price.Currency.Get());
    for (auto* currency : BlueprintCurrencies()) watch(currency);
}

void SocketedEquipmentManager::RefreshLevelUpAvailability() {
    auto types = AllEquipmentTypeDefinitions();
    int before = _availableUpgradeCount;
    _availableUpgradeCount = static_cast<int>(std::ranges::count_if(types, [this](auto* type) { return IsLevelUpAvailable(*type); }));
    if (_upgradeAvailableNotification) _upgradeAvailableNotification->SetOwnNotificationsCount(_availableUpgradeCount);
    if (_availableUpgradeCount != before) EquipmentChangedSignal.Dispatch();
}

// Power and bonuses

float SocketedEquipmentManager::SumPower(const QuickUpgradeOrder& order) const {
    float power = Level::GameplayGlobalData::Instance() ? static_cast<float>(Level::GameplayGlobalData::Instance()->BaseHeroPower) : 0;
    auto* attribute = Level::GlobalAttributes::HeroPower();
    if (!attribute) return power;
    auto add = [&](const Orvo::Attributes::IAttributeSetHolder& holder, int level) {
        auto value = holder.TryGetAttributeValue(*attribute, level);
        if (value) power += std::visit([](auto number) { return static_cast<float>(number); }, *value);
    };
    for (EquipmentItemTypeDefinition* type : AllEquipmentTypeDefinitions()) add(*type, GetLevelAfterUpgrade(*type, order));
    auto* skins = AGame::Service<Level::IEquippedSkins>();
    if (auto* hero = Engine::As<Orvo::Attributes::IAttributeSetHolder>(skins ? skins->Hero() : nullptr)) add(*hero, 1);
    return power;
}

// Bonuses to the power itself arrive after the damage was made from it.
void SocketedEquipmentManager::OnPowerChanged() {
    if (_heroPower.CurrentValue() != _powerInModifiers) _modifiersUpdated.Dispatch(*this);
}

Orvo::Modifiers::ModifierList SocketedEquipmentManager::GetCurrentModifiers() {
    Orvo::Modifiers::ModifierList modifiers;
    _powerInModifiers = _heroPower;
    if (_damageModifierTemplate) {
        auto damage = _damageModifierTemplate->GetCopy("SocketedEquipment", _damageModifierTemplate->Constraint(), this);
        Engine::As<Orvo::Modifiers::AFloatValueModifier>(damage.get())->SetValue(_powerInModifiers / 100);
        modifiers.push_back(std::move(damage));
    }
    // A stat has one modifier for each ID.
    for (EquipmentItemTypeDefinition* type : AllEquipmentTypeDefinitions()) {
        int level = GetEquipmentByType(*type).Level();
        for (std::size_t i = 0; i < type->Modifiers().size(); ++i) {
            if (!type->Modifiers()[i]) continue;
            modifiers.push_back(type->Modifiers()[i]->GetModifier(fmt::format("Equipment_{}_{}", type->UniqueID(), i), level, nullptr, this));
        }
        for (GemInstance* gem : GetEquippedGems(*type)) std::ranges::move(gem->GetRarityModifiers(this), std::back_inserter(modifiers));
    }
    return modifiers;
}

void GemMergeChances::Describe(Engine::TypeBuilder<GemMergeChances>& type) {
    type.Field("success", &GemMergeChances::Success);
    type.Field("otherItem", &GemMergeChances::OtherItem);
}
#define MANAGER(name) type.Field(#name, &SocketedEquipmentManager::_##name);
void SocketedEquipmentManager::Describe(Engine::TypeBuilder<SocketedEquipmentManager>& type) {
    type.Base<ABaseServiceManager>();
    MANAGER(save)
    MANAGER(defaultLevelUpPricingDefinition) MANAGER(damageModifierTemplate) MANAGER(upgradeAvailableNotification) MANAGER(betterGemNotification)
    MANAGER(mergeAvailableNotification) MANAGER(gemSocketCount) MANAGER(rerollCost) MANAGER(rerollableRarities) MANAGER(mergeChances)
    MANAGER(unknownBlueprintCurrency)
}
#undef MANAGER
static const Engine::Described<SocketedEquipmentManager> described;

}  // namespace Entities::Equipment
