// The way of an order: asked for, paid, granted, saved, confirmed.

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Log.h"
#include "framework/economy/rewards/Grant.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/ProductCatalog.h"

namespace Orvo::Purchasing {

static constexpr double RestoreTimeout = 30;
static constexpr double ShortestTimeBetweenFetches = 30;

static std::string IdOf(const CartItem& item) { return item.Product ? item.Product->Definition.Id : ""; }
static int QuantityOf(const CartItem& item) { return std::max(1, item.Quantity); }
static std::string NameOf(const APurchaseListener& listener) {
    return fmt::format("'{}' ({})", listener.GetObject().Name(), Core::TypeExtensions::GetTypeName(&listener));
}
static bool GivesForGood(const StoreOrder& order) {
    return std::ranges::any_of(order.Cart, [](const CartItem& item) { return item.Product && item.Product->Definition.Type != ProductType::Consumable; });
}
static std::string ProductsOf(const StoreOrder& order, const char* otherwise) {
    std::vector<std::string> ids;
    for (const CartItem& item : order.Cart) {
        if (item.Product) ids.push_back(IdOf(item));
    }
    return ids.empty() ? otherwise : fmt::format("{}", fmt::join(ids, ", "));
}

IAPManager::Listeners IAPManager::ListenersTo(const std::string& productID) const {
    Listeners listening;
    for (const auto& listener : _purchaseListeners) {
        Engine::Guarded("IsListeningToId", [&] {
            if (listener && listener->IsListeningToId(productID)) listening.push_back(listener);
        });
    }
    return listening;
}

bool IAPManager::TryStart(const std::string& productID, const char* caller) {
    auto refuse = [&](Engine::LogLevel level, const std::string& why) {
        Log(level, why);
        return false;
    };
    using enum Engine::LogLevel;
    if (!IsReady()) return refuse(Warning, fmt::format("{} for '{}' - Purchasing is not initialized!", caller, productID));
    if (_restoring) return refuse(Warning, fmt::format("{} for '{}' - Restoring transactions - can't purchase item!", caller, productID));
    StoreProductRef product = GetProduct(productID);
    if (!product) return refuse(Error, fmt::format("{} failed - product '{}' not found", caller, productID));
    Listeners listeners = ListenersTo(productID);
    if (_checkListenerBeforePurchase && listeners.empty()) return refuse(Error, fmt::format("Purchase failed because listener for '{}' was not found", productID));

    ReleaseDeferred(_releaseDeferredOnPurchase, "purchase initiation");
    _initiatingPurchase.Dispatch(productID, *product);
    LogInfo(fmt::format("Initiating purchase for '{}'", productID));
    for (const auto& listener : listeners) {
        if (listener) listener->OnPurchaseInitiated(productID);
    }
    if (!GetProduct(productID)) return false;  // a listener has ended the store
    _ongoing.Begin(productID);
    AwaitAnswer(productID);
    return true;
}

bool IAPManager::InitiatePurchase(const std::string& productID) {
    if (!TryStart(productID, "InitiatePurchase")) return false;
    StoreProductRef product = GetProduct(productID);
    if (auto choice = _webShop.AskHowToPay(*product)) PayOnTheWeb(product, *choice);
    else _store->Purchase(product);
    _stateChanged.Dispatch();
    return true;
}

Engine::Task<> IAPManager::PayOnTheWeb(StoreProductRef product, Engine::Task<std::string> choice) {
    std::string provider = co_await choice;
    if (provider == WebShop::OwnPages) OpenWebshop(product);
    else if (!provider.empty()) _webShop.PurchaseVia(*product, provider);
    else FailOnTheWeb(product, PurchaseFailureReason::UserCancelled, "Nobody was to take the money");
}

Engine::Task<> IAPManager::OpenWebshop(StoreProductRef product) {
    bool isOpen = co_await _webShop.Redirect(product);
    if (!isOpen && product) FailOnTheWeb(product, PurchaseFailureReason::StoreNotConnected, "The page of the product hasn't opened");
}

void IAPManager::FailOnTheWeb(const StoreProductRef& product, PurchaseFailureReason reason, const char* details) {
    OnPurchaseFailed({.State = OrderState::Failed, .Cart = {{product, 1}}, .FailureReason = reason, .FailureDetails = details});
}

void IAPManager::RedirectToWebshop(const std::string& productID) {
    if (!_webShop.D2CAvailable()) return LogWarning("[D2C] RedirectToWebshop - D2C is not available");
    if (productID.empty()) ReleaseDeferred(_releaseDeferredOnPurchase, "webshop redirect");
    else if (!TryStart(productID, "[D2C] RedirectToWebshop")) return;
    OpenWebshop(GetProduct(productID));
    _stateChanged.Dispatch();
}

Engine::Task<> IAPManager::AwaitAnswer(std::string productID) {
    co_await Engine::Until([&] { return !_ongoing.IsAwaited(productID); });
    if (!_ongoing.GiveUp(productID)) co_return;
    LogWarning(fmt::format("Purchase request for '{}' timed out with no store response - clearing in-progress UI state", productID));
    _stateChanged.Dispatch();
    auto isAskingPlayer = [this] { return _webShop.IsAskingPlayer() || (_store && _store->IsAskingPlayer()); };
    while (isAskingPlayer()) {  // only when he has decided it is the store that is slow
        co_await Engine::While(isAskingPlayer);
        co_await Engine::UnscaledSeconds(OngoingPurchases::AnswerTimeout);
    }
    co_await Engine::NextFrame();  // where the game stood still, the answer comes together with the end of its time
    StoreProductRef product = GetProduct(productID);
    if (product && _ongoing.IsUnanswered(productID)) _purchaseUnanswered.Dispatch(*product);
}

bool IAPManager::IsPurchaseInProgress(const std::string& productId) {
    if (productId.empty()) return false;
    if (_ongoing.IsAwaited(productId) || _ongoing.IsDeferred(productId)) return true;
    if (!_pendingProducts) {
        if (!_store) return false;
        _pendingProducts.emplace();
        for (const StoreOrder& order : _store->GetPurchases()) {
            if (order.State != OrderState::Pending) continue;
            for (const CartItem& item : order.Cart) _pendingProducts->insert(IdOf(item));
        }
    }
    return _pendingProducts->contains(productId);
}

void IAPManager::OnPurchasePending(const StoreOrder& order) {
    _pendingProducts.reset();
    if (!IsResolved(order)) return _stateChanged.Dispatch();
    for (const CartItem& item : order.Cart) _ongoing.End(IdOf(item));
    UpdateSubscriptions(order, "purchase");
    if (_processingEnabled) {
        Process(order);
        return;
    }
    bool isQueued =
        std::any_of(_waiting.begin(), _waiting.end(), [&](const StoreOrder& other) { return other.TransactionID == order.TransactionID; });
    if (!isQueued) _waiting.push_back(order);
    LogInfo(fmt::format("[Deferred] Pending order '{}' waits ({} queued).", order.TransactionID, _waiting.size()));
    _stateChanged.Dispatch();
}

bool IAPManager::IsResolved(const StoreOrder& order) {
    auto unresolved = std::count_if(order.Cart.begin(), order.Cart.end(), [](const CartItem& item) { return !item.Product; });
    if (unresolved == 0 && !order.Cart.empty()) return true;
    LogError(fmt::format("Order '{}' cannot be granted: {} of its {} cart item(s) reference a product this build cannot resolve (resolved: {}). "
                         "Nothing is granted and the order is left UNCONFIRMED so it stays recoverable - the player has paid. Check that every "
                         "purchasable product is still in the catalog with the right store-specific id for the active store, then use "
                         "RetryPendingPurchases().",
                         order.TransactionID, unresolved, order.Cart.size(), ProductsOf(order, "none")));
    return false;
}

// The goods and the mark that this order has given them are saved in one go, and only then does the store hear that it is done. Wherever
// the game ends in between, the store brings the order again, and the save says what is left to do.
Engine::Task<> IAPManager::Process(StoreOrder order) {
    const std::string& transaction = order.TransactionID;
    if (transaction.empty()) {
        LogError(fmt::format("Order for '{}' has NO transaction id - refusing to grant (it cannot be deduplicated). It stays unconfirmed. Fix the "
                             "store implementation so every order carries a transaction id.",
                             ProductsOf(order, "")));
        _stateChanged.Dispatch();
        co_return;
    }
    if (!_inHand.insert(transaction).second) co_return;  // who hears of it may ask for it again
    bool isGranted = false;
    Engine::Guarded("Order " + transaction, [&] {
        isGranted = History().HasTransactionBeenProcessed(transaction);
        if (!isGranted) return void(isGranted = Grant(order));
        LogWarning(fmt::format("Order '{}' was already granted previously - confirming only, not re-granting", transaction));
        if (GivesForGood(order)) History().RegisterTransactionProcessed(transaction, true);
    });
    while (isGranted && !TrySave()) co_await Engine::UnscaledSeconds(1);
    _inHand.erase(transaction);
    if (isGranted && _store) _store->ConfirmPurchase(order);
    _stateChanged.Dispatch();
}

// True when the player has all of it.
bool IAPManager::Grant(const StoreOrder& order) {
    LogInfo(fmt::format("ProcessOrder for {} cart item(s) (transaction: {})", order.Cart.size(), order.TransactionID));
    std::vector<std::string> granted = History().GrantedProducts(order.TransactionID);
    std::vector<const CartItem*> open;
    for (const CartItem& item : order.Cart) {
        auto earlier = std::find(granted.begin(), granted.end(), IdOf(item));
        if (earlier != granted.end()) granted.erase(earlier);
        else open.push_back(&item);
    }
    for (const CartItem* item : open) {
        if (CanClaim(*item)) continue;
        LogWarning(fmt::format("Order '{}' is not fully claimable yet (product '{}' x{}) - staying pending, nothing granted", order.TransactionID,
                               IdOf(*item), QuantityOf(*item)));
        return false;
    }

    bool isComplete = true;
    for (const CartItem* item : open) {
        auto unit = std::ranges::count(History().GrantedProducts(order.TransactionID), IdOf(*item)) + 1;
        Rewards::Grant grant(fmt::format("order:{}:{}:{}", order.TransactionID, IdOf(*item), unit));
        if (!grant.IsNew()) {
            LogInfo(fmt::format("'{}' was granted on another device, and this save has it from there", IdOf(*item)));
            History().AddGrantedProduct(order.TransactionID, IdOf(*item));
            continue;
        }
        bool isClaimed = Claim(order, *item);
        if (isClaimed) {
            Engine::Guarded("TrackPurchase", [&] { Track(*item->Product); });
            _purchaseClaimed.Dispatch(*item->Product, order);
        }
        _purchaseResult.Dispatch(*item->Product, true, isClaimed, PurchaseFailureReason::Unknown);
        isComplete &= isClaimed;
    }
    if (isComplete) {
        LogInfo(fmt::format("All {} cart item(s) in order '{}' claimed - confirming order", order.Cart.size(), order.TransactionID));
        History().RegisterTransactionProcessed(order.TransactionID, GivesForGood(order));
    } else LogError(fmt::format("Order '{}' passed the claim check but a claim failed - it stays unconfirmed, and what is missing is tried again. "
                              "Investigate the affected listener/resolver.", order.TransactionID));
    _purchaseEnded.Dispatch(isComplete);
    return isComplete;
}

bool IAPManager::CanClaim(const CartItem& item) {
    Listeners listeners = ListenersTo(IdOf(item));
    for (const auto& listener : listeners) {
        if (!listener) continue;
        bool canClaim = false;
        std::string who = NameOf(*listener);
        Engine::Guarded("CanProcessPurchase", [&] { canClaim = listener->CanProcessPurchase(*item.Product, QuantityOf(item)); });
        LogInfo(fmt::format("[CanClaim] '{}' x{} via listener {}: {}", IdOf(item), QuantityOf(item), who, canClaim ? "CLAIMABLE" : "not claimable"));
        if (canClaim) return true;
    }
    if (listeners.empty())
        LogError(fmt::format("[CanClaim] No listener is listening to '{}' - product cannot be claimed. Add a listener entry to the IAPManager.",
                             IdOf(item)));
    else
        LogWarning(fmt::format("[CanClaim] '{}' x{} - no listener can claim it right now; order stays pending and is re-delivered later.", IdOf(item),
                               QuantityOf(item)));
    return false;
}

bool IAPManager::Claim(const StoreOrder& order, const CartItem& item) {
    std::string id = IdOf(item);
    int quantity = QuantityOf(item);
    for (const auto& listener : ListenersTo(id)) {
        if (!listener) continue;
        std::string who = NameOf(*listener);
        LogInfo(fmt::format("[Claim] Attempting to grant '{}' x{} via listener {}", id, quantity, who));
        // The mark comes first: if somebody saves while the listener is at work, goods and mark are saved together.
        History().AddGrantedProduct(order.TransactionID, id);
        bool isGranted = false;
        bool isSound = Engine::Guarded(who, [&] { isGranted = listener->ProcessPurchase(*item.Product, quantity); });
        if (isGranted) {
            LogInfo(fmt::format("[Claim] '{}' x{} GRANTED by listener {}", id, quantity, who));
            return true;
        }
        History().RemoveGrantedProduct(order.TransactionID, id);
        LogWarning(fmt::format("[Claim] Listener {} FAILED to grant '{}' x{}{}", who, id, quantity, isSound ? " - trying next listener" : ""));
        if (!isSound) break;  // nobody knows how far it came, so no other gives the same on top
    }
    LogError(fmt::format("[Claim] '{}' x{} could not be granted by any listener - see the per-listener/resolver errors above.", id, quantity));
    return false;
}

void IAPManager::Track(const StoreProduct& product) {
    RegisterProductPurchased(product.Definition.Id);
    Rewards::Grant::Include(std::make_shared<BoughtProductReward>(product.Definition.Id));
    if (!_priceConversions) return LogError("PriceConversions not assigned");
    auto price = static_cast<double>(product.Metadata.LocalizedPrice);
    if (auto dollars = _priceConversions->TryGetPriceInUSD(price, product.Metadata.IsoCurrencyCode)) {
        History().SetCumulativeSpendInUsd(History().CumulativeSpendInUsd() + static_cast<float>(*dollars));
    }
}

// Whether all that the player has is on the disk now. What was bought may lie in any file; the one that knows the order comes last.
bool IAPManager::TrySave() {
    return Engine::Guarded("Saving a purchase", [this] {
        for (Saving::AJsonDocDataStorageDirty* storage : Saving::SavingManager::Instance().DataStorages()) {
            if (storage != &HistoryFile()) storage->SaveChanges();
        }
        HistoryFile().SaveChanges();
    });
}

void IAPManager::OnPurchaseFailed(const StoreOrder& order) {
    _pendingProducts.reset();
    LogWarning(fmt::format("OnPurchaseFailed for [{}] Reason: {} - {}", ProductsOf(order, "<unresolved>"), Engine::EnumText(order.FailureReason),
                           order.FailureDetails));
    for (const CartItem& item : order.Cart) {
        if (!item.Product) continue;
        _ongoing.End(IdOf(item));
        Listeners listeners = ListenersTo(IdOf(item));
        if (listeners.empty()) LogError(fmt::format("Failed purchase not processed for '{}'. Add a listener entry to the IAPManager.", IdOf(item)));
        for (const auto& listener : listeners) {
            Engine::Guarded("OnPurchaseFailed", [&] {
                if (listener) listener->OnPurchaseFailed(*item.Product, order.FailureReason);
            });
        }
        _purchaseResult.Dispatch(*item.Product, false, false, order.FailureReason);
    }
    _purchaseEnded.Dispatch(false);
    _stateChanged.Dispatch();
}

void IAPManager::OnPurchaseConfirmed(const StoreOrder& order) {
    _pendingProducts.reset();
    if (order.State == OrderState::Failed) {
        LogWarning(fmt::format("Order confirmation failed: {} - {}", Engine::EnumText(order.FailureReason), order.FailureDetails));
    } else {
        LogInfo(fmt::format("Order confirmed for '{}'", ProductsOf(order, "")));
    }
    _stateChanged.Dispatch();
}

void IAPManager::OnPurchaseDeferred(const StoreOrder& order) {
    _pendingProducts.reset();
    StoreProductRef product = order.Cart.empty() ? nullptr : order.Cart.front().Product;
    if (product) {
        bool isNews = _ongoing.Defer(product->Definition.Id);
        LogInfo(fmt::format("Purchase deferred (e.g. Ask-to-Buy): '{}'", product->Definition.Id));
        if (isNews) _purchaseDeferred.Dispatch(*product);
    }
    _stateChanged.Dispatch();
}

void IAPManager::OnPurchasesFetched(const std::vector<StoreOrder>& pending, const std::vector<StoreOrder>& confirmed) {
    _pendingProducts.reset();
    LogInfo(fmt::format("Purchases fetched - {} pending, {} confirmed", pending.size(), confirmed.size()));
    UpdateAllSubscriptions(pending, confirmed);
    if (PurchasingUtils::IsBuiltIn(ActiveStoreName())) return;  // these tell of each by themselves
    for (const StoreOrder& order : std::vector(pending)) OnPurchasePending(order);
}

void IAPManager::OnPurchasesFetchFailed(const std::string& message) { LogWarning("Purchases fetch failed: " + message); }

void IAPManager::FetchPurchases() {
    if (!IsReady()) return;
    _lastFetch = Engine::Time::RealSinceStart();
    _store->FetchPurchases();
}

void IAPManager::RetryPendingPurchases() {
    if (IsReady()) LogInfo("Re-fetching pending purchases (retry of anything still unconfirmed)");
    FetchPurchases();
}

// Somebody may have approved a purchase while the player was away.
void IAPManager::OnApplicationPause(bool paused) {
    if (!paused) _ongoing.Renew();
    bool isDue = Engine::Time::RealSinceStart() - _lastFetch >= ShortestTimeBetweenFetches;
    if (!paused && isDue) RetryPendingPurchases();
}

void IAPManager::ProcessPendingPurchases() {
    if (!Core::AGame::IsLoaded()) return;  // it is released then, or by the next who asks
    LogInfo(fmt::format("[Deferred] Releasing {} queued order(s).", _waiting.size()));
    _processingEnabled = true;
    for (const StoreOrder& order : std::exchange(_waiting, {})) Process(order);
    FetchPurchases();
    _stateChanged.Dispatch();
}

void IAPManager::ReleaseDeferred(bool isAllowed, const char* trigger) {
    if (!isAllowed || _processingEnabled) return;
    LogInfo(fmt::format("[Deferred] Auto-releasing deferred processing on {}.", trigger));
    ProcessPendingPurchases();
}

void IAPManager::RestoreTransactions() {
    if (!IsReady()) return LogWarning("RestoreTransactions - Purchasing is not initialized!");
    if (_restoring) return LogWarning("Already Restoring Transactions");
    ReleaseDeferred(_releaseDeferredOnRestore, "RestoreTransactions");
    _restoring = true;
    LogInfo("Restoring transactions...");
    AwaitRestore(++_restoreRequest);
    if (auto* ledger = Core::AGame::Service<Rewards::IGrantLedger>()) ledger->Exchange();
    _store->RestoreTransactions({this, &IAPManager::OnRestored});
}

void IAPManager::OnRestored(bool isSuccess, const std::string& error) {
    _restoring = false;
    LogInfo(fmt::format("Transactions restored: {}, errorMsg: {}", isSuccess, error));
    _stateChanged.Dispatch();
}

Engine::Task<> IAPManager::AwaitRestore(int request) {
    double giveUpAt = Engine::Time::RealSinceStart() + RestoreTimeout;
    co_await Engine::Until([giveUpAt] { return Engine::Time::RealSinceStart() >= giveUpAt; });
    if (!_restoring || request != _restoreRequest) co_return;
    LogWarning("RestoreTransactions timed out with no store response - clearing restoring state");
    _restoring = false;
    _stateChanged.Dispatch();
}

}  // namespace Orvo::Purchasing
