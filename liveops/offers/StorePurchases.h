#pragma once

#include "liveops/offers/OfferPurchase.h"
#include "services/purchasing/APurchaseListener.h"

// Offers for real money.
namespace Orvo::UniversalOffers {

// Stores what the player was shown when the purchase of a product began. The player gets exactly that after paying, even if the game was restarted or
// the offer has ended. Later orders of the same product were made elsewhere, and give what is sold at that time.
class BegunPurchasesVariable : public Saving::APersistentListVariable<std::shared_ptr<PurchaseContext>> {
public:
    std::shared_ptr<PurchaseContext> Find(std::string_view productID);
    // Saves the purchase to the disk at once. Returns false if that fails.
    bool Begin(std::shared_ptr<PurchaseContext> purchase);
    // Removes the purchase when it has succeeded or failed. Ignores a newer purchase of the same product.
    void End(const std::shared_ptr<PurchaseContext>& purchase);
};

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
