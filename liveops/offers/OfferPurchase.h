#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/time/UDateTime.h"
#include "liveops/offers/IBaseOffer.h"

namespace Orvo::UniversalOffers {

// Pending: the player has to watch more videos for it, or the store hasn't answered yet.
enum class PurchaseState { Undefined = 0, Pending = 1, Success = 2, Failed = 3 };
enum class OfferPurchaseFailureReason {
    None = 0,
    Unknown = 1,  // it isn't for sale, or the store has sold nothing
    InsufficientFunds = 2,
    ExistingPurchasePending = 3,  // another video is running, or the store is at work on the same product
    VideoNotLoaded = 4,           // or not watched to its end
    ClaimingRewardFailed = 6
};

// One purchase. What it costs and gives is what the player was shown, whatever becomes of the offer while he watches a
// video or pays in the store.
struct PurchaseContext {
    static void Describe(Engine::TypeBuilder<PurchaseContext>& type);
    PurchaseContext() = default;
    PurchaseContext(IBaseOffer& offer, std::string locationID);
    bool HasFailed() const { return State == PurchaseState::Failed; }
    void SetFailed(OfferPurchaseFailureReason reason) {
        State = PurchaseState::Failed;
        FailureReason = reason;
    }

    std::string OfferID;
    Engine::Ref<IBaseOffer> Offer;  // as long as it is there
    std::string LocationID;         // where it was bought
    PricingData Pricing;
    Rewards::Reward RewardInstance;
    DataStructures::UDateTime BegunAt;  // UTC
    PurchaseState State = PurchaseState::Undefined;
    OfferPurchaseFailureReason FailureReason = OfferPurchaseFailureReason::None;
};

// Sells an offer, whatever it is paid with. Price, goods and the mark that it was bought are saved together or not at
// all, and who doesn't get the one doesn't pay the other. What was bought flies in from the source. OfferManager tells how it
// ended.
Engine::Task<PurchaseContext> PurchaseOffer(IBaseOffer& offer, std::string locationID,
                                            Rewards::VisualSourcePosition source = {});

// The same at once, for one that takes neither a video nor real money.
OfferPurchaseFailureReason TryPurchaseOffer(IBaseOffer& offer);

// The end of each purchase: takes its price and gives the goods, or fails.
void CompletePurchase(PurchaseContext& purchase, const Rewards::VisualSourcePosition& source = {}, int times = 1);

}  // namespace Orvo::UniversalOffers
