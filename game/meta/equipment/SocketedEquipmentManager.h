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
namespace Entities::Level {
class IEquippedSkins;
}

namespace Entities::Equipment {

class EquipmentSetDefinition;
class EquipmentSetsManager;

// The player bought one level...
struct EventEquipmentLeveledUp : Orvo::Core::IEvent {
    Engine::Ref<EquipmentItemTypeDefinition> Item;
    int FromLevel = 0;
    int ToLevel = 0;
    LevelUpPricingDefinition::Prices Prices;
};
// ... or many at once: the first for each item, and then one for all.
struct EventEquipmentQuickUpgradeItemLeveledUp : Orvo::Core::IEvent {
    Engine::Ref<EquipmentItemTypeDefinition> Item;
    int FromLevel = 0;
    int ToLevel = 0;
};
struct EventQuickUpgradeUsed : Orvo::Core::IEvent {
    LevelUpPricingDefinition::Prices Prices;
    int LevelsAdded = 0;
};
struct EventGemEquipped : Orvo::Core::IEvent {
    Engine::Ref<GemInstance> Gem;
    Engine::Ref<const EquipmentSetDefinition> Set;
};

// What the merging of gems that the player has chosen himself comes to.
struct GemMergeChances {
    static void Describe(Engine::TypeBuilder<GemMergeChances>& type);
    // More than all count like all.
    float Of(int gems) const { return gems < 1 || Success.empty() ? 0 : Success[std::min(gems, Max()) - 1]; }
    int Max() const { return static_cast<int>(Success.size()); }

    std::vector<float> Success;  // with one gem, with two, and so on
    float OtherItem = 0.1f;      // that the new one is for any item
};

enum class GemEquipState { NotCompatible = 0, Equipped = 1, Equippable = 2, SameOrBetterEquipped = 3 };

// What a new gem must be. None for any.
struct GemWish {
    Orvo::Rewards::RarityDefinition* MinRarity = nullptr;
    Orvo::Rewards::RarityDefinition* MaxRarity = nullptr;
    EquipmentItemTypeDefinition* ItemType = nullptr;
    GemBonusDefinition* Bonus = nullptr;
};

// Levels that are bought together.
struct QuickUpgradeOrder {
    std::vector<std::pair<Engine::Ref<EquipmentItemTypeDefinition>, int>> LevelsToAdd;
    LevelUpPricingDefinition::Prices TotalCost;  // one for each currency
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

    // Of the next level, or of that after the one named.
    Prices GetLevelUpPricing(EquipmentItemTypeDefinition& type) const { return GetLevelUpPricing(type, GetEquipmentByType(type).Level()); }
    Prices GetLevelUpPricing(EquipmentItemTypeDefinition& type, int level) const;
    static std::vector<Orvo::Currencies::CurrencyDefinitionInt*> BlueprintCurrencies();
    // Stands for those of all items, where it isn't known yet which.
    Orvo::Currencies::CurrencyDefinitionInt* UnknownBlueprintCurrency() const { return _unknownBlueprintCurrency.Get(); }
    // What it comes to in ordinary money.
    static double SoftPrice(const Prices& prices);
    bool IsLevelUpAvailable(EquipmentItemTypeDefinition& type) const;
    // Takes the price and gives the level, or does neither.
    bool TryLevelUp(EquipmentItemTypeDefinition& type);
    int AvailableUpgradeCount() const { return _availableUpgradeCount; }

    // All that the player can pay for now, always the cheapest next.
    QuickUpgradeOrder RecalculateOrder() const;
    int GetLevelAfterUpgrade(EquipmentItemTypeDefinition& item, const QuickUpgradeOrder& order) const;
    float GetFutureHeroPower(const QuickUpgradeOrder& order) const;
    bool TryExecuteQuickUpgradeOrder(const QuickUpgradeOrder& order);

