#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/meta/Fwd.h"
#include "game/meta/loadout/LoadoutSaveData.h"

namespace Entities::Loadout {

struct EventLoadoutTowerUpgraded : Orvo::Core::IEvent {
    Engine::Ref<ATowerDefinition> Tower;
    int Level = 0;                                  // the new level
    Orvo::Currencies::CurrencyAmount CurrencyCost;  // only the first currency; empty if the upgrade costs none
    int MaterialCost = 0;
};
// Sent when a tower upgrade has unlocked a new ability.
struct EventLoadoutPerkUnlocked : Orvo::Core::IEvent {};

// The player's towers outside of battles: which are unlocked, their levels, and which are equipped in the slots of each category. Changes take effect
// in the next battle.
class LoadoutManager : public Orvo::Loader::ALoadableServiceManager<LoadoutManager>, public Level::ILoadout {
public:
    using Towers = std::vector<ATowerDefinition*>;
    static void Describe(Engine::TypeBuilder<LoadoutManager>& type);

    // Returns all towers of the game in the order in which they are unlocked, including locked ones.
    static Towers AllTowers();
    Towers AllUnlockedTowers() const override;

    // Returns the towers that are equipped in the active set.
    Towers AllEquippedTowers() const;
    Towers GetEquippedTowers(const TowerCategoryDefinition& category) const;
    // Returns the tower in a slot of the category. Returns null if the slot is empty or doesn't exist.
    ATowerDefinition* GetTowerInCategory(const TowerCategoryDefinition& category, int index) const;
    bool IsEquipped(const ATowerDefinition& tower) const override;
    ATowerDefinition* HeroTower() const override;
    void SetTowerEquipped(int index, ATowerDefinition& tower);

    std::vector<Orvo::Currencies::CurrencyAmount> GetNextUpgradePrices(const ATowerDefinition& tower) const override;
    int GetNextMaterialPrice(const ATowerDefinition& tower) const;
    // HasEnoughMaterialForNextUpgrade and HasEnoughForNextUpgrade return true at the highest level, because there is nothing left to pay.
    bool HasEnoughMaterialForNextUpgrade(const ATowerDefinition& tower) const override;
    bool HasEnoughForNextUpgrade(const ATowerDefinition& tower) const;
    // Returns true if the tower has a next level and the player can pay for it.
    bool CanUpgrade(const ATowerDefinition& tower) const;
    // Takes the price and raises the level by 1. Returns false and changes nothing if that isn't possible.
    bool UpgradeTower(ATowerDefinition& tower) override;
    // Adds cards of the tower, or removes some if count is negative. Returns false if the tower has no save data.
    bool AddMaterials(ATowerDefinition& tower, int count);

    Engine::Signal<ATowerDefinition&>& TowerUpgradedSignal() override { return _towerUpgraded; }
    int ItemPower() const override;

    Orvo::View::WindowDefinition* TowerWindow() const { return _towerWindow.Get(); }
    Orvo::View::WindowDefinition* TowerSkillOverviewWindow() const { return _towerSkillOverviewWindow.Get(); }
    LoadoutSaveData& SaveData() const { return *_save->GetValue(); }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    const EquipmentSetDefinition& ActiveSet() const;
    void InitializeTowers();
    void FillEmptyEquipSlots();
    bool FillEmptySlotsOf(const TowerCategoryDefinition& category);
    void WatchUpgradeCurrencies();
    void UpdateUpgradeNotifications();
    void OnStateChanged();

    void OnSaveReplaced();
    void OnEquipmentSetChanged();
    void OnTowerPlaced(const Level::TowerPlacedEvent& event);

    Engine::Ref<LoadoutSaveDataVariable> _save;
    Engine::Ref<Orvo::View::WindowDefinition> _towerWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _towerSkillOverviewWindow;
    // When the player's balance in one of these currencies changes, the badge for available upgrades is updated. The currencies in the prices of the
    // towers are included automatically.
    std::vector<Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition>> _upgradeCurrencies;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _upgradeAvailableNotification;

    Engine::Ref<Equipment::EquipmentSetsManager> _equipmentSets;
    Orvo::Utils::SafeSignal<ATowerDefinition&> _towerUpgraded;
};

}  // namespace Entities::Loadout
