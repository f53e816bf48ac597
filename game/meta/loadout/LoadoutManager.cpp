/*
 * Connects the tower definitions with the player's save, and handles their upgrades, cards and
 * equipment slots. Loading binds each tower to its save data, fills empty slots and then starts to
 * listen for changes to the save, the equipment set, world progress, currencies and placed towers.
 * Changes end in StateChangedSignal, which tells views to read the state again. Those that can
 * affect what is affordable go through OnStateChanged, which also updates the upgrade badges. The
 * slot methods need _equipmentSets, because slots are stored per equipment set.
 */
#include "game/meta/loadout/LoadoutManager.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/fight/towers/TowerKinds.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/fight/towers/progression/TowerLevelOverrides.h"
#include "game/level/fight/towers/progression/TowerUpgradePricing.h"
#include "game/meta/equipment/EquipmentPower.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::Loadout {

using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::ICurrencyManager;

static std::vector<TowerCategoryDefinition*> AllCategories() {
    auto* categories = Level::TowerCategoryDefinitionTranslator::Instance();
    return categories ? categories->GetDefinitions([](const auto&) { return true; }) : std::vector<TowerCategoryDefinition*>();
}

Engine::Task<> LoadoutManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // This must be set before InitializeTowers, which fills empty slots and so reads the active
    // set. The badges come after it, because CanUpgrade needs the towers' save data.
    _equipmentSets = AGame::Service<Equipment::EquipmentSetsManager>();
    if (!_equipmentSets) throw std::runtime_error("LoadoutManager needs EquipmentSetsManager");
    InitializeTowers();
    WatchUpgradeCurrencies();
    UpdateUpgradeNotifications();

    _save->Replaced.AddListener({this, &LoadoutManager::OnSaveReplaced});
    _equipmentSets->ActiveEquipmentSetChangedSignal.AddListener({this, &LoadoutManager::OnEquipmentSetChanged});
    if (auto* world = AGame::Service<WorldProgress::WorldManager>()) {
        // A tower that has been unlocked by the time of this signal moves into an empty slot of
        // its category by itself.
        world->WorldProgressChangedSignal.AddListener({this, &LoadoutManager::FillEmptyEquipSlots});
    }
    AGame::GlobalEventAggregator().Register<Level::TowerPlacedEvent>({this, &LoadoutManager::OnTowerPlaced});
    co_return;
}

void LoadoutManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<Level::ILoadout>();
}

void LoadoutManager::UnregisterService() {
    UnregisterAs<Level::ILoadout>();
    ALoadableServiceManager::UnregisterService();
}

void LoadoutManager::InitializeTowers() {
    // This method runs again whenever the save is replaced, so the categories are emptied before
    // the towers are initialized anew.
    for (TowerCategoryDefinition* category : AllCategories()) category->ClearTowers();
    for (ATowerDefinition* tower : AllTowers()) {
        // Instance() isn't null here, because AllTowers returns an empty list without it and the
        // loop doesn't run.
        const auto& unlocking = Level::TowerDefinitionsTranslator::Instance()->UnlockingConfig();
        tower->Initialize(SaveData().GetOrCreateTowerData(*tower), unlocking.LevelFor(*tower));
    }
    FillEmptyEquipSlots();
}

void LoadoutManager::OnSaveReplaced() {
    InitializeTowers();
    // The signals wait until every tower has its new data, so that no listener sees a mix of the
    // old and the new save.
    for (ATowerDefinition* tower : AllTowers()) tower->ModifiersUpdatedSignal().Dispatch(*tower);
    OnStateChanged();
}

// Used for changes to levels, cards or balances. Changes that only concern slots dispatch
// StateChangedSignal directly, because they don't affect which upgrades are possible.
void LoadoutManager::OnStateChanged() {
    AGame::AddEOFCallback({this, &LoadoutManager::UpdateUpgradeNotifications});  // once per frame, because a payment changes the state twice
    StateChangedSignal.Dispatch();
}

LoadoutManager::Towers LoadoutManager::AllTowers() {
    auto* towers = Level::TowerDefinitionsTranslator::Instance();
    return towers ? towers->UnlockingConfig().DisplayedTowers() : Towers();
}

LoadoutManager::Towers LoadoutManager::AllUnlockedTowers() const {
    Towers towers = AllTowers();
    std::erase_if(towers, [](const ATowerDefinition* tower) { return !tower->IsUnlocked(); });
    return towers;
}

void LoadoutManager::OnTowerPlaced(const Level::TowerPlacedEvent& event) {
    const Level::TowerInstance* tower = event.TowerController ? event.TowerController->Instance().get() : nullptr;
    TowerSaveData* data = tower && tower->Definition() ? tower->Definition()->SaveData() : nullptr;
    // The highest seen stage only rises. A tower is marked as new only if the first stage ever
    // seen is 1: if it is first placed at tier 3, the stage becomes 3 without the mark, and a
    // later tier 1 ends here.
    if (!data || data->MaxSeenStage() >= tower->Tier()) return;
    if (data->MaxSeenStage() == 0 && tower->Tier() == 1) data->SetNew(true);
    data->SetMaxSeenStage(tower->Tier());
}

