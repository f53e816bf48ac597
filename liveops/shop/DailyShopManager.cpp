/*
 * Draws up to one deal per track, keeps the deals in the save and replaces them when the
 * configured day is over. RollOffers replaces the whole list, for a new day or a refresh, while
 * FillUp only closes gaps; both leave the choice to DrawMissing and announce changes with
 * OffersRefreshed. The deals, the day and the refresh count live in DailyShopData. The unlocked
 * flag isn't saved, so LoadRoutine evaluates it again before it prepares the deals and starts the
 * timer.
 */
#include "liveops/shop/DailyShopManager.h"
#include "engine/content/KnownNames.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/offers/OfferManager.h"
#include "services/ads/IAds.h"
#include "services/ads/skips/SkipitsManager.h"

namespace Entities::DailyShop {

using Orvo::Core::AGame;
using Orvo::UniversalOffers::ABaseOfferDefinitionProvider;
using Orvo::UniversalOffers::OfferManager;

Orvo::Timer::Period DailyShopManager::Day() const {
    // The lower limit keeps the cycle from having no length: a RefreshTime of 0 gives a day of one
    // minute.
    return Orvo::Timer::Period::Cycle(std::max<Orvo::TimeSpan>(_config->RefreshTime, std::chrono::minutes(1)));
}

// Draws new deals if a new day has begun. If the last draw is in the future, waits until the clock has caught up. So players can't get new deals by
// changing the clock.
void DailyShopManager::RefreshIfOver() {
    if (!Day().HasPassedSince(LastDay()) && !Data().CurrentOffers.empty()) return;
    Data().RefreshCount = 0;
    RollOffers();
}

const Orvo::UniversalOffers::OfferRollTableDefinition* DailyShopConfig::Track::Table() const {
    // The condition is evaluated at each call, so the table can change during the day. The result
    // may be null, and callers then skip the track.
    return SwapCondition && SwapCondition->Evaluate() ? ConditionalTrack.Get() : OfferRollTable.Get();
}

// Creates a deal with a random reward of the provider. If the player has no use for the reward, generates another one, up to 20 times.
static std::shared_ptr<OfferInstance> MakeDeal(ABaseOfferDefinitionProvider& provider) {
    constexpr int maxDraws = 20;
    for (int draw = 1;; ++draw) {
        auto deal = std::make_shared<OfferInstance>(provider, *provider.GetCurrentBaseOffer());
        if (deal->IsAvailable() || draw == maxDraws) return deal;
    }
}

static bool Sells(ABaseOfferDefinitionProvider& provider, const Deals& deals) {
    return std::ranges::any_of(deals, [&](const auto& deal) { return provider.TryGetOffer(deal->OfferID()); });
}

static bool IsOnSale(ABaseOfferDefinitionProvider& provider) {
    auto* offer = provider.GetCurrentBaseOffer();
    return offer && offer->IsAvailable();
}

bool DailyShopManager::HasOffers() const {
    return std::ranges::any_of(_config->Tracks,
                               [](const DailyShopConfig::Track& track) { return track.Table() && track.Table()->ContainsAny(IsOnSale); });
}

void DailyShopManager::RollOffers() {
    // Empties the list first, so that DrawMissing finds no deal for any track and draws them all
    // anew. The old deals are only passed on to be avoided.
    const Deals previousDeals = std::exchange(Data().CurrentOffers, {});
    DrawMissing(previousDeals);
    Data().CountedDay = Day().CountCycle(LastDay());
    Data().RolledAt = Orvo::Timer::Period::Count(Data().RolledAt);
    Data().HasSeenNewOffers = false;
    SetDirty();
    UpdateNotification();
    OffersRefreshed.Dispatch();
}

void DailyShopManager::FillUp() {
    const Deals previousDeals = CurrentOffers();
    // Sold deals stay, so that a track whose deal was bought doesn't get another one here.
    std::erase_if(Data().CurrentOffers, [](const auto& deal) { return !deal->IsSold() && !deal->IsAvailable(); });
    if (CurrentOffers().size() < _config->Tracks.size()) DrawMissing({});
    if (CurrentOffers() == previousDeals) return;
    SetDirty();
    OffersRefreshed.Dispatch();
}

// Draws a deal for each track that has none. Repeats a deal of previousDeals only if there are no others.
void DailyShopManager::DrawMissing(const Deals& previousDeals) {
    Deals& deals = Data().CurrentOffers;
    // Deals are in the order of the tracks, and index is the place of the next track's deal. With
    // tracks A, B, C and deals [a, c], a belongs to A. Then c doesn't belong to B, so a new b is
    // inserted at 1, and c is found at 2 for C. A track that gets no deal doesn't advance index,
    // because the deal there may belong to the next track.
    std::size_t index = 0;
    // Captures deals by reference, so an offer drawn for one track is no longer new for the tracks
    // after it.
    auto isNew = [&](ABaseOfferDefinitionProvider& provider) { return IsOnSale(provider) && !Sells(provider, deals); };
    for (const DailyShopConfig::Track& track : _config->Tracks) {
        const auto* table = track.Table();
        if (!table) continue;
        auto isCurrentDeal = [&](ABaseOfferDefinitionProvider& provider) {
            return index < deals.size() && provider.TryGetOffer(deals[index]->OfferID());
        };
        if (!table->ContainsAny(isCurrentDeal)) {
            auto* provider = table->TryGenerateOffer([&](ABaseOfferDefinitionProvider& each) { return isNew(each) && !Sells(each, previousDeals); });
            if (!provider) provider = table->TryGenerateOffer(isNew);
            if (!provider) continue;
            deals.insert(deals.begin() + static_cast<std::ptrdiff_t>(index), MakeDeal(*provider));
        }
        ++index;
    }
}

void DailyShopManager::MarkOffersSeen() {
    if (Data().HasSeenNewOffers) return;
    Data().HasSeenNewOffers = true;
    SetDirty();
    UpdateNotification();
}

// A store purchase from before a restart has no offer object, so finds its deal by the ID. A purchase that began on an earlier day doesn't count for
// today's deals.
void DailyShopManager::OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase) {
    bool isOfToday = purchase.BegunAt.UTC() >= Data().RolledAt.UTC();
    auto boughtDeal = std::ranges::find_if(CurrentOffers(), [&](const auto& deal) { return deal->OfferID() == purchase.OfferID && !deal->IsSold(); });
    if (!purchase.Offer && isOfToday && boughtDeal != CurrentOffers().end()) (*boughtDeal)->RewardInstance()->SetClaimed(true);
    SetDirty();
}

