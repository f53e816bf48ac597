#pragma once

#include <map>

#include "services/purchasing/PurchaseSignals.h"

namespace Orvo::Purchasing {

// Stores the last known state of each subscription.
class SubscriptionBook {
public:
    explicit SubscriptionBook(PurchaseSignals& signals) : _signals(signals) {}

    std::optional<SubscriptionStatus> StatusOf(const std::string& productId) const;
    void Update(const StoreOrder& order, const char* source);
    // Updates all subscriptions from a complete list of orders. A subscription in `products` without an order has ended.
    void UpdateAll(const std::vector<StoreOrder>& orders, const std::vector<StoreProductRef>& products);

private:
    void Apply(SubscriptionStatus status, const char* source);

    PurchaseSignals& _signals;
    std::map<std::string, SubscriptionStatus> _statuses;
};

}  // namespace Orvo::Purchasing
