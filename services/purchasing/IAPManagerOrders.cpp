// The steps of an order: request, payment, granting at the OrderDesk, confirmation.

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Log.h"
#include "framework/economy/rewards/Grant.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/ProductCatalog.h"

namespace Orvo::Purchasing {

static constexpr double RestoreTimeout = 30;
static constexpr double ShortestTimeBetweenFetches = 30;

bool IAPManager::TryStart(const std::string& productID, const char* caller) {
    auto refuse = [&](Engine::LogLevel level, const std::string& why) {
        _log.Write(level, why);
        return false;
    };
    using enum Engine::LogLevel;
    if (!IsReady()) return refuse(Warning, fmt::format("{} for '{}' - Purchasing is not initialized!", caller, productID));
    if (_restoring) return refuse(Warning, fmt::format("{} for '{}' - Restoring transactions - can't purchase item!", caller, productID));
    StoreProductRef product = GetProduct(productID);
    if (!product) return refuse(Error, fmt::format("{} failed - product '{}' not found", caller, productID));
    OrderDesk::Listeners listeners = _desk.ListenersTo(productID);
    if (_checkListenerBeforePurchase && listeners.empty())
        return refuse(Error, fmt::format("Purchase failed because listener for '{}' was not found", productID));

    ReleaseDeferred(_releaseDeferredOnPurchase, "purchase initiation");
    _signals.InitiatingPurchase.Dispatch(productID, *product);
    _log.Info(fmt::format("Initiating purchase for '{}'", productID));
    for (const auto& listener : listeners) {
        if (listener) listener->OnPurchaseInitiated(productID);
    }
    if (!GetProduct(productID)) return false;  // a listener has destroyed the store
    _ongoing.Begin(productID);
    AwaitAnswer(productID);
    return true;
}

bool IAPManager::InitiatePurchase(const std::string& productID) {
    if (!TryStart(productID, "InitiatePurchase")) return false;
    StoreProductRef product = GetProduct(productID);
    if (auto choice = _webShop.AskHowToPay(*product)) PayOnTheWeb(product, *choice);
    else _link.Store()->Purchase(product);
    _signals.StateChanged.Dispatch();
    return true;
}

Engine::Task<> IAPManager::PayOnTheWeb(StoreProductRef product, Engine::Task<std::string> choice) {
    std::string provider = co_await choice;
    if (provider == WebShop::OwnPages) OpenWebshop(product);
    else if (!provider.empty()) _webShop.PurchaseVia(*product, provider);
    else FailOnTheWeb(product, PurchaseFailureReason::UserCancelled, "The player chose no payment provider");
}

Engine::Task<> IAPManager::OpenWebshop(StoreProductRef product) {
    if (co_await _webShop.Redirect(product)) co_return;
    if (product) FailOnTheWeb(product, PurchaseFailureReason::StoreNotConnected, "The product's page couldn't be opened");
    else _signals.BillingUnavailable.Dispatch("The shop on the web hasn't opened");
}

void IAPManager::FailOnTheWeb(const StoreProductRef& product, PurchaseFailureReason reason, const char* details) {
    OnPurchaseFailed({.State = OrderState::Failed, .Cart = {{product, 1}}, .FailureReason = reason, .FailureDetails = details});
}

void IAPManager::RedirectToWebshop(const std::string& productID) {
    if (!_webShop.D2CAvailable()) return _log.Warning("[D2C] RedirectToWebshop - D2C is not available");
    if (productID.empty()) ReleaseDeferred(_releaseDeferredOnPurchase, "webshop redirect");
    else if (!TryStart(productID, "[D2C] RedirectToWebshop")) return;
    OpenWebshop(GetProduct(productID));
    _signals.StateChanged.Dispatch();
}

Engine::Task<> IAPManager::AwaitAnswer(std::string productID) {
    co_await Engine::Until([&] { return !_ongoing.IsAwaited(productID); });
    if (!_ongoing.GiveUp(productID)) co_return;
    _log.Warning(fmt::format("Purchase request for '{}' timed out with no store response - clearing in-progress UI state", productID));
    _signals.StateChanged.Dispatch();
    auto isAskingPlayer = [this] { return _webShop.IsAskingPlayer() || (_link.Store() && _link.Store()->IsAskingPlayer()); };
    while (isAskingPlayer()) {  // the player's time to decide doesn't count as the store's delay
        co_await Engine::While(isAskingPlayer);
        co_await Engine::UnscaledSeconds(OngoingPurchases::AnswerTimeout);
    }
    co_await Engine::NextFrame();  // after a long frame, the answer may arrive at the same time as the timeout
    StoreProductRef product = GetProduct(productID);
    if (product && _ongoing.IsUnanswered(productID)) _signals.PurchaseUnanswered.Dispatch(*product);
}

bool IAPManager::IsPurchaseInProgress(const std::string& productId) {
    if (productId.empty()) return false;
    if (_ongoing.IsAwaited(productId) || _ongoing.IsDeferred(productId)) return true;
    if (!_pendingProducts) {
        if (!_link.Store()) return false;
        _pendingProducts.emplace();
        for (const StoreOrder& order : _link.Store()->GetPurchases()) {
            if (order.State != OrderState::Pending) continue;
            for (const CartItem& item : order.Cart) _pendingProducts->insert(IdOf(item));
        }
    }
    return _pendingProducts->contains(productId);
}

void IAPManager::OnPurchasePending(const StoreOrder& order) {
    _pendingProducts.reset();
    if (!IsResolved(order)) return _signals.StateChanged.Dispatch();
    for (const CartItem& item : order.Cart) _ongoing.End(IdOf(item));
    _subscriptions.Update(order, "purchase");
    if (_processingEnabled) {
        Process(order);
        return;
    }
    bool isQueued =
        std::any_of(_waiting.begin(), _waiting.end(), [&](const StoreOrder& other) { return other.TransactionID == order.TransactionID; });
    if (!isQueued) _waiting.push_back(order);
    _log.Info(fmt::format("[Deferred] Pending order '{}' waits ({} queued).", order.TransactionID, _waiting.size()));
    _signals.StateChanged.Dispatch();
}

bool IAPManager::IsResolved(const StoreOrder& order) {
    auto unresolved = std::count_if(order.Cart.begin(), order.Cart.end(), [](const CartItem& item) { return !item.Product; });
    if (unresolved == 0 && !order.Cart.empty()) return true;
    _log.Error(fmt::format("Order '{}' cannot be granted: {} of its {} cart item(s) reference a product this build cannot resolve (resolved: {}). "
                           "Nothing is granted and the order is left UNCONFIRMED so it stays recoverable - the player has paid. Check that every "
                           "purchasable product is still in the catalog with the right store-specific id for the active store, then use "
                           "RetryPendingPurchases().",
                           order.TransactionID, unresolved, order.Cart.size(), ProductsOf(order, "none")));
    return false;
}

Engine::Task<> IAPManager::Process(StoreOrder order) {
    if (_desk.IsServing(order)) co_return;  // a listener may request the same order again
    bool isServed = co_await _desk.Serve(order);
    if (isServed && _link.Store()) _link.Store()->ConfirmPurchase(order);
    _signals.StateChanged.Dispatch();
}

void IAPManager::OnPurchaseFailed(const StoreOrder& order) {
    _pendingProducts.reset();
    std::string products = ProductsOf(order, ""), reason = fmt::format("{} - {}", Engine::EnumText(order.FailureReason), order.FailureDetails);
    if (products.empty()) _log.Error("OnPurchaseFailed with no resolvable product - reason: " + reason);
    else _log.Warning(fmt::format("OnPurchaseFailed for [{}] Reason: {}", products, reason));
    for (const CartItem& item : order.Cart) {
        if (!item.Product) continue;
        _ongoing.End(IdOf(item));
        OrderDesk::Listeners listeners = _desk.ListenersTo(IdOf(item));
        if (listeners.empty()) _log.Error(fmt::format("Failed purchase not processed for '{}'. Add a listener entry to the IAPManager.", IdOf(item)));
        for (const auto& listener : listeners) {
            Engine::Guarded("OnPurchaseFailed", [&] {
                if (listener) listener->OnPurchaseFailed(*item.Product, order.FailureReason);
            });
        }
        _signals.PurchaseResult.Dispatch(*item.Product, false, false, order.FailureReason);
    }
    _signals.PurchaseEnded.Dispatch(false);
    _signals.StateChanged.Dispatch();
}

void IAPManager::OnPurchaseConfirmed(const StoreOrder& order) {
    _pendingProducts.reset();
    if (order.State == OrderState::Failed) {
        _log.Warning(fmt::format("Order confirmation failed: {} - {}", Engine::EnumText(order.FailureReason), order.FailureDetails));
    } else {
        _log.Info(fmt::format("Order confirmed for '{}'", ProductsOf(order, "")));
    }
    _signals.StateChanged.Dispatch();
}

void IAPManager::OnPurchaseDeferred(const StoreOrder& order) {
    _pendingProducts.reset();
    StoreProductRef product = order.Cart.empty() ? nullptr : order.Cart.front().Product;
    if (product) {
        bool isNews = _ongoing.Defer(product->Definition.Id);
        _log.Info(fmt::format("Purchase deferred (e.g. Ask-to-Buy): '{}'", product->Definition.Id));
        if (isNews) _signals.PurchaseDeferred.Dispatch(*product);
    }
    _signals.StateChanged.Dispatch();
}

void IAPManager::OnPurchasesFetched(const std::vector<StoreOrder>& pending, const std::vector<StoreOrder>& confirmed) {
    _pendingProducts.reset();
    _log.Info(fmt::format("Purchases fetched - {} pending, {} confirmed", pending.size(), confirmed.size()));
    _subscriptions.UpdateAll(pending, confirmed, GetAllProducts());
    if (PurchasingUtils::IsBuiltIn(ActiveStoreName())) return;  // built-in stores report each pending order separately
    for (const StoreOrder& order : std::vector(pending)) OnPurchasePending(order);
}

void IAPManager::OnPurchasesFetchFailed(const std::string& message) { _log.Warning("Purchases fetch failed: " + message); }

void IAPManager::FetchPurchases() {
    if (!IsReady()) return;
    _lastFetch = Engine::Time::RealSinceStart();
    _link.Store()->FetchPurchases();
}

void IAPManager::RetryPendingPurchases() {
    if (IsReady()) _log.Info("Re-fetching pending purchases (retry of anything still unconfirmed)");
    FetchPurchases();
}

// Asks the store for new orders when the player returns, because a purchase may have been approved in the meantime.
void IAPManager::OnApplicationPause(bool paused) {
    if (!paused) _ongoing.Renew();
    bool isDue = Engine::Time::RealSinceStart() - _lastFetch >= ShortestTimeBetweenFetches;
    if (!paused && isDue) RetryPendingPurchases();
}

void IAPManager::ProcessPendingPurchases() {
    if (!Core::AGame::IsLoaded()) return;  // orders are released after loading, or by the next call
    _log.Info(fmt::format("[Deferred] Releasing {} queued order(s).", _waiting.size()));
    _processingEnabled = true;
    for (const StoreOrder& order : std::exchange(_waiting, {})) Process(order);
    FetchPurchases();
    _signals.StateChanged.Dispatch();
}

void IAPManager::ReleaseDeferred(bool isAllowed, const char* trigger) {
    if (!isAllowed || _processingEnabled) return;
    _log.Info(fmt::format("[Deferred] Auto-releasing deferred processing on {}.", trigger));
    ProcessPendingPurchases();
}

Engine::Task<bool> IAPManager::RestoreTransactions() {
    if (!IsReady() || _restoring) {
        _log.Warning(_restoring ? "Already Restoring Transactions" : "RestoreTransactions - Purchasing is not initialized!");
        co_return false;
    }
    ReleaseDeferred(_releaseDeferredOnRestore, "RestoreTransactions");
    _restoring = true;
    _log.Info("Restoring transactions...");
    _signals.StateChanged.Dispatch();
    if (auto* ledger = Core::AGame::Service<Rewards::IGrantLedger>()) ledger->Exchange();
    auto answer = std::make_shared<std::optional<bool>>();
    if (!_link.Store()) *answer = false;  // a listener has destroyed the store
    else
        _link.Store()->RestoreTransactions({this, [this, answer](bool isSuccess, const std::string& error) {
                                                _log.Info(fmt::format("Transactions restored: {}, errorMsg: {}", isSuccess, error));
                                                *answer = isSuccess;
                                            }});
    double giveUpAt = Engine::Time::RealSinceStart() + RestoreTimeout;
    if (!*answer) co_await Engine::Until([=] { return *answer || Engine::Time::RealSinceStart() >= giveUpAt; });
    if (!*answer) _log.Warning("RestoreTransactions timed out with no store response - clearing restoring state");
    _restoring = false;
    _signals.StateChanged.Dispatch();
    co_return answer->value_or(false);
}

bool IAPManager::IsSubscriptionActive(const std::string& productId) const {
    auto status = GetSubscriptionStatus(productId);
    return status && status->IsActive;
}

void IAPManager::ChangeSubscription(const std::string& fromProductId, const std::string& toProductId) {
    if (!IsReady()) return _log.Warning("[Subscription] ChangeSubscription - purchasing is not initialized");
    if (toProductId.empty()) return _log.Warning("[Subscription] ChangeSubscription called with no target product");
    StoreProductRef target = GetProduct(toProductId);
    if (!target) return _log.Error(fmt::format("[Subscription] ChangeSubscription - target product '{}' not found", toProductId));

    std::vector<StoreOrder> orders = _link.Store()->GetPurchases();
    std::erase_if(orders, [&](const StoreOrder& order) {
        return std::ranges::none_of(order.Cart, [&](const CartItem& item) { return item.Product && item.Product->Definition.Id == fromProductId; });
    });
    // If the player has subscribed again after a while, the store also has the expired order.
    auto expiry = [](const StoreOrder& order) {
        return order.PurchasedProductInfo.empty() ? std::nullopt : order.PurchasedProductInfo.front().ExpireDate;
    };
    auto current = std::ranges::max_element(orders, {}, expiry);
    IGooglePlayStoreService* google = _link.Store()->GooglePlay();
    if (fromProductId.empty() || !google || current == orders.end()) {
        _log.Info(fmt::format(
            "[Subscription] ChangeSubscription '{}' -> '{}': purchasing target directly (no Google replace path or no current subscription)",
            fromProductId, toProductId));
        InitiatePurchase(toProductId);
        return;
    }
    StoreProductRef from = GetProduct(fromProductId);
    bool isCheaper = from && target->Metadata.LocalizedPrice < from->Metadata.LocalizedPrice;
    auto mode = isCheaper ? SubscriptionReplacementMode::Deferred : SubscriptionReplacementMode::WithTimeProration;
    _log.Info(fmt::format("[Subscription] ChangeSubscription '{}' -> '{}' (Google replace, {})", fromProductId, toProductId, Engine::EnumText(mode)));
    _ongoing.Begin(toProductId);
    AwaitAnswer(toProductId);
    _signals.InitiatingPurchase.Dispatch(toProductId, *target);
    _signals.StateChanged.Dispatch();
    if (_link.Store()) google->UpgradeDowngradeSubscription(*current, target, mode);
}

}  // namespace Orvo::Purchasing
