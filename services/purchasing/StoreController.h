#pragma once

#include <functional>
#include <stdexcept>

#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "services/purchasing/StoreOrder.h"

namespace Orvo::Purchasing {

// Defines when a new subscription replaces the current one: immediately, or after the paid period.
enum class SubscriptionReplacementMode { WithTimeProration = 1, Deferred = 6 };

// The purchase that the player has requested.
struct PurchaseRequest {
    StoreProductRef Product;
    std::string PaymentProvider;              // only for web stores with several payment providers; OwnPages, or the name of one of them
    std::optional<StoreOrder> ReplacedOrder;  // only for IGooglePlayStoreService: the current subscription, which the new one replaces
    SubscriptionReplacementMode ReplacementMode = SubscriptionReplacementMode::WithTimeProration;
};

// Thrown by a store if it doesn't sell a product.
class PurchaseError : public std::runtime_error {
public:
    PurchaseError(PurchaseFailureReason reason, const std::string& details, bool mayBePaid = false)
        : runtime_error(details), Reason(reason), MayBePaid(mayBePaid) {}
    // Returns whether the store refuses because it already has an order for the product.
    bool HasEarlierOrder() const {
        return Reason == PurchaseFailureReason::DuplicateTransaction || Reason == PurchaseFailureReason::ExistingPurchasePending;
    }
    PurchaseFailureReason Reason;
    bool MayBePaid;  // if true, only the list of orders shows whether the player has paid
};

// Each of these interfaces contains functions that only one store provides.
class IGooglePlayStoreService {
public:
    virtual ~IGooglePlayStoreService() = default;
    virtual void SetObfuscatedAccountId(const std::string& accountId) = 0;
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
    static constexpr const char* OwnPages = "Webshop";  // a PaymentProvider that stands for the product's page in the web shop
    virtual ~IPaymentProviderService() = default;
    // Called before each purchase. If it returns false, the purchase is refused. Null: no check.
    using ComplianceCheck = std::function<Engine::Task<bool>(const StoreOrder& cart)>;
    virtual void SetComplianceCheck(ComplianceCheck check) = 0;
    virtual void SetPresentation(CheckoutMode mode, const std::string& deepLinkScheme) = 0;
    virtual Engine::Task<EligibleProviders> QueryEligibleProviders() = 0;
    virtual Engine::Task<> OpenStartPage() = 0;
};

// A store that accepts real money. It asks and charges the player, and lists each order until the game confirms it. The component belongs to the same
// object as the purchasing manager. It only translates: each task asks the store once, and throws if that fails. StoreLink repeats the request if
// necessary, and also handles tasks that never finish.
class IStoreController {
public:
    virtual ~IStoreController() = default;
    virtual std::string StoreName() const = 0;
    // Returns the account whose orders are listed, if the game can sign in to several accounts of the store.
    virtual std::string AccountId() const { return ""; }
    // Returns false if this build of the game lacks the settings of the store.
    virtual bool IsAvailable() const { return true; }

    virtual Engine::Task<> Connect() = 0;
    virtual Engine::Task<std::vector<StoreProduct>> LoadProducts(std::vector<ProductDefinition> definitions) = 0;
    // Returns the open orders, including those that wait for an approval, and everything that the player owns: permanent products and subscriptions.
    // `products` are those of the store. A new order may be missing for some seconds after the payment or the approval.
    virtual Engine::Task<std::vector<StoreOrder>> LoadOrders(std::vector<StoreProductRef> products) = 0;

    // Prepares a purchase. Stores with accounts let the player sign in, and return true: products and orders must be loaded again before the player
    // pays, because the account may already own the product.
    virtual Engine::Task<bool> SignIn() { co_return false; }
    // Sells a product. Throws a PurchaseError if the store refuses. After any other exception, the player may have paid.
    virtual Engine::Task<StoreOrder> Purchase(PurchaseRequest request) = 0;
    // Returns whether the store is waiting for the player in a window of the game. This time doesn't count as a delay of the store.
    virtual bool IsAskingPlayer() const { return false; }
    virtual Engine::Task<> Confirm(StoreOrder order) = 0;

    // Some stores have no page on which players manage their subscriptions. There, CanEndSubscription returns true, and EndSubscription asks the
    // player and then stops the renewal.
    virtual bool CanEndSubscription(const std::string& productId) const { return false; }
    virtual void EndSubscription(const StoreProductRef& product) {}

    virtual IGooglePlayStoreService* GooglePlay() { return nullptr; }
    virtual IAppleStoreService* Apple() { return nullptr; }
    virtual IPaymentProviderService* PaymentProviders() { return nullptr; }

    Utils::SafeSignal<const std::string&> StoreDisconnected;
    Utils::SafeSignal<> StoreChanged;                    // products, prices or orders have changed, for example because the player has signed in
    Utils::SafeSignal<const StoreOrder&> OrderReported;  // an order that wasn't requested now, such as one that another person has approved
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
