/*
 * Turns the purchase of an offer into a series of daily rewards, and opens the window of such an
 * offer from time to time. StoreNewPurchases writes a purchase into the saved data of its track,
 * StateOf compares that data with the number of days passed, and ClaimDay grants what is due.
 * LoadRoutine has to run before the other steps of the manager, because it removes the incomplete
 * tracks, and the later loops use the offer and the saved data of a track without checking them.
 * Refresh tells notifications and listeners about changes, also at midnight, when nothing but the
 * date is different.
 */
#include "liveops/trackoffers/TrackOffers.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/Period.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/offers/OfferManager.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/analytics/AnalyticsEvents.h"

namespace Entities::Economy {

using Orvo::Core::AGame;
using Orvo::Rewards::ClaimState;
using Orvo::Rewards::Reward;
namespace TimerUtils = Orvo::Timer::TimerUtils;
using Orvo::UniversalOffers::OfferManager;

// Replaces a missing preset or a failed generation with an empty reward, so the result is never
// null. The day must be in range, since at() throws otherwise.
Reward Track::GenerateReward(int day) const {
    const auto& preset = Rewards().at(day);
    auto* progress = AGame::Service<Orvo::Rewards::IRewardGeneratorContextProvider>();
    Reward reward = preset ? preset->TryGenerateReward(true, progress ? progress->GetContext() : nullptr) : nullptr;
    return reward ? reward : std::make_shared<Orvo::Rewards::EmptyRewardInstance>();
}

// Rounds to full days, because the purchase may have been made in another time zone, where midnight is at another time.
int Track::DaysPassed() const {
    // A difference of 1 day and 19 hours counts as 2 days, and so does one of 2 days and 5 hours.
    // Rounding down would give 1 for the former, and the player would wait a day too long.
    return static_cast<int>(std::chrono::round<std::chrono::days>(TimerUtils::Today() - Data().PurchaseDate.Local()).count());
}

// The range check comes first because Rewards() is indexed without one below. A day whose reward
// is null or unknown is held back instead of claimable, so it isn't used up for nothing. A day
// that was already claimed keeps its state.
ClaimState Track::StateOf(int day) const {
    if (!Data().IsPurchased || day < 0 || day >= TotalRewards()) return ClaimState::NotClaimable;
    ClaimState state = Data().ClaimedDays.StateOf(day, DaysPassed());
    bool isKnown = Rewards()[day] && !IsUnknown(Rewards()[day]);
    return state == ClaimState::Claimable && !isKnown ? ClaimState::NotClaimable : state;
}

// Doesn't ask whether the track was bought. A track without rewards counts as fully claimed, which
// keeps HasSomethingToGive false for it.
bool Track::HasAllClaimed() const {
    for (int day = 0; day < TotalRewards(); ++day) {
        if (!Data().ClaimedDays.IsClaimed(day)) return false;
    }
    return true;
}

// An unknown reward may be misspelt. So its day stays null until the track contains a known one.
void Track::KeepRewards() {
    // The first call fixes the number of days for this buyer. If a track had 7 days then and is
    // later extended to 10, the buyer still has 7. If it is cut to 5, the last two entries stay as
    // they are.
    auto& rewards = Data().Rewards;
    if (rewards.empty()) rewards.resize(_purchaseRewards.size());
    for (std::size_t day = 0; day < std::min(rewards.size(), _purchaseRewards.size()); ++day) {
        if (rewards[day] || IsUnknown(_purchaseRewards[day])) continue;
        rewards[day] = _purchaseRewards[day];
        Data().SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
}

// Returns the lowest claimable day, so missed days are offered before today's.
std::optional<int> TrackOfferManager::FirstClaimable(const Track& track) {
    for (int day = 0; day < track.TotalRewards(); ++day) {
        if (track.StateOf(day) == ClaimState::Claimable) return day;
    }
    return std::nullopt;
}

bool TrackOfferManager::ClaimDay(int day, Track& track) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    if (!claimer || track.StateOf(day) != ClaimState::Claimable) return false;
    // The reward is generated once, before the claim, so that the claimer and the event get the
    // same object.
    Reward reward = track.GenerateReward(day);
    track.Data().SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    // The grant runs as a callback of the ladder. If the call returns false, there is neither a
    // refresh nor an event.
    if (!track.Data().ClaimedDays.TryClaim({day}, [&] { return claimer->TryClaim(reward, _claimMetaData); })) return false;
    Refresh();
    // Both numbers are needed because claims can be late: the first reward, collected two days
    // after the purchase, has OfferIndex 0 and DayNumber 2.
    FirstOfferClaimEvent event{.OfferId = track.PurchaseOffer()->UniqueID(), .OfferIndex = day, .DayNumber = track.DaysPassed(), .Rewards = reward};
    Orvo::Core::Announce("A day of an offer was collected", event);
    return true;
}

// Claims one day at most. A player who has missed several days needs a call for each.
bool TrackOfferManager::ClaimFirstAvailable(Track& track) {
    std::optional<int> day = FirstClaimable(track);
    return day && ClaimDay(*day, track);
}

bool TrackOfferManager::IsToBeDisplayed(const Track& track) const {
    return Engine::Holds(_offerToDisplayOnLoad, &track) || !track.Data().FirstPopUpDisplayed;
}

// Changes the saved data although the track is const, as Data() returns a mutable reference. The
// exchange makes sure that only the first display marks the data for saving.
void TrackOfferManager::OfferDisplayed(const Track& track) {
    std::erase(_offerToDisplayOnLoad, &track);
    if (std::exchange(track.Data().FirstPopUpDisplayed, true)) return;
    track.Data().SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

// Uses today's date for purchases that were made while the manager wasn't running, and for those with an invalid date because of a wrong clock.
void TrackOfferManager::StoreNewPurchases() {
    auto* offers = AGame::Service<OfferManager>();
    for (const TrackOfferContext& context : _trackOfferContext) {
        Track& track = *context.PurchaseRewardsDefinition;
        FirstPurchaseOfferData& data = track.Data();
        bool isBought = data.IsPurchased || (offers && offers->IsOfferPurchased(track.PurchaseOffer()->UniqueID()));
        // Also runs for purchases recorded long ago, so that a day left null can be filled once
        // its reward is known.
        if (isBought) track.KeepRewards();
        // A plausible date must stay untouched, because overwriting it would set DaysPassed back
        // to 0.
        if (!isBought || (data.IsPurchased && !Orvo::Timer::Period::IsTooFarAhead(data.PurchaseDate.UTC()))) continue;
        data.IsPurchased = true;
        data.PurchaseDate = TimerUtils::Today();
        data.SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    Refresh();
}

void TrackOfferManager::Refresh() {
    // Iterates over a copy, so the loop stays valid even if a listener of the signal causes a
    // change of the list.
    for (const TrackOfferContext& context : std::vector(_trackOfferContext)) {
        if (context.PurchaseClaimAvailableNotificationHolder)
            context.PurchaseClaimAvailableNotificationHolder->SetOwnNotificationEnabled(CanClaim(*context.PurchaseRewardsDefinition));
        StateChangedSignal.Dispatch(*context.PurchaseRewardsDefinition);
    }
}

Engine::Task<> TrackOfferManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    std::erase_if(_trackOfferContext, [](const TrackOfferContext& context) {
        return !context.PurchaseRewardsDefinition || !context.PurchaseRewardsDefinition->IsComplete();
    });
    StoreNewPurchases();
    // Comes after StoreNewPurchases, so that a track bought while the game was closed isn't
    // advertised again.
    for (const TrackOfferContext& context : _trackOfferContext) {
        const Track& track = *context.PurchaseRewardsDefinition;
        if (!track.Data().IsPurchased && track.IsAvailable()) _offerToDisplayOnLoad.push_back(&track);
    }
    SetListening(true);
    // Computed anew at each call, so the timer can move on from one midnight to the next.
    auto midnight = [] { return std::optional(TimerUtils::Today() + std::chrono::days(1)); };
    _midnight = std::make_shared<Orvo::Timer::MomentTimer>(NEXT_REWARD_TIMER_ID, midnight, Engine::Action<>(this, &TrackOfferManager::Refresh));
    AGame::Service<OfferManager>()->OfferPurchased.AddListener({this, &TrackOfferManager::OnOfferPurchased});
    co_return;
}

void TrackOfferManager::OnDestroy() {
    // The timer is created after the listeners were added, so its existence shows that there are
    // listeners to remove. Without it, the list may still hold incomplete tracks, whose offer
    // would be dereferenced.
    if (std::exchange(_midnight, nullptr)) SetListening(false);
    ALoadableServiceManager::OnDestroy();
}

void TrackOfferManager::SetListening(bool isListening) {
    for (const TrackOfferContext& context : _trackOfferContext) {
        const auto& track = context.PurchaseRewardsDefinition;
        if (!track) continue;
        // Replaced data may contain other purchases, so it needs the full check. The other two
        // signals affect only what can be shown or claimed.
        Orvo::View::Listen(track->Variable()->Replaced, isListening, this, &TrackOfferManager::StoreNewPurchases);
        if (auto* requirement = track->Requirement()) Orvo::View::Listen(*requirement, isListening, {this, &TrackOfferManager::Refresh});
        Orvo::View::Listen(track->PurchaseOffer()->OnStateChangedSignal, isListening, this, &TrackOfferManager::Refresh);
    }
}

Engine::Task<> TryOpenTrackOfferTask::Execute(std::stop_token cancellation) {
    // The time of the last display isn't among the described fields, so the first run of a new
    // task isn't held back by it.
    auto* tracks = AGame::Service<TrackOfferManager>();
    // The absolute value, so that the offer also appears again if the clock was set back.
    if (!tracks || (_lastOfferShownTime && std::chrono::abs(TimerUtils::Now() - *_lastOfferShownTime) < TimeSpan(_showOfferCooldown))) co_return;
    std::vector<Engine::Ref<Track>> candidates = _trackOfferRewardsDefinition;
    std::erase_if(candidates, [&](const auto& track) { return !track || !track->HasSomethingToGive() || !tracks->IsToBeDisplayed(*track); });
    if (candidates.empty()) co_return;
    // The partition returns the group that was displayed before, so its start equals the number of
    // unseen tracks. With 5 candidates of which 2 are unseen, the choice falls among the first 2;
    // with none unseen, among all 5.
    auto displayedBefore = std::ranges::stable_partition(candidates, [](const auto& track) { return !track->Data().FirstPopUpDisplayed; });
    int unseenCount = static_cast<int>(displayedBefore.begin() - candidates.begin());
    int choice =
        Engine::Random::Separately([&] { return Engine::Random::Range(0, unseenCount > 0 ? unseenCount : static_cast<int>(candidates.size())); });
    // Recorded before waiting for the window, so that a cancelled wait doesn't lose the display or
    // the cooldown.
    tracks->OfferDisplayed(*candidates[choice]);
    _lastOfferShownTime = TimerUtils::Now();
    MarkCooldownSuccess();
    co_await OpenAndWaitForWindowResult(_windowDefinition.Get(), cancellation, StarterPackWindowContext{candidates[choice], false});
}

class FirstOfferAnalyticsModule : public Orvo::Analytics::AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<FirstOfferClaimEvent>([this](const FirstOfferClaimEvent& event) {
            LogEconomyEarn(Analytics(), "offer", Orvo::Analytics::ClaimMethod::Free)
                .SourceId(event.OfferId)
                .SourceDetail("first_offer")
                .Param("day_number", event.DayNumber)
                .Param("offer_index", event.OfferIndex)
                .ParamReward(event.Rewards);
        });
    }
};

