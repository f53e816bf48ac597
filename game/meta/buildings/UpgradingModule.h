#pragma once

#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

namespace Entities::Buildings {

// What one level costs.
struct UpgradeEntry {
    static void Describe(Engine::TypeBuilder<UpgradeEntry>& type);
    std::vector<CurrencyAmount> Costs;
    Orvo::DataStructures::UTimeSpan BuildTime;
    int UnlockInStageIndex = 0;  // the stage of the campaign that has to be open
    bool IsBreakout = false;     // a large step, shown as one
};

class AUpgradingConfig {
public:
    virtual ~AUpgradingConfig() = default;
    virtual int MaxLevel() const = 0;
    // Of the step from that level to the next; none and an error in the log where there is no such step.
    virtual std::optional<UpgradeEntry> TryGetEntryForLevel(int level) const = 0;
};

// Each step by itself, the first from level 1 to 2.
class PredefinedUpgradingConfig : public AUpgradingConfig {
public:
    static void Describe(Engine::TypeBuilder<PredefinedUpgradingConfig>& type);
    int MaxLevel() const override { return static_cast<int>(_upgradeEntries.size()) + 1; }
    std::optional<UpgradeEntry> TryGetEntryForLevel(int level) const override;

private:
    std::vector<UpgradeEntry> _upgradeEntries;
};

// Steps that grow with the level. Every nth level may be a breakthrough with prices of its own.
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
    Costs _breakthroughCosts;  // by how many breakthroughs there were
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

// Gives the building its level: 1 when it stands, and each further one for money and time. What is left of the time can be bought.
class UpgradingModule : public ABuildingModule, public INotificationProviderModule {
public:
    static void Describe(Engine::TypeBuilder<UpgradingModule>& type);
    std::string UniqueID() const override { return "UpgradingModule"; }
    float DisplayOrder() const override { return -5; }
    ModuleTypes GetOptionalDependencies() const override;
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;

    int CurrentLevel() const { return _data ? _data->Level() : 0; }  // 0 until the building stands
    int MaxLevel() const { return _upgradingConfig ? _upgradingConfig->MaxLevel() : 1; }
    bool IsMaxLevel() const { return CurrentLevel() >= MaxLevel(); }
    bool IsUpgradeInProgress() const { return _data && _data->UpgradeInProgress(); }
    const std::string& UpgradeTimerID() const { return _timer.TimerID(); }
    CurrencyAmount CurrentSkipCost() const;  // a gem for each whole minute

    std::optional<UpgradeEntry> GetNextUpgradeEntry() const;
    bool IsNextLevelUpgradeAvailable() const;  // the campaign has come far enough
    bool IsUpgradingAvailable() const { return !IsUpgradeInProgress() && IsNextLevelUpgradeAvailable(); }
    bool CanUpgrade() const;  // and there is enough money

    // Takes the price and begins, or does neither. Without the requirements it is free and possible at once.
    Engine::Task<bool> TryStartUpgrade(bool requirementsEnabled);
    // Never takes more than the player was asked for.
    Engine::Task<bool> TrySkipUpgrade();

    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::OnlyBuilding; }
    bool IsNotificationEnabled() const override { return _isNotificationEnabled; }
    void UpdateNotification();
    void InvokeStateChanged();

    Orvo::Utils::SafeSignal<> LevelChanged;
    Orvo::Utils::SafeSignal<> StateChanged;

private:
    void OnConstructed();
    void OnTimerState(Orvo::Timer::TimerState) { ResolveTimer(); }
    void ResolveTimer();
    void AnnounceLevel();
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { UpdateNotification(); }

    std::shared_ptr<AUpgradingConfig> _upgradingConfig = std::make_shared<PredefinedUpgradingConfig>();
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;

    Engine::Ref<BuildingUpgradeData> _data;
    Orvo::Timer::TimerHandler _timer;
    CurrencyWatch _money;
    bool _isNotificationEnabled = false;
};

// Other looks from certain levels on.
class UpgradingVisualModule : public ABuildingModule, public IVisualBundleProviderModule {
public:
    struct LevelVisual {
        static void Describe(Engine::TypeBuilder<LevelVisual>& type);
        int Level = 1;
        Orvo::VisualPresets::VisualPresetBundle VisualBundle;
    };
    static void Describe(Engine::TypeBuilder<UpgradingVisualModule>& type);
    std::string UniqueID() const override { return "UpgradingVisualModule"; }
    float DisplayOrder() const override { return -4.5f; }
    ModuleTypes GetDependencies() const override { return {typeid(UpgradingModule)}; }
    // That of the last entry which the building has reached.
    const Orvo::VisualPresets::VisualPresetBundle& VisualPresetBundle() const override;

private:
    std::vector<LevelVisual> _levelVisualBundleOverride;
};

}  // namespace Entities::Buildings
