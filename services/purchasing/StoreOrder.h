#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/numbers/Decimal.h"
#include "framework/core/time/DateTime.h"

namespace Orvo::Purchasing {

enum class ProductType { Consumable = 0, NonConsumable = 1, Subscription = 2 };

// A product in the game's catalogue.
struct ProductDefinition {
    std::string Id;
    std::string StoreSpecificId;  // the ID of the product in the store
    ProductType Type = ProductType::Consumable;
};

// The product's information from the store, localized for this player.
struct ProductMetadata {
    std::string LocalizedTitle;
    std::string LocalizedDescription;
    std::string LocalizedPriceString;  // "4,99 €"
    DataStructures::Decimal LocalizedPrice;
    std::string IsoCurrencyCode;  // "EUR"

    // Set if the product is also sold on the web. Only the store with payment providers supports this.
    bool HasWebshop = false;
    std::string WebshopPriceString;
};

// A product that the store sells. Only the store creates them.
struct StoreProduct {
    ProductDefinition Definition;
    ProductMetadata Metadata;
};
using StoreProductRef = std::shared_ptr<const StoreProduct>;

// The reason why a purchase failed. The values are defined by the store.
enum class PurchaseFailureReason {
    PurchasingUnavailable = 0,
    ExistingPurchasePending = 1,
    ProductUnavailable = 2,
    SignatureInvalid = 3,
    UserCancelled = 4,
    PaymentDeclined = 5,
    DuplicateTransaction = 6,
    StoreNotConnected = 8,
    PurchaseMissing = 9,
    Unknown = 10,  // also the value if no purchase has failed
    UserNotAuthenticated = 11,
    NotSupported = 12,
    OrderCancelled = 13,
    OrderStateChanged = 14
};

// Returns true if no order can follow. After all other failures, an order may still arrive.
bool IsFinal(PurchaseFailureReason reason);

// The store's information about a purchased subscription.
struct SubscriptionInfo {
    std::string ProductId;
    bool IsSubscribed = false;
    bool IsExpired = false;
    std::optional<DateTime> ExpireDate;  // end of the paid period, in UTC
    std::optional<DateTime> PaidSince;   // since when the player has paid without a gap, in UTC; see docs/regulars.md
    bool IsAutoRenewing = false;
    bool IsCancelled = false;
    bool IsFreeTrial = false;
    bool IsIntroductoryPricePeriod = false;
};

struct CartItem {
    StoreProductRef Product;  // null if this version of the game doesn't know the product
    int Quantity = 1;
};

// The state of an order. Pending: paid, but not granted and confirmed yet. Deferred: another person, such as a parent, has to approve the purchase.
enum class OrderState { Pending = 0, Confirmed = 1, Deferred = 3 };

// A purchase, as reported by the store.
struct StoreOrder {
    OrderState State = OrderState::Pending;
    std::vector<CartItem> Cart;
    std::string TransactionID;
    std::string Receipt;    // contains private data, so it must not be logged
    std::string AccountId;  // the store's account that has paid; empty: this device, or the only account
    std::vector<SubscriptionInfo> PurchasedProductInfo;
};

std::string IdOf(const CartItem& item);
// Returns the IDs of the products in the cart, for the log.
std::string ProductsOf(const StoreOrder& order);
bool Contains(const StoreOrder& order, const std::string& productId);
// Returns whether the order contains a permanent product or a subscription. The store always lists such orders.
bool ContainsPermanentProduct(const StoreOrder& order);
// Returns whether the order is for a subscription that has expired.
bool HasExpired(const StoreOrder& order);
// Returns whether the player owns a permanent product or a subscription because of this order.
bool IsOwned(const StoreOrder& order);

}  // namespace Orvo::Purchasing
