#pragma once

#include "liveops/offers/IBaseOffer.h"

namespace Orvo::UniversalOffers {

enum class OfferPurchaseFailureReason { None = 0, Unknown = 1, InsufficientFunds = 2, ClaimingRewardFailed = 6 };

// Sells an offer. Its reward and its price are saved together or not at all, and who doesn't get the one doesn't pay
// the other.
OfferPurchaseFailureReason TryPurchaseOffer(const IBaseOffer& offer);

}  // namespace Orvo::UniversalOffers
