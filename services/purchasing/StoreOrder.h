#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/numbers/Decimal.h"
#include "framework/core/time/DateTime.h"

namespace Orvo::Purchasing {

enum class ProductType { Consumable = 0, NonConsumable = 1, Subscription = 2 };

// The catalogue's entry of a product.
struct ProductDefinition {
    std::string Id;
    std::string StoreSpecificId;  // the name under which the store sells it
    ProductType Type = ProductType::Consumable;
};

// How the store shows it to this player.
struct ProductMetadata {
    std::string LocalizedTitle;
    std::string LocalizedDescription;
    std::string LocalizedPriceString;  // "4,99 €"
    DataStructures::Decimal LocalizedPrice;
    std::string IsoCurrencyCode;  // "EUR"

    // Where it is sold on the web as well, which only the store of payment providers knows.
    bool HasWebshop = false;
    std::string WebshopPriceString;
};

// A product that the store sells. Only the store makes them.
struct StoreProduct {
    ProductDefinition Definition;
    ProductMetadata Metadata;
};
using StoreProductRef = std::shared_ptr<const StoreProduct>;

// Why the store didn't sell it. The numbers are the store's.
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
    Unknown = 10,  // also where nothing failed
    UserNotAuthenticated = 11,
    NotSupported = 12,
    OrderCancelled = 13,
    OrderStateChanged = 14
};

// What the store says of a subscription that was bought.
struct SubscriptionInfo {
    std::string ProductId;
    bool IsSubscribed = false;
    bool IsExpired = false;
    std::optional<DateTime> ExpireDate;  // UTC
    bool IsAutoRenewing = false;
    bool IsCancelled = false;
    bool IsFreeTrial = false;
    bool IsIntroductoryPricePeriod = false;
};

struct CartItem {
    StoreProductRef Product;  // none for one that this version of the game doesn't know
    int Quantity = 1;
};

// Pending: it is paid, and waits until the game has granted and confirmed it. Deferred: somebody else has to approve it.
enum class OrderState { Pending, Confirmed, Failed, Deferred };

// One purchase, as the store tells of it.
struct StoreOrder {
    OrderState State = OrderState::Pending;
    std::vector<CartItem> Cart;
    std::string TransactionID;
    std::string Receipt;  // a secret of the player's: it belongs in no log
    std::vector<SubscriptionInfo> PurchasedProductInfo;
    PurchaseFailureReason FailureReason = PurchaseFailureReason::Unknown;  // of a failed one, as are the details
    std::string FailureDetails;
};

}  // namespace Orvo::Purchasing
