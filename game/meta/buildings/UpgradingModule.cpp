/*
 * Raises a building through its levels, with each upgrade paid in currency and then waited out on
 * a timer. A config turns the current level into the price, duration and stage of the next
 * upgrade, and TryStartUpgrade starts the timer and sets a saved flag. ResolveTimer runs at
 * initialization and when the timer changes state, and turns a flagged upgrade without a running
 * timer into a new level. Level changes are signalled before general state changes, and both
 * refresh the notification. Building visuals are then picked by the resulting level.
 */
#include "game/meta/buildings/UpgradingModule.h"
#include "engine/content/KnownNames.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/buildings/ConstructionModule.h"
#include "game/meta/buildings/MapBuildingManager.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::Buildings {

// Initialize enables the timer under this name too, so both uses have to build it here.
static std::string UpgradeTimerOf(const BuildingDefinition& building) { return building.UniqueID() + "_UpgradeTimer"; }
static const Engine::NamesOf<BuildingDefinition> upgradeTimers("timer", &UpgradeTimerOf);

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
using WorldProgress::WorldManager;

// The entry for level n is at index n - 1. With 3 entries the highest level is 4, so level 3 reads
// index 2, and level 4 has no upgrade. Level 0, a building that isn't constructed, is rejected as
// well.
std::optional<UpgradeEntry> PredefinedUpgradingConfig::TryGetEntryForLevel(int level) const {
    if (level >= 1 && level < MaxLevel()) return _upgradeEntries[level - 1];
    Debug::LogError(fmt::format("Invalid level {} for PredefinedUpgradingConfig with max level {}", level, MaxLevel()));
    return std::nullopt;
}

std::optional<UpgradeEntry> IncrementalUpgradingConfig::TryGetEntryForLevel(int level) const {
    if (level <= 0 || level >= _maxLevel) {
        Debug::LogError(fmt::format("Invalid level {} for UpgradingConfig with max level {}", level, _maxLevel));
        return std::nullopt;
    }
    UpgradeEntry entry;
    // Tests the level being reached, not the current one: with a frequency of 5, the upgrades from
    // 4 to 5 and from 9 to 10 are breakthroughs. The check for 0 must come before the remainder,
    // because a frequency of 0 is allowed.
    entry.IsBreakout = _hasBreakthrough && _breakthroughLevelFrequency != 0 && (level + 1) % _breakthroughLevelFrequency == 0;
    // Breakthrough prices count breakthroughs: from 4 to 5 gives 5 / 5 = 1, from 9 to 10 gives 10
    // / 5 = 2.
    int priceLevel = entry.IsBreakout ? (level + 1) / _breakthroughLevelFrequency : level;
    for (const auto& cost : entry.IsBreakout ? _breakthroughCosts : _costs) {
        CurrencyAmount amount = cost.GetAmount(priceLevel);
        if (!amount.IsFree()) entry.Costs.push_back(amount);  // some currencies are only required from a later level
    }
    // Time and stage follow the normal level even for a breakthrough, unlike the price.
    entry.BuildTime = _upgradeTime.GetAmount(level);
    entry.UnlockInStageIndex = _requiredStage.GetAmount(level);
    return entry;
}

ABuildingModule::ModuleTypes UpgradingModule::GetOptionalDependencies() const { return {typeid(ConstructionModule)}; }

void UpgradingModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    // Must be set before ResolveTimer is called, because without data no upgrade counts as
    // running.
    _data = &building.GetOrCreateDataModule<BuildingUpgradeData>();
    if (auto* world = AGame::Service<WorldManager>())
        _subscriptions.Listen(world->CurrentStageChangedSignal, {this, &UpgradingModule::InvokeStateChanged});
    _timer.SignalOnTimerStateChange.AddListener({this, &UpgradingModule::ResolveTimer});
    _timer.Enable(UpgradeTimerOf(building));
    // Covers a saved upgrade whose timer is no longer running at this point, without waiting for a
    // signal.
    ResolveTimer();

    auto* construction = building.TryGetBuildingModule<ConstructionModule>();
    if (!construction) {
        return Debug::LogError("Building " + building.Name() +
                               " does not have ConstructionModule. UpgradingModule requires ConstructionModule to function properly.");
    }
    _subscriptions.Listen(construction->OnConstructionCompleted, {this, &UpgradingModule::OnConstructed});
    // The construction may have been completed before the listener was added.
    if (construction->CurrentState() == ConstructionState::Constructed) OnConstructed();
    UpdateNotification();
}

