#include "liveops/offers/OfferPurchase.h"

#include "framework/core/game/AGame.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"

namespace Orvo::UniversalOffers {

using Reason = OfferPurchaseFailureReason;

Reason TryPurchaseOffer(const IBaseOffer& offer) {
    auto* currencies = Core::AGame::Service<Currencies::ICurrencyManager>();
    auto* claimer = Core::AGame::Service<Rewards::IGlobalRewardClaimer>();
    if (!currencies || !claimer || !offer.IsAvailable()) return Reason::Unknown;
    // Paid first, since whoever hears of the reward may spend the money on something else.
    std::vector<Currencies::CurrencyAmount> prices = offer.Prices();
    if (!currencies->TrySpendCurrency(prices)) return Reason::InsufficientFunds;
    Rewards::IGlobalRewardClaimer::Result result;
    if (!claimer->TryClaimSilently(offer.GenerateReward(), result)) {
        for (const auto& price : prices) currencies->AddCurrency(price);
        return Reason::ClaimingRewardFailed;
    }
    claimer->PerformClaimVisuals(result);
    return Reason::None;
}

}  // namespace Orvo::UniversalOffers
