#pragma once

#include "engine/Log.h"
#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"
#include "services/purchasing/ProductID.h"
#include "services/purchasing/StoreOrder.h"
#include "services/purchasing/SubscriptionStatus.h"

namespace Orvo::Purchasing {

class IAPPriceConversions;
class IIAPLogger;

// Sells products for real money. What is paid is granted by purchase listeners (APurchaseListener), once, and saved before the store
// hears that the order is done. An error in a listener of these signals is logged, and the others still hear of it.
class IPurchasingManager : public Core::IService {
public:
    // The start has ended, well or not.
    virtual bool Initialized() const = 0;
    // Whatever shows products or prices may have to be drawn anew.
    virtual Engine::Signal<>& OnStateChange() = 0;
    virtual void InitializePurchasing() = 0;

    // None while the store hasn't told of it.
    virtual StoreProductRef GetProduct(const std::string& productID) const = 0;
    virtual std::vector<std::string> GetProductIDs() const = 0;

    // True when the store was asked. How it ends, now or after a restart, comes with the signals below.
    virtual bool InitiatePurchase(const std::string& productID) = 0;
    // Between the two: views don't offer the product meanwhile.
    virtual bool IsPurchaseInProgress(const std::string& productId) = 0;
    // Somebody else has to approve the purchase.
    virtual bool IsProductDeferred(const std::string& productId) const = 0;

    virtual bool RestoringTransactions() const = 0;
    // Brings back what the player owns. True when the store has answered.
    virtual Engine::Task<bool> RestoreTransactions() = 0;

    // While it is, paid orders wait until somebody calls ProcessPendingPurchases.
    virtual bool PurchaseProcessingDeferred() const = 0;
    virtual void ProcessPendingPurchases() = 0;
    // Asks the store for all that is paid and not granted yet.
    virtual void RetryPendingPurchases() = 0;

    // None for an empty ID alone.
    virtual std::optional<SubscriptionStatus> GetSubscriptionStatus(const std::string& productId) const = 0;
    virtual bool IsSubscriptionActive(const std::string& productId) const = 0;
    virtual Engine::Signal<const SubscriptionStatus&>& OnSubscriptionStatusChanged() = 0;
    virtual void ChangeSubscription(const std::string& fromProductId, const std::string& toProductId) = 0;

    // The store is about to be asked.
    virtual Engine::Signal<const std::string&, const StoreProduct&>& OnInitiatingPurchaseEvent() = 0;
    // Each product of an order: whether the store sold it, whether the player has received it, and the reason if it wasn't sold.
    virtual Engine::Signal<const StoreProduct&, bool, bool, PurchaseFailureReason>& OnPurchaseResultEvent() = 0;
    // The player has received it. What is changed now is saved together with it, before the order is confirmed.
    virtual Engine::Signal<const StoreProduct&, const StoreOrder&>& OnPurchaseClaimedEvent() = 0;
    virtual Engine::Signal<const StoreProduct&>& OnPurchaseDeferredEvent() = 0;
    // The store says nothing. What the player has paid for is granted all the same when it does.
    virtual Engine::Signal<const StoreProduct&>& OnPurchaseUnansweredEvent() = 0;
    virtual Engine::Signal<const std::string&>& OnBillingUnavailableEvent() = 0;

    // What products show in place of what the store hasn't said.
    virtual std::string PendingPurchase() const = 0;
    virtual std::string UnavailableTitle() const = 0;
    virtual std::string UnavailableDescription() const = 0;
    virtual std::string UnavailablePrice() const = 0;
    virtual std::string MissingProductTitle() const = 0;
    virtual std::string MissingProductDescription() const = 0;
    virtual std::string MissingProductPrice() const = 0;
    virtual std::string PurchaseInProgressText() const = 0;
    virtual std::string MissingAccountText() const = 0;

    virtual IAPPriceConversions* PriceConversions() const = 0;
    // The log of all that was bought.
    virtual void RegisterLogger(IIAPLogger& logger) = 0;
    virtual void Log(Engine::LogLevel level, const std::string& message) = 0;
};

}  // namespace Orvo::Purchasing