    // Gems. One belongs to one item, and each item has at most one of each bonus. What is set in counts for the set of equipment that the
    // player plays with.
    using Gems = std::vector<GemInstance*>;
    Gems GetEquippedGems(EquipmentItemTypeDefinition& item) const;
    // That the item doesn't have in this set, though it may in another; the rarest first. None for all items.
    Gems GetUnequippedGems(const EquipmentItemTypeDefinition* item) const;
    const std::vector<std::shared_ptr<GemInstance>>& AllGems() const { return _save->GetValue()->AllGems(); }
    // The rarest first, then item by item.
    static void Sort(Gems& gems);
    // Those in no set.
    Gems GetAllUnequippedGems() const;
    bool IsInAnySet(const GemInstance& gem) const { return GetEquipmentByType(*gem.ItemType()).IsInSocket(gem.InstanceID()); }
    GemEquipState DetermineGemEquipState(const GemInstance& gem) const;
    // It would make its item better without taking another one out.
    bool IsRecommendedForEquip(const GemInstance& gem) const;
    bool HasBetterGem(EquipmentItemTypeDefinition& item) const;
    // It takes the place of a worse one with the same bonus, else of the one named. False when there is no place, and nothing has changed.
    bool TryEquipGem(GemInstance& gem, GemInstance* inPlaceOf = nullptr);
    bool UnequipGem(GemInstance& gem);
    void SetLockedForMerge(GemInstance& gem, bool isLocked);
    // For the price, luck gives it another bonus. It keeps all else, also its socket.
    const Orvo::Currencies::CurrencyAmount& RerollCost() const { return _rerollCost; }
    bool CanReroll(const GemInstance& gem) const { return Engine::Holds(_rerollableRarities, gem.Rarity()); }
    bool TryRerollGem(GemInstance& gem);
    void AddGem(std::shared_ptr<GemInstance> gem);
    void RemoveGems(const Gems& gems);
    // Not the player's yet. None, and an error in the log, when nothing fits.
    static std::shared_ptr<GemInstance> TryGenerateGemInstance(const GemWish& wish);
    // Also those that are still locked.
    static std::vector<GemBonusDefinition*> GetSupportedGemBonuses(const Orvo::Rewards::RarityDefinition& rarity,
                                                                   const EquipmentItemTypeDefinition& item);
    const GemMergeChances& MergeChances() const { return _mergeChances; }

    // Once per frame, after changes of gems, levels and of money that levels cost.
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
    const EquipmentSetDefinition& ActiveSet() const;
    bool TryBuy(const QuickUpgradeOrder& order);
    void WatchCurrencies();
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { RefreshLevelUpAvailability(); }
    void OnEquipmentChanged();
    void OnSkins(Level::IEquippedSkins& skins);
    float SumPower(const QuickUpgradeOrder& order) const;
    void OnPowerChanged();
    void RefreshLevelUpAvailability();
    void RefreshGemNotifications();
    bool IsBetter(const GemInstance& gem, const Gems& equipped) const;

    Engine::Ref<SocketedEquipmentSaveVariable> _save;
    Engine::Ref<LevelUpPricingDefinition> _defaultLevelUpPricingDefinition;
    std::shared_ptr<Orvo::Modifiers::AFloatValueModifier> _damageModifierTemplate;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _upgradeAvailableNotification;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _betterGemNotification;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _mergeAvailableNotification;
    int _gemSocketCount = 6;
    Orvo::Currencies::CurrencyAmount _rerollCost;
    std::vector<Engine::Ref<Orvo::Rewards::RarityDefinition>> _rerollableRarities;
    GemMergeChances _mergeChances;
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _unknownBlueprintCurrency;

    Orvo::Modifiers::FloatModifiableVariable _heroPower;
    float _powerInModifiers = 0;
    Engine::Ref<EquipmentSetsManager> _equipmentSets;
    int _availableUpgradeCount = 0;
    bool _isLevelingUp = false;
    Engine::Signal<IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Equipment
