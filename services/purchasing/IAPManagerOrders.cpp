// The steps of an order: request, payment, granting at the OrderDesk, confirmation.

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Log.h"
#include "framework/economy/rewards/Grant.h"
#include "services/purchasing/IAPManager.h"

namespace Orvo::Purchasing {

static constexpr double ShortestTimeBetweenFetches = 30, LongestPurchase = 600, LongestRestore = 30;  // in seconds of real time
static const PurchaseError NoOrderListed(PurchaseFailureReason::UserCancelled, "The store lists no order");
static const PurchaseError NotApproved(PurchaseFailureReason::OrderCancelled, "The store lists no order any more");

int IAPManager::TryStartPurchase(const std::string& productID, const char* caller) {
    auto refuse = [&](Engine::LogLevel level, const std::string& reason) {
        _log.Write(level, reason);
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
    int attempt = TryStartPurchase(productID, "InitiatePurchase");
    if (attempt != 0) RunPurchase({.Product = GetProduct(productID)}, attempt);
    return attempt != 0;
}

void IAPManager::RedirectToWebshop(const std::string& productID) {
    if (!_webShop.D2CAvailable()) return _log.Warning("[D2C] RedirectToWebshop - D2C is not available");
    if (productID.empty()) {
        ReleaseDeferred(_releaseDeferredOnPurchase, "webshop redirect");
        OpenStartPage();
    } else {
        PurchaseViaProvider(productID, IPaymentProviderService::OwnPages);
    }
}

bool IAPManager::PurchaseViaProvider(const std::string& productID, const std::string& paymentProvider) {
    if (!_webShop.D2CAvailable() || paymentProvider.empty()) {
        _log.Warning(fmt::format("[D2C] PurchaseViaProvider - the provider '{}' is not available", paymentProvider));
        return false;
    }
    int attempt = TryStartPurchase(productID, "[D2C] PurchaseViaProvider");
    if (attempt != 0) RunPurchase({.Product = GetProduct(productID), .PaymentProvider = paymentProvider}, attempt);
    return attempt != 0;
}

Engine::Task<> IAPManager::OpenStartPage() {
    if (!co_await _webShop.OpenStartPage()) _signals.BillingUnavailable.Dispatch("The shop on the web hasn't opened");
}

Engine::Task<> IAPManager::RunPurchase(PurchaseRequest request, int attempt) {
    StoreProductRef product = request.Product;
    const std::string& id = product->Definition.Id;
    StoreLink& link = *_links.front();
    _signals.StateChanged.Dispatch();
    std::optional<PurchaseError> problem;
    try {
        StoreOrder order = co_await RequestPurchase(std::move(request), attempt);
        // Also ends the purchase if the order is already granted, for example on another device.
        if (order.State != OrderState::Deferred && _ongoing.IsOpen(id, attempt)) _ongoing.End(id);
        link.Receive(order);
        co_return;
    } catch (const PurchaseError& error) {
        problem = error;
    } catch (const std::exception& error) {
        problem = PurchaseError(PurchaseFailureReason::Unknown, error.what(), true);
    }
    // If the player may have paid, only the store can answer that.
    bool isCancelled = problem->Reason == PurchaseFailureReason::UserCancelled && (!problem->MayBePaid || co_await link.TryUpdate());
    if (isCancelled && _ongoing.IsOpen(id, attempt)) attempt = _ongoing.Begin(id);  // ends AwaitAnswer, because the player expects no answer any more
    if (problem->HasEarlierOrder()) {
        _device.End(id);  // the earlier order may wait for an approval, and belong to another device
        co_await link.Update();
    } else if (problem->MayBePaid) co_await AwaitOrder(link, id, attempt);
    EndWithoutOrder(link, id, attempt, *problem);
}

Engine::Task<StoreOrder> IAPManager::RequestPurchase(PurchaseRequest request, int attempt) {
    const std::string& id = request.Product->Definition.Id;
    StoreLink& link = *_links.front();
    if (request.PaymentProvider.empty()) {
        if (auto choice = _webShop.AskHowToPay(*request.Product)) {
            request.PaymentProvider = co_await *choice;
            if (request.PaymentProvider.empty()) throw PurchaseError(PurchaseFailureReason::UserCancelled, "The player chose no payment provider");
        }
    }
    co_await link.SignIn();
    co_await CheckOwnership(request.Product);
    if (!_ongoing.IsOpen(id, attempt)) throw PurchaseError(PurchaseFailureReason::UserCancelled, "The player took too long");
    if (!Engine::Guarded("Saving that a purchase begins", [&] { _device.Begin(id, link.Store().StoreName()); }))
        throw PurchaseError(PurchaseFailureReason::PurchasingUnavailable, "After the end of the game, nobody would know that the player has paid");
    co_return co_await link.Store().Purchase(std::move(request));
}

// The player may own the product in any store. Each store that has listed it last is asked again, because a subscription may have been renewed, or a
// payment refunded.
Engine::Task<> IAPManager::CheckOwnership(StoreProductRef product) {
    const std::string& id = product->Definition.Id;
    for (std::size_t i = 0; i < _links.size(); ++i) {
        if (_device.IsListed(id, _links[i]->Store().StoreName()) && !co_await _links[i]->TryUpdate())
            throw PurchaseError(PurchaseFailureReason::StoreNotConnected, "The player may own the product in a store that doesn't answer");
    }
    if (FindSubscription(id)) throw PurchaseError(PurchaseFailureReason::DuplicateTransaction, "The player already owns it", true);
}

// Asks the store until it lists the order, or until it has listed all orders without this one for some time.
Engine::Task<> IAPManager::AwaitOrder(StoreLink& link, std::string productID, int attempt, double seconds) {
    co_await link.Update();
    double giveUpAt = Engine::Time::RealSinceStart() + seconds;
    for (bool isOver = false; !isOver && _ongoing.IsOpen(productID, attempt);) {
        co_await Engine::UnscaledSeconds(seconds / 12);
        isOver = Engine::Time::RealSinceStart() >= giveUpAt;  // checked before the request, because the phone may sleep until the answer
        co_await link.Update();
    }
}

// Asks for the order of a purchase that had no result when the game ended, or that has waited for an approval. An approved order may have a new ID, and
// may be listed late. If there is none, the player hasn't paid.
Engine::Task<> IAPManager::ResumePurchase(StoreLink& link, std::string productID) {
    int attempt = _ongoing.Begin(productID);
    _ongoing.SetLate(productID);
    co_await AwaitOrder(link, productID, attempt);
    bool isRefused = _device.IsWaiting(productID) && !FindSubscription(productID);
    EndWithoutOrder(link, productID, attempt, isRefused ? NotApproved : NoOrderListed);
}

// Does nothing if the attempt already has a result.
void IAPManager::EndWithoutOrder(const StoreLink& link, const std::string& productID, int attempt, const PurchaseError& reason) {
    if (!_ongoing.IsOpen(productID, attempt)) return;
    _ongoing.End(productID);
    if (StoreProductRef product = link.FindProduct(productID)) ReportFailure(*product, reason);
}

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
    if (isOpen()) co_await _links.front()->TryUpdate();
    StoreProductRef product = GetProduct(productID);
    if (product && isOpen()) _signals.PurchaseUnanswered.Dispatch(*product);
    co_await AwaitOrder(*_links.front(), productID, attempt, LongestPurchase);
    EndWithoutOrder(*_links.front(), productID, attempt, NoOrderListed);
}

bool IAPManager::HasOrder(const std::string& productId, OrderState state) const {
    return std::ranges::any_of(_links, [&](const auto& link) {
        return std::ranges::any_of(link->Orders(), [&](const StoreOrder& order) { return order.State == state && Contains(order, productId); });
    });
}

bool IAPManager::IsAnyPurchaseOpen() {
    auto isOpen = [this](const StoreOrder& order) {
        return order.State == OrderState::Deferred ||
               (order.State == OrderState::Pending && !History().HasTransactionBeenProcessed(order.TransactionID));
    };
    return _ongoing.IsAnyOpen() || std::ranges::any_of(_links, [&](const auto& link) { return std::ranges::any_of(link->Orders(), isOpen); });
}

bool IAPManager::IsPurchaseInProgress(const std::string& productId) {
    return _ongoing.IsAwaited(productId) || HasOrder(productId, OrderState::Pending) || HasOrder(productId, OrderState::Deferred);
}

void IAPManager::ReportFailure(const StoreProduct& product, const PurchaseError& error) {
    const std::string& id = product.Definition.Id;
    _log.Warning(fmt::format("OnPurchaseFailed for [{}] Reason: {} - {}", id, Engine::EnumText(error.Reason), error.what()));
    OrderDesk::Listeners listeners = _desk.ListenersTo(id);
    std::shared_ptr<ShownPurchase> shown = _device.Shown(id);
    if (listeners.empty()) _log.Error(fmt::format("Failed purchase not processed for '{}'. Add a listener entry to the IAPManager.", id));
    for (const auto& listener : listeners) {
        Engine::Guarded("A listener of a failed purchase", [&] {
            if (listener) listener->OnPurchaseFailed(product, error.Reason);
        });
    }
    if (IsFinal(error.Reason)) _device.RemoveShown(id, shown);  // a later order comes from outside the game and contains what is sold then
    _signals.PurchaseResult.Dispatch(product, false, false, error.Reason);
    _signals.PurchaseEnded.Dispatch(false);
    _signals.StateChanged.Dispatch();
}

// Orders

void IAPManager::OnOrdersLoaded(StoreLink& link) {
    RecordListedProducts(link);
    UpdateSubscriptions();
    for (const StoreOrder& order : std::vector(link.Orders())) HandleOrder(link, order);
    for (const auto& [product, store] : std::map(_device.Open())) {
        bool isUnlisted = link.AreOrdersLoaded() && _device.IsOpen(product, link.Store().StoreName()) && !IsProductDeferred(product);
        if (isUnlisted && !_ongoing.IsAttempted(product)) ResumePurchase(link, product);
    }
    _signals.StateChanged.Dispatch();
}

void IAPManager::OnOrderReceived(StoreLink& link, const StoreOrder& order) {
    RecordListedProducts(link);
    if (order.State != OrderState::Deferred) _subscriptions.Update(order, "purchase");
    HandleOrder(link, order);
    _signals.StateChanged.Dispatch();
}

// Grants the order if it is new. If this save doesn't contain a permanent product that the player owns in the store, it is granted again.
void IAPManager::HandleOrder(StoreLink& link, const StoreOrder& order) {
    if (order.State == OrderState::Deferred) return HandleWaitingOrder(link, order);
    bool isOld = History().HasTransactionBeenProcessed(order.TransactionID);
    bool isDone = order.State == OrderState::Confirmed && (!IsOwned(order) || isOld);
    if (isDone || !AreProductsKnown(order)) return;
    if (!isOld) {  // the store may still list an old order while a new purchase of the product is open
        for (const CartItem& item : order.Cart) _ongoing.End(IdOf(item));
    }
    if (_processingEnabled) GrantAndConfirm(link, order);
}

// A purchase of this device stays open until the order is paid, or the store doesn't list it any more. An order of another device only prevents that
// the product is sold.
void IAPManager::HandleWaitingOrder(const StoreLink& link, const StoreOrder& order) {
    for (const CartItem& item : order.Cart) {
        std::string id = IdOf(item);
        if (!_device.IsOpen(id, link.Store().StoreName()) || !_ongoing.SetWaiting(id)) continue;
        _log.Info(fmt::format("Purchase deferred (e.g. Ask-to-Buy): '{}'", id));
        _signals.PurchaseDeferred.Dispatch(*item.Product);
    }
}

bool IAPManager::AreProductsKnown(const StoreOrder& order) {
    auto unresolved = std::count_if(order.Cart.begin(), order.Cart.end(), [](const CartItem& item) { return !item.Product; });
    if (unresolved == 0 && !order.Cart.empty()) return true;
    _log.Error(fmt::format("Order '{}' cannot be granted: {} of its {} cart item(s) reference a product this build cannot resolve (resolved: {}). "
                           "Nothing is granted and the order is left UNCONFIRMED so it stays recoverable - the player has paid. Check that every "
                           "purchasable product is still in the catalog with the right store-specific id for the active store, then use "
                           "RetryPendingPurchases().",
                           order.TransactionID, unresolved, order.Cart.size(), ProductsOf(order)));
    return false;
}

Engine::Task<> IAPManager::GrantAndConfirm(StoreLink& link, StoreOrder order) {
    const std::string transaction = order.TransactionID;
    if (!_ordersInProgress.insert(transaction).second) co_return;  // a listener or the store may report the same order again
    bool isGranted = co_await _desk.GrantAndSave(order);
    bool isConfirmed = isGranted && co_await link.Confirm(std::move(order));
    _ordersInProgress.erase(transaction);
    if (isConfirmed) History().RegisterTransactionConfirmed(transaction);
    _signals.StateChanged.Dispatch();
    if (!isGranted || isConfirmed) co_return;
    co_await Engine::UnscaledSeconds(ShortestTimeBetweenFetches);
    co_await link.Update();  // if the order is still open, it is confirmed again
}

void IAPManager::RetryPendingPurchases() {
    if (!IsReady()) return;
    _log.Info("Re-fetching pending purchases (retry of anything still unconfirmed)");
    _lastFetch = Engine::Time::RealSinceStart();
    for (const auto& link : _links) link->Update();
}

// Asks the store for new orders when the player returns, because a purchase may have been approved in the meantime.
void IAPManager::OnApplicationPause(bool paused) {
    if (!paused) _ongoing.RestartTimeouts();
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
    for (IStoreController* store : AvailableStores()) ConnectStore(*store);  // the purchases of a lost save may be in any store
    std::vector<Engine::Task<bool>> answers;
    for (const auto& link : _links) answers.push_back(link->TryUpdate());
    double giveUpAt = Engine::Time::RealSinceStart() + LongestRestore;
    co_await Engine::Until([&] { return std::ranges::all_of(answers, &Engine::Task<bool>::IsDone) || Engine::Time::RealSinceStart() >= giveUpAt; });
    bool isComplete = true;
    for (std::size_t i = 0; i < answers.size(); ++i) {
        bool isNeeded = i == 0 || _device.IsUsed(_links[i]->Store().StoreName());  // other stores may be missing in this country
        isComplete &= !isNeeded || (answers[i].IsDone() && answers[i].Result());
    }
    _log.Info(fmt::format("Transactions restored: {}", isComplete));
    _restoring = false;
    _signals.StateChanged.Dispatch();
    co_return isComplete;
}

// Subscriptions

// A subscription has ended if no answer contains it any more.
void IAPManager::UpdateSubscriptions() {
    std::vector<StoreOrder> orders;
    std::set<std::string> ended;
    for (const auto& link : _links) {
        orders.insert(orders.end(), link->Orders().begin(), link->Orders().end());
        for (const StoreProductRef& product : link->Products()) {
            const ProductDefinition& definition = product->Definition;
            if (definition.Type == ProductType::Subscription && !_device.IsListed(definition.Id)) ended.insert(definition.Id);
        }
    }
    _subscriptions.UpdateAll(orders, ended);
}

// Records what the store lists for its current account. If no store lists a permanent product any more, it was refunded.
void IAPManager::RecordListedProducts(const StoreLink& link) {
    if (!link.AreOrdersLoaded() || !_processingEnabled) return;
    for (const StoreProductRef& product : std::vector(link.Products())) {
        if (product->Definition.Type == ProductType::Consumable) continue;
        const std::string& id = product->Definition.Id;
        // Ignores the dates, because the clock of the device may be ahead.
        bool isListed = std::ranges::any_of(link.Orders(), [&](const StoreOrder& order) {
            return Contains(order, id) && order.State != OrderState::Deferred &&
                   std::ranges::none_of(order.PurchasedProductInfo, &SubscriptionInfo::IsExpired);
        });
        bool wasOwned = _device.IsListed(id);
        _device.SetListed({link.Store().StoreName(), link.Store().AccountId(), id}, isListed);
        bool isOwned = _device.IsListed(id);
        if (isOwned == wasOwned || product->Definition.Type == ProductType::Subscription) continue;
        for (const auto& listener : _desk.ListenersTo(id)) {
            Engine::Guarded("OnOwnershipChanged", [&] {
                if (listener) listener->OnOwnershipChanged(*product, isOwned);
            });
        }
    }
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
    if (int attempt = TryStartPurchase(toProductId, "ChangeSubscription")) RunPurchase(std::move(request), attempt);
}

}  // namespace Orvo::Purchasing
