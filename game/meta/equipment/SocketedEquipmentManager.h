#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/Fwd.h"
#include "game/meta/equipment/EquipmentItems.h"
#include "game/meta/equipment/LevelUpPricing.h"

namespace Entities::Equipment {

class EquipmentSetDefinition;
class EquipmentSetsManager;

// Sent when the player has bought a single upgrade.
struct EventEquipmentLeveledUp : Orvo::Core::IEvent {
    Engine::Ref<EquipmentItemTypeDefinition> Item;
    int FromLevel = 0;
    int ToLevel = 0;
    LevelUpPricingDefinition::Prices Prices;
};
// Sent for each item when the player has bought several upgrades together. Then EventQuickUpgradeUsed is sent once.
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

// The hero's equipment: the levels of the items, which the player pays for, and the gems in their sockets. EquipmentPower calculates the resulting
// power and modifiers.
class SocketedEquipmentManager
    : public Orvo::Loader::ALoadableServiceManager<SocketedEquipmentManager, EquipmentSetsManager, Orvo::Currencies::ICurrencyManager> {
public:
    using Prices = LevelUpPricingDefinition::Prices;
    static void Describe(Engine::TypeBuilder<SocketedEquipmentManager>& type);

    static std::vector<EquipmentItemTypeDefinition*> AllEquipmentTypeDefinitions();
    EquipmentItemInstance& GetEquipmentByType(EquipmentItemTypeDefinition& type) const { return _save->GetValue()->GetEquipmentInstance(type); }

    // Returns the prices of one upgrade of the item: the next one, or the one from the given level.
    Prices GetLevelUpPricing(EquipmentItemTypeDefinition& type) const { return GetLevelUpPricing(type, GetEquipmentByType(type).Level()); }
    Prices GetLevelUpPricing(EquipmentItemTypeDefinition& type, int level) const;
    static std::vector<Orvo::Currencies::CurrencyDefinitionInt*> BlueprintCurrencies();
    // Returns a placeholder currency. Prices and rewards use it for the blueprints of an item that isn't chosen yet.
    Orvo::Currencies::CurrencyDefinitionInt* UnknownBlueprintCurrency() const { return _unknownBlueprintCurrency.Get(); }
    // Returns the part of the prices in soft currency.
    static double SoftPrice(const Prices& prices);
    bool IsLevelUpAvailable(EquipmentItemTypeDefinition& type) const;
    // Takes the price and adds one level. Returns false and changes nothing if that isn't possible.
    bool TryLevelUp(EquipmentItemTypeDefinition& type);
    // Takes the prices and adds the given number of levels to each item. Returns false and changes nothing if that isn't possible.
    bool TryBuyLevels(const std::vector<std::pair<Engine::Ref<EquipmentItemTypeDefinition>, int>>& levels, const Prices& prices);
    int AvailableUpgradeCount() const { return _availableUpgradeCount; }

    // Gems. Each gem belongs to one item, and each item can have each bonus only once. The functions below refer to the active equipment set, unless
    // their names or comments mention other sets.
    using Gems = std::vector<GemInstance*>;
    Gems GetEquippedGems(EquipmentItemTypeDefinition& item) const;
    int GemSocketCount() const { return _gemSocketCount; }  // of each item
    // Returns the gems for the item that aren't equipped in the active set, sorted by Sort. If item is null, returns those for all items.
    Gems GetUnequippedGems(const EquipmentItemTypeDefinition* item) const;
    const std::vector<std::shared_ptr<GemInstance>>& AllGems() const { return _save->GetValue()->AllGems(); }
    // Sorts by rarity, the rarest first, then by item.
    static void Sort(Gems& gems);
    // Returns the gems that aren't equipped in any set.
    Gems GetAllUnequippedGems() const;
    bool IsInAnySet(const GemInstance& gem) const;
    // Returns true if the gem is equipped in a set that is active, or that the player can activate.
    bool IsInUsableSet(const GemInstance& gem) const;
    GemEquipState DetermineGemEquipState(const GemInstance& gem) const;
    // Returns true if the gem would improve its item without replacing a gem with another bonus.
    bool IsRecommendedForEquip(const GemInstance& gem) const;
    int CountBetterGems(EquipmentItemTypeDefinition& item) const;
    bool HasBetterGem(EquipmentItemTypeDefinition& item) const { return CountBetterGems(item) > 0; }
    // Puts the gem into a socket of its item. Replaces a worse gem with the same bonus, otherwise inPlaceOf. Returns false and changes nothing if the
    // gem isn't Equippable (see DetermineGemEquipState), or if no socket is free.
    bool TryEquipGem(GemInstance& gem, GemInstance* inPlaceOf = nullptr);
    // Equips all gems that are recommended, the rarest first. Returns how many.
    int EquipRecommendedGems();
    bool UnequipGem(GemInstance& gem);
    void SetLockedForMerge(GemInstance& gem, bool isLocked);
    void AddGem(std::shared_ptr<GemInstance> gem);
    void RemoveGems(const Gems& gems);
    // Removes all gems, and sets all items to level 1.
    void ResetInventory();
    // Notifies listeners that a gem has changed. Must be called by code that changes a gem directly.
    void NotifyChanged();

    // Sent after changes of gems and levels, and when the number of available upgrades changes. End-of-frame (EOF) listeners are called at most once
    // per frame.
    Orvo::Core::SignalWithEOF<> EquipmentChangedSignal;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    const EquipmentSetDefinition& ActiveSet() const;
    void WatchCurrencies();
    void RefreshLevelUpAvailability();
    void DispatchChanged();
    bool IsBetter(const GemInstance& gem, const Gems& equipped) const;

    Engine::Ref<SocketedEquipmentSaveVariable> _save;
    Engine::Ref<LevelUpPricingDefinition> _defaultLevelUpPricingDefinition;
    int _gemSocketCount = 6;
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _unknownBlueprintCurrency;

    Engine::Ref<EquipmentSetsManager> _equipmentSets;
    int _availableUpgradeCount = 0;
};

}  // namespace Entities::Equipment
