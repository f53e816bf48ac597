#pragma once

#include "engine/tasks/Task.h"
#include "liveops/offers/IBaseOffer.h"

namespace Orvo::UniversalOffers {

// Pending: the player has to watch more videos for it.
enum class PurchaseState { Undefined = 0, Pending = 1, Success = 2, Failed = 3 };
enum class OfferPurchaseFailureReason {
    None = 0,
    Unknown = 1,  // it isn't for sale
    InsufficientFunds = 2,
    ExistingPurchasePending = 3,  // another video is running
    VideoNotLoaded = 4,           // or not watched to its end
    ClaimingRewardFailed = 6
};

// One purchase. What it costs and gives is what the player was shown, whatever becomes of the offer while he watches a
// video.
struct PurchaseContext {
    PurchaseContext(const IBaseOffer& offer, std::string locationID);
    bool HasFailed() const { return State == PurchaseState::Failed; }
    void SetFailed(OfferPurchaseFailureReason reason) {
        State = PurchaseState::Failed;
        FailureReason = reason;
    }

    std::string OfferID;
    std::string LocationID;  // where it was bought
    PricingData Pricing;
    Rewards::Reward RewardInstance;
    PurchaseState State = PurchaseState::Undefined;
    OfferPurchaseFailureReason FailureReason = OfferPurchaseFailureReason::None;
};

// Sells an offer, whatever it is paid with. Price, goods and the mark that it was bought are saved together or not at
// all, and who doesn't get the one doesn't pay the other. What was bought flies in from the source.
Engine::Task<PurchaseContext> PurchaseOffer(IBaseOffer& offer, std::string locationID,
                                            Rewards::VisualSourcePosition source = {});

// The same at once, for one that takes no video.
OfferPurchaseFailureReason TryPurchaseOffer(IBaseOffer& offer);

}  // namespace Orvo::UniversalOffers