void FirstPurchaseOfferData::Describe(Engine::TypeBuilder<FirstPurchaseOfferData>& type) {
    type.Saved<&FirstPurchaseOfferData::ClaimedDays, &FirstPurchaseOfferData::PurchaseDate, &FirstPurchaseOfferData::FirstPopUpDisplayed,
               &FirstPurchaseOfferData::IsPurchased>();
    type.Saved<&FirstPurchaseOfferData::Rewards>().Replace();
}
void Track::Describe(Engine::TypeBuilder<Track>& type) {
    type.Fields<&Track::_purchaseRewards, &Track::_purchaseRequirement>();
    type.Saved("firstPurchaseOffers", &Track::_purchaseRewards);
    // IsComplete checks the offer and the data, but not the view.
    type.Field<&Track::_purchaseOffer>().Needed();
    type.Field("view", &Track::_trackOfferControllerRef)
        .Needed("The window would be empty. Set the view of the pack, such as templates/trackOffers/track.");
    type.Field("data", &Track::_firstPurchaseVariable).Needed();
}
void TrackOfferManager::TrackOfferContext::Describe(Engine::TypeBuilder<TrackOfferContext>& type) {
    type.Field("track", &TrackOfferContext::PurchaseRewardsDefinition).Needed();
    type.Field("notificationHolder", &TrackOfferContext::PurchaseClaimAvailableNotificationHolder);
}
void TrackOfferManager::Describe(Engine::TypeBuilder<TrackOfferManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("tracks", &TrackOfferManager::_trackOfferContext);
    type.Field<&TrackOfferManager::_claimMetaData>();
}
void TryOpenTrackOfferTask::Describe(Engine::TypeBuilder<TryOpenTrackOfferTask>& type) {
    type.Base<AWindowPopupTask>().FormerName("TryOpenFirstPurchaseOfferTask");
    type.Field("window", &TryOpenTrackOfferTask::_windowDefinition).Needed();
    type.Field("tracks", &TryOpenTrackOfferTask::_trackOfferRewardsDefinition);
    type.Field<&TryOpenTrackOfferTask::_showOfferCooldown>();
}
// The analytics module is mentioned nowhere else in this namespace's code, so this object is what
// makes it known to the engine.
static const Engine::Described<FirstPurchaseOfferVariable, FirstOfferAnalyticsModule> described;

}  // namespace Entities::Economy
