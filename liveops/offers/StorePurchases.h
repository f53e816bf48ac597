#pragma once

#include "liveops/offers/OfferPurchase.h"
#include "services/purchasing/APurchaseListener.h"

// Offers for real money.
namespace Orvo::UniversalOffers {

// What the player was shown when he last began to buy a product of the store. He gets just that when he has paid, though it may be
// in another run of the game, and the offer be gone by then. An order that comes after he has it was begun elsewhere, and gives what is sold then.
class BegunPurchasesVariable : public Saving::APersistentListVariable<std::shared_ptr<PurchaseContext>> {
public:
    std::shared_ptr<PurchaseContext> Find(std::string_view productID);
    // It is on the disk when this returns true.
    bool Begin(std::shared_ptr<PurchaseContext> purchase);
    // He has it, or won't get it. Not one that he has begun since.
    void End(const std::shared_ptr<PurchaseContext>& purchase);
};

// Pending when the store leaves the answer open: the goods come when it has one.
Engine::Task<PurchaseContext> PurchaseInStore(PurchaseContext purchase);

// Gives what was paid for.
class OfferPurchaseListener : public Purchasing::APurchaseListener {
public:
    bool IsListeningToId(const std::string& id) const override;
    void OnPurchaseInitiated(const std::string&) override {}
    void OnPurchaseFailed(const Purchasing::StoreProduct& product, Purchasing::PurchaseFailureReason reason) override;
    bool CanProcessPurchase(const Purchasing::StoreProduct& product, int quantity) override;
    bool ProcessPurchase(const Purchasing::StoreProduct& product, int quantity) override;
};

}  // namespace Orvo::UniversalOffers