const EquipmentSetDefinition& LoadoutManager::ActiveSet() const { return _equipmentSets->ActiveEquipmentSet(); }

LoadoutManager::Towers LoadoutManager::GetEquippedTowers(const TowerCategoryDefinition& category) const {
    Towers towers = SaveData().GetSlots(category, ActiveSet());
    // Empty slots are dropped, so a position in the result isn't a slot index. Slots with A,
    // nothing and B give A and B. Use GetTowerInCategory to look up a slot.
    std::erase(towers, nullptr);
    return towers;
}

LoadoutManager::Towers LoadoutManager::AllEquippedTowers() const {
    Towers towers;
    for (const TowerCategoryDefinition* category : AllCategories()) std::ranges::copy(GetEquippedTowers(*category), std::back_inserter(towers));
    return towers;
}

ATowerDefinition* LoadoutManager::GetTowerInCategory(const TowerCategoryDefinition& category, int index) const {
    Towers slots = SaveData().GetSlots(category, ActiveSet());
    return index >= 0 && index < std::ssize(slots) ? slots[index] : nullptr;
}

bool LoadoutManager::IsEquipped(const ATowerDefinition& tower) const {
    return tower.Category() && Engine::Holds(GetEquippedTowers(*tower.Category()), &tower);
}

ATowerDefinition* LoadoutManager::HeroTower() const {
    auto* categories = Level::TowerCategoryDefinitionTranslator::Instance();
    return categories && categories->HeroTower() ? GetTowerInCategory(*categories->HeroTower(), 0) : nullptr;
}

void LoadoutManager::SetTowerEquipped(int index, ATowerDefinition& tower) {
    SaveData().SetTowerEquipped(index, tower, ActiveSet());
    StateChangedSignal.Dispatch();
}

// Each set has its own slots, so the signal is needed even if nothing was filled. If something was
// filled, listeners are called twice.
void LoadoutManager::OnEquipmentSetChanged() {
    FillEmptyEquipSlots();
    StateChangedSignal.Dispatch();
}

void LoadoutManager::FillEmptyEquipSlots() {
    bool isAnyFilled = false;
    // The operator |= calls FillEmptySlotsOf for every category, whereas a short-circuiting ||
    // would stop after the first one that filled a slot.
    for (const TowerCategoryDefinition* category : AllCategories()) isAnyFilled |= FillEmptySlotsOf(*category);
    if (isAnyFilled) StateChangedSignal.Dispatch();
}

// Puts unlocked towers that aren't in a slot into the empty slots, in the order of AllTowers.
// Slots with A and two gaps, and only B waiting, become A, B and a gap. Occupied slots are never
// changed.
bool LoadoutManager::FillEmptySlotsOf(const TowerCategoryDefinition& category) {
    Towers slots = SaveData().GetSlots(category, ActiveSet());
    Towers waiting = AllUnlockedTowers();
    std::erase_if(waiting, [&](ATowerDefinition* tower) { return tower->Category() != &category || Engine::Holds(slots, tower); });
    std::size_t filledCount = 0;
    for (std::size_t i = 0; i < slots.size() && filledCount < waiting.size(); ++i) {
        if (!slots[i]) SaveData().SetTowerEquipped(static_cast<int>(i), *waiting[filledCount++], ActiveSet());
    }
    return filledCount > 0;
}

std::vector<CurrencyAmount> LoadoutManager::GetNextUpgradePrices(const ATowerDefinition& tower) const {
    // Prices are looked up by the current level, so at level 3 this is the price of going to 4. A
    // tower without pricing has an empty list here and a card price of 0.
    return tower.UpgradePricing() ? tower.UpgradePricing()->GetPrices(tower.CurrentLoadoutLevel()) : std::vector<CurrencyAmount>();
}

int LoadoutManager::GetNextMaterialPrice(const ATowerDefinition& tower) const {
    return tower.UpgradePricing() ? tower.UpgradePricing()->GetMaterialPrice(tower.CurrentLoadoutLevel()) : 0;
}

bool LoadoutManager::HasEnoughMaterialForNextUpgrade(const ATowerDefinition& tower) const {
    return tower.IsAtMaxLoadoutLevel() || tower.MaterialCount() >= GetNextMaterialPrice(tower);
}

bool LoadoutManager::HasEnoughForNextUpgrade(const ATowerDefinition& tower) const {
    if (tower.IsAtMaxLoadoutLevel()) return true;
    auto* currencies = AGame::Service<ICurrencyManager>();
    return HasEnoughMaterialForNextUpgrade(tower) && currencies && currencies->HasEnoughCurrencyTotal(GetNextUpgradePrices(tower));
}

// The checks for pricing and the highest level can't be left to HasEnoughForNextUpgrade. It
// returns true at the highest level, and for a tower without pricing it would ask for 0 cards and
// no currency.
bool LoadoutManager::CanUpgrade(const ATowerDefinition& tower) const {
    return tower.SaveData() && tower.UpgradePricing() && !tower.IsAtMaxLoadoutLevel() && HasEnoughForNextUpgrade(tower);
}

