#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/time/UDateTime.h"
#include "liveops/offers/IBaseOffer.h"
#include "liveops/offers/PricingData.h"
#include "services/purchasing/DevicePurchases.h"

namespace Orvo::UniversalOffers {

class OfferManager;

// Pending means that the player must watch more ads, or that the store hasn't answered yet.
enum class PurchaseState { Undefined = 0, Pending = 1, Success = 2, Failed = 3 };
enum class OfferPurchaseFailureReason {
    None = 0,
    Unknown = 1,  // the offer isn't for sale, or the store has rejected the purchase
    InsufficientFunds = 2,
    ExistingPurchasePending = 3,  // another ad is running, or the store is processing the same product
    VideoNotLoaded = 4,           // no ad was available, or the player didn't watch it to the end
    ClaimingRewardFailed = 6
};

// A purchase. Keeps the price and the reward that the player was shown, even if the offer changes while the player watches an ad or pays in the
// store.
struct PurchaseContext : Purchasing::ShownPurchase {
    static void Describe(Engine::TypeBuilder<PurchaseContext>& type);
    PurchaseContext() = default;
    PurchaseContext(IBaseOffer& offer, std::string locationID);
    bool HasFailed() const { return State == PurchaseState::Failed; }
    void SetFailed(OfferPurchaseFailureReason reason) {
        State = PurchaseState::Failed;
        FailureReason = reason;
    }

    std::string OfferID;
    Engine::Ref<IBaseOffer> Offer;  // null if the offer no longer exists
    std::string LocationID;         // the place in the game where the offer was bought, for analytics
    PricingData Pricing;
    DataStructures::UDateTime BegunAt;  // UTC
    PurchaseState State = PurchaseState::Undefined;
    OfferPurchaseFailureReason FailureReason = OfferPurchaseFailureReason::None;
};

// Sells an offer with any kind of price. The price, the reward and the purchase count are saved in one step: the player never pays without getting
// the reward. The reward is shown flying from source. OfferManager reports the result.
Engine::Task<PurchaseContext> PurchaseOffer(IBaseOffer& offer, std::string locationID, Rewards::VisualSourcePosition source = {});

// Buys the offer at once. Only for offers that need neither an ad nor real money.
OfferPurchaseFailureReason TryPurchaseOffer(IBaseOffer& offer);

// Finishes each purchase: takes the price and grants the reward, or fails.
void CompletePurchase(PurchaseContext& purchase, const Rewards::VisualSourcePosition& source = {}, int times = 1);

}  // namespace Orvo::UniversalOffers
