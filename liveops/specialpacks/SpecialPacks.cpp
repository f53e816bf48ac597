/*
 * Sells discounted packs one at a time and keeps their history in the save. TryStartOffer() draws
 * a pack with weights from past purchases and expiries, stores it together with its generated
 * reward and starts its timer. End() closes the pack after an expiry, a purchase, or a load that
 * finds it without a running timer, and the pause follows. A purchase arrives through the
 * resolver: OnPurchaseBegun() keeps the shown reward and pauses the timer, then Grant() pays and
 * records it. Changed is dispatched after the data has been updated, so its listeners can read the
 * new state or start the next pack.
 */
#include "liveops/specialpacks/SpecialPacks.h"

#include "engine/types/Type.h"
#include "framework/core/collections/CollectionUtils.h"
#include "framework/core/game/AGame.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowDetail.h"
#include "services/purchasing/DevicePurchases.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/offers/OffersByIDConverter.h"

namespace Orvo::SpecialOffers {

using Core::AGame;
using Core::CollectionUtils;
using Purchasing::DevicePurchases;
using Saving::DirtyFlag;
using Timer::TimerState;
namespace TimerUtils = Timer::TimerUtils;

// Keeps fractions of an hour, which the settings use for short times: 0.08 hours become 288
// seconds.
static TimeSpan Hours(double hours) { return std::chrono::duration_cast<TimeSpan>(std::chrono::duration<double, std::ratio<3600>>(hours)); }

// Returns true if less than duration lies between time and now. So a time that was saved while the clock was far ahead has no effect.
static bool IsWithin(TimeSpan duration, const DateTime& time) { return std::chrono::abs(TimerUtils::Now() - time) < duration; }

// Stores the same time for this pack and for all packs together. It doesn't mark the save as
// dirty, so each caller must do that.
void SpecialPacksSO::SetShown(const std::string& offerID) { LastShownTime = ShownTimes[offerID] = TimerUtils::Now(); }

// Turns an empty reward into null, so callers need only one check. TryStartOffer() then starts
// nothing, and Grant() returns false instead of recording a purchase without contents.
Rewards::Reward SpecialOfferPack::CreateReward() const {
    Rewards::Reward reward = Reward ? Reward->TryGenerateReward(true, nullptr) : nullptr;
    return Rewards::RewardUtils::IsEmpty(reward) ? nullptr : reward;
}

bool SpecialOfferPack::IsComplete() const { return Reward && Reward->IsAvailable(nullptr); }

// Returns a pointer into the list of the settings, or null for an unknown ID. Don't keep it,
// because it becomes invalid when that list changes.
const SpecialOfferPack* SpecialPacksManager::Find(const std::string& offerID) const {
    auto found = std::ranges::find(Settings().Offers, offerID, &SpecialOfferPack::OfferID);
    return found == Settings().Offers.end() ? nullptr : &*found;
}

// Limits the draw to packs that the store can sell right now. A product whose purchase is still
// running is left out, so its pack can't be drawn again while the player pays.
bool SpecialPacksManager::IsForSale(const SpecialOfferPack& offer) const {
    auto* store = AGame::Service<Purchasing::IPurchasingManager>();
    return store && store->GetProduct(offer.OfferID) && !store->IsPurchaseInProgress(offer.OfferID) &&
           Conditions::ConditionExtensions::TryEvaluate(offer.Requirement);
}

// Weighs packs from big to small, starting one above the smaller of two indexes: the biggest pack
// shown and the biggest pack bought. A new player has -1 for both, so only the first pack can be
// drawn. Packs that get no weight stay at zero and keep their place, because the index of a weight
// is also the index of its pack.
std::vector<float> SpecialPacksManager::GetOfferWeights() const {
    const SpecialPacksSO& data = Data();
    const std::vector<SpecialOfferPack>& offers = Settings().Offers;
    std::vector<float> weights(offers.size());
    int lastShown = -1, lastBought = -1;
    for (int i = 0; i < std::ssize(offers); ++i) {
        if (data.ShownTimes.contains(offers[i].OfferID)) lastShown = i;
        if (CollectionUtils::ValueOf(data.BoughtCounts, offers[i].OfferID) > 0) lastBought = i;
    }
    double best = -1;
    for (int i = std::min(lastShown, lastBought) + 1; i >= 0; --i) {
        if (i >= std::ssize(offers) || !IsForSale(offers[i])) continue;
        int boughtCount = CollectionUtils::ValueOf(data.BoughtCounts, offers[i].OfferID),
            expired = CollectionUtils::ValueOf(data.ExpiredCounts, offers[i].OfferID);
        // The share of showings that ended in a purchase. A pack that has never expired counts as
        // a full success, even if it is new, and this also avoids a division by zero.
        double success = expired < 1 ? 1 : static_cast<double>(boughtCount) / (boughtCount + expired);
        // A smaller pack only gets a weight if it sold better than the bigger ones before it. Once
        // a pack has a success of 1, all smaller ones are skipped.
        if (success <= best) continue;
        // Suppose the third pack expired twice unsold, the second was bought once and expired
        // once, and the first was bought once and never expired. Their weights are 2 / (2 + 2) =
        // 0.5, 2 * 0.5 = 1 and 1 * 1 = 1. Without success the weight shrinks with each expiry but
        // never reaches zero, so the pack keeps a chance.
        weights[i] = static_cast<float>(success > 0 ? (i + 1) * success : 2.0 / (expired + 2));
        if (success > 0) best = success;
    }
    return weights;
}

bool SpecialPacksManager::TryStartOffer() {
    SpecialPacksSO& data = Data();
    if (data.Active || TimeToNextPack() > TimeSpan::zero() || !Conditions::ConditionExtensions::TryEvaluate(Settings().Requirement)) return false;
    std::vector<float> weights = GetOfferWeights();
    // The draw needs at least one positive weight. There is none if no candidate is for sale.
    if (std::ranges::none_of(weights, [](float weight) { return weight > 0; })) return false;
    const SpecialOfferPack& next = Settings().Offers[Utils::RandomHelper::RandomWeighted(weights)];
    // The reward is generated before anything is saved. If that fails, no pack becomes active and
    // no pause begins, so a later call can try again.
    Rewards::Reward reward = next.CreateReward();
    if (!reward) return false;
    data.Active = std::make_shared<SpecialOfferRewardPack>(
        SpecialOfferRewardPack{next.OfferID, next.Name, next.HourDuration, next.PercentDiscount, std::move(reward)});
    data.SetShown(next.OfferID);
    data.SetDirty(DirtyFlag::OnEndOfFrame);
    _timer.StartTimer(Hours(next.HourDuration), next.OfferID);
    Changed.Dispatch();
    return true;
}

// Hides a pack whose reward has parts that this version doesn't know. The pack stays in the save
// and still blocks the next one until it ends.
std::shared_ptr<const SpecialOfferRewardPack> SpecialPacksManager::ActiveOffer() const {
    const auto& pack = Data().Active;
    return pack && !HasUnknownParts(pack->RewardInstance) ? pack : nullptr;
}

View::WindowDetail* SpecialPacksManager::ShowActiveOffer() { return ActiveOffer() && _window ? _window->OpenWindow() : nullptr; }

View::WindowDetail* SpecialPacksManager::TryStartOrShowOffer() {
    if (TryStartOffer()) return ShowActiveOffer();
    // A pack that has just started is shown at once, but one that was already running must wait
    // for MinShowDelayHours since it was last shown.
    if (!Data().Active || IsWithin(Hours(Settings().MinShowDelayHours), Data().ShownTimes[Data().Active->OfferID])) return nullptr;
    return ShowActiveOffer();
}

// Also moves LastShownTime, so the pause counts from the last showing and not from the end of the
// pack. With the default pause of 4 minutes 48 seconds, a pack seen 2 minutes before its end
// leaves a pause of 2 minutes 48 seconds.
void SpecialPacksManager::RegisterShown() {
    if (!Data().Active) return;
    Data().SetShown(Data().Active->OfferID);
    Data().SetDirty(DirtyFlag::OnApplicationPause);
}

int SpecialPacksManager::GetNumTimesBought(const std::string& offerID) const {
    int count = CollectionUtils::ValueOf(Data().BoughtCounts, offerID);
    auto last = Data().BoughtTimes.find(offerID);
    bool isRecent = last != Data().BoughtTimes.end() && IsWithin(std::chrono::seconds(90), last->second);
    // Three purchases with the last one a minute ago give 2. The check of the count keeps the
    // result from becoming negative.
    return count > 0 && isRecent ? count - 1 : count;
}

Engine::Task<> TryOpenSpecialPackTask::Execute(std::stop_token cancellation) { co_await OpenAndWaitForWindowResult(nullptr, cancellation); }

View::WindowDetail* TryOpenSpecialPackTask::OpenWindow(View::WindowDefinition*, const Core::Param&) {
    auto* packs = AGame::Service<SpecialPacksManager>();
    View::WindowDetail* window = packs ? packs->TryStartOrShowOffer() : nullptr;
    // The cooldown of the task only begins if a window has opened, so a try without a pack doesn't
    // use it up.
    if (window) MarkCooldownSuccess();
    return window;
}

// The pack is removed before listeners hear of the change. The cooldown timer merely announces the
// end of the pause through Changed; whether a pack may start is decided by the saved time in
// TimeToNextPack().
void SpecialPacksManager::End() {
    Data().Active = nullptr;
    Data().SetDirty(DirtyFlag::OnEndOfFrame);
    if (TimeToNextPack() > TimeSpan::zero()) _cooldown.StartTimer(TimeToNextPack());
    Changed.Dispatch();
}

// Returns the time until the next pack may start. Returns zero if the last pack appeared while the clock was ahead.
TimeSpan SpecialPacksManager::TimeToNextPack() const {
    if (!Data().LastShownTime) return TimeSpan::zero();
    TimeSpan elapsed = TimerUtils::Now() - *Data().LastShownTime;
    return elapsed < TimeSpan::zero() ? TimeSpan::zero() : std::max(Hours(Settings().MinDelayHours) - elapsed, TimeSpan::zero());
}

void SpecialPacksManager::OnOfferTimer(TimerState state) {
    // Other states, such as a pause during a purchase, don't end the pack. Only a real expiry is
    // counted, which lowers the weight of this pack in later draws.
    if (state != TimerState::Expired || !Data().Active) return;
    ++Data().ExpiredCounts[Data().Active->OfferID];
    End();
}

void SpecialPacksManager::OnPurchaseBegun(const std::string& productID) {
    const auto& active = Data().Active;
    if (!active || active->OfferID != productID) return;
    // Grant() looks this reward up by the product ID, so the player gets what was shown even if
    // the pack has ended by then.
    if (auto* device = AGame::Service<DevicePurchases>())
        device->SetShown(productID, std::make_shared<Purchasing::ShownPurchase>(active->RewardInstance));
    _timer.PauseTimer();
}

// Continues the pack's time when the purchase has ended, with or without success.
void SpecialPacksManager::OnStoreChanged() {
    auto* store = AGame::Service<Purchasing::IPurchasingManager>();
    if (_timer.IsPaused() && Data().Active && store && !store->IsPurchaseInProgress(Data().Active->OfferID)) _timer.UnpauseTimer();
}

// Collects the rewards of all units first and claims them together, so one missing reward grants
// nothing at all. The reward shown on this device comes first, then a new one from the settings.
// History is only written after a successful claim, and one call adds one to the count, whatever
// the quantity.
bool SpecialPacksManager::Grant(const std::string& productID, int quantity) {
    SpecialPacksSO& data = Data();
    auto* device = AGame::Service<DevicePurchases>();
    const SpecialOfferPack* offer = Find(productID);
    Rewards::RewardList units;
    for (int i = 0; i < quantity; ++i) {
        Rewards::Reward unit = device ? device->CopyOfShownReward(productID) : nullptr;
        if (!unit && offer) unit = offer->CreateReward();
        if (!unit) return false;
        units.push_back(std::move(unit));
    }
    auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
    auto metaData = std::make_shared<Rewards::OpenWindowClaimMetaData>();
    if (!claimer || !claimer->TryClaim(Rewards::RewardUtils::FromList(std::move(units)), metaData, true)) return false;
    ++data.BoughtCounts[productID];
    data.BoughtTimes[productID] = TimerUtils::Now();
    data.SetShown(productID);  // because the pause until the next pack begins with the purchase
    data.SetDirty(DirtyFlag::OnEndOfFrame);
    // The purchase may belong to a pack that has already ended. Then another pack can be active,
    // and it must keep running.
    if (!data.Active || data.Active->OfferID != productID) return true;
    _timer.RemoveTimer();  // first, because End() may start the next pack
    End();
    return true;
}

Engine::Task<> SpecialPacksManager::LoadRoutine(Loader::ProgressCallback) {
    // Listeners come before Enable(), so that a state change reported while the timers are being
    // enabled isn't missed. OnSaveReplaced() comes after it, because it asks whether the timers
    // are active.
    _data->Replaced.AddListener({this, &SpecialPacksManager::OnSaveReplaced});
    _timer.SignalOnTimerStateChange.AddListener({this, &SpecialPacksManager::OnOfferTimer});
    _cooldown.SignalOnTimerStateChange.AddListener({this, &SpecialPacksManager::OnCooldown});
    _timer.Enable();
    _cooldown.Enable();
    if (_timer.IsPaused()) _timer.UnpauseTimer();  // the game ended during a purchase
    OnSaveReplaced();
    // Loading doesn't wait for the store. The listener is added as soon as the store is available.
    AGame::WhenService<Purchasing::IPurchasingManager>().Then({this, &SpecialPacksManager::ListenToStore});
    co_return;
}

void SpecialPacksManager::ListenToStore(Purchasing::IPurchasingManager& store) {
    store.OnStateChange().AddListener({this, &SpecialPacksManager::OnStoreChanged});
}

void SpecialPacksManager::ResetAll() {
    SpecialPacksSO& data = Data();
    // The pack is cleared before its timer is removed, so OnOfferTimer() finds nothing to count if
    // the removal changes the timer's state.
    data.Active = nullptr;
    data.BoughtTimes.clear();
    data.BoughtCounts.clear();
    data.ShownTimes.clear();
    data.LastShownTime.reset();
    data.SetDirty(DirtyFlag::Immediate);
    _timer.RemoveTimer();
    _cooldown.RemoveTimer();
    Changed.Dispatch();
}

// Brings the timers in line with the save, both at the start and after another save was loaded. A
// pack without an active timer ends here without being counted as expired.
void SpecialPacksManager::OnSaveReplaced() {
    if (Data().Active && !_timer.IsActive()) return End();
    if (IsResting() && !_cooldown.IsActive()) _cooldown.StartTimer(TimeToNextPack());  // the pack ended while the game was closed
    Changed.Dispatch();
}

void SpecialPacksManager::OnDestroy() {
    _timer.Dispose();
    _cooldown.Dispose();
    ALoadableServiceManager::OnDestroy();
}

void SpecialPackResolver::OnPurchaseInitiated(const std::string& productID) {
    if (auto* packs = AGame::Service<SpecialPacksManager>()) packs->OnPurchaseBegun(productID);
}
// Doesn't look at the product. Grant() decides that, and returns false if it finds no reward for
// the ID.
bool SpecialPackResolver::CanClaim(const Purchasing::StoreProduct&, int) { return AGame::IsServiceRegistered<SpecialPacksManager>(); }
bool SpecialPackResolver::OnPurchaseCompleteUnvalidated(const Purchasing::StoreProduct& product, int quantity) {
    auto* packs = AGame::Service<SpecialPacksManager>();
    return packs && packs->Grant(product.Definition.Id, quantity);
}

void SpecialOfferPack::Describe(Engine::TypeBuilder<SpecialOfferPack>& type) {
    using Self = SpecialOfferPack;
    type.Field("ID", &Self::OfferID);
    type.Field<&Self::Name>().FormerName("LocString");
    type.Saved("LocString", &Self::Name);
    type.Both("duration", &Self::HourDuration).Between(0.01, 24 * 365);
    type.Both("discount", &Self::PercentDiscount).Between(0, 95);
    type.Both<&Self::Reward, &Self::Requirement>();
}
void SpecialOfferRewardPack::Describe(Engine::TypeBuilder<SpecialOfferRewardPack>& type) {
    using Self = SpecialOfferRewardPack;
    type.SaveName("SpOfRewPack");
    // These names are the keys in existing saves. Renaming one would lose the value that players
    // have stored under it.
    type.Saved("ID", &Self::OfferID);
    type.Saved("LocString", &Self::Name);
    type.Saved("duration", &Self::HourDuration).Between(0.01, 24 * 365);
    type.Saved("discount", &Self::PercentDiscount).Between(0, 95);
    type.Saved("rew", &Self::RewardInstance);
}
void SpecialPacksSO::Describe(Engine::TypeBuilder<SpecialPacksSO>& type) {
    using Self = SpecialPacksSO;
    type.Saved("actRew", &Self::Active);
    type.Saved("boughtSpOfTS", &Self::BoughtTimes).Replace();
    // Counts must not be negative: GetOfferWeights() divides by the sum of purchases and expiries,
    // which is then at least 1 whenever it is used.
    type.Saved("spOfBoughtCount", &Self::BoughtCounts).Replace().AtLeast(0);
    type.Saved("spOfExpCount", &Self::ExpiredCounts).Replace().AtLeast(0);
    type.Saved("shownSpOfTS", &Self::ShownTimes).Replace();
    type.Saved("lastShownSpOfT", &Self::LastShownTime);
}
// A template, because the data sheet and the manager both inherit these settings and each must
// describe them for its own type.
template <class T>
static void DescribeSettings(Engine::TypeBuilder<T>& type) {
    type.template Field<&SpecialPacksSettings::Offers>().FormerName("offerGens");
    type.template Field<&SpecialPacksSettings::MinDelayHours>().FormerName("min_delay_hrs").Between(0, 24 * 365);
    type.template Field<&SpecialPacksSettings::MinShowDelayHours>().FormerName("min_show_delay_hrs").Between(0, 24 * 365);
    type.template Field<&SpecialPacksSettings::Requirement>();
}
void SpecialPacksConfig::Describe(Engine::TypeBuilder<SpecialPacksConfig>& type) {
    DescribeSettings(type);
    type.Saved("offerGens", &SpecialPacksConfig::Offers).Convert(std::make_shared<Offers::OffersByIDConverter<SpecialOfferPack>>());
    type.Saved("min_delay_hrs", &SpecialPacksConfig::MinDelayHours);
    type.Saved("min_show_delay_hrs", &SpecialPacksConfig::MinShowDelayHours);
    type.Saved("requirement", &SpecialPacksConfig::Requirement);
}
void SpecialPacksManager::Describe(Engine::TypeBuilder<SpecialPacksManager>& type) {
    type.Base<ABaseServiceManager>();
    DescribeSettings(type);
    type.Fields<&SpecialPacksManager::_config, &SpecialPacksManager::_window, &SpecialPacksManager::_data>();
}
static const Engine::Described<SpecialPacksVariable, SpecialPackResolver, TryOpenSpecialPackTask> described;

}  // namespace Orvo::SpecialOffers
