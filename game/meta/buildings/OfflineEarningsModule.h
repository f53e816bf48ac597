#pragma once

#include "framework/core/numbers/AFunction.h"
#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/stats/unlockables/ConditionalMultiplier.h"
#include "game/meta/buildings/ABuildingModule.h"

namespace Entities::Buildings {

// A kind of reward that a building earns over time.
class AOfflineEarningsEntry {
public:
    using Multipliers = std::vector<std::shared_ptr<Utils::ConditionalMultiplier>>;
    static void Describe(Engine::TypeBuilder<AOfflineEarningsEntry>& type);
    virtual ~AOfflineEarningsEntry() = default;

    const std::string& ID() const { return _id; }
    int UnlockedAtLevel() const { return _unlockedAtLevel; }
    const Multipliers& ConditionalModifiers() const { return _conditionalModifiers; }
    int GetAmountPerInterval(int level) const;
    // Returns a reward that consists of amount units. Returns null if the reward isn't available now.
    virtual Orvo::Rewards::Reward GenerateRewardWithAmount(int amount) const = 0;

private:
    int _unlockedAtLevel = 0;
    std::string _id;                                       // the key of the earned amount in saves
    std::shared_ptr<Utils::AFunction> _amountPerInterval;  // calculates the amount for one interval; its parameter is the level of the building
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

// Earns cards of randomly chosen towers that the player has unlocked.
class MaterialsOfflineEarningsEntry : public AOfflineEarningsEntry {
public:
    static void Describe(Engine::TypeBuilder<MaterialsOfflineEarningsEntry>& type);
    Orvo::Rewards::Reward GenerateRewardWithAmount(int amount) const override;
};

// Earns blueprints, which upgrade the hero's equipment. They have up to _maxBlueprintTypes randomly chosen types.
class BlueprintOfflineEarningsEntry : public AOfflineEarningsEntry {
public:
    static void Describe(Engine::TypeBuilder<BlueprintOfflineEarningsEntry>& type);
    Orvo::Rewards::Reward GenerateRewardWithAmount(int amount) const override;

private:
    int _maxBlueprintTypes = 1;
};

struct OfflineEarningsClaimedEvent : ABaseBuildingEvent {
    float Progress = 0;  // from 0 to 1: the earned part of all intervals
    std::shared_ptr<Orvo::Rewards::MultiRewardInstance> RewardsClaimed;
};

class OfflineEarningsData : public ABuildingDataModule {
public:
    static void Describe(Engine::TypeBuilder<OfflineEarningsData>& type);
    // Removes all earnings and starts the first interval now.
    void StartAgain();

    std::optional<Orvo::DataStructures::UDateTime> GenerationStart;  // set into the past if the first intervals were granted as a gift
    int CurrentGeneratedIntervals = 0;
    std::map<std::string, int> GeneratedAmounts;
};

// Earns rewards in intervals until all intervals are complete. Also earns while the game is closed.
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

    // Claims the earnings and shows them in a window.
    bool Claim();
    // Claims the earnings without showing them, so that the caller can show them. Returns false and sets both parameters to null if nothing was
    // claimed.
    bool ClaimAllRewardsSilent(Orvo::Rewards::IGlobalRewardClaimer::Result& result, Orvo::Rewards::Reward& claimed);

    Buildings::NotificationDisplayMode NotificationDisplayMode() const override { return NotificationDisplayMode::All; }
    bool IsNotificationEnabled() const override { return IsClaimable(); }
    Orvo::Utils::SafeSignal<> StateChanged;

private:
    using MultiReward = std::shared_ptr<Orvo::Rewards::MultiRewardInstance>;

    int IntervalCount() const;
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
    std::shared_ptr<Orvo::Rewards::ARewardModifier> _modifier;  // applied to all rewards together when they are claimed

    Engine::Ref<OfflineEarningsData> _data;
    Orvo::Timer::TimerHandler _intervalTimer;
    Orvo::Timer::TimerHandler _fullTimer;
    bool _isClaiming = false;
};

}  // namespace Entities::Buildings
