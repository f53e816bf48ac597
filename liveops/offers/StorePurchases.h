#pragma once

#include "liveops/offers/OfferPurchase.h"
#include "services/purchasing/APurchaseListener.h"

// Offers for real money.
namespace Orvo::UniversalOffers {

// Returns the product of an earlier purchase of the same offer that has no result yet, or an empty string. It can differ from the current product of
// the offer, because a sale has a product of its own.
std::string ProductInProgress(const IBaseOffer& offer);

// Sells the offer through the store. The result is Pending if the store hasn't decided yet. In this case, the reward is granted after the store's
// decision.
Engine::Task<PurchaseContext> PurchaseInStore(PurchaseContext purchase);

// Grants the rewards of paid orders.
class OfferPurchaseListener : public Purchasing::APurchaseListener {
public:
    bool IsListeningToId(const std::string& id) const override;
    void OnPurchaseInitiated(const std::string&) override {}
    void OnPurchaseFailed(const Purchasing::StoreProduct& product, Purchasing::PurchaseFailureReason reason) override;
    void OnOwnershipChanged(const Purchasing::StoreProduct& product, bool isOwned) override;
    bool CanProcessPurchase(const Purchasing::StoreProduct& product, int quantity) override;
    bool ProcessPurchase(const Purchasing::StoreProduct& product, int quantity) override;
};

}  // namespace Orvo::UniversalOffers
