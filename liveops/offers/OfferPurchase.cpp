#include "liveops/offers/OfferPurchase.h"

#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "liveops/offers/OfferManager.h"
#include "services/ads/IRewardedVideos.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Currencies::ICurrencyManager;
using Rewards::IGlobalRewardClaimer;
using enum OfferPurchaseFailureReason;

PurchaseContext::PurchaseContext(const IBaseOffer& offer, std::string locationID)
    : OfferID(offer.OfferID()), LocationID(std::move(locationID)), Pricing(offer.Pricing()),
      RewardInstance(offer.GenerateFullReward()) {
    bool isForSale = offer.IsAvailable() && Pricing.Type() != PricingType::Undefined;
    if (!isForSale) SetFailed(Unknown);
}

namespace {

void Count(const std::string& offerID, const Engine::Ref<IBaseOffer>& offer, int by) {
    if (auto* manager = AGame::Service<OfferManager>()) manager->PurchasedOffers().Add(offerID, by);
    if (offer) offer->CountPurchase(by);
}

// Everything between the first check and the last mark happens in one go, so it is in one save.
void Deal(PurchaseContext& purchase, Engine::Ref<IBaseOffer> offer, const Rewards::VisualSourcePosition& source) {
    auto* currencies = AGame::Service<ICurrencyManager>();
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    if (!currencies || !claimer) return purchase.SetFailed(Unknown);
    const auto& prices = purchase.Pricing.Prices();
    if (!currencies->HasEnoughCurrencyTotal(prices) || !purchase.Pricing.HasEnoughOfVariable()) return purchase.SetFailed(InsufficientFunds);
    if (!claimer->CanBeFullyClaimed(purchase.RewardInstance)) return purchase.SetFailed(ClaimingRewardFailed);

    // Counted first, then paid: whoever hears of the price or the reward may want to buy once more.
    Rewards::ClaimMetaData metaData = ComingFrom(source, offer ? offer->ClaimMetaData() : nullptr);
    Count(purchase.OfferID, offer, 1);
    bool isPaid = currencies->TrySpendCurrency(prices);
    if (isPaid) purchase.Pricing.PayVariable(1);
    if (isPaid && claimer->TryClaim(purchase.RewardInstance, std::move(metaData))) {
        purchase.State = PurchaseState::Success;
    } else {
        Count(purchase.OfferID, offer, -1);
        purchase.SetFailed(isPaid ? ClaimingRewardFailed : InsufficientFunds);
        if (isPaid) purchase.Pricing.PayVariable(-1);
        for (const auto& price : prices) {
            if (isPaid) currencies->AddCurrency(price);
        }
    }
    if (auto* manager = AGame::Service<OfferManager>()) manager->OnDealt(purchase);
}

}  // namespace

Engine::Task<PurchaseContext> PurchaseOffer(IBaseOffer& offer, std::string locationID,
                                            Rewards::VisualSourcePosition source) {
    PurchaseContext purchase(offer, std::move(locationID));
    Engine::Ref<IBaseOffer> bought(&offer);
    if (purchase.HasFailed()) co_return purchase;
    if (int videos = purchase.Pricing.VideoCount()) {
        auto* currencies = AGame::Service<ICurrencyManager>();
        Engine::Ref<OfferManager> manager = AGame::Service<OfferManager>();
        if (!currencies || !manager)
            purchase.SetFailed(Unknown);
        else if (!currencies->HasEnoughCurrencyTotal(purchase.Pricing.Prices()))
            purchase.SetFailed(InsufficientFunds);
        else if (Ads::IRewardedVideos::IsRunning())
            purchase.SetFailed(ExistingPurchasePending);
        else if (!co_await Ads::IRewardedVideos::Watch(purchase.LocationID))
            purchase.SetFailed(VideoNotLoaded);
        else if (!manager || !manager->CountVideo(purchase.OfferID, videos))
            purchase.State = PurchaseState::Pending;
        if (purchase.State != PurchaseState::Undefined) co_return purchase;
    }
    Deal(purchase, bought, source);
    co_return purchase;
}

OfferPurchaseFailureReason TryPurchaseOffer(IBaseOffer& offer) {
    PurchaseContext purchase(offer, "Undefined");
    if (purchase.Pricing.VideoCount() > 0) purchase.SetFailed(Unknown);
    if (!purchase.HasFailed()) Deal(purchase, &offer, {});
    return purchase.FailureReason;
}

}  // namespace Orvo::UniversalOffers