void UpgradingModule::Terminate() {
    _timer.Dispose();
    // From here on CurrentLevel returns 0 and no upgrade counts as running, so a pending
    // confirmation ends without paying.
    _data = nullptr;
    ABuildingModule::Terminate();
}

void UpgradingModule::OnConstructed() {
    // Only level 0 becomes 1. Initialize also calls this for buildings constructed long ago, and
    // their saved level must not be reset.
    if (_data->Level() != 0) return;
    _data->SetLevel(1);
    NotifyLevelChanged();
}

// Completes the upgrade if the timer has ended or is missing, because the player has paid for it.
void UpgradingModule::ResolveTimer() {
    if (!IsUpgradeInProgress() || _timer.IsRunning()) return;
    _data->SetLevel(_data->Level() + 1);
    // Clearing the flag makes further calls do nothing, so one upgrade raises the level once.
    // Listeners are told only after both values have changed.
    _data->SetUpgradeInProgress(false);
    NotifyLevelChanged();
}

void UpgradingModule::NotifyLevelChanged() {
    LevelChanged.Dispatch();
    InvokeStateChanged();
}

void UpgradingModule::InvokeStateChanged() {
    UpdateNotification();
    StateChanged.Dispatch();
}

// A building that has the module but isn't constructed yet returns 0, not levelWithoutModule.
int UpgradingModule::LevelOf(const BuildingDefinition* building, int levelWithoutModule) {
    auto* upgrading = building ? building->TryGetBuildingModule<UpgradingModule>() : nullptr;
    return upgrading ? upgrading->CurrentLevel() : levelWithoutModule;
}

std::optional<UpgradeEntry> UpgradingModule::GetNextUpgradeEntry() const {
    // Sorts out the ordinary cases without an upgrade first, because the configs log an error for
    // them.
    if (CurrentLevel() <= 0 || IsMaxLevel() || !_upgradingConfig) return std::nullopt;
    return _upgradingConfig->TryGetEntryForLevel(CurrentLevel());
}

bool UpgradingModule::IsNextLevelUpgradeAvailable() const {
    auto entry = GetNextUpgradeEntry();
    if (!entry) return false;
    auto* world = AGame::Service<WorldManager>();
    // Completing stage 2 unlocks stage 3, so an entry that needs index 3 passes. Without a
    // WorldManager, only entries that need index 0 pass.
    return (world ? world->HighestStageIndexCompleted() + 1 : 0) >= entry->UnlockInStageIndex;
}

bool UpgradingModule::CanUpgrade() const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    // IsUpgradingAvailable has to be tested before the entry is dereferenced, because it is false
    // if there is no entry.
    return currencies && IsUpgradingAvailable() && currencies->HasEnoughCurrencyTotal(GetNextUpgradeEntry()->Costs);
}

CurrencyAmount UpgradingModule::CurrentSkipCost() const {
    auto* globalData = Orvo::Currencies::CurrencyGlobalData::Instance();
    auto* map = AGame::Service<MapBuildingManager>();
    // Rounds down to whole minutes: 90 seconds count as 1 and 59 seconds as 0. A timer that is
    // past its end would give a negative number, which becomes 0.
    auto minutes = std::max<std::int64_t>(std::chrono::floor<std::chrono::minutes>(_timer.GetRemainingTimeSpan()).count(), 0);
    return {globalData ? globalData->Gems.Get() : nullptr, map && IsUpgradeInProgress() ? map->GemsToSkip(static_cast<double>(minutes)) : 0};
}

