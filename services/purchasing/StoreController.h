#pragma once

#include <cmath>
#include <functional>

#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// How often a store tries again, and how long it waits in between: longer each time.
struct RetryPolicy {
    double DelayBefore(int retry) const { return std::min(FirstDelay * std::pow(2.0, retry), LongestDelay); }

    int MaxRetries = std::numeric_limits<int>::max();
    double FirstDelay = 1;
    double LongestDelay = 30;
};

// Where a plan takes the place of another one: at once, or when the paid time of the old one is over.
enum class SubscriptionReplacementMode { WithTimeProration = 1, Deferred = 6 };

// What one kind of store can do besides.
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


// How the page on which the player pays comes up.
enum class CheckoutMode { ExternalBrowser = 0, InAppWebView = 1 };

// Who could take the player's money.
struct EligibleProviders {
    std::vector<std::string> Names;
    bool IsChoiceOffered = true;  // the server's switch
};
// A store on the web, where several companies take the money.
class IPaymentProviderService {
public:
    virtual ~IPaymentProviderService() = default;
    // Asked before each purchase. It sells nothing when the answer is no; none is for no check at all.
    using ComplianceCheck = std::function<Engine::Task<bool>(const StoreOrder& cart)>;
    virtual void SetComplianceCheck(ComplianceCheck check) = 0;
    virtual void SetPresentation(CheckoutMode mode, const std::string& deepLinkScheme) = 0;
    virtual Engine::Task<EligibleProviders> QueryEligibleProviders() = 0;
    // Opens the page of a product, or the first page for none.
    virtual Engine::Task<> RedirectToWebshop(std::string catalogListingId) = 0;
    virtual void PurchaseVia(const std::string& catalogListingId, const std::string& paymentProvider) = 0;
};

// A store that takes real money. It asks the player, charges him, and keeps each order until the game confirms that he has what he paid for;
// what isn't confirmed comes again. A component beside the purchasing manager. It calls on the main thread, and may call late, twice or never.
class IStoreController {
public:
    virtual ~IStoreController() = default;
    virtual std::string StoreName() const = 0;

    // Tells by StoreConnected, now and whenever it has found its way back. Throws when it gives up.
    virtual Engine::Task<> Connect(RetryPolicy policy) = 0;
    virtual void SetReconnectPolicy(RetryPolicy policy) = 0;
    virtual void FetchProducts(std::vector<ProductDefinition> definitions, RetryPolicy policy) = 0;
    virtual void FetchPurchases() = 0;

    virtual std::vector<StoreProductRef> GetProducts() const = 0;
    virtual StoreProductRef GetProduct(const std::string& id) const = 0;
    // The orders that it knows of: open ones, and what the player owns for good or for a time.
    virtual std::vector<StoreOrder> GetPurchases() const = 0;

    virtual void Purchase(const StoreProductRef& product) = 0;
    // The player has the store before him, in a window of the game. However long that takes, it isn't the store that is slow.
    virtual bool IsAskingPlayer() const { return false; }
    virtual void ConfirmPurchase(const StoreOrder& order) = 0;
    // Brings back what the player owns. Answers with whether that went well, and what went wrong.
    virtual void RestoreTransactions(Engine::Action<bool, const std::string&> completed) = 0;

    // For a store that has no page of its own where players look after their subscriptions: it asks here, and doesn't renew that one again.
    virtual bool CanEndSubscription(const std::string& productId) const { return false; }
    virtual void EndSubscription(const std::string& productId) {}

    virtual IGooglePlayStoreService* GooglePlay() { return nullptr; }
    virtual IAppleStoreService* Apple() { return nullptr; }
    virtual IPaymentProviderService* PaymentProviders() { return nullptr; }

    Utils::SafeSignal<> StoreConnected;
    Utils::SafeSignal<const std::string&> StoreDisconnected;
    Utils::SafeSignal<const std::vector<StoreProductRef>&> ProductsFetched;
    Utils::SafeSignal<const std::string&, const std::vector<ProductDefinition>&> ProductsFetchFailed;
    Utils::SafeSignal<const std::vector<StoreOrder>&, const std::vector<StoreOrder>&> PurchasesFetched;  // that wait, and that are done
    Utils::SafeSignal<const std::string&> PurchasesFetchFailed;
    Utils::SafeSignal<const StoreOrder&> PurchasePending;
    Utils::SafeSignal<const StoreOrder&> PurchaseConfirmed;  // or failed, when the confirmation did
    Utils::SafeSignal<const StoreOrder&> PurchaseFailed;
    Utils::SafeSignal<const StoreOrder&> PurchaseDeferred;
};

// Puts another store in the place of the device's own, for this run of the game. Such components stand beside the manager too.
class ICustomStoreProvider {
public:
    virtual ~ICustomStoreProvider() = default;
    // None where it has none today. It may think a while, but not for ever.
    virtual Engine::Task<Engine::Ref<IStoreController>> ResolveStoreAsync(std::stop_token cancellation) = 0;
    virtual bool ActivateByDefault() const { return true; }
};

}  // namespace Orvo::Purchasing