int LoadoutManager::ItemPower() const {
    auto* power = AGame::Service<Equipment::EquipmentPower>();
    return power ? static_cast<int>(power->HeroPower().CurrentValue()) : 0;
}

bool LoadoutManager::UpgradeTower(ATowerDefinition& tower) {
    if (!CanUpgrade(tower)) return false;
    // The event is filled before the deal, because the deal raises the level and the price methods
    // would then return the price of the following upgrade. At level 4 with 30 cards and a card
    // price of 20, it holds level 5 and cost 20, and 10 cards remain.
    EventLoadoutTowerUpgraded upgraded;
    upgraded.Tower = &tower;
    upgraded.Level = tower.CurrentLoadoutLevel() + 1;
    upgraded.CurrencyCost = tower.UpgradePricing()->GetPrice(tower.CurrentLoadoutLevel());
    upgraded.MaterialCost = GetNextMaterialPrice(tower);
    // The deal's prices cover only currencies, so the cards are taken here together with the level
    // change. CanUpgrade has already checked that there are enough of them.
    auto give = [&] {
        tower.SaveData()->SetMaterialCount(tower.MaterialCount() - upgraded.MaterialCost);
        tower.SaveData()->SetCurrentLoadoutLevel(upgraded.Level);
        return true;
    };
    if (Orvo::Currencies::MakeDeal({.Prices = GetNextUpgradePrices(tower), .Give = give}) != Orvo::Currencies::DealResult::Done) return false;

    // Everything is dispatched after the deal, so listeners read the new level and card count.
    tower.ModifiersUpdatedSignal().Dispatch(tower);
    OnStateChanged();
    _towerUpgraded.Dispatch(tower);
    Orvo::Core::Announce("A tower was upgraded", upgraded);
    // Only overrides that start at exactly the new level count. However many of them add an
    // ability, one event is sent.
    auto addsAbility = [&](const auto& gained) { return gained->Level == upgraded.Level && gained->AddsAbility(); };
    if (std::ranges::any_of(tower.LoadoutLevelOverrides(), addsAbility))
        Orvo::Core::Announce("A tower ability was unlocked", EventLoadoutPerkUnlocked());
    return true;
}

bool LoadoutManager::AddMaterials(ATowerDefinition& tower, int count) {
    if (!tower.SaveData()) return false;
    // The sum is made in 64 bits so that it can't overflow before it is limited. With 5 cards, a
    // count of -8 leaves 0, and additions stop at INT_MAX.
    tower.SaveData()->SetMaterialCount(static_cast<int>(std::clamp<std::int64_t>(std::int64_t(tower.MaterialCount()) + count, 0, INT_MAX)));
    OnStateChanged();
    return true;
}

void LoadoutManager::WatchUpgradeCurrencies() {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (!currencies) return;
    std::vector<Orvo::Currencies::ABaseCurrencyDefinition*> watchedCurrencies;
    auto watch = [&](Orvo::Currencies::ABaseCurrencyDefinition* currency) {
        // A currency may be both in the configured list and in the prices of several towers.
        // Listening to it once keeps one balance change from calling OnStateChanged repeatedly.
        if (!currency || Engine::Holds(watchedCurrencies, currency)) return;
        watchedCurrencies.push_back(currency);
        currencies->GetCurrencyPocket(currency)->SignalOnCurrencyChange.AddListener({this, &LoadoutManager::OnStateChanged});
    };
    for (const auto& currency : _upgradeCurrencies) watch(currency.Get());
    for (const ATowerDefinition* tower : AllTowers()) {
        if (!tower->UpgradePricing()) continue;
        for (const auto& price : tower->UpgradePricing()->Currencies()) watch(price.Currency.Get());
    }
}

void LoadoutManager::UpdateUpgradeNotifications() {
    int upgradable = 0;
    for (ATowerDefinition* tower : AllTowers()) {
        bool isUpgradable = tower->IsUnlocked() && CanUpgrade(*tower);
        // Excluded towers still get their own badge below, but don't add to the shared count: 3
        // upgradable towers, one of them excluded, give 2.
        upgradable += isUpgradable && !tower->ExcludeFromSharedUpgradeNotification();
        if (auto* notification = tower->UpgradeAvailableNotification()) notification->SetOwnNotificationEnabled(isUpgradable);
    }
    if (_upgradeAvailableNotification) _upgradeAvailableNotification->SetOwnNotificationsCount(upgradable);
}

void LoadoutManager::Describe(Engine::TypeBuilder<LoadoutManager>& type) {
    using Self = LoadoutManager;
    type.Base<ABaseServiceManager>();
    // SaveData() dereferences this without a check, so the manager can't work without it.
    type.Field<&Self::_save>().Needed();
    type.Fields<&Self::_towerWindow, &Self::_towerSkillOverviewWindow, &Self::_upgradeCurrencies, &Self::_upgradeAvailableNotification>();
}

}  // namespace Entities::Loadout
