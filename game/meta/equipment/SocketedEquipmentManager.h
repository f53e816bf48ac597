#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/level/attributes/ModifierConstraints.h"
#include "game/level/attributes/StatOwners.h"
#include "game/meta/equipment/EquipmentItems.h"
#include "game/meta/equipment/LevelUpPricing.h"

namespace Orvo::Currencies {
class CurrencyPocket;
struct CurrencyChange;
}  // namespace Orvo::Currencies
namespace Orvo::Modifiers {
class AFloatValueModifier;
}
namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

namespace Entities::Equipment {

struct EventEquipmentLeveledUp : Orvo::Core::IEvent {
    Engine::Ref<EquipmentItemTypeDefinition> Item;
    int FromLevel = 0;
    int ToLevel = 0;
    LevelUpPricingDefinition::Prices Prices;
};

// The hero's equipment: the player improves it, and every battle has its bonuses. Together it makes the hero's power, which raises his damage.
class SocketedEquipmentManager : public Orvo::Loader::ALoadableServiceManager<SocketedEquipmentManager>,
                                 public Orvo::Modifiers::IModifierProvider,
                                 public Level::IHeroPowerVariableOwner,
                                 public Level::IPlayerVariableOwner {
public:
    using Prices = LevelUpPricingDefinition::Prices;
    static void Describe(Engine::TypeBuilder<SocketedEquipmentManager>& type);

    static std::vector<EquipmentItemTypeDefinition*> AllEquipmentTypeDefinitions();
    EquipmentItemInstance& GetEquipmentByType(EquipmentItemTypeDefinition& type) const { return _save->GetValue()->GetEquipmentInstance(type); }

    // Of the next level.
    Prices GetLevelUpPricing(EquipmentItemTypeDefinition& type) const;
    bool IsLevelUpAvailable(EquipmentItemTypeDefinition& type) const;
    // Takes the price and gives the level, or does neither.
    bool TryLevelUp(EquipmentItemTypeDefinition& type);
    int AvailableUpgradeCount() const { return _availableUpgradeCount; }

    // Once per frame, after changes of levels and of money that levels cost.
    Orvo::Core::SignalWithEOF<> EquipmentChangedSignal;

    Orvo::Modifiers::FloatModifiableVariable& HeroPower() override { return _heroPower; }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {&_heroPower}; }
    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    Engine::Signal<IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

protected:
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void OnDestroy() override;

private:
    void WatchCurrencies();
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { RefreshLevelUpAvailability(); }
    void OnEquipmentChanged();
    void RefreshPower();
    void OnPowerChanged();
    void RefreshLevelUpAvailability();

    Engine::Ref<SocketedEquipmentSaveVariable> _save;
    Engine::Ref<LevelUpPricingDefinition> _defaultLevelUpPricingDefinition;
    std::shared_ptr<Orvo::Modifiers::AFloatValueModifier> _damageModifierTemplate;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _upgradeAvailableNotification;

    Orvo::Modifiers::FloatModifiableVariable _heroPower;
    float _powerInModifiers = 0;
    int _availableUpgradeCount = 0;
    bool _isLevelingUp = false;
    Engine::Signal<IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Equipment
