/*
 * Carries a purchase from the first check to the reported result. PurchaseOffer creates a context,
 * sends it through the store or an ad if the price needs that, and lets CompletePurchase exchange
 * the prices for the reward. TryPurchaseOffer does the same without waiting, so it refuses such
 * prices. The context's state steers the flow: while it is Undefined, the purchase may go on, and
 * Pending ends the call without a report. CompletePurchase reports a success, and the two entry
 * functions report a failure.
 */
#include "liveops/offers/OfferPurchase.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/offers/PricingData.h"
#include "liveops/offers/StorePurchases.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/skips/SkipitsManager.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Currencies::ICurrencyManager;
using Rewards::IGlobalRewardClaimer;
using Skipits::SkipitsManager;
using Skipits::SkipResult;
using enum OfferPurchaseFailureReason;

// Takes the reward, the pricing and the start time from the offer once, so that later steps work
// with the values from the beginning. An offer that can't be bought gives a context that has
// already failed, so check HasFailed before going on.
PurchaseContext::PurchaseContext(IBaseOffer& offer, std::string locationID)
    : ShownPurchase(offer.GenerateFullReward()), OfferID(offer.OfferID()), Offer(&offer), LocationID(std::move(locationID)),
      Pricing(offer.Pricing().WithPrices(offer.Prices())), BegunAt(Timer::TimerUtils::UtcNow()) {
    bool isForSale = offer.IsAvailable() && Pricing.IsComplete();
    if (!isForSale) SetFailed(Unknown);
}