void DailyShopManager::UpdateNotification() const {
    if (_newOffersNotificationHolder)
        _newOffersNotificationHolder->SetOwnNotificationEnabled(_isUnlocked && !Data().HasSeenNewOffers && !CurrentOffers().empty());
}

bool DailyShopManager::IsRefreshForAdAvailable() const {
    auto* ads = AGame::Service<Orvo::Adverts::IAds>();
    return RefreshRemaining() > 0 && Data().RefreshCount < _config->RefreshForAdvertCount && (!ads || ads->GrantsRewardAt(RefreshLocation));
}

const CurrencyAmount* DailyShopManager::TryGetRefreshForVirtualCurrencyPrice() const {
    // With 1 ad refresh and 3 prices, a RefreshCount of 0 gives -1 and so no price, 1 gives the
    // first price and 3 the last. At 4, RefreshRemaining is 0, which keeps index inside the list.
    int index = Data().RefreshCount - _config->RefreshForAdvertCount;
    return index >= 0 && RefreshRemaining() > 0 ? &_config->RefreshForVirtualCurrencyPrices[index] : nullptr;
}

Engine::Task<bool> DailyShopManager::RefreshForAd(Engine::Ref<Engine::Transform> button) {
    // Remembers the end of the current day, since the day may change while the ad runs.
    Orvo::DateTime day = Day().EndFor(LastDay());
    if (!IsRefreshForAdAvailable() || !co_await Orvo::Skipits::SkipitsManager::SkipOrWatch(RefreshLocation, button)) co_return false;
    // Makes sure that a new day is counted before the comparison, even if the timer hasn't fired
    // yet.
    RefreshIfOver();
    if (Day().EndFor(LastDay()) == day) co_return RefreshOnceMore();
    RollOffers();  // an ad that was started yesterday doesn't use up a refresh of today
    co_return true;
}

// The check compares pointers into the price list, not amounts, so two refreshes that cost the
// same still count as different. Without a price the check fails, so the empty price list doesn't
// pass as a free refresh.
Orvo::Currencies::Deal DailyShopManager::RefreshDeal() {
    const CurrencyAmount* price = TryGetRefreshForVirtualCurrencyPrice();
    // The price may change while the player is asked, because of a new day or a save from the cloud.
    auto isSamePrice = [self = Engine::Ref(this), price] { return price && self && self->TryGetRefreshForVirtualCurrencyPrice() == price; };
    return {price ? std::vector{*price} : std::vector<CurrencyAmount>(), isSamePrice, [this] { return RefreshOnceMore(); }};
}

bool DailyShopManager::RefreshOnceMore() {
    ++Data().RefreshCount;
    RollOffers();
    return true;
}

void DailyShopManager::UnlockIfDue() {
    if (_isUnlocked || !Orvo::Conditions::ConditionExtensions::TryEvaluate(_config->UnlockRequirement)) return;
    _isUnlocked = true;
    FillUp();  // the deals may have been locked, too
    UpdateNotification();
    ChangedSignal.Dispatch();
}

