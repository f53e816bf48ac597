// The steps of an order: request, payment, granting at the OrderDesk, confirmation.

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Log.h"
#include "framework/economy/rewards/Grant.h"
#include "services/purchasing/IAPManager.h"

namespace Orvo::Purchasing {

static constexpr double ShortestTimeBetweenFetches = 30, LongestPurchase = 600;  // in seconds of real time

int IAPManager::TryStart(const std::string& productID, const char* caller) {
    auto refuse = [&](Engine::LogLevel level, const std::string& why) {
        _log.Write(level, why);
        return 0;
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
    if (_ongoing.IsOpen(productID) || IsProductDeferred(productID)) {
        _signals.PurchaseResult.Dispatch(*product, false, false, PurchaseFailureReason::ExistingPurchasePending);
        return refuse(Warning, fmt::format("{} for '{}' - an earlier purchase has no result yet", caller, productID));
    }
    _log.Info(fmt::format("Initiating purchase for '{}'", productID));
    for (const auto& listener : listeners) {
        if (listener) listener->OnPurchaseInitiated(productID);
    }
    if (!GetProduct(productID)) return 0;  // a listener has destroyed the store
    int attempt = _ongoing.Begin(productID);
    AwaitAnswer(productID, attempt);
    return attempt;
}

bool IAPManager::InitiatePurchase(const std::string& productID) {
    int attempt = TryStart(productID, "InitiatePurchase");
    if (attempt != 0) Sell({.Product = GetProduct(productID)}, attempt);
    return attempt != 0;
}

void IAPManager::RedirectToWebshop(const std::string& productID) {
    if (!_webShop.D2CAvailable()) return _log.Warning("[D2C] RedirectToWebshop - D2C is not available");
    if (productID.empty()) {
        ReleaseDeferred(_releaseDeferredOnPurchase, "webshop redirect");
        OpenStartPage();
    } else if (int attempt = TryStart(productID, "[D2C] RedirectToWebshop")) {
        Sell({.Product = GetProduct(productID), .PaymentProvider = IPaymentProviderService::OwnPages}, attempt);
    }
}

Engine::Task<> IAPManager::OpenStartPage() {
    if (!co_await _webShop.OpenStartPage()) _signals.BillingUnavailable.Dispatch("The shop on the web hasn't opened");
}

Engine::Task<> IAPManager::Sell(PurchaseRequest request, int attempt) {
    StoreProductRef product = request.Product;
    const std::string& id = product->Definition.Id;
    StoreLink& link = *_links.front();
    _signals.StateChanged.Dispatch();
    std::optional<PurchaseError> problem;
    try {
        StoreOrder order = co_await Buy(std::move(request), attempt);
        link.Receive(order);
        if (order.State != OrderState::Deferred) co_return;
        _ongoing.End(id);
        _log.Info(fmt::format("Purchase deferred (e.g. Ask-to-Buy): '{}'", id));
        _signals.PurchaseDeferred.Dispatch(*product);
        _signals.StateChanged.Dispatch();
        co_return;
    } catch (const PurchaseError& error) {
        problem = error;
    } catch (const std::exception& error) {
        problem = PurchaseError(PurchaseFailureReason::Unknown, error.what(), true);
    }
    if (problem->MayBePaid) co_await link.Update();
    if (!_ongoing.IsOpen(id, attempt)) co_return;  // the player has paid, and the order has arrived
    _ongoing.End(id);
    ReportFailure(*product, *problem);
}

Engine::Task<StoreOrder> IAPManager::Buy(PurchaseRequest request, int attempt) {
    const std::string& id = request.Product->Definition.Id;
    StoreLink& link = *_links.front();
    if (request.PaymentProvider.empty()) {
        if (auto choice = _webShop.AskHowToPay(*request.Product)) {
            request.PaymentProvider = co_await *choice;
            if (request.PaymentProvider.empty()) throw PurchaseError(PurchaseFailureReason::UserCancelled, "The player chose no payment provider");
        }
    }
    co_await link.SignIn();
    bool isOwned = std::ranges::any_of(link.Orders(), [&](const StoreOrder& order) { return IsOwned(order) && Contains(order, id); });
    if (isOwned) throw PurchaseError(PurchaseFailureReason::DuplicateTransaction, "The player already owns it", true);
    if (!_ongoing.IsOpen(id, attempt)) throw PurchaseError(PurchaseFailureReason::UserCancelled, "The player took too long");
    co_return co_await link.Store().Purchase(std::move(request));
}

bool IAPManager::IsAskingPlayer() const { return _webShop.IsAskingPlayer() || _links.front()->Store().IsAskingPlayer(); }

// If the store doesn't answer in time, asks for its orders, because the player may have paid. The product can't be bought again until the store has
// listed its orders without this one for some time.
Engine::Task<> IAPManager::AwaitAnswer(std::string productID, int attempt) {
    auto isOpen = [=, this] { return _ongoing.IsOpen(productID, attempt); };
    co_await Engine::Until([=, this] { return !isOpen() || _ongoing.HasTimedOut(productID); });
    if (!isOpen()) co_return;
    _ongoing.SetLate(productID);
    _log.Warning(fmt::format("Purchase request for '{}' timed out with no store response - clearing in-progress UI state", productID));
    _signals.StateChanged.Dispatch();
    while (IsAskingPlayer()) {  // the player's time to decide doesn't count as the store's delay
        co_await Engine::While([this] { return IsAskingPlayer(); });
        co_await Engine::UnscaledSeconds(OngoingPurchases::AnswerTimeout);
    }
    co_await Engine::NextFrame();  // after a long frame, the answer may arrive at the same time as the timeout
    if (isOpen()) co_await _links.front()->Ask();
    StoreProductRef product = GetProduct(productID);
    if (product && isOpen()) _signals.PurchaseUnanswered.Dispatch(*product);
    double giveUpAt = Engine::Time::RealSinceStart() + LongestPurchase;
    while (isOpen() && Engine::Time::RealSinceStart() < giveUpAt) {
        co_await Engine::UnscaledSeconds(OngoingPurchases::AnswerTimeout);
        co_await _links.front()->Update();
    }
    if (isOpen()) _ongoing.End(productID);
}

bool IAPManager::HasOrder(const std::string& productId, OrderState state) const {
    return std::ranges::any_of(_links, [&](const auto& link) {
        return std::ranges::any_of(link->Orders(), [&](const StoreOrder& order) { return order.State == state && Contains(order, productId); });
    });
}

bool IAPManager::IsPurchaseInProgress(const std::string& productId) {
    return _ongoing.IsAwaited(productId) || HasOrder(productId, OrderState::Pending) || HasOrder(productId, OrderState::Deferred);
}

void IAPManager::ReportFailure(const StoreProduct& product, const PurchaseError& error) {
    const std::string& id = product.Definition.Id;
    _log.Warning(fmt::format("OnPurchaseFailed for [{}] Reason: {} - {}", id, Engine::EnumText(error.Reason), error.what()));
    OrderDesk::Listeners listeners = _desk.ListenersTo(id);
    if (listeners.empty()) _log.Error(fmt::format("Failed purchase not processed for '{}'. Add a listener entry to the IAPManager.", id));
    for (const auto& listener : listeners) {
        Engine::Guarded("OnPurchaseFailed", [&] {
            if (listener) listener->OnPurchaseFailed(product, error.Reason);
        });
    }
    _signals.PurchaseResult.Dispatch(product, false, false, error.Reason);
    _signals.PurchaseEnded.Dispatch(false);
    _signals.StateChanged.Dispatch();
}

// Orders

void IAPManager::OnOrdersLoaded(StoreLink& link) {
    UpdateSubscriptions();
    for (const StoreOrder& order : std::vector(link.Orders())) Handle(link, order);
    _signals.StateChanged.Dispatch();
}

void IAPManager::OnOrderReceived(StoreLink& link, const StoreOrder& order) {
    if (order.State != OrderState::Deferred) _subscriptions.Update(order, "purchase");
    Handle(link, order);
    _signals.StateChanged.Dispatch();
}

// Grants the order if it is new. If this save doesn't contain a permanent product that the player owns in the store, it is granted again.
void IAPManager::Handle(StoreLink& link, const StoreOrder& order) {
    if (order.State == OrderState::Deferred) return;
    bool isDone = order.State == OrderState::Confirmed && (!IsOwned(order) || History().HasTransactionBeenProcessed(order.TransactionID));
    if (isDone || !IsResolved(order)) return;
    for (const CartItem& item : order.Cart) _ongoing.End(IdOf(item));
    if (_processingEnabled) Process(link, order);
}

bool IAPManager::IsResolved(const StoreOrder& order) {
    auto unresolved = std::count_if(order.Cart.begin(), order.Cart.end(), [](const CartItem& item) { return !item.Product; });
    if (unresolved == 0 && !order.Cart.empty()) return true;
    _log.Error(fmt::format("Order '{}' cannot be granted: {} of its {} cart item(s) reference a product this build cannot resolve (resolved: {}). "
                           "Nothing is granted and the order is left UNCONFIRMED so it stays recoverable - the player has paid. Check that every "
                           "purchasable product is still in the catalog with the right store-specific id for the active store, then use "
                           "RetryPendingPurchases().",
                           order.TransactionID, unresolved, order.Cart.size(), ProductsOf(order)));
    return false;
}

Engine::Task<> IAPManager::Process(StoreLink& link, StoreOrder order) {
    if (_desk.IsServing(order)) co_return;  // a listener may request the same order again
    if (co_await _desk.Serve(order)) co_await link.Confirm(std::move(order));
    _signals.StateChanged.Dispatch();
}

void IAPManager::RetryPendingPurchases() {
    if (!IsReady()) return;
    _log.Info("Re-fetching pending purchases (retry of anything still unconfirmed)");
    _lastFetch = Engine::Time::RealSinceStart();
    for (const auto& link : _links) link->Update();
}

// Asks the store for new orders when the player returns, because a purchase may have been approved in the meantime.
void IAPManager::OnApplicationPause(bool paused) {
    if (!paused) _ongoing.Renew();
    bool isDue = Engine::Time::RealSinceStart() - _lastFetch >= ShortestTimeBetweenFetches;
    if (!paused && isDue) RetryPendingPurchases();
}

void IAPManager::ProcessPendingPurchases() {
    if (!Core::AGame::IsLoaded()) return;  // orders are released after loading, or by the next call
    _log.Info("[Deferred] Releasing queued orders.");
    _processingEnabled = true;
    for (const auto& link : _links) OnOrdersLoaded(*link);
    RetryPendingPurchases();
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
    if (auto* ledger = Core::AGame::Service<Rewards::IGrantLedger>()) ledger->Synchronize();
    bool isComplete = true;
    for (const auto& link : _links) {
        bool isAnswered = co_await link->Ask();
        isComplete &= isAnswered || (!IsSeller(*link) && !link->HasOrders());  // the phone's own store may be missing
    }
    _log.Info(fmt::format("Transactions restored: {}", isComplete));
    _restoring = false;
    _signals.StateChanged.Dispatch();
    co_return isComplete;
}

// Subscriptions

void IAPManager::UpdateSubscriptions() {
    std::vector<StoreOrder> orders;
    std::vector<StoreProductRef> products;
    for (const auto& link : _links) {
        orders.insert(orders.end(), link->Orders().begin(), link->Orders().end());
        products.insert(products.end(), link->Products().begin(), link->Products().end());
    }
    bool isComplete = std::ranges::all_of(_links, [](const auto& link) { return link->HasOrders(); });
    _subscriptions.UpdateAll(orders, isComplete ? products : std::vector<StoreProductRef>());
}

StoreLink* IAPManager::FindSubscription(const std::string& productId) const {
    auto hasIt = [&](const auto& link) {
        return std::ranges::any_of(link->Orders(), [&](const StoreOrder& order) { return IsOwned(order) && Contains(order, productId); });
    };
    auto found = std::ranges::find_if(_links, hasIt);
    return found == _links.end() ? nullptr : found->get();
}

bool IAPManager::IsSubscriptionActive(const std::string& productId) const {
    auto status = GetSubscriptionStatus(productId);
    return status && status->IsActive;
}

void IAPManager::ChangeSubscription(const std::string& fromProductId, const std::string& toProductId) {
    if (!IsReady()) return _log.Warning("[Subscription] ChangeSubscription - purchasing is not initialized");
    if (toProductId.empty()) return _log.Warning("[Subscription] ChangeSubscription called with no target product");
    StoreProductRef target = GetProduct(toProductId), from = GetProduct(fromProductId);
    if (!target) return _log.Error(fmt::format("[Subscription] ChangeSubscription - target product '{}' not found", toProductId));

    const StoreLink& link = *_links.front();
    auto current = std::ranges::find_if(link.Orders(), [&](const StoreOrder& order) { return IsOwned(order) && Contains(order, fromProductId); });
    if (!link.Store().GooglePlay() || current == link.Orders().end()) {
        _log.Info(fmt::format(
            "[Subscription] ChangeSubscription '{}' -> '{}': purchasing target directly (no Google replace path or no current subscription)",
            fromProductId, toProductId));
        InitiatePurchase(toProductId);
        return;
    }
    bool isCheaper = from && target->Metadata.LocalizedPrice < from->Metadata.LocalizedPrice;
    auto mode = isCheaper ? SubscriptionReplacementMode::Deferred : SubscriptionReplacementMode::WithTimeProration;
    _log.Info(fmt::format("[Subscription] ChangeSubscription '{}' -> '{}' (Google replace, {})", fromProductId, toProductId, Engine::EnumText(mode)));
    PurchaseRequest request{.Product = target, .ReplacedOrder = *current, .ReplacementMode = mode};
    if (int attempt = TryStart(toProductId, "ChangeSubscription")) Sell(std::move(request), attempt);
}

}  // namespace Orvo::Purchasing
