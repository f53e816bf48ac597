#pragma once

#include "engine/Log.h"
#include "engine/objects/Component.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// Writes to the log of all that was bought, once there is a purchasing service.
void LogPurchase(Engine::LogLevel level, const std::string& message);

// Grants what was paid for. The purchasing service asks its listeners in the order in which the designer lists them.
class APurchaseListener : public Engine::Component {
public:
    virtual bool IsListeningToId(const std::string& id) const = 0;
    virtual void OnPurchaseInitiated(const std::string& productID) = 0;
    virtual void OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason reason) = 0;

    // False while the player can't receive it. The order waits, and comes again.
    virtual bool CanProcessPurchase(const StoreProduct& product, int quantity) { return true; }
    // Gives all of it at once and answers true, or gives nothing. It may come long after the purchase, in another run of the game.
    // The service saves it all together when this has returned, so mark what changes with DirtyFlag::OnEndOfFrame.
    virtual bool ProcessPurchase(const StoreProduct& product, int quantity) = 0;
};

}  // namespace Orvo::Purchasing
