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

// Sells products for real money. Paid products are granted once by purchase listeners (APurchaseListener), and saved before the order is
// confirmed to the store. Errors in listeners of these signals are logged and don't affect other listeners.
class IPurchasingManager : public Core::IService {
public:
    // Returns whether the service has tried to connect to the store, even if that has failed.
    virtual bool Initialized() const = 0;
    // Dispatched when products, prices or the state of a purchase may have changed.
    virtual Engine::Signal<>& OnStateChange() = 0;
    virtual void InitializePurchasing() = 0;

    // Returns the product with its price and texts from the store, or null if the store hasn't reported it.
    virtual StoreProductRef GetProduct(const std::string& productID) const = 0;
    virtual std::vector<std::string> GetProductIDs() const = 0;
    // Returns the name of the store in which the player owns the product, or otherwise of the one that sells. Returns an empty string if there is none.
    virtual std::string GetStoreName(const std::string& productID) const { return ""; }

    // Asks the store to sell the product to the player. Returns false if the purchase can't start. Otherwise the signals below report its result,
    // possibly after a restart of the game.
    virtual bool InitiatePurchase(const std::string& productID) = 0;
    // Returns whether a purchase has started and has no result yet. Views disable the product meanwhile.
    virtual bool IsPurchaseInProgress(const std::string& productId) = 0;
    // Returns whether another person, such as a parent, has to approve the purchase.
    virtual bool IsProductDeferred(const std::string& productId) const = 0;
    // Returns whether the player may have paid for the product without having received it. Unlike IsPurchaseInProgress, also returns true after the
    // store hasn't answered in time.
    virtual bool MayBePaid(const std::string& productId) = 0;

    // Returns whether any purchase has no result yet, needs an approval, or can't be granted now.
    virtual bool IsAnyPurchaseOpen() = 0;

    virtual bool RestoringTransactions() const = 0;
    // Restores what the player owns. Returns false if the store reports an error or doesn't answer.
    virtual Engine::Task<bool> RestoreTransactions() = 0;

    // Returns true while paid orders wait for a call of ProcessPendingPurchases.
    virtual bool PurchaseProcessingDeferred() const = 0;
    virtual void ProcessPendingPurchases() = 0;
    // Asks the store for all orders that are paid, but not granted yet.
    virtual void RetryPendingPurchases() = 0;

    // Returns the state of the subscription. Its IsKnown is false if the store hasn't reported the state in this session. Returns null if the ID is
    // empty.
    virtual std::optional<SubscriptionStatus> GetSubscriptionStatus(const std::string& productId) const = 0;
    virtual bool IsSubscriptionActive(const std::string& productId) const = 0;
    virtual Engine::Signal<const SubscriptionStatus&>& OnSubscriptionStatusChanged() = 0;
    virtual void ChangeSubscription(const std::string& fromProductId, const std::string& toProductId) = 0;

    // Dispatched when a purchase begins, before the store is asked.
    virtual Engine::Signal<const std::string&, const StoreProduct&>& OnInitiatingPurchaseEvent() = 0;
    // Dispatched for each product of an order: whether it was sold, whether it was granted, and the reason if it wasn't sold.
    virtual Engine::Signal<const StoreProduct&, bool, bool, PurchaseFailureReason>& OnPurchaseResultEvent() = 0;
    // Dispatched after the product was granted. Changes by listeners are saved together with it, before the order is confirmed.
    virtual Engine::Signal<const StoreProduct&, const StoreOrder&>& OnPurchaseClaimedEvent() = 0;
    // Dispatched once if another person has to approve a purchase of this device, perhaps after a restart. OnPurchaseResultEvent
    // reports the approval or refusal later.
    virtual Engine::Signal<const StoreProduct&>& OnPurchaseDeferredEvent() = 0;
    // Dispatched if the store doesn't answer for some time. If the player has paid and the answer arrives later, the product is still granted.
    virtual Engine::Signal<const StoreProduct&>& OnPurchaseUnansweredEvent() = 0;
    virtual Engine::Signal<const std::string&>& OnBillingUnavailableEvent() = 0;

    // Localized texts that are shown if the store hasn't provided the information about a product.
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
    // These functions access the purchase log. Registered loggers receive each of its lines.
    virtual void RegisterLogger(IIAPLogger& logger) = 0;
    virtual void Log(Engine::LogLevel level, const std::string& message) = 0;
};

}  // namespace Orvo::Purchasing
