#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/stats/unlockables/ConditionalMultiplier.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/Fwd.h"
#include "liveops/offers/IBaseOffer.h"

namespace Entities::Patrol {

using Multipliers = std::vector<std::shared_ptr<Utils::ConditionalMultiplier>>;

// The rules of the patrol. Remote data can change some of them.
class PatrolEarningsConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<PatrolEarningsConfig>& type);

    bool Enabled = false;
    std::shared_ptr<Orvo::Unlockables::IRequirement> ProgressRequirement;
    Orvo::DataStructures::UTimeSpan FreeClaimInterval{std::chrono::hours(1)};
    int FreeClaimIntervalCount = 8;
    int OffsetForStageReward = 0;
    float FullPatrolScale = 1;  // the size of the reward for a full patrol; 1 is the reward for winning one stage
    // The rewards of patrols that the player waits for, and of those that the player buys. Both get the context of a won stage (RunRewardContext). If
    // null, the patrol pays the reward of that stage.
    Engine::Ref<Orvo::Rewards::ARewardGenerator> FreeReward, BoughtReward;
    Multipliers IntervalCountMultipliers;
    Multipliers RewardScaleMultipliers;
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> Offer;
    std::vector<Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>> VipOffers;
};

// Generates rewards while the player is away, for each interval that has passed. The amount depends on the reward of a stage near the last one that
// the player has won.
class PatrolEarningsManager
    : public Orvo::Loader::ALoadableServiceManager<PatrolEarningsManager, Orvo::Timer::ITimerManager, WorldProgress::WorldManager> {
public:
    static void Describe(Engine::TypeBuilder<PatrolEarningsManager>& type);

    bool Unlocked() const { return _config->Enabled && Orvo::Conditions::ConditionExtensions::TryEvaluate(_config->ProgressRequirement); }
    Orvo::TimeSpan Interval() const { return std::max<Orvo::TimeSpan>(_config->FreeClaimInterval, std::chrono::minutes(1)); }
    int GeneratedIntervals() const;
    int TotalIntervals() const;  // the number of intervals in a full patrol, after all multipliers
    bool IsFreeClaimAvailable() const { return Unlocked() && GeneratedIntervals() > 0; }
    std::string FreeClaimTimerID() const { return "PatrolEarningsFreeClaim"; }

    // Returns the current reward for a number of intervals.
    Orvo::Rewards::Reward GetFreeReward(int intervals) const;
    // Returns the reward of multiplier full patrols. VIP members get more.
    Orvo::Rewards::Reward GetReward(int multiplier) const;
    // Claims the finished intervals. The running interval counts for the next patrol.
    bool TryClaimFreeReward(Orvo::Rewards::ClaimMetaData metaData = nullptr);

    // Returns the offer that sells the reward of a patrol at once. Premium VIP members have their own offers; the first one that the player can
    // pay is returned.
    Orvo::UniversalOffers::ABaseOfferDefinitionProvider* Offer() const;
    Orvo::Utils::SafeSignal<> FreeClaimStateChanged;

    // True if the player has seen the patrol since the game was started.
    bool WasSeen() const { return _wasSeen; }
    // Also restarts a full patrol if the clock was set back since, because no timer does that.
    void SetSeen();

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void OnDestroy() override;

private:
    static float Factor(const Multipliers& multipliers);
    Orvo::Rewards::Reward GenerateReward(float scale, const Orvo::Rewards::ARewardGenerator* generator) const;
    Orvo::TimeSpan Elapsed() const;
    void StartPatrol(Orvo::TimeSpan carriedOver);
    void Refresh();
    void OnTimer(Orvo::Timer::TimerState state);
    void OnOffers(Orvo::UniversalOffers::OfferManager& offers);
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);

    Engine::Ref<Orvo::Saving::PersistentDateTimeVariable> _begun;
    Engine::Ref<PatrolEarningsConfig> _config;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notification;
    std::string _claimSound;  // played when the player claims or buys the reward of a patrol
    bool _wasSeen = false;
    Orvo::Timer::TimerHandler _interval;  // runs until the end of the current interval
};

struct PatrolEarningsEvent : Orvo::Core::IEvent {
    Orvo::Rewards::Reward Rewards;
    float ClaimMultiplicator = 1;  // the size of the reward; 1 is the reward of a full patrol
    std::vector<Orvo::Currencies::CurrencyAmount> CurrencySpent;
    bool WasVideoWatched = false;
};

// The reward of an offer that sells patrols.
class PatrolRewardPreset : public Orvo::Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<PatrolRewardPreset>& type);
    Orvo::Rewards::Reward TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const override;
    int Multiplier() const { return _multiplier; }

private:
    int _multiplier = 1;
};

}  // namespace Entities::Patrol
