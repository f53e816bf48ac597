#pragma once

#include <map>
#include <set>

#include "services/purchasing/PurchaseSignals.h"

namespace Orvo::Purchasing {

// Stores the last known state of each subscription.
class SubscriptionBook {
public:
    explicit SubscriptionBook(PurchaseSignals& signals) : _signals(signals) {}

    std::optional<SubscriptionStatus> StatusOf(const std::string& productId) const;
    void Update(const StoreOrder& order, const char* source);
    // Updates all subscriptions from a complete list of orders. `ended` contains the products of all subscriptions that the player doesn't have. Expired
    // orders of other products are ignored.
    void UpdateAll(const std::vector<StoreOrder>& orders, const std::set<std::string>& ended);

private:
    void Apply(SubscriptionStatus status, const char* source);

    PurchaseSignals& _signals;
    std::map<std::string, SubscriptionStatus> _statuses;
};

}  // namespace Orvo::Purchasing