namespace {

// Returns the offer of the purchase. If an OfferInstance no longer exists, returns the original offer.
IBaseOffer* OfferOf(const PurchaseContext& purchase) {
    if (purchase.Offer) return purchase.Offer.Get();
    // Also used for the context that BoughtOfferReward creates, which has only an ID and no offer.
    auto* provider = OfferDefinitionsTranslator::TryGetOfferProvider(purchase.OfferID);
    return provider ? provider->TryGetOffer(purchase.OfferID) : nullptr;
}

// Records a purchase, or takes it back if count is negative. For an offer that costs 3 ads, a
// count of 1 adds one purchase and uses up 3 watched ads, while -1 removes the purchase and
// returns the 3 ads.
void Mark(const PurchaseContext& purchase, int count) {
    if (auto* manager = AGame::Service<OfferManager>()) {
        manager->PurchasedOffers().Add(purchase.OfferID, count);
        manager->CountVideos(purchase.OfferID, -count * purchase.Pricing.VideoCount());
    }
    // The offer itself decides by the start time whether the purchase still counts for it. The
    // manager's total above changes in either case.
    if (IBaseOffer* offer = OfferOf(purchase); offer && offer->CountsPurchaseFrom(purchase.BegunAt.UTC())) offer->CountPurchase(count);
    purchase.Pricing.PayVariable(count);
}

// A hidden part of a purchase's reward. If another save of the player receives the reward (see Rewards::Grant), this part counts the purchase there,
// too.
class BoughtOfferReward : public Rewards::ARewardInstance, public Rewards::IHiddenRewardInstance {
public:
    static void Describe(Engine::TypeBuilder<BoughtOfferReward>& type) {
        type.SaveName("BoughtOfferRew").Base<ARewardInstance>();
        type.Saved("offer", &BoughtOfferReward::_offerID);
        type.Saved<&BoughtOfferReward::_at>();
        type.Saved<&BoughtOfferReward::_times>().AtLeast(0);
    }
    BoughtOfferReward() = default;
    BoughtOfferReward(const PurchaseContext& purchase, int times) : _offerID(purchase.OfferID), _at(purchase.BegunAt), _times(times) {
        // The purchase is already counted where this part is created, so it starts out as claimed.
        SetClaimed(true);
    }
    Rewards::Reward GetCopy() const override { return std::make_shared<BoughtOfferReward>(*this); }
    // Builds a minimal context from the saved values. It keeps the original start time, so that
    // the offer judges the purchase by when it began, not by when this reward arrives.
    void Count() const {
        PurchaseContext purchase;
        purchase.OfferID = _offerID;
        purchase.BegunAt = _at;
        Mark(purchase, _times);
    }

private:
    std::string _offerID;
    DataStructures::UDateTime _at;
    int _times = 1;
};

class BoughtOfferRewardClaimer : public Rewards::ARewardClaimer<BoughtOfferReward> {
protected:
    bool Claim(BoughtOfferReward& reward, Rewards::ClaimResultContext&) override {
        reward.Count();
        return true;
    }
};

// Reports the end of the purchase. Errors of listeners don't change the result.
void Notify(const PurchaseContext& purchase) {
    Engine::Guarded("Reporting the end of a purchase", [&] {
        if (auto* manager = AGame::Service<OfferManager>()) manager->OnPurchaseEnded(purchase);
    });
}

// Lets the player watch the next ad that the offer costs. Sets the state to Pending if more ads are needed, and to Failed if the purchase can't
// continue.
Engine::Task<> WatchVideo(PurchaseContext& purchase, Engine::Ref<Engine::Transform> anchor) {
    auto* currencies = AGame::Service<ICurrencyManager>();
    Engine::Ref<OfferManager> manager = AGame::Service<OfferManager>();
    if (!currencies || !manager) co_return purchase.SetFailed(Unknown);
    // Checked before the ad, so that the player doesn't watch one for an offer whose other price
    // is out of reach.
    if (!currencies->HasEnoughCurrencyTotal(purchase.Pricing.Prices())) co_return purchase.SetFailed(InsufficientFunds);
    // Reads the count anew at each call, because it is used both before and after the ad.
    auto isPaid = [&] { return manager->WatchedVideos(purchase.OfferID) >= purchase.Pricing.VideoCount(); };
    if (isPaid()) co_return;  // the ads were watched before, but the purchase has failed since
    if (Adverts::IsVideoRunning()) co_return purchase.SetFailed(ExistingPurchasePending);
    auto answer = SkipResult::Video;
    if (purchase.Pricing.AdSkip() == AdSkipOverride::Skip) anchor = nullptr;  // without an anchor, the player isn't asked
    auto* skips = AGame::Service<SkipitsManager>();
    // For some offers, a token can't replace the ads.
    bool canSkip = purchase.Pricing.AdSkip() != AdSkipOverride::Video || (skips && skips->IsFreeSkipActive());
    if (canSkip) answer = co_await SkipitsManager::TryToSkip(purchase.LocationID, anchor, purchase.RewardInstance);
    // A skip counts like a watched ad. An ad starts only if the answer is Video, so any other
    // answer fails the purchase.
    bool isWatched = answer == SkipResult::Skip || (answer == SkipResult::Video && co_await Adverts::WatchVideo(purchase.LocationID));
    // The manager may have disappeared during the waits above, so it is checked again before use.
    if (!isWatched || !manager) co_return purchase.SetFailed(VideoNotLoaded);
    manager->CountVideos(purchase.OfferID, 1);
    // With a price of 3 ads, the first and second leave the purchase Pending. After the third, the
    // state stays Undefined, so that PurchaseOffer completes it. As the offer may have ended
    // during the ad, it is checked again, but the ad stays counted.
    if (!isPaid()) purchase.State = PurchaseState::Pending;
    else if (IBaseOffer* offer = OfferOf(purchase); !offer || !offer->IsStillForSale()) purchase.SetFailed(Unknown);
}

}  // namespace

