#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/meta/equipment/EquipmentItems.h"
#include "game/meta/equipment/LevelUpPricing.h"

namespace Orvo::Currencies {
class CurrencyPocket;
struct CurrencyChange;
}  // namespace Orvo::Currencies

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

enum class GemEquipState { NotCompatible = 0, Equipped = 1, Equippable = 2, SameOrBetterEquipped = 3 };

// The hero's equipment: items, of which each has a level that the player pays for, and gems in their sockets. EquipmentPower tells what all of it
// comes to.
class SocketedEquipmentManager : public Orvo::Loader::ALoadableServiceManager<SocketedEquipmentManager> {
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
    // Several at once, for one price.
    bool TryBuyLevels(const std::vector<std::pair<Engine::Ref<EquipmentItemTypeDefinition>, int>>& levels, const Prices& prices);
    int AvailableUpgradeCount() const { return _availableUpgradeCount; }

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
    bool IsInAnySet(const GemInstance& gem) const;
    GemEquipState DetermineGemEquipState(const GemInstance& gem) const;
    // It would make its item better without taking another one out.
    bool IsRecommendedForEquip(const GemInstance& gem) const;
    int CountBetterGems(EquipmentItemTypeDefinition& item) const;
    bool HasBetterGem(EquipmentItemTypeDefinition& item) const { return CountBetterGems(item) > 0; }
    // It takes the place of a worse one with the same bonus, else of the one named. False when there is no place, and nothing has changed.
    bool TryEquipGem(GemInstance& gem, GemInstance* inPlaceOf = nullptr);
    bool UnequipGem(GemInstance& gem);
    void SetLockedForMerge(GemInstance& gem, bool isLocked);
    void AddGem(std::shared_ptr<GemInstance> gem);
    void RemoveGems(const Gems& gems);
    // A gem of his is another one now.
    void NotifyChanged();

    // Once per frame, after changes of gems, levels and of money that levels cost.
    Orvo::Core::SignalWithEOF<> EquipmentChangedSignal;

protected:
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    const EquipmentSetDefinition& ActiveSet() const;
    void WatchCurrencies();
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { RefreshLevelUpAvailability(); }
    void RefreshLevelUpAvailability();
    void TellOfChange();
    bool IsBetter(const GemInstance& gem, const Gems& equipped) const;

    Engine::Ref<SocketedEquipmentSaveVariable> _save;
    Engine::Ref<LevelUpPricingDefinition> _defaultLevelUpPricingDefinition;
    int _gemSocketCount = 6;
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _unknownBlueprintCurrency;

    Engine::Ref<EquipmentSetsManager> _equipmentSets;
    int _availableUpgradeCount = 0;
};

}  // namespace Entities::Equipment
