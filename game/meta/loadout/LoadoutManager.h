#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/meta/loadout/LoadoutSaveData.h"

namespace Orvo::Currencies {
class CurrencyPocket;
struct CurrencyChange;
}  // namespace Orvo::Currencies
namespace Orvo::View {
class WindowDefinition;
}
namespace Entities::Equipment {
class EquipmentSetsManager;
}
namespace Entities::Level {
struct TowerPlacedEvent;
}

namespace Entities::Loadout {

struct EventLoadoutTowerUpgraded : Orvo::Core::IEvent {
    Engine::Ref<ATowerDefinition> Tower;
    int Level = 0;                                // that it has reached
    Orvo::Currencies::CurrencyAmount CurrencyCost;  // of the first currency; without one where there is none
    int MaterialCost = 0;
};
// The tower has something that its first level hadn't.
struct EventLoadoutPerkUnlocked : Orvo::Core::IEvent {};

// The player's towers between the battles: which he has, how far he has improved them, and which stand in the places of each
// category. What he does to them counts from the next battle on.
class LoadoutManager : public Orvo::Loader::ALoadableServiceManager<LoadoutManager>, public Level::ILoadout {
public:
    using Towers = std::vector<ATowerDefinition*>;
    static void Describe(Engine::TypeBuilder<LoadoutManager>& type);

    // All that he will ever see, in the order in which he gets them; those still to come are the last.
    static Towers AllTowers();
    Towers AllUnlockedTowers() const override;

    // In the set that he plays with now.
    Towers AllEquippedTowers() const;
    Towers GetEquippedTowers(const TowerCategoryDefinition& category) const;
    // None for an empty place, and where there is no place.
    ATowerDefinition* GetTowerInCategory(const TowerCategoryDefinition& category, int index) const;
    bool IsEquipped(const ATowerDefinition& tower) const override;
    ATowerDefinition* HeroTower() const override;
    void SetTowerEquipped(int index, ATowerDefinition& tower);

    std::vector<Orvo::Currencies::CurrencyAmount> GetNextUpgradePrices(const ATowerDefinition& tower) const override;
    int GetNextMaterialPrice(const ATowerDefinition& tower) const;
    // Both are true at the highest level, where nothing is left to pay.
    bool HasEnoughMaterialForNextUpgrade(const ATowerDefinition& tower) const override;
    bool HasEnoughForNextUpgrade(const ATowerDefinition& tower) const;
    // There is a next level, and he can pay for it.
    bool CanUpgrade(const ATowerDefinition& tower) const;
    // Takes the price and gives the level, or does neither.
    bool UpgradeTower(ATowerDefinition& tower) override;
    // False for a tower that he can't have.
    bool AddMaterials(ATowerDefinition& tower, int count);

    Orvo::Utils::SafeSignal<> StateChangedSignal;  // after each change of levels, materials or places, or of what he can pay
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
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { OnStateChanged(); }
    void OnTowerPlaced(const Level::TowerPlacedEvent& event);

    Engine::Ref<LoadoutSaveDataVariable> _save;
    Engine::Ref<Orvo::View::WindowDefinition> _towerWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _towerSkillOverviewWindow;
    std::vector<Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition>> _upgradeCurrencies;  // beside those that towers cost
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _upgradeAvailableNotification;

    Engine::Ref<Equipment::EquipmentSetsManager> _equipmentSets;
    Orvo::Utils::SafeSignal<ATowerDefinition&> _towerUpgraded;
};

}  // namespace Entities::Loadout