// Expects that the store or ad step is done. Reports only a success, so the caller must report a
// failure. `times` affects only how many purchases are counted: the deal is made once.
void CompletePurchase(PurchaseContext& purchase, const Rewards::VisualSourcePosition& source, int times) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (!claimer) return purchase.SetFailed(Unknown);
    if (!purchase.Pricing.HasEnoughOfVariable()) return purchase.SetFailed(InsufficientFunds);
    // Tested before the deal, while no count or currency has changed.
    if (!claimer->CanBeFullyClaimed(purchase.RewardInstance)) {
        Debug::LogError(fmt::format("[PurchaseHandler] Unable to Apply reward for '{}'", purchase.OfferID));
        return purchase.SetFailed(ClaimingRewardFailed);
    }

    IBaseOffer* offer = OfferOf(purchase);
    Rewards::ClaimMetaData metaData = FlyingInFrom(source, offer ? offer->ClaimMetaData() : nullptr);
    // Declared outside the lambda, so that the grant for an ad lasts until the function returns
    // and covers the whole deal.
    std::optional<Rewards::Grant> video;
    if (purchase.Pricing.VideoCount() > 0) video.emplace(Rewards::Grant::NewVideo());
    auto grantReward = [&] {
        // Counts the purchase first, because a listener of the reward may buy the offer again.
        Mark(purchase, times);
        bool isGiven = false;
        // If the claim throws an error, isGiven stays false, and the purchase is taken back as if
        // the reward had been refused.
        Engine::Guarded("Buying " + purchase.OfferID, [&] { isGiven = claimer->TryClaim(purchase.RewardInstance, metaData); });
        if (!isGiven) {
            Mark(purchase, -times);
            return false;
        }
        // Reached only once the reward is given, so a failed attempt doesn't advance the seeds.
        Rewards::RewardSeeds::Advance(purchase.OfferID);
        // Adds the hidden part with the same `times`, so that another save counts as many
        // purchases as this one.
        Rewards::Grant::Include(std::make_shared<BoughtOfferReward>(purchase, times));
        return true;
    };
    switch (Currencies::MakeDeal({.Prices = purchase.Pricing.Prices(), .Give = grantReward})) {
        case Currencies::DealResult::Done: purchase.State = PurchaseState::Success; return Notify(purchase);
        case Currencies::DealResult::TooExpensive: return purchase.SetFailed(InsufficientFunds);
        default: return purchase.SetFailed(ClaimingRewardFailed);
    }
}

Engine::Task<PurchaseContext> PurchaseOffer(IBaseOffer& offer, std::string locationID, Rewards::VisualSourcePosition source) {
    PurchaseContext purchase(offer, std::move(locationID));
    if (!purchase.HasFailed()) {
        // A product ID takes precedence: an offer that has one goes to the store even if it also
        // costs ads.
        if (!purchase.Pricing.ProductID().empty()) purchase = co_await PurchaseInStore(std::move(purchase));
        else if (purchase.Pricing.VideoCount() > 0) co_await WatchVideo(purchase, source.SourceTransform());
        // A step that has failed, is Pending or has already succeeded must not reach the deal, or
        // the reward could be given twice.
        if (purchase.State == PurchaseState::Undefined) CompletePurchase(purchase, source);
    }
    if (purchase.HasFailed()) Notify(purchase);
    co_return purchase;
}

// Gives the result at once. A price in ads or real money fails before anything is paid, because
// those need a wait.
OfferPurchaseFailureReason TryPurchaseOffer(IBaseOffer& offer) {
    PurchaseContext purchase(offer, "Undefined");
    bool takesTime = purchase.Pricing.VideoCount() > 0 || purchase.Pricing.Type() == PricingType::RealCurrency;
    if (takesTime) purchase.SetFailed(Unknown);
    if (!purchase.HasFailed()) CompletePurchase(purchase);
    if (purchase.HasFailed()) Notify(purchase);
    return purchase.FailureReason;
}

static const Engine::Described<BoughtOfferRewardClaimer> boughtOfferClaimer;

// The offer itself isn't saved here, so a loaded purchase finds it again by its ID, see OfferOf.
void PurchaseContext::Describe(Engine::TypeBuilder<PurchaseContext>& type) {
    using Self = PurchaseContext;
    type.Base<ShownPurchase>();
    type.Saved("Offer", &Self::OfferID);
    type.Saved("Location", &Self::LocationID);
    type.Saved("Pricing", &Self::Pricing);
    type.Saved("At", &Self::BegunAt);
}

}  // namespace Orvo::UniversalOffers
