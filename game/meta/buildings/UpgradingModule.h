#pragma once

#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/ui/Fwd.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Entities::Buildings {

// The price and the requirements of one upgrade.
struct UpgradeEntry {
    static void Describe(Engine::TypeBuilder<UpgradeEntry>& type);
    std::vector<CurrencyAmount> Costs;
    Orvo::DataStructures::UTimeSpan BuildTime;
    int UnlockInStageIndex = 0;  // index of the campaign stage that must be unlocked
    bool IsBreakout = false;     // true for a breakthrough: an upgrade that the UI highlights
};

class AUpgradingConfig {
public:
    virtual ~AUpgradingConfig() = default;
    virtual int MaxLevel() const = 0;
    // Returns the upgrade from level to the next one. If there is none, logs an error and returns nullopt.
    virtual std::optional<UpgradeEntry> TryGetEntryForLevel(int level) const = 0;
};

// Defines each upgrade separately. The first is from level 1 to 2.
class PredefinedUpgradingConfig : public AUpgradingConfig {
public:
    static void Describe(Engine::TypeBuilder<PredefinedUpgradingConfig>& type);
    int MaxLevel() const override { return static_cast<int>(_upgradeEntries.size()) + 1; }
    std::optional<UpgradeEntry> TryGetEntryForLevel(int level) const override;

private:
    std::vector<UpgradeEntry> _upgradeEntries;
};

// Calculates the upgrades from the level. Every nth level can be a breakthrough with separate prices.
class IncrementalUpgradingConfig : public AUpgradingConfig {
public:
    static void Describe(Engine::TypeBuilder<IncrementalUpgradingConfig>& type);
    int MaxLevel() const override { return _maxLevel; }
    std::optional<UpgradeEntry> TryGetEntryForLevel(int level) const override;

private:
    using Costs = std::vector<Utils::IncrementalCurrencyAmount>;

    int _maxLevel = 1;
    Costs _costs;
    Utils::IncrementalTimeSpanValue _upgradeTime;
    Utils::IncrementalIntValue _requiredStage;
    bool _hasBreakthrough = false;
    int _breakthroughLevelFrequency = 5;
    Costs _breakthroughCosts;  // by the number of the breakthrough (1, 2 and so on), not by level
};

class BuildingUpgradeData : public ABuildingDataModule {
public:
    static void Describe(Engine::TypeBuilder<BuildingUpgradeData>& type);
    int Level() const { return _level; }
    void SetLevel(int level) { Change(_level, level); }
    bool UpgradeInProgress() const { return _upgradeInProgress; }
    void SetUpgradeInProgress(bool inProgress) { Change(_upgradeInProgress, inProgress); }

private:
    int _level = 0;
    bool _upgradeInProgress = false;
};

// Manages the level of the building: 1 after its construction, and each further level for money and time. The player can pay to skip the remaining
// time.
class UpgradingModule : public ABuildingModule, public INotificationProviderModule {
public:
    static void Describe(Engine::TypeBuilder<UpgradingModule>& type);
    std::string UniqueID() const override { return "UpgradingModule"; }
    float DisplayOrder() const override { return -5; }
    ModuleTypes GetOptionalDependencies() const override;
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;

    // Returns the level of the building, or levelWithoutModule if it has no levels.
    static int LevelOf(const BuildingDefinition* building, int levelWithoutModule = 0);
    // Returns 0 until the building is constructed. A newer version of the game may have saved a higher level than this one has. That level stays in the
    // save, and counts as the highest.
    int CurrentLevel() const { return _data ? std::min(_data->Level(), MaxLevel()) : 0; }
    int MaxLevel() const { return _upgradingConfig ? _upgradingConfig->MaxLevel() : 1; }
    bool IsMaxLevel() const { return CurrentLevel() >= MaxLevel(); }
    bool IsUpgradeInProgress() const { return _data && _data->UpgradeInProgress(); }
    const std::string& UpgradeTimerID() const { return _timer.TimerID(); }
    CurrencyAmount CurrentSkipCost() const;  // the price for finishing the running upgrade now; less than a minute is free

    std::optional<UpgradeEntry> GetNextUpgradeEntry() const;
    bool IsNextLevelUpgradeAvailable() const;  // true if there is a next level and the player has unlocked its stage
    bool IsUpgradingAvailable() const { return !IsUpgradeInProgress() && IsNextLevelUpgradeAvailable(); }
    bool CanUpgrade() const;  // true if the upgrade is available and the player can pay for it

    // Takes the price and starts the upgrade. Returns false and takes nothing if it can't start. If requirementsEnabled is false, the upgrade is free
    // and needs no stage.
    Engine::Task<bool> TryStartUpgrade(bool requirementsEnabled);
    // Asks the player to confirm the price, then finishes the running upgrade. If the price has fallen in the meantime, takes the lower one.
    Engine::Task<bool> TrySkipUpgrade();

    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::OnlyBuilding; }
    bool IsNotificationEnabled() const override { return _isNotificationEnabled; }
    void UpdateNotification();
    void InvokeStateChanged();

    Orvo::Utils::SafeSignal<> LevelChanged;
    Orvo::Utils::SafeSignal<> StateChanged;

private:
    void OnConstructed();
    void ResolveTimer();
    void NotifyLevelChanged();

    std::shared_ptr<AUpgradingConfig> _upgradingConfig = std::make_shared<PredefinedUpgradingConfig>();
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;

    Engine::Ref<BuildingUpgradeData> _data;
    Orvo::Timer::TimerHandler _timer;
    bool _isNotificationEnabled = false;
};

}  // namespace Entities::Buildings