Engine::Task<bool> UpgradingModule::TryStartUpgrade(bool requirementsEnabled) {
    if (IsUpgradeInProgress() || (requirementsEnabled && !IsUpgradingAvailable())) co_return false;
    auto entry = GetNextUpgradeEntry();
    if (!entry) co_return false;
    // Kept to detect a level change during the confirmation, after which the entry would belong to
    // a different upgrade.
    int level = CurrentLevel();
    if (requirementsEnabled && !co_await ConfirmPrices(entry->Costs)) co_return false;
    // Checks the conditions again, because the upgrade may have started while the player was confirming the price.
    if (level != CurrentLevel() || IsUpgradeInProgress() || (requirementsEnabled && !IsUpgradingAvailable())) co_return false;
    auto begin = [&] {
        // The timer starts before the flag is set. In the reverse order, a state change signalled
        // before the timer runs would let ResolveTimer complete the upgrade at once.
        _timer.StartTimer(entry->BuildTime);
        _data->SetUpgradeInProgress(true);
        return true;
    };
    if (!(requirementsEnabled ? TryPay(entry->Costs, begin) : begin())) co_return false;

    BuildingUpgradeStartedEvent started;
    started.Building = OwnerBuilding();
    started.LevelTo = level + 1;
    started.SpentCurrencies = entry->Costs;
    Orvo::Core::Announce("The upgrade of a building was started", started);
    InvokeStateChanged();
    co_return true;
}

Engine::Task<bool> UpgradingModule::TrySkipUpgrade() {
    if (!IsUpgradeInProgress()) co_return false;
    int level = CurrentLevel();
    CurrencyAmount cost = CurrentSkipCost();
    if (!co_await ConfirmPrices({cost})) co_return false;
    // Checks the state again, because the upgrade may have ended while the player was confirming the price. The price may also have fallen.
    if (!IsUpgradeInProgress() || level != CurrentLevel() || _timer.GetRemainingTimeSpan() <= Orvo::TimeSpan::zero()) co_return false;
    // Time passes during the confirmation: if the player confirmed 12 gems and the price is now 9,
    // 9 are taken. A higher price is never taken.
    if (CurrentSkipCost().CompareTo(cost) < 0) cost = CurrentSkipCost();

    // Filled in before the payment, because finishing the timer changes the level and the
    // remaining time.
    UpgradeFinishNowEvent finished;
    finished.Building = OwnerBuilding();
    finished.Level = level + 1;
    finished.Cost = cost;
    finished.SecondsRemaining = static_cast<int>(std::chrono::floor<std::chrono::seconds>(_timer.GetRemainingTimeSpan()).count() % 60);
    // Finishes the upgrade in this frame, because the game may be killed in the next one, after the player has paid.
    if (!TryPay({cost}, [this] { return _timer.ExpireTimer(true, true); })) co_return false;
    Orvo::Core::Announce("The upgrade of a building was finished early", finished);
    co_return true;
}

void UpgradingModule::UpdateNotification() {
    // The costs change with the level, so each refresh passes those of the upgrade that is next
    // now.
    if (auto entry = GetNextUpgradeEntry()) ListenToPrices(entry->Costs, {this, &UpgradingModule::UpdateNotification});
    bool canUpgrade = CanUpgrade();
    // Stores the new value and compares the old one, so the signal is sent only on a change and
    // listeners already read the new state.
    if (std::exchange(_isNotificationEnabled, canUpgrade) != canUpgrade) NotificationStateChanged.Dispatch();
    if (_notificationHolder) _notificationHolder->SetOwnNotificationEnabled(_isNotificationEnabled);
}

