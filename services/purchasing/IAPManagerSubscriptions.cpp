/*
 * Keeps the last reported state of the subscriptions and tells listeners when it changes. Orders
 * from the store are converted to statuses, which all pass through Apply, the one place here that
 * writes _subscriptions and dispatches _subscriptionChanged. Queries read only that map, so their
 * answers are as recent as the last update. ChangeSubscription moves the player to another
 * product, by a Google Play replacement if possible and otherwise by a plain purchase.
 */
#include "services/purchasing/IAPManager.h"

namespace Orvo::Purchasing {

static SubscriptionStatus StatusFrom(const SubscriptionInfo& info) {
    // IsCancelled doesn't affect IsActive: a cancelled subscription stays active while the store
    // reports it as subscribed and not expired.
    return {.ProductId = info.ProductId, .IsKnown = true, .IsActive = info.IsSubscribed && !info.IsExpired, .ExpiryUtc = info.ExpireDate,
            .IsAutoRenewing = info.IsAutoRenewing, .IsCancelled = info.IsCancelled, .IsFreeTrial = info.IsFreeTrial,
            .IsIntroductoryPrice = info.IsIntroductoryPricePeriod};
}

std::optional<SubscriptionStatus> IAPManager::GetSubscriptionStatus(const std::string& productId) const {
    if (productId.empty()) return std::nullopt;
    auto known = _subscriptions.find(productId);
    // An ID without a stored status still gives a status, so null only ever means an empty ID.
    return known == _subscriptions.end() ? SubscriptionStatus::Inactive(productId) : known->second;
}

bool IAPManager::IsSubscriptionActive(const std::string& productId) const {
    auto status = GetSubscriptionStatus(productId);
    return status && status->IsActive;
}

void IAPManager::UpdateSubscriptions(const StoreOrder& order, const char* source) {
    for (const SubscriptionInfo& info : order.PurchasedProductInfo) Apply(StatusFrom(info), source);
}

// A subscription of which the store has nothing to say any more has ended.
void IAPManager::UpdateAllSubscriptions(const std::vector<StoreOrder>& pending, const std::vector<StoreOrder>& confirmed) {
    std::set<std::string> held;
    // Pending orders come last, so their status remains if a product is in both lists.
    for (const auto* orders : {&confirmed, &pending}) {
        for (const StoreOrder& order : *orders) {
            for (const SubscriptionInfo& info : order.PurchasedProductInfo) held.insert(info.ProductId);
            UpdateSubscriptions(order, "fetched");
        }
    }
    for (const StoreProductRef& product : GetAllProducts()) {
        const ProductDefinition& definition = product->Definition;
        // Both lists must be complete, because a subscription missing from them is overwritten
        // here. If the catalog has A and B and the orders contain only A, B gets a known status
        // without any subscription data.
        if (definition.Type == ProductType::Subscription && !held.contains(definition.Id))
            Apply({.ProductId = definition.Id, .IsKnown = true}, "fetched");
    }
}

void IAPManager::Apply(SubscriptionStatus status, const char* source) {
    if (status.ProductId.empty()) return;
    SubscriptionStatus& known = _subscriptions[status.ProductId];
    if (known == status) return;
    // Stored before the dispatch, so that listeners who query the subscription already see the new
    // status.
    known = status;
    LogInfo(fmt::format("[Subscription] ({}) {}", source, status.ToString()));
    _subscriptionChanged.Dispatch(status);
}

void IAPManager::ChangeSubscription(const std::string& fromProductId, const std::string& toProductId) {
    if (!IsReady()) return LogWarning("[Subscription] ChangeSubscription - purchasing is not initialized");
    if (toProductId.empty()) return LogWarning("[Subscription] ChangeSubscription called with no target product");
    StoreProductRef target = GetProduct(toProductId);
    if (!target) return LogError(fmt::format("[Subscription] ChangeSubscription - target product '{}' not found", toProductId));

    // This local list must outlive the iterator current, which is still used in the last
    // statement.
    std::vector<StoreOrder> orders = _store->GetPurchases();
    auto current = std::find_if(orders.begin(), orders.end(), [&](const StoreOrder& order) {
        return std::any_of(order.Cart.begin(), order.Cart.end(),
                           [&](const CartItem& item) { return item.Product && item.Product->Definition.Id == fromProductId; });
    });
    IGooglePlayStoreService* google = _store->GooglePlay();
    if (fromProductId.empty() || !google || current == orders.end()) {
        LogInfo(fmt::format(
            "[Subscription] ChangeSubscription '{}' -> '{}': purchasing target directly (no Google replace path or no current subscription)",
            fromProductId, toProductId));
        InitiatePurchase(toProductId);
        return;
    }
    StoreProductRef from = GetProduct(fromProductId);
    // A change from 9.99 to 4.99 is Deferred. An equal or higher price, or an unknown old product,
    // gives WithTimeProration.
    bool isCheaper = from && target->Metadata.LocalizedPrice < from->Metadata.LocalizedPrice;
    auto mode = isCheaper ? SubscriptionReplacementMode::Deferred : SubscriptionReplacementMode::WithTimeProration;
    LogInfo(fmt::format("[Subscription] ChangeSubscription '{}' -> '{}' (Google replace, {})", fromProductId, toProductId, Engine::EnumText(mode)));
    // The replacement doesn't go through InitiatePurchase, so the purchase is registered and
    // announced here before the store is asked.
    _ongoing.Begin(toProductId);
    AwaitAnswer(toProductId);
    _initiatingPurchase.Dispatch(toProductId, *target);
    _stateChanged.Dispatch();
    // Listeners have run since google was obtained from _store, so _store is checked again.
    if (_store) google->UpgradeDowngradeSubscription(*current, target, mode);
}

}  // namespace Orvo::Purchasing
