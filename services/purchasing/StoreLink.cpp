/*
 * Keeps one store's products and orders up to date by asking the store again until it answers.
 * Update loops over TryUpdate, which runs Load: connect if necessary, fetch the products, then
 * merge the store's order list into the one held here. Receive and Confirm can change the orders
 * while such a request is suspended. They therefore note each transaction in _changes, and
 * LoadOrders uses these notes to tell which side is newer.
 */
#include "services/purchasing/StoreLink.h"

#include "engine/Time.h"
#include "engine/callbacks/Busy.h"
#include "engine/tasks/FrameWaits.h"
#include "services/purchasing/ProductCatalog.h"
#include "services/purchasing/StoreAccountTokens.h"

namespace Orvo::Purchasing {

static constexpr double AnswerTimeout = 30, MaxRetryDelay = 30;  // in seconds

StoreLink::StoreLink(Engine::Component& owner, IStoreController& store, const Settings& settings, PurchaseLog& log)
    : _owner(owner), _store(&store), _settings(settings), _log(log) {
    _subscriptions.Listen(store.StoreChanged, {this, &StoreLink::Update});
    _subscriptions.Listen(store.StoreDisconnected, {this, &StoreLink::OnStoreDisconnected});
    _subscriptions.Listen(store.OrderReported, {this, &StoreLink::Receive});
    if (settings._setStoreAccountTokens) _subscriptions.WhenService<Accounts::IPlayerAccount>({this, &StoreLink::ListenToAccount});
}

void StoreLink::ListenToAccount(Accounts::IPlayerAccount& account) {
    // Sends the present ID as well as later ones; SendAccountTokens skips an empty ID.
    _subscriptions.Listen(account.PlayerIdChanged(), {this, &StoreLink::SendAccountTokens});
    SendAccountTokens(account.PlayerId());
}

void StoreLink::SendAccountTokens(const std::string& playerId) {
    if (!_store || playerId.empty()) return;
    if (auto* apple = _store->Apple()) apple->SetAppAccountToken(StoreAccountTokens::AppleAppAccountToken(playerId));
    if (auto* google = _store->GooglePlay()) google->SetObfuscatedAccountId(StoreAccountTokens::GoogleObfuscatedAccountId(playerId));
    _log.Info("Applied store account token(s) for fraud/attribution");
}

// Returns null for an unknown ID. The result shares ownership, so it outlives the next Load, which
// replaces the whole list.
StoreProductRef StoreLink::FindProduct(const std::string& id) const {
    auto found = std::ranges::find_if(_products, [&](const StoreProductRef& product) { return product->Definition.Id == id; });
    return found == _products.end() ? nullptr : *found;
}

template <class T>
Engine::Task<T> StoreLink::WithTimeout(Engine::Task<T> answer) {
    double giveUpAt = Engine::Time::RealSinceStart() + AnswerTimeout;
    if (!answer.IsDone()) co_await Engine::Until([&] { return answer.IsDone() || Engine::Time::RealSinceStart() >= giveUpAt; });
    // The wait also ends at the deadline, so the state is checked again. An answer that arrives in
    // the same frame as the deadline still counts.
    if (!answer.IsDone()) {
        answer.Cancel();
        throw std::runtime_error("The store doesn't answer");
    }
    co_return answer.Result();
}

Engine::Task<> StoreLink::Load() {
    if (!_isConnected) {
        co_await WithTimeout(_store->Connect());
        // Set before the products are requested, so that a retry after a failure further down
        // doesn't connect again.
        _isConnected = true;
        _log.Info("Store connected - fetching products");
        Connected.Dispatch(*this);
    }
    std::vector<ProductDefinition> catalog = CustomProductCatalog::GetCompleteCatalog(_store->StoreName());
    if (catalog.empty()) _log.Warning("No products found in catalog to fetch");
    // Collected separately, so that a failed request leaves the previous products in place.
    std::vector<StoreProductRef> products;
    for (StoreProduct& product : co_await WithTimeout(_store->LoadProducts(std::move(catalog))))
        products.push_back(std::make_shared<StoreProduct>(std::move(product)));
    _products = std::move(products);
    _log.Info(fmt::format("Products fetched: {}", _products.size()));
    ProductsLoaded.Dispatch(*this);
    co_await LoadOrders();
    _areOrdersLoaded = true;
    _log.Info(fmt::format("Purchases fetched: {}", _orders.size()));
    OrdersLoaded.Dispatch(*this);
}

// The answer may be older than an order that was received or confirmed during the request, and may lack an order that was paid shortly before. Such
// orders stay as they are.
Engine::Task<> StoreLink::LoadOrders() {
    // _changes only grows, so its size marks the start of the request. If it is 3, the entries
    // from index 3 on were added meanwhile. An iterator could become invalid when the vector
    // grows.
    auto changesBefore = static_cast<std::ptrdiff_t>(_changes.size());
    std::string account = _store->AccountId();
    std::vector<StoreOrder> orders = co_await WithTimeout(_store->LoadOrders(_products));
    // An answer for another account must not be merged. TryUpdate reports this as a failure, and
    // Update then asks again.
    if (account != _store->AccountId()) throw std::runtime_error("The player has signed in or out during the request");
    auto isNewer = [&](const StoreOrder& order) {
        return std::find(_changes.begin() + changesBefore, _changes.end(), order.TransactionID) != _changes.end();
    };
    // For these orders the local state wins. A consumable that was confirmed meanwhile is in
    // neither list afterwards, so the old answer can't bring it back.
    std::erase_if(orders, isNewer);
    // Once the store has listed an order, its absence from a later answer means that it is gone.
    for (const StoreOrder& order : orders) _unlisted.erase(order.TransactionID);
    auto isUnlisted = [&](const StoreOrder& order) {
        auto receivedAt = _unlisted.find(order.TransactionID);
        // An order received at 200 s is kept without being listed until just before 260 s.
        bool isRecent = receivedAt != _unlisted.end() && Engine::Time::RealSinceStart() - receivedAt->second < LongestListingDelay;
        return isRecent && order.State != OrderState::Deferred && !HasExpired(order);
    };
    // Adds no transaction twice: newer orders were erased from the answer, and listed ones from
    // _unlisted.
    std::ranges::copy_if(_orders, std::back_inserter(orders), [&](const StoreOrder& order) { return isNewer(order) || isUnlisted(order); });
    _orders = std::move(orders);
}

Engine::Task<bool> StoreLink::TryUpdate() {
    try {
        co_await Load();
    } catch (const std::exception& error) {
        // std::exchange returns the previous text, so a problem that repeats is logged once until
        // it changes or a request succeeds.
        bool isNew = std::exchange(_problem, error.what()) != error.what();
        if (isNew) _log.Warning(fmt::format("The store '{}' doesn't answer: {}", _store->StoreName(), _problem));
        co_return false;
    }
    _problem.clear();
    co_return true;
}

Engine::Task<> StoreLink::Update() {
    // If update 1 is running, a second call takes number 2 and waits. The running loop then makes
    // another pass, because its current request may have been sent before the reason for the
    // second call arose.
    int number = ++_requestedUpdate;
    if (_isUpdating) {
        co_await Engine::Until([=, this] { return _completedUpdate >= number; });
        co_return;
    }
    Engine::Busy updating(_isUpdating);
    for (int failures = 0; _completedUpdate < _requestedUpdate;) {
        // Noted before the request, so that calls made during it aren't counted as answered.
        int currentUpdate = _requestedUpdate;
        if (co_await TryUpdate()) {
            _completedUpdate = currentUpdate;
            continue;
        }
        int maxAttempts = _isConnected ? _settings._productFetchMaxAttempts : _settings._storeConnectMaxAttempts;
        // Needs at least two failures, and no products from an earlier success. Comparing with ==
        // keeps further failures under the same limit from dispatching again.
        if (++failures == std::max(2, maxAttempts) && _products.empty()) Unavailable.Dispatch(*this, _problem);
        // Waits 1, 2, 4, 8 and 16 seconds, then 30 each time.
        co_await Engine::UnscaledSeconds(std::min(std::exp2(failures - 1), MaxRetryDelay));
    }
}

Engine::Task<> StoreLink::SignIn() {
    // If the store's sign-in returns false, the lists stay as they are and nothing is thrown.
    if (co_await _store->SignIn() && !co_await TryUpdate()) throw PurchaseError(PurchaseFailureReason::StoreNotConnected, _problem);
}

void StoreLink::Remove(const StoreOrder& order) {
    _changes.push_back(order.TransactionID);
    std::erase_if(_orders, [&](const StoreOrder& earlier) {
        bool hasWaited = earlier.State == OrderState::Deferred && ProductsOf(earlier) == ProductsOf(order);
        // The old ID is noted too, or an answer already under way could restore the waiting order.
        if (hasWaited) _changes.push_back(earlier.TransactionID);
        return hasWaited || earlier.TransactionID == order.TransactionID;
    });
}

// The order must not be an element of _orders, because Remove shifts the elements of that list.
void StoreLink::Receive(const StoreOrder& order) {
    Remove(order);
    // Keeps the first time if the order is reported repeatedly, so that repeats don't extend its
    // grace period.
    _unlisted.try_emplace(order.TransactionID, Engine::Time::RealSinceStart());
    _orders.push_back(order);
    OrderReceived.Dispatch(*this, order);
}

// Takes a copy, because the list may change while the store is asked. On failure the order stays
// listed in its old state.
Engine::Task<bool> StoreLink::Confirm(StoreOrder order) {
    try {
        co_await WithTimeout(_store->Confirm(order));
    } catch (const std::exception& error) {
        _log.Warning(fmt::format("Order confirmation failed: {}", error.what()));
        co_return false;
    }
    _log.Info(fmt::format("Order '{}' confirmed", order.TransactionID));
    Remove(order);
    // Consumables leave the list here. Other products stay as confirmed orders, which IsOwned
    // still counts.
    if (!ContainsPermanentProduct(order)) co_return true;
    order.State = OrderState::Confirmed;
    _orders.push_back(std::move(order));
    co_return true;
}

void StoreLink::OnStoreDisconnected(const std::string& message) {
    // Cleared before Update, so that its next Load connects again. If an update is already
    // running, the call only requests another pass.
    _isConnected = false;
    _log.Warning("Store disconnected: " + message);
    Unavailable.Dispatch(*this, message);
    Update();
}

}  // namespace Orvo::Purchasing
