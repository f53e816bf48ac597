#include "services/purchasing/SubscriptionBook.h"

#include <set>

namespace Orvo::Purchasing {

static SubscriptionStatus StatusFrom(const SubscriptionInfo& info) {
    return {.ProductId = info.ProductId, .IsKnown = true, .IsActive = info.IsSubscribed && !info.IsExpired, .ExpiryUtc = info.ExpireDate,
            .IsAutoRenewing = info.IsAutoRenewing, .IsCancelled = info.IsCancelled, .IsFreeTrial = info.IsFreeTrial,
            .IsIntroductoryPrice = info.IsIntroductoryPricePeriod};
}

std::optional<SubscriptionStatus> SubscriptionBook::StatusOf(const std::string& productId) const {
    if (productId.empty()) return std::nullopt;
    auto known = _statuses.find(productId);
    return known == _statuses.end() ? SubscriptionStatus::Inactive(productId) : known->second;
}

void SubscriptionBook::Update(const StoreOrder& order, const char* source) {
    for (const SubscriptionInfo& info : order.PurchasedProductInfo) Apply(StatusFrom(info), source);
}

void SubscriptionBook::UpdateAll(const std::vector<StoreOrder>& pending, const std::vector<StoreOrder>& confirmed,
                                 const std::vector<StoreProductRef>& products) {
    std::set<std::string> held;
    for (const auto* orders : {&confirmed, &pending}) {
        for (const StoreOrder& order : *orders) {
            for (const SubscriptionInfo& info : order.PurchasedProductInfo) held.insert(info.ProductId);
            Update(order, "fetched");
        }
    }
    for (const StoreProductRef& product : products) {
        const ProductDefinition& definition = product->Definition;
        if (definition.Type == ProductType::Subscription && !held.contains(definition.Id))
            Apply({.ProductId = definition.Id, .IsKnown = true}, "fetched");
    }
}

void SubscriptionBook::Apply(SubscriptionStatus status, const char* source) {
    if (status.ProductId.empty()) return;
    SubscriptionStatus& known = _statuses[status.ProductId];
    if (known == status) return;
    known = status;
    _signals.Log.Info(fmt::format("[Subscription] ({}) {}", source, status.ToString()));
    _signals.SubscriptionChanged.Dispatch(status);
}

}  // namespace Orvo::Purchasing
