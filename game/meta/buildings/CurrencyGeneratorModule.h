#pragma once

#include <deque>

#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/economy/rewards/CurrencyRewards.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Entities::Buildings {

struct CurrencyGeneratorClaimedEvent : ABaseBuildingEvent {
    int SlotsClaimed = 0;
    std::shared_ptr<Orvo::Rewards::CurrencyIntRewardInstance> Reward;
    int TotalCurrencyInInventory = 0;
};
struct CurrencyGeneratorExpiredEvent : ABaseBuildingEvent {
    int SlotsExpired = 0;
};
struct CurrencyGeneratorSkippedEvent : ABaseBuildingEvent {
    CurrencyAmount Cost;  // none for a video
};

struct GeneratedCurrencyData {
    static void Describe(Engine::TypeBuilder<GeneratedCurrencyData>& type);
    Orvo::DataStructures::UDateTime GeneratedTime;
};

class CurrencyGeneratorData : public ABuildingDataModule {
public:
    static void Describe(Engine::TypeBuilder<CurrencyGeneratorData>& type);
    bool FirstInitializationCompleted = false;
    int SeenGeneratedEntriesCount = 0;
    std::vector<GeneratedCurrencyData> GeneratedEntries;                    // the oldest first
    std::optional<Orvo::DataStructures::UDateTime> CurrentGenerationStart;  // none while all is full
    std::optional<Orvo::DataStructures::UDateTime> LastFinishNowForAdRefresh;  // these two are only kept
    int FinishNowWatchedCount = 0;
};

// Makes one currency, portion by portion, as long as there is room for it.
class CurrencyGeneratorModule : public ABuildingModule, public INotificationProviderModule {
public:
    using TimeSpan = Orvo::TimeSpan;
    using ClaimMetaData = Orvo::Rewards::ClaimMetaData;
    struct GenerationConfig {
        static void Describe(Engine::TypeBuilder<GenerationConfig>& type);
        Orvo::DataStructures::UTimeSpan GenerationTime;
        int StorageLimit = 0;
    };
    static void Describe(Engine::TypeBuilder<CurrencyGeneratorModule>& type);
    std::string UniqueID() const override { return "CurrencyGeneratorModule"; }
    float DisplayOrder() const override { return 10; }
    ModuleTypes GetDependencies() const override;
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;

    bool IsGenerationInProgress() const { return GenerationStart() && _generationTimer.IsRunning(); }
    TimeSpan RemainingGenerationTime() const { return _generationTimer.GetRemainingTimeSpan(); }
    // Not when it is ready and was only not counted yet, as after a video.
    bool CanGenerateNow() const { return IsGenerationInProgress() && RemainingGenerationTime() > TimeSpan::zero(); }
    // Changes with each portion.
    std::optional<Orvo::DateTime> GenerationStart() const;
    int GeneratedStorageCount() const { return _data ? static_cast<int>(_data->GeneratedEntries.size()) : 0; }
    int CurrentStorageLimit() const { return GetStorageLimit(CurrentLevel()); }
    int FreeStorageCount() const { return CurrentStorageLimit() - GeneratedStorageCount(); }
    bool IsStorageFull() const { return FreeStorageCount() <= 0; }
    int MaxUnlockableStorage() const;
    bool HasExpiration() const { return _hasExpiration; }

    // What one portion is worth. Older portions grow with the building too.
    CurrencyAmount GetRewardForLevel(int level) const { return _currencyAmount.GetAmount(level); }
    CurrencyAmount CurrentReward() const { return GetRewardForLevel(CurrentLevel()); }
    GenerationConfig GetUpgradeConfig(int level) const;
    TimeSpan GetUpgradeTime(int level) const { return GetUpgradeConfig(level).GenerationTime; }
    int GetStorageLimit(int level) const { return GetUpgradeConfig(level).StorageLimit; }
    // -1 for a place that never comes.
    int GetRequiredLevelForStorage(int storageIndex) const;
    int CurrentLevel() const;

    const std::string& TimerId() const { return _generationTimer.TimerID(); }
    std::string GetExpirationTimerId(int index) const;

    bool CanClaimReward() const { return GeneratedStorageCount() > 0; }
    bool TryClaimReward(int index, ClaimMetaData metaData = nullptr);
    bool ClaimAllRewards(ClaimMetaData metaData = nullptr);
    // To be shown by whoever asked. Both are none unless it was claimed.
    bool ClaimAllRewardsSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed);
    // The portion that is being made is ready with the next look at the timers.
    bool TryGenerateNow();
    void MarkAsSeen();

    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::All; }
    bool IsNotificationEnabled() const override;
    Orvo::Utils::SafeSignal<> StateChanged;

