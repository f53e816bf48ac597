#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/timers/TimerHandler.h"
#include "framework/stats/unlockables/ConditionalMultiplier.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/offers/IBaseOffer.h"

namespace Orvo::UniversalOffers {
class OfferManager;
struct PurchaseContext;
}  // namespace Orvo::UniversalOffers

namespace Entities::Patrol {

// The patrol goes round while the player is away, and brings something back for each interval that is over. It pays as a won night near the last
// one that he has won.
class PatrolEarningsManager : public Orvo::Loader::ALoadableServiceManager<PatrolEarningsManager> {
public:
    static void Describe(Engine::TypeBuilder<PatrolEarningsManager>& type);

    bool Unlocked() const { return _enabled && Orvo::Conditions::ConditionExtensions::TryEvaluate(_progressRequirement); }
    Orvo::TimeSpan Interval() const { return std::max<Orvo::TimeSpan>(_freeClaimInterval, std::chrono::minutes(1)); }
    int GeneratedIntervals() const;
    int TotalIntervals() const;  // what multipliers make of the usual number
    bool IsFreeClaimAvailable() const { return Unlocked() && GeneratedIntervals() > 0; }
    std::string FreeClaimTimerID() const { return "PatrolEarningsFreeClaim"; }

    // What so many intervals bring now.
    Orvo::Rewards::Reward GetFreeReward(int intervals) const;
    // A whole patrol, so many times, and more for members.
    Orvo::Rewards::Reward GetReward(int multiplier) const;
    // The part of the interval that is running counts for the next patrol.
    bool TryClaimFreeReward(Orvo::Rewards::ClaimMetaData metaData = nullptr);

    // A patrol at once. Sworn members have offers of their own: the first that they can pay.
    Orvo::UniversalOffers::ABaseOfferDefinitionProvider* Offer() const;
    Orvo::Utils::SafeSignal<> FreeClaimStateChanged;

    // Whether the player has seen the patrol since the game began.
    bool WasSeen() const { return _wasSeen; }
    void SetSeen() { _wasSeen = true; }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    using Multipliers = std::vector<std::shared_ptr<Utils::ConditionalMultiplier>>;
    static float Factor(const Multipliers& multipliers);
    Orvo::Rewards::Reward GenerateReward(float scale, int patrols = 0) const;  // those that are bought
    Orvo::TimeSpan Elapsed() const;
    void Begin(Orvo::TimeSpan carriedOver);
    void Refresh();
    void OnTimer(Orvo::Timer::TimerState state);
    void OnOffers(Orvo::UniversalOffers::OfferManager& offers);
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);

    Engine::Ref<Orvo::Saving::PersistentDateTimeVariable> _begun;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _progressRequirement;
    Orvo::DataStructures::UTimeSpan _freeClaimInterval{std::chrono::hours(1)};
    int _freeClaimIntervalCount = 8;
    int _offsetForStageReward = 0;
    float _fullPatrolScale = 1;  // in won nights
    Multipliers _intervalCountMultipliers;
    Multipliers _rewardScaleMultipliers;
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> _offer;
    std::vector<Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>> _vipOffers;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notification;
    bool _enabled = false;
    bool _wasSeen = false;
    Orvo::Timer::TimerHandler _interval;  // to the end of the running one
};

struct PatrolEarningsEvent : Orvo::Core::IEvent {
    Orvo::Rewards::Reward Rewards;
    float ClaimMultiplicator = 1;  // how much of a patrol
    std::vector<Orvo::Currencies::CurrencyAmount> CurrencySpent;
    bool WasFilmWatched = false;
};

// What an offer for a patrol at once gives.
class PatrolRewardPreset : public Orvo::Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<PatrolRewardPreset>& type);
    Orvo::Rewards::Reward TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const override;
    int Multiplier() const { return _multiplier; }

private:
    int _multiplier = 1;
};

}  // namespace Entities::Patrol
