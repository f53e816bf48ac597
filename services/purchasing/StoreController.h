#pragma once

#include <cmath>
#include <functional>

#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// Defines how often a store tries again. The delay doubles each time.
struct RetryPolicy {
    double DelayBefore(int retry) const { return std::min(FirstDelay * std::pow(2.0, retry), LongestDelay); }

    int MaxRetries = std::numeric_limits<int>::max();
    double FirstDelay = 1;
    double LongestDelay = 30;
};

// Defines when a new subscription replaces the current one: immediately, or after the paid period.
enum class SubscriptionReplacementMode { WithTimeProration = 1, Deferred = 6 };

// Each of these interfaces contains functions that only one store provides.
class IGooglePlayStoreService {
public:
    virtual ~IGooglePlayStoreService() = default;
    virtual void SetObfuscatedAccountId(const std::string& accountId) = 0;
    virtual void UpgradeDowngradeSubscription(const StoreOrder& current, const StoreProductRef& target, SubscriptionReplacementMode mode) = 0;
};
class IAppleStoreService {
public:
    virtual ~IAppleStoreService() = default;
    virtual void SetAppAccountToken(const std::string& guid) = 0;
};

// Defines where the payment page is opened.
enum class CheckoutMode { ExternalBrowser = 0, InAppWebView = 1 };

// The payment providers that are available to the player.
struct EligibleProviders {
    std::vector<std::string> Names;
    bool IsChoiceOffered = true;  // false if the store's server doesn't allow the game to offer a choice between the providers
};
// A web store with several payment providers.
class IPaymentProviderService {
public:
    virtual ~IPaymentProviderService() = default;
    // Called before each purchase. If it returns false, the purchase is refused. Null: no check.
    using ComplianceCheck = std::function<Engine::Task<bool>(const StoreOrder& cart)>;
    virtual void SetComplianceCheck(ComplianceCheck check) = 0;
    virtual void SetPresentation(CheckoutMode mode, const std::string& deepLinkScheme) = 0;
    virtual Engine::Task<EligibleProviders> QueryEligibleProviders() = 0;
    // Opens the page of a product, or the start page if the ID is empty.
    virtual Engine::Task<> RedirectToWebshop(std::string catalogListingId) = 0;
    virtual void PurchaseVia(const std::string& catalogListingId, const std::string& paymentProvider) = 0;
};

// A store that accepts real money. It asks and charges the player, and keeps each order until the game confirms it. Orders that aren't confirmed are
// delivered again. The component belongs to the same object as the purchasing manager. Signals arrive on the main thread, but possibly late, twice or
// never.
class IStoreController {
public:
    virtual ~IStoreController() = default;
    virtual std::string StoreName() const = 0;

    // Dispatches StoreConnected now and after each reconnection. Throws if all attempts fail.
    virtual Engine::Task<> Connect(RetryPolicy policy) = 0;
    virtual void SetReconnectPolicy(RetryPolicy policy) = 0;
    virtual void FetchProducts(std::vector<ProductDefinition> definitions, RetryPolicy policy) = 0;
    virtual void FetchPurchases() = 0;

    virtual std::vector<StoreProductRef> GetProducts() const = 0;
    virtual StoreProductRef GetProduct(const std::string& id) const = 0;
    // Returns all known orders: open ones, permanent purchases and subscriptions.
    virtual std::vector<StoreOrder> GetPurchases() const = 0;

    virtual void Purchase(const StoreProductRef& product) = 0;
    // Returns whether the store is waiting for the player in a window of the game. This time doesn't count as a delay of the store.
    virtual bool IsAskingPlayer() const { return false; }
    virtual void ConfirmPurchase(const StoreOrder& order) = 0;
    // Restores what the player owns. Calls back with whether it succeeded, and with the error.
    virtual void RestoreTransactions(Engine::Action<bool, const std::string&> completed) = 0;

    // Some stores have no page on which players manage their subscriptions. There, CanEndSubscription returns true, and EndSubscription asks the
    // player and then stops the renewal.
    virtual bool CanEndSubscription(const std::string& productId) const { return false; }
    virtual void EndSubscription(const std::string& productId) {}

    virtual IGooglePlayStoreService* GooglePlay() { return nullptr; }
    virtual IAppleStoreService* Apple() { return nullptr; }
    virtual IPaymentProviderService* PaymentProviders() { return nullptr; }

    Utils::SafeSignal<> StoreConnected;
    Utils::SafeSignal<const std::string&> StoreDisconnected;
    Utils::SafeSignal<const std::vector<StoreProductRef>&> ProductsFetched;
    Utils::SafeSignal<const std::string&, const std::vector<ProductDefinition>&> ProductsFetchFailed;
    Utils::SafeSignal<const std::vector<StoreOrder>&, const std::vector<StoreOrder>&> PurchasesFetched;  // pending and confirmed orders
    Utils::SafeSignal<const std::string&> PurchasesFetchFailed;
    Utils::SafeSignal<const StoreOrder&> PurchasePending;
    Utils::SafeSignal<const StoreOrder&> PurchaseConfirmed;  // State is Failed if the confirmation failed
    Utils::SafeSignal<const StoreOrder&> PurchaseFailed;
    Utils::SafeSignal<const StoreOrder&> PurchaseDeferred;
};

// Replaces the device's store for this session. The component belongs to the same object as the purchasing manager.
class ICustomStoreProvider {
public:
    virtual ~ICustomStoreProvider() = default;
    // Returns the store to use instead of the device's own, or null if the device's own store should be used. The caller stops waiting after a
    // timeout.
    virtual Engine::Task<Engine::Ref<IStoreController>> ResolveStoreAsync(std::stop_token cancellation) = 0;
    virtual bool ActivateByDefault() const { return true; }
};

}  // namespace Orvo::Purchasing
