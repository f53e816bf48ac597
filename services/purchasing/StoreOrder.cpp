/*
 * Answers questions about an order from its cart and subscription reports, without changing it.
 * The cart checks skip items whose product is null, so an order with only unknown products is
 * never owned.
 */
#include "services/purchasing/StoreOrder.h"

#include <algorithm>

namespace Orvo::Purchasing {

bool IsFinal(PurchaseFailureReason reason) {
    using enum PurchaseFailureReason;
    return reason == UserCancelled || reason == PaymentDeclined || reason == OrderCancelled || reason == ProductUnavailable;
}

std::string IdOf(const CartItem& item) { return item.Product ? item.Product->Definition.Id : ""; }

// StoreLink::Remove also compares these texts to match orders, so the sequence counts: "a, b"
// differs from "b, a".
std::string ProductsOf(const StoreOrder& order) {
    std::vector<std::string> ids;
    for (const CartItem& item : order.Cart) {
        if (item.Product) ids.push_back(IdOf(item));
    }
    return ids.empty() ? "none" : fmt::format("{}", fmt::join(ids, ", "));
}

bool Contains(const StoreOrder& order, const std::string& productId) {
    return std::ranges::any_of(order.Cart, [&](const CartItem& item) { return item.Product && IdOf(item) == productId; });
}

bool ContainsPermanentProduct(const StoreOrder& order) {
    return std::ranges::any_of(order.Cart,
                               [](const CartItem& item) { return item.Product && item.Product->Definition.Type != ProductType::Consumable; });
}

// Compares with the current time, so an order can expire without a new report. Orders without
// subscription reports never expire.
bool HasExpired(const StoreOrder& order) {
    return std::ranges::any_of(order.PurchasedProductInfo, [](const SubscriptionInfo& info) {
        return info.IsExpired || (info.ExpireDate && *info.ExpireDate <= DateTime::UtcNow());
    });
}

bool IsOwned(const StoreOrder& order) { return order.State != OrderState::Deferred && ContainsPermanentProduct(order) && !HasExpired(order); }

}  // namespace Orvo::Purchasing