Engine::Task<> DailyShopManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    _isUnlocked = Orvo::Conditions::ConditionExtensions::TryEvaluate(_config->UnlockRequirement);
    if (!_isUnlocked) _config->UnlockRequirement->AddFollower({this, &DailyShopManager::UnlockIfDue});
    // Runs after _isUnlocked is set, because the badge depends on it, and before the timer is
    // created, whose end is derived from the day of the last draw.
    PrepareSavedOffers();
    _data->Replaced.AddListener({this, &DailyShopManager::OnSaveReplaced});
    auto end = [this] { return std::optional(Day().EndFor(LastDay()).ToLocal()); };
    _timer = std::make_shared<Orvo::Timer::MomentTimer>(EXPIRATION_TIMER_ID, end, Engine::Action<>(this, &DailyShopManager::RefreshIfOver));
    AGame::Service<OfferManager>()->OfferPurchased.AddListener({this, &DailyShopManager::OnOfferPurchased});
    co_return;
}

void DailyShopManager::OnDestroy() {
    // The timer's callbacks use this object, so the timer goes first.
    _timer = nullptr;
    ALoadableServiceManager::OnDestroy();
}

// Removes deals that this version of the game doesn't know, and draws new deals if a new day has begun.
void DailyShopManager::PrepareSavedOffers() {
    // Must come first: the later steps use the deals without a null check, and a list that becomes
    // empty here is drawn anew by RefreshIfOver.
    std::erase_if(Data().CurrentOffers, [](const auto& deal) { return !deal || !deal->Definition(); });
    RefreshIfOver();
    UpdateNotification();
}

void DailyShopManager::OnSaveReplaced() {
    PrepareSavedOffers();
    // The new save may have another CountedDay, so the old end time may no longer hold.
    _timer->StartForNextMoment();
    OffersRefreshed.Dispatch();
}

void DailyShopData::Describe(Engine::TypeBuilder<DailyShopData>& type) {
    type.Saved("CurrentOffers", &DailyShopData::CurrentOffers).Replace();
    type.Saved("ts", &DailyShopData::RolledAt);
    type.Saved("day", &DailyShopData::CountedDay);
    type.Saved("HasSeenNewOffers", &DailyShopData::HasSeenNewOffers);
    // A negative count would give the player more refreshes for ads than configured.
    type.Saved("RefreshCount", &DailyShopData::RefreshCount).AtLeast(0);
}
void DailyShopConfig::Track::Describe(Engine::TypeBuilder<Track>& type) {
    type.BothCapitalized<&Track::OfferRollTable, &Track::SwapCondition, &Track::ConditionalTrack>();
    // Any provider in the main table will do, even if its offer isn't available at the moment.
    // ConditionalTrack isn't checked.
    type.Check([](const Track& track) {
        bool hasOffers = track.OfferRollTable && track.OfferRollTable->ContainsAny([](const ABaseOfferDefinitionProvider&) { return true; });
        return hasOffers ? "" : "[Bazaar] No Offers generated! Name an offerRollTable that has some.";
    });
}
void DailyShopConfig::Describe(Engine::TypeBuilder<DailyShopConfig>& type) {
    using Self = DailyShopConfig;
    type.Fields<&Self::UnlockRequirement, &Self::RefreshTime>();
    type.Field<&Self::Tracks>().Needed();
    type.Field<&Self::RefreshForAdvertCount>().AtLeast(0);
    type.Field<&Self::RefreshForVirtualCurrencyPrices>();
    type.Saved("UnlockRequirement", &Self::UnlockRequirement);
    type.Saved("DailyDealsRefreshTime", &Self::RefreshTime);
    type.Saved("DailyDealsTracks", &Self::Tracks);
}
void DailyShopUnlockedRequirement::Describe(Engine::TypeBuilder<DailyShopUnlockedRequirement>& type) {
    type.SaveName("DailyShopUnlockedRequirement").Base<ABoolRequirement>();
}
static const Engine::KnownNames timers("timer", [](const Engine::AssetReview::Names&) {
    return std::vector<std::string>{DailyShopManager::EXPIRATION_TIMER_ID};
});

void DailyShopManager::Describe(Engine::TypeBuilder<DailyShopManager>& type) {
    using Self = DailyShopManager;
    type.Base<ABaseServiceManager>();
    // _config and _data are used without a null check throughout the manager, so both are
    // required. The badge is optional, and UpdateNotification checks for it.
    type.Field<&Self::_config>().Needed();
    type.Field<&Self::_data>().Needed();
    type.Field<&Self::_newOffersNotificationHolder>();
}
static const Engine::Described<DailyShopVariable> variable;

}  // namespace Entities::DailyShop