private:
    using Reward = std::shared_ptr<Orvo::Rewards::CurrencyIntRewardInstance>;

    void InitializeGeneration();
    void OnGenerationTimer(Orvo::Timer::TimerState) { UpdateGeneration(); }
    void OnExpirationTimer(Orvo::Timer::TimerState state);
    void OnLevelChanged();
    void KeepCurrentPortion();
    void UpdateGeneration();
    bool Generate();  // whether it has begun anything new
    void Generate(const Orvo::DateTime& now, bool isFirst);
    void RemoveExpired(const Orvo::DateTime& now);
    void UpdateExpirationTimers();
    void InvokeStateChanged();
    // Slots from the first one on; all of them or one.
    bool Claim(int first, int count, Engine::FunctionRef<bool(const Reward&)> claim);

    bool _hasExpiration = false;
    Orvo::DataStructures::UTimeSpan _expirationTime = std::chrono::days(5);
    bool _limitBackgroundGeneration = false;
    int _limitBackgroundGenerationCount = 3;
    int _initialGeneratedSlotsCount = 1;
    Utils::IncrementalCurrencyAmount _currencyAmount;
    std::vector<GenerationConfig> _upgrades;  // by level
    bool _showNotificationOnlyOnce = false;

    Engine::Ref<CurrencyGeneratorData> _data;
    Orvo::Timer::TimerHandler _generationTimer;
    std::deque<Orvo::Timer::TimerHandler> _expirationTimers;  // one for each slot
    bool _isInitialized = false;
    bool _isUpdating = false;
    bool _isFinishedNow = false;
    bool _isClaiming = false;
};

// Skipping

class ASkipGenerationData : public ABuildingDataModule {
public:
    static void Describe(Engine::TypeBuilder<ASkipGenerationData>& type);
    int SkipsUsed() const { return _skipsUsed; }
    void SetSkipsUsed(int count) { Change(_skipsUsed, count); }

private:
    int _skipsUsed = 0;
};
class SkipGenerationWithAdData : public ASkipGenerationData {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithAdData>& type);
};
class SkipGenerationWithCurrency : public ASkipGenerationData {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithCurrency>& type);
};

// Lets the player have the next portion at once, so many times a day.
class ASkipGenerationModule : public ABuildingModule {
public:
    static void Describe(Engine::TypeBuilder<ASkipGenerationModule>& type);
    float DisplayOrder() const override { return 10.1f; }
    ModuleTypes GetDependencies() const override { return {typeid(CurrencyGeneratorModule)}; }
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;

    virtual void TrySkipNow() = 0;
    int SkipsUsed() const { return _data ? _data->SkipsUsed() : 0; }
    int FinishNowCount() const { return _finishNowCount; }
    int RemainingFinishNowCount() const { return _finishNowCount - SkipsUsed(); }
    bool IsSkipAvailable() const { return Generator() && Generator()->CanGenerateNow() && SkipsUsed() < _finishNowCount; }
    Orvo::Utils::SafeSignal<> StateChanged;

protected:
    virtual ASkipGenerationData& InitializeData(BuildingDefinition& building) = 0;
    CurrencyGeneratorModule* Generator() const { return TryGetModule<CurrencyGeneratorModule>(); }
    bool Skip(const CurrencyAmount& cost);

private:
    void OnRefreshTimer(Orvo::Timer::TimerState state);
    void RefreshSkips();
    void OnGeneratorChanged() { StateChanged.Dispatch(); }

    int _finishNowCount = 1;
    Orvo::DataStructures::UTimeSpan _refreshInterval = std::chrono::days(1);
    Engine::Ref<ASkipGenerationData> _data;
    Orvo::Timer::TimerHandler _refreshTimer;
};

// For whoever has watched a video.
class SkipGenerationWithAdModule : public ASkipGenerationModule {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithAdModule>& type);
    std::string UniqueID() const override { return "SkipCurrencyGenerationForAd"; }
    void TrySkipNow() override;

protected:
    ASkipGenerationData& InitializeData(BuildingDefinition& building) override {
        return building.GetOrCreateDataModule<SkipGenerationWithAdData>();
    }
};

// For a price that falls with the time that is left.
class SkipGenerationWithCurrencyModule : public ASkipGenerationModule {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithCurrencyModule>& type);
    std::string UniqueID() const override { return "SkipCurrencyGenerationForCurrency"; }
    CurrencyAmount FinishNowForCurrencyAmount() const;
    void TrySkipNow() override { ProcessTrySkipNow(); }

protected:
    ASkipGenerationData& InitializeData(BuildingDefinition& building) override {
        return building.GetOrCreateDataModule<SkipGenerationWithCurrency>();
    }

private:
    Engine::Task<> ProcessTrySkipNow();

    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _finishNowCurrencyDefinition;
    Orvo::DataStructures::UTimeSpan _timePerOneCurrency = std::chrono::minutes(30);
};

}  // namespace Entities::Buildings
