#pragma once

#include "engine/Log.h"
#include "engine/objects/Component.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// Writes to the purchase log. Does nothing if there is no purchasing service.
void LogPurchase(Engine::LogLevel level, const std::string& message);

// Grants paid products. The purchasing service asks its listeners in the order in which designers list them.
class APurchaseListener : public Engine::Component {
public:
    virtual bool IsListeningToId(const std::string& id) const = 0;
    virtual void OnPurchaseInitiated(const std::string& productID) = 0;
    virtual void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) = 0;

    // Called if a store lists a permanent product that none has listed before, and if no store lists it any more, because it was refunded.
    virtual void OnOwnershipChanged(const StoreProduct& product, bool isOwned) {}

    // Returns whether the player can receive the product now. If not, the order stays pending, and is delivered again later.
    virtual bool CanProcessPurchase(const StoreProduct& product, int quantity) { return true; }
    // Grants everything and returns true, or grants nothing and returns false. It may be called long after the purchase, even after a
    // restart. The service saves all changes together when this returns, so mark them with DirtyFlag::OnEndOfFrame.
    virtual bool ProcessPurchase(const StoreProduct& product, int quantity) = 0;
};

}  // namespace Orvo::Purchasing
