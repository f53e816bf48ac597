#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/UDateTime.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/RewardLadder.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "framework/ui/window/WindowPopupTasks.h"
#include "liveops/offers/OfferPurchase.h"
#include "liveops/offers/OfferWindow.h"

// Starter packs: the player buys one once, and gets a reward each day.
namespace Entities::Economy {

using Orvo::DateTime;
using Orvo::TimeSpan;

// Saved data of one track.
class FirstPurchaseOfferData : public Orvo::Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<FirstPurchaseOfferData>& type);

    Orvo::Rewards::RewardLadder ClaimedDays;
    Orvo::DataStructures::UDateTime PurchaseDate;  // local midnight
    bool IsPurchased = false;
    // The rewards of the days when the player bought the track. Later changes of the track don't affect them. Null while a reward is unknown.
    std::vector<std::shared_ptr<Orvo::Rewards::ARewardPreset>> Rewards;
    bool FirstPopUpDisplayed = false;
};
class FirstPurchaseOfferVariable : public Orvo::Saving::AReplaceableVariable<FirstPurchaseOfferData> {};

// Defines the daily rewards of a track, and the offer that sells it. The first day is the day of the purchase.
class TrackOfferRewardsDefinition : public Orvo::Core::EnhancedDataSheet, public Orvo::UniversalOffers::IOfferControllerData {
public:
    static void Describe(Engine::TypeBuilder<TrackOfferRewardsDefinition>& type);

    // Returns false if designers haven't set everything that is needed to sell the track.
    bool IsComplete() const { return _purchaseOffer && _firstPurchaseVariable; }
    // Returns true if the requirements of the track and of its offer are met.
    bool IsAvailable() const {
        return Orvo::Conditions::ConditionExtensions::TryEvaluate(_purchaseRequirement) && (!_purchaseOffer || _purchaseOffer->IsRequirementMet());
    }
    Orvo::UniversalOffers::ABaseOfferDefinitionProvider* PurchaseOffer() const { return _purchaseOffer.Get(); }
    const Orvo::UniversalOffers::OfferViewReference& ViewReference() const { return _trackOfferControllerRef; }
    FirstPurchaseOfferVariable* Variable() const { return _firstPurchaseVariable.Get(); }
    Orvo::Unlockables::IRequirement* Requirement() const { return _purchaseRequirement.get(); }

    int TotalRewards() const { return static_cast<int>(Rewards().size()); }
    Orvo::Rewards::Reward GenerateReward(int day) const;
    bool HasAllClaimed() const;
    // Returns true if the track can be bought or has unclaimed rewards.
    bool HasSomethingToGive() const { return IsComplete() && (Data().IsPurchased || IsAvailable()) && !HasAllClaimed(); }

    FirstPurchaseOfferData& Data() const { return *_firstPurchaseVariable->GetValue(); }
    void KeepRewards();  // saves the known rewards for the buyer, and keeps those that are already saved
    // Returns the number of days since the purchase; 0 on the same day.
    int DaysPassed() const;
    Orvo::Rewards::ClaimState StateOf(int day) const;

private:
    const std::vector<std::shared_ptr<Orvo::Rewards::ARewardPreset>>& Rewards() const {
        return Data().Rewards.empty() ? _purchaseRewards : Data().Rewards;
    }

    std::vector<std::shared_ptr<Orvo::Rewards::ARewardPreset>> _purchaseRewards;  // the reward of each day, beginning with the day of the purchase
    std::shared_ptr<Orvo::Unlockables::IRequirement> _purchaseRequirement;        // the pack can only be bought while this is met
    Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider> _purchaseOffer;  // the offer that sells the pack
    Orvo::UniversalOffers::OfferViewReference _trackOfferControllerRef;               // the view of the pack
    Engine::Ref<FirstPurchaseOfferVariable> _firstPurchaseVariable;                   // the variable that saves the progress
};
using Track = TrackOfferRewardsDefinition;

// Detects purchases of tracks, no matter where they are sold, and grants the daily rewards.
class TrackOfferManager
    : public Orvo::Loader::ALoadableServiceManager<TrackOfferManager, Orvo::Timer::ITimerManager, Orvo::UniversalOffers::OfferManager> {
public:
    static constexpr const char* NEXT_REWARD_TIMER_ID = "NextRewardTimer";
    static void Describe(Engine::TypeBuilder<TrackOfferManager>& type);

    bool CanClaim(const Track& track) const { return FirstClaimable(track).has_value(); }
    // Claims the reward of the day. Returns false and changes nothing if the track isn't bought, the day hasn't come yet, or the reward was already
    // claimed.
    bool ClaimDay(int day, Track& track);
    bool ClaimFirstAvailable(Track& track);

    // Returns true if the player has never seen the track, or hasn't bought it and hasn't seen it since the game was started.
    bool IsToBeDisplayed(const Track& track) const;
    void OfferDisplayed(const Track& track);

    Orvo::Utils::SafeSignal<Track&> StateChangedSignal;  // sent when a track is bought, claimed or unlocked, and on each new day

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback) override;
    void OnDestroy() override;

private:
    struct TrackOfferContext {
        static void Describe(Engine::TypeBuilder<TrackOfferContext>& type);
        Engine::Ref<Track> PurchaseRewardsDefinition;
        Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> PurchaseClaimAvailableNotificationHolder;
    };
    static std::optional<int> FirstClaimable(const Track& track);
    void SetListening(bool isListening);
    void StoreNewPurchases();
    void Refresh();
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext&) { StoreNewPurchases(); }

    std::vector<TrackOfferContext> _trackOfferContext;
    Orvo::Rewards::ClaimMetaData _claimMetaData;
    std::vector<Engine::Ref<const Track>> _offerToDisplayOnLoad;
    std::shared_ptr<Orvo::Timer::MomentTimer> _midnight;
};

struct FirstOfferClaimEvent : Orvo::Core::IEvent {
    std::string OfferId;
    int OfferIndex = 0;  // the day whose reward was claimed
    int DayNumber = 0;   // the day on which the reward was claimed
    Orvo::Rewards::Reward Rewards;
};

struct StarterPackWindowContext {
    Engine::Ref<Track> Definition;
    bool OpenedByPlayer = false;
};

// Opens one of several tracks automatically. Prefers tracks that the player has never seen.
class TryOpenTrackOfferTask : public Orvo::TaskQueue::AWindowPopupTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<TryOpenTrackOfferTask>& type);
    Engine::Task<> Execute(std::stop_token cancellation) override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
    std::vector<Engine::Ref<Track>> _trackOfferRewardsDefinition;
    Orvo::DataStructures::UTimeSpan _showOfferCooldown = std::chrono::hours(1);
    std::optional<DateTime> _lastOfferShownTime;
};

}  // namespace Entities::Economy