// Changes the visuals of the building at certain levels.
class UpgradingVisualModule : public ABuildingModule, public IVisualBundleProviderModule {
public:
    struct LevelVisual {
        static void Describe(Engine::TypeBuilder<LevelVisual>& type) {
            type.Field<&LevelVisual::Level>();
            type.Field("visual", &LevelVisual::VisualBundle);
        }
        int Level = 1;
        Orvo::VisualPresets::VisualPresetBundle VisualBundle;
    };
    static void Describe(Engine::TypeBuilder<UpgradingVisualModule>& type) {
        type.SaveName("UpgradingVisualModule").Base<ABuildingModule>();
        type.Field("levels", &UpgradingVisualModule::_levelVisualBundleOverride);
    }
    std::string UniqueID() const override { return "UpgradingVisualModule"; }
    float DisplayOrder() const override { return -4.5f; }
    ModuleTypes GetDependencies() const override { return {typeid(UpgradingModule)}; }
    // Returns the visuals of the last entry whose level has been reached.
    const Orvo::VisualPresets::VisualPresetBundle& VisualPresetBundle() const override {
        // Static because the method returns a reference, which must outlive the call.
        static const Orvo::VisualPresets::VisualPresetBundle nothing;
        int level = UpgradingModule::LevelOf(OwnerBuilding());
        // Searches from the back, so the entries must be sorted by ascending level. With entries
        // for 1, 5 and 10, a building at level 7 gets the one for 5. At level 0, an entry for
        // level 1 doesn't match yet.
        auto found = std::find_if(_levelVisualBundleOverride.rbegin(), _levelVisualBundleOverride.rend(),
                                  [&](const auto& visual) { return visual.Level <= level; });
        return found == _levelVisualBundleOverride.rend() ? nothing : found->VisualBundle;
    }

private:
    std::vector<LevelVisual> _levelVisualBundleOverride;
};

void UpgradeEntry::Describe(Engine::TypeBuilder<UpgradeEntry>& type) {
    using Self = UpgradeEntry;
    // The costs are registered twice because their field name and their saved name differ. The
    // time and the stage use one name for both.
    type.Field("cost", &Self::Costs).FormerName("costs");
    type.Saved("Cost", &Self::Costs);
    type.Both("time", &Self::BuildTime);
    type.Both("unlockInStage", &Self::UnlockInStageIndex);
    type.Field<&Self::IsBreakout>();
}
void PredefinedUpgradingConfig::Describe(Engine::TypeBuilder<PredefinedUpgradingConfig>& type) {
    type.SaveName("PredefinedUpgradingConfig").Base<AUpgradingConfig>();
    type.Both<&PredefinedUpgradingConfig::_upgradeEntries>();
}
void IncrementalUpgradingConfig::Describe(Engine::TypeBuilder<IncrementalUpgradingConfig>& type) {
    using Self = IncrementalUpgradingConfig;
    type.SaveName("UpgradingConfig").Base<AUpgradingConfig>();
    type.Both<&Self::_maxLevel>().AtLeast(1);
    type.Both<&Self::_costs, &Self::_upgradeTime, &Self::_requiredStage, &Self::_hasBreakthrough>();
    // 0 turns breakthroughs off, even if _hasBreakthrough is set.
    type.Both<&Self::_breakthroughLevelFrequency>().AtLeast(0);
    type.Both<&Self::_breakthroughCosts>();
}
void BuildingUpgradeData::Describe(Engine::TypeBuilder<BuildingUpgradeData>& type) {
    type.SaveName("UpgradeBuildingData").Base<ABuildingDataModule>();
    type.Saved("lvl", &BuildingUpgradeData::_level).AtLeast(0);
    // Saved with the level, so that Initialize can complete an upgrade that was paid for in an
    // earlier session.
    type.Saved("upgInProgress", &BuildingUpgradeData::_upgradeInProgress);
}
void UpgradingModule::Describe(Engine::TypeBuilder<UpgradingModule>& type) {
    type.SaveName("UpgradingBuildingModule").Base<ABuildingModule>();
    type.Both("upgradeConfig", &UpgradingModule::_upgradingConfig);
    type.Field<&UpgradingModule::_notificationHolder>();
}

}  // namespace Entities::Buildings
