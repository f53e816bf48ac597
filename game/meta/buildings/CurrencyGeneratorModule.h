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

struct GeneratedCurrencyData {
    static void Describe(Engine::TypeBuilder<GeneratedCurrencyData>& type);
    Orvo::DataStructures::UDateTime GeneratedTime;
};

class CurrencyGeneratorData : public ABuildingDataModule {
public:
    static void Describe(Engine::TypeBuilder<CurrencyGeneratorData>& type);
    bool FirstInitializationCompleted = false;
    int SeenGeneratedEntriesCount = 0;
    std::vector<GeneratedCurrencyData> GeneratedEntries;                       // oldest first
    std::optional<Orvo::DataStructures::UDateTime> CurrentGenerationStart;     // empty while the storage is full
    std::optional<Orvo::DataStructures::UDateTime> LastFinishNowForAdRefresh;  // this field and the next one aren't used, but remain in the save
    int FinishNowWatchedCount = 0;
};

// Generates one currency in portions until the storage is full. Each portion takes one slot.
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
    // Returns whether the current portion can be finished immediately. Returns false if it is already complete but not counted yet, for example after
    // a video ad.
    bool CanGenerateNow() const { return IsGenerationInProgress() && RemainingGenerationTime() > TimeSpan::zero(); }
    // Returns the start time of the current portion, or nullopt if there is none. Each portion has a different start time.
    std::optional<Orvo::DateTime> GenerationStart() const;
    int GeneratedStorageCount() const { return _data ? static_cast<int>(_data->GeneratedEntries.size()) : 0; }
    int CurrentStorageLimit() const { return GetStorageLimit(CurrentLevel()); }
    int FreeStorageCount() const { return CurrentStorageLimit() - GeneratedStorageCount(); }
    bool IsStorageFull() const { return FreeStorageCount() <= 0; }
    int MaxUnlockableStorage() const;
    bool HasExpiration() const { return _hasExpiration; }

    // Returns the value of one portion. Portions that are already stored also get the value of the current level.
    CurrencyAmount GetRewardForLevel(int level) const { return _currencyAmount.GetAmount(level); }
    CurrencyAmount CurrentReward() const { return GetRewardForLevel(CurrentLevel()); }
    GenerationConfig GetUpgradeConfig(int level) const;
    TimeSpan GetUpgradeTime(int level) const { return GetUpgradeConfig(level).GenerationTime; }
    int GetStorageLimit(int level) const { return GetUpgradeConfig(level).StorageLimit; }
    // Returns the level that unlocks the slot, or -1 if no level does.
    int GetRequiredLevelForStorage(int storageIndex) const;
    int CurrentLevel() const;

    const std::string& TimerId() const { return _generationTimer.TimerID(); }
    std::string GetExpirationTimerId(int index) const;

    bool CanClaimReward() const { return GeneratedStorageCount() > 0; }
    bool TryClaimReward(int index, ClaimMetaData metaData = nullptr);
    bool ClaimAllRewards(ClaimMetaData metaData = nullptr);
    // Claims all portions without showing them, so that the caller can show the reward. Returns false and sets both parameters to null if nothing was
    // claimed.
    bool ClaimAllRewardsSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed);
    // Finishes the current portion immediately. Returns false if there is none.
    bool TryGenerateNow();
    void MarkAsSeen();

    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::All; }
    bool IsNotificationEnabled() const override;
    Orvo::Utils::SafeSignal<> StateChanged;

private:
    using Reward = std::shared_ptr<Orvo::Rewards::CurrencyIntRewardInstance>;

    void InitializeGeneration();
    void OnExpirationTimer(Orvo::Timer::TimerState state);
    void OnLevelChanged();
    void KeepCurrentPortion();
    void UpdateGeneration();
    bool Generate();  // returns true if it has counted finished portions or started a new one
    void Generate(const Orvo::DateTime& now, bool isFirst);
    void RemoveExpired(const Orvo::DateTime& now);
    void UpdateExpirationTimers();
    void InvokeStateChanged();
    // Removes count slots, starting at index first, and passes their reward to claim. Restores them if claim returns false or throws.
    bool Claim(int first, int count, Engine::FunctionRef<bool(const Reward&)> claim);

    bool _hasExpiration = false;
    Orvo::DataStructures::UTimeSpan _expirationTime = std::chrono::days(5);
    bool _limitBackgroundGeneration = false;
    int _limitBackgroundGenerationCount = 3;
    int _initialGeneratedSlotsCount = 1;
    Utils::IncrementalCurrencyAmount _currencyAmount;
    std::vector<GenerationConfig> _upgrades;  // an entry for each level of the building, starting with level 1; higher levels use the last entry
    bool _showNotificationOnlyOnce = false;

    Engine::Ref<CurrencyGeneratorData> _data;
    Orvo::Timer::TimerHandler _generationTimer;
    std::deque<Orvo::Timer::TimerHandler> _expirationTimers;  // a timer for each filled slot; the slot is emptied when its timer ends
    bool _isInitialized = false;
    bool _isUpdating = false;
    bool _isFinishedNow = false;
    bool _isClaiming = false;
};

}  // namespace Entities::Buildings
