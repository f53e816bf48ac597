/*
 * Reduces the subscription reports in store orders to one status per product and announces
 * changes. Update takes a single order and keeps the stored status if that is the better one.
 * UpdateAll takes a complete list, and its best report per product replaces the stored status even
 * if it is worse. Both end in Apply, which alone writes, logs and dispatches.
 */
#include "services/purchasing/SubscriptionBook.h"

#include <utility>

namespace Orvo::Purchasing {

static SubscriptionStatus StatusFrom(const SubscriptionInfo& info) {
    return {.ProductId = info.ProductId,
            .IsKnown = true,
            .IsActive = info.IsSubscribed && !info.IsExpired,
            .ExpiryUtc = info.ExpireDate,
            .PaidSinceUtc = info.PaidSince,
            .IsAutoRenewing = info.IsAutoRenewing,
            .IsCancelled = info.IsCancelled,
            .IsFreeTrial = info.IsFreeTrial,
            .IsIntroductoryPrice = info.IsIntroductoryPricePeriod};
}

std::optional<SubscriptionStatus> SubscriptionBook::StatusOf(const std::string& productId) const {
    // An empty ID gives no status at all, while an unreported product gives an inactive one with
    // IsKnown false.
    if (productId.empty()) return std::nullopt;
    auto found = _statuses.find(productId);
    return found == _statuses.end() ? SubscriptionStatus::Inactive(productId) : found->second;
}

// Returns whether `other` describes the subscription better. An active one counts first, and then the one that ends last.
static bool IsOutdatedBy(const SubscriptionStatus& status, const SubscriptionStatus& other) {
    // An active status without an end date beats an inactive one with a date, and a missing date
    // sorts before every date. Equal pairs don't outdate each other, so a cancellation that leaves
    // the end date unchanged still passes Update.
    return std::pair(status.IsActive, status.ExpiryUtc) < std::pair(other.IsActive, other.ExpiryUtc);
}

void SubscriptionBook::Update(const StoreOrder& order, const char* source) {
    for (const SubscriptionInfo& info : order.PurchasedProductInfo) {
        auto found = _statuses.find(info.ProductId);
        SubscriptionStatus status = StatusFrom(info);
        // The store may report an order from before the current subscription again.
        if (found == _statuses.end() || !IsOutdatedBy(status, found->second)) Apply(std::move(status), source);
    }
}

void SubscriptionBook::UpdateAll(const std::vector<StoreOrder>& orders, const std::set<std::string>& ended) {
    // If the player has subscribed again after a while, the store has several orders for the same product.
    std::map<std::string, SubscriptionStatus> latest;
    for (const StoreOrder& order : orders) {
        if (order.State == OrderState::Deferred) continue;
        for (const SubscriptionInfo& info : order.PurchasedProductInfo) {
            if (info.IsExpired && !ended.contains(info.ProductId)) continue;
            SubscriptionStatus status = StatusFrom(info);
            // Inserts a copy, because the status is still needed for the comparison if the product
            // already has an entry.
            auto [entry, isFirst] = latest.try_emplace(info.ProductId, status);
            if (!isFirst && IsOutdatedBy(entry->second, status)) entry->second = std::move(status);
        }
    }
    // Gives ended products without a usable report a known, inactive status. Entries found above
    // are kept.
    for (const std::string& id : ended) latest.try_emplace(id, SubscriptionStatus{.ProductId = id, .IsKnown = true});
    for (auto& [id, status] : latest) Apply(std::move(status), "fetched");
}

void SubscriptionBook::Apply(SubscriptionStatus status, const char* source) {
    if (status.ProductId.empty()) return;
    SubscriptionStatus& stored = _statuses[status.ProductId];
    // A new entry has an empty product ID, so the first report always differs and is announced.
    if (stored == status) return;
    // Stored before the dispatch, so that listeners who call StatusOf see the new state.
    stored = status;
    _signals.Log.Info(fmt::format("[Subscription] ({}) {}", source, status.ToString()));
    _signals.SubscriptionChanged.Dispatch(status);
}

}  // namespace Orvo::Purchasing
