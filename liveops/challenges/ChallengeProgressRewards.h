#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardLadder.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "game/level/fight/Fwd.h"
#include "liveops/challenges/BossDamageTracker.h"
#include "liveops/seasons/modules/PersistenceProviderModule.h"

namespace Entities::Seasonality {

using Orvo::Seasonality::SeasonState;

class ChallengeProgressRewardsPersistentEntry : public Orvo::Seasonality::APersistenceProviderEntry {
public:
    static void Describe(Engine::TypeBuilder<ChallengeProgressRewardsPersistentEntry>& type);
    void SetChanged() { SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame); }

    int MaxProgress = 0;
    Orvo::Rewards::RewardLadder Claimed;
    std::optional<Orvo::DateTime> LastPeriodicReset;
};

// A reward that the player gets several times: for the progress StartAt, and then each time the progress has increased by Interval.
struct RepeatingProgressReward {
    static void Describe(Engine::TypeBuilder<RepeatingProgressReward>& type);
    int StartAt = 1;
    int Interval = 5;
    int MaxCount = 0;  // how often the player can get the reward; 0 means no limit
    std::shared_ptr<Orvo::Rewards::ARewardPreset> Preset;
};

// Rewards for the player's best progress in a challenge. The player claims all reached rewards at once. After each checkpoint, the rewards start
// again from the beginning.
class AChallengeProgressRewardsModule : public Orvo::Seasonality::UniqueSeasonModule {
public:
    using Steps = Orvo::Rewards::RewardLadder::Steps;
    static constexpr int MaxProgressValue = 10'000;
    static void Describe(Engine::TypeBuilder<AChallengeProgressRewardsModule>& type);
    const Orvo::Localization::EngineLocalizedString& Title() const { return _title; }  // the name of the counted progress, for example "best level"

    // Returns all reached rewards and some of the next ones. The list has at least DisplayLimit() rewards if there are that many.
    const Steps& Rewards() const;
    int DisplayLimit() const { return _displayLimit; }
    void SetDisplayLimit(int limit);
    int MaxProgress() const;
    int ClaimedRewardsCount() const;
    int ReachedRewardCount() const;
    Orvo::Rewards::ClaimState StateOf(int goal) const;
    bool HasClaimableRewards() const;

    void TryUpdateProgress(int progress);
    void ClaimAllRewards(Orvo::Rewards::ClaimMetaData metaData = nullptr);
    // Restarts the rewards from the beginning. Reached but unclaimed rewards are sent by letter.
    void ResetRewards();
    Orvo::TimeSpan TimeUntilPeriodicReset() const;
    // ID of the timer that counts down to the next reset. Empty if the rewards aren't reset periodically.
    std::string ResetTimerID() const { return _periodicRewardsReset ? UniqueID() + "_RewardsReset" : ""; }

    void Initialize() override;
    void Terminate() override { _timer.reset(); }
    void OnSeasonStateChanged(SeasonState newState) override;
    void OnOfflineSeasonEnd() override { SendLeftovers(); }
    void SendLeftovers() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    ChallengeProgressRewardsPersistentEntry* Entry() const;
    Steps BuildRewards() const;
    bool TryGiveClaimable(Engine::FunctionRef<bool(const Orvo::Rewards::Reward& reward)> give);
    void UpdateResetTimer();
    void TryResetPeriodically();
    void OnChanged();
    void UpdateBadge();

    Orvo::Localization::EngineLocalizedString _title;                       // the name of the counted progress, for example "best level"
    Steps _fixedRewards;                                                    // the rewards, each with its goal
    std::vector<RepeatingProgressReward> _repeatingRewards;                 // further rewards, each of which repeats after a fixed amount of progress
    Orvo::Seasonality::PersistenceProviderReference _persistenceProvider;   // stores the progress for longer than one season
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _badge;  // on while a reward can be claimed
    bool _periodicRewardsReset = false;                                     // restarts the rewards every resetInterval
    Orvo::DataStructures::UTimeSpan _resetInterval{std::chrono::days(7)};   // time after which the rewards can be earned again
    // The time of one reset, by default a Thursday. The other resets are a multiple of resetInterval before or after it.
    Orvo::DataStructures::UDateTime _resetAnchor{Orvo::DateTime(std::chrono::January / 4 / 2024, {}, Orvo::DateTimeKind::Utc)};

    int _displayLimit = 50;
    mutable std::optional<Steps> _rewards;  // cached until something changes
    std::optional<Orvo::Timer::MomentTimer> _timer;
};

// Rewards for the hero's level in a run. The progress is the highest level that the hero has reached.
class ChallengeStageProgressRewardsModule : public AChallengeProgressRewardsModule {
public:
    static void Describe(Engine::TypeBuilder<ChallengeStageProgressRewardsModule>& type);
    void Initialize() override;

private:
    void OnRunEnded(const Level::RunEndedEvent& event);
};

// Rewards for damage to the boss. The progress is the highest number of health bars that the boss has lost in one battle.
class BossHealthProgressRewardsModule : public AChallengeProgressRewardsModule, public BossHooks {
public:
    static void Describe(Engine::TypeBuilder<BossHealthProgressRewardsModule>& type);

protected:
    void OnBossFought(Level::RunInstance&, const BossDamage& damage) override { TryUpdateProgress(damage.BarsDepleted); }
};

}  // namespace Entities::Seasonality
