#include "game/meta/equipment/SocketedEquipmentManager.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/stats/modifiers/AModifier.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/attributes/GlobalAttributes.h"
#include "game/level/lifecycle/GameplayGlobalData.h"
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
    RefreshPower();
    _heroPower.ValueChanged().AddEOFListener({this, &SocketedEquipmentManager::OnPowerChanged});
    _save->Replaced.AddListener({this, &SocketedEquipmentManager::OnEquipmentChanged});
    _equipmentSets->ActiveEquipmentSetChangedSignal.AddListener({this, &SocketedEquipmentManager::OnEquipmentChanged});
    if (auto* modifiers = AGame::Service<ModifierManager>()) {
        modifiers->AddReceiver(*this);
        modifiers->AddProvider(this);
    }
    RefreshLevelUpAvailability();
    RefreshBetterGems();
    co_return;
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

void SocketedEquipmentManager::OnEquipmentChanged() {
    RefreshPower();
    _modifiersUpdated.Dispatch(*this);
    RefreshLevelUpAvailability();
    RefreshBetterGems();
    EquipmentChangedSignal.Dispatch();
}

// Levels

SocketedEquipmentManager::Prices SocketedEquipmentManager::GetLevelUpPricing(EquipmentItemTypeDefinition& type) const {
    return _defaultLevelUpPricingDefinition ? _defaultLevelUpPricingDefinition->GetPricing(GetEquipmentByType(type).Level()) : Prices();
}

bool SocketedEquipmentManager::IsLevelUpAvailable(EquipmentItemTypeDefinition& type) const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    return currencies && GetEquipmentByType(type).Level() < INT_MAX && currencies->HasEnoughCurrencyTotal(GetLevelUpPricing(type));
}

bool SocketedEquipmentManager::TryLevelUp(EquipmentItemTypeDefinition& type) {
    // Whoever hears of the payment may ask for the same level again.
    if (_isLevelingUp || !IsLevelUpAvailable(type)) return false;
    EventEquipmentLeveledUp event;
    event.Item = &type;
    event.FromLevel = GetEquipmentByType(type).Level();
    event.ToLevel = event.FromLevel + 1;
    event.Prices = GetLevelUpPricing(type);
    _isLevelingUp = true;
    bool isPaid = AGame::Service<ICurrencyManager>()->TrySpendCurrency(event.Prices);
    if (isPaid) GetEquipmentByType(type).SetLevel(event.ToLevel);
    _isLevelingUp = false;
    if (!isPaid) return false;

    OnEquipmentChanged();
    AGame::GlobalEventAggregator().Trigger(event);
    return true;
}

void SocketedEquipmentManager::WatchCurrencies() {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (!currencies || !_defaultLevelUpPricingDefinition) return;
    for (const LevelUpCurrencyPreset& price : _defaultLevelUpPricingDefinition->PricingPerCurrency()) {
        auto* pocket = currencies->GetCurrencyPocket(price.Currency.Get());
        if (pocket) pocket->SignalOnCurrencyChange.AddListener({this, &SocketedEquipmentManager::OnCurrencyChanged});
    }
}

void SocketedEquipmentManager::RefreshLevelUpAvailability() {
    auto types = AllEquipmentTypeDefinitions();
    int before = _availableUpgradeCount;
    _availableUpgradeCount = static_cast<int>(std::ranges::count_if(types, [this](auto* type) { return IsLevelUpAvailable(*type); }));
    if (_upgradeAvailableNotification) _upgradeAvailableNotification->SetOwnNotificationsCount(_availableUpgradeCount);
    if (_availableUpgradeCount != before) EquipmentChangedSignal.Dispatch();
}

// Power and bonuses

void SocketedEquipmentManager::RefreshPower() {
    float power = Level::GameplayGlobalData::Instance() ? static_cast<float>(Level::GameplayGlobalData::Instance()->BaseHeroPower) : 0;
    auto* attribute = Level::GlobalAttributes::HeroPower();
    for (EquipmentItemTypeDefinition* type : attribute ? AllEquipmentTypeDefinitions() : std::vector<EquipmentItemTypeDefinition*>()) {
        auto value = type->TryGetAttributeValue(*attribute, GetEquipmentByType(*type).Level());
        if (value) power += std::visit([](auto number) { return static_cast<float>(number); }, *value);
    }
    _heroPower.SetBaseValue(power);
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

#define MANAGER(name) type.Field(#name, &SocketedEquipmentManager::_##name);
void SocketedEquipmentManager::Describe(Engine::TypeBuilder<SocketedEquipmentManager>& type) {
    type.Base<ABaseServiceManager>();
    MANAGER(save) MANAGER(defaultLevelUpPricingDefinition) MANAGER(damageModifierTemplate) MANAGER(upgradeAvailableNotification) MANAGER(betterGemNotification)
    MANAGER(gemSocketCount)
}
#undef MANAGER
static const Engine::Described<SocketedEquipmentManager> described;

}  // namespace Entities::Equipment
