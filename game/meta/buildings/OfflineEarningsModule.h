#pragma once

#include "framework/core/numbers/AFunction.h"
#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/stats/unlockables/ConditionalMultiplier.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Orvo::Currencies {
class CurrencyDefinitionInt;
}

namespace Entities::Buildings {

// One kind of thing that a building earns.
class AOfflineEarningsEntry {
public:
    using Multipliers = std::vector<std::shared_ptr<Utils::ConditionalMultiplier>>;
    static void Describe(Engine::TypeBuilder<AOfflineEarningsEntry>& type);
    virtual ~AOfflineEarningsEntry() = default;

    const std::string& ID() const { return _id; }
    int UnlockedAtLevel() const { return _unlockedAtLevel; }
    const Multipliers& ConditionalModifiers() const { return _conditionalModifiers; }
    int GetAmountPerInterval(int level) const;
    // None when it can't be given now.
    virtual Orvo::Rewards::Reward GenerateRewardWithAmount(int amount) const = 0;

private:
    int _unlockedAtLevel = 0;
    std::string _id;  // of what has been earned, in saves
    std::shared_ptr<Utils::AFunction> _amountPerInterval;  // by the level of the building
    Multipliers _conditionalModifiers;
};

class CurrencyOfflineEarningsEntry : public AOfflineEarningsEntry {
public:
    static void Describe(Engine::TypeBuilder<CurrencyOfflineEarningsEntry>& type);
    Orvo::Currencies::CurrencyDefinitionInt* CurrencyDefinition() const { return _currencyDefinition.Get(); }
    Orvo::Rewards::Reward GenerateRewardWithAmount(int amount) const override;

private:
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _currencyDefinition;
};

// Cards of his towers, whichever luck draws.
class MaterialsOfflineEarningsEntry : public AOfflineEarningsEntry {
public:
    static void Describe(Engine::TypeBuilder<MaterialsOfflineEarningsEntry>& type);
    Orvo::Rewards::Reward GenerateRewardWithAmount(int amount) const override;
};

// For levels of the hero's equipment, whichever items luck draws.
class BlueprintOfflineEarningsEntry : public AOfflineEarningsEntry {
public:
    static void Describe(Engine::TypeBuilder<BlueprintOfflineEarningsEntry>& type);
    Orvo::Rewards::Reward GenerateRewardWithAmount(int amount) const override;

private:
    int _maxBlueprintTypes = 1;
};

struct OfflineEarningsClaimedEvent : ABaseBuildingEvent {
    float Progress = 0;  // how full it was
    std::shared_ptr<Orvo::Rewards::MultiRewardInstance> RewardsClaimed;
};

class OfflineEarningsData : public ABuildingDataModule {
public:
    static void Describe(Engine::TypeBuilder<OfflineEarningsData>& type);
    std::optional<Orvo::DataStructures::UDateTime> GenerationStart;  // moved back by the intervals that were a present
    int CurrentGeneratedIntervals = 0;
    std::map<std::string, int> GeneratedAmounts;
};

// Earns in intervals, also while the game is closed, until it is full.
class OfflineEarningsModule : public ABuildingModule, public INotificationProviderModule {
public:
    using Entries = std::vector<std::shared_ptr<AOfflineEarningsEntry>>;
    struct RewardData {
        int AmountPerInterval = 0;
        int CurrentAmount = 0;
        int MaxAmount = 0;
    };
    static void Describe(Engine::TypeBuilder<OfflineEarningsModule>& type);
    std::string UniqueID() const override { return "OfflineEarningsModule"; }
    float DisplayOrder() const override { return 15; }
    ModuleTypes GetDependencies() const override;
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;

    const Entries& Rewards() const { return _rewards; }
    RewardData GetDataForRewardEntry(const AOfflineEarningsEntry& entry) const;
    bool IsClaimable() const { return _data && _data->CurrentGeneratedIntervals > 0; }
    bool IsAllGenerated() const { return _data && _data->CurrentGeneratedIntervals >= IntervalCount(); }
    Orvo::TimeSpan FullGenerationTime() const { return Orvo::TimeSpan(_generationInterval) * IntervalCount(); }
    const std::string& FullGenerationTimerId() const { return _fullTimer.TimerID(); }
    int CurrentLevel() const;
    bool HasNextLevel() const;

    // In a window that shows it.
    bool Claim();
    // To be shown by whoever asked. Both are none unless it was claimed.
    bool ClaimAllRewardsSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed);

    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::All; }
    bool IsNotificationEnabled() const override { return IsClaimable(); }
    Orvo::Utils::SafeSignal<> StateChanged;

private:
    using MultiReward = std::shared_ptr<Orvo::Rewards::MultiRewardInstance>;

    int IntervalCount() const;
    void OnTimerState(Orvo::Timer::TimerState) { UpdateGeneration(); }
    void UpdateGeneration();
    void Accrue(int intervals);
    void ResetGeneration(int presentIntervals);
    void StartTimers();
    void OnLevelChanged();
    void OnIntervalCountChanged();
    void InvokeStateChanged();
    MultiReward TryCreateMultiReward() const;
    void OnSuccessfulClaim(const MultiReward& reward);

    Orvo::DataStructures::UTimeSpan _generationInterval = std::chrono::hours(1);
    int _generationIntervalCount = 8;
    AOfflineEarningsEntry::Multipliers _intervalCountMultipliers;
    Entries _rewards;

    Engine::Ref<OfflineEarningsData> _data;
    Orvo::Timer::TimerHandler _intervalTimer;
    Orvo::Timer::TimerHandler _fullTimer;
    bool _isClaiming = false;
};

}  // namespace Entities::Buildings
