#include "services/purchasing/StoreLink.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/text/Log.h"
#include "services/purchasing/ProductCatalog.h"
#include "services/purchasing/StoreAccountTokens.h"
#include "services/purchasing/stores/StoreDevice.h"

namespace Orvo::Purchasing {

using Core::AGame;

Engine::Task<> StoreLink::Open() {
    if (HasStarted()) {
        _log.Warning("InitializePurchasing() - already initialized!");
        co_return;
    }
    if (_state == State::Connecting) {
        _log.Warning("InitializePurchasing() - already initializing!");
        co_await Engine::Until([this] { return HasStarted(); });
        co_return;
    }
    _state = State::Connecting;
    double giveUpAt = Engine::Time::RealSinceStart() + _settings._initializationTimeoutSeconds;
    Engine::Task<> connecting = Connect();  // continues in the background after the timeout
    co_await Engine::Until([=, this] { return HasStarted() || Engine::Time::RealSinceStart() >= giveUpAt; });
    if (!HasStarted()) Fail(fmt::format("the store did not respond within {:.0f}s", _settings._initializationTimeoutSeconds), true);
}

Engine::Task<> StoreLink::Connect() {
    _store = co_await ChooseStore();
    if (!_store) {
        Fail("there is no store", false);
        co_return;
    }
    Found.Dispatch(*_store);
    _subscriptions.Listen(_store->StoreConnected, {this, &StoreLink::OnStoreConnected});
    _subscriptions.Listen(_store->StoreDisconnected, {this, &StoreLink::OnStoreDisconnected});
    _subscriptions.Listen(_store->ProductsFetched, {this, &StoreLink::OnProductsFetched});
    _subscriptions.Listen(_store->ProductsFetchFailed, {this, &StoreLink::OnProductsFetchFailed});
    if (_settings._setStoreAccountTokens) _subscriptions.WhenThere<Accounts::IPlayerAccount>({this, &StoreLink::ListenToAccount});
    try {
        co_await _store->Connect({.MaxRetries = std::max(1, _settings._storeConnectMaxAttempts - 1)});
    } catch (const std::exception& error) {
        Fail(fmt::format("store connection threw: {}", error.what()), true);
    }
}

static std::string TypeNameOf(const Engine::Ref<ICustomStoreProvider>& provider) {
    auto* component = Engine::As<Engine::Component>(provider.Get());
    return component ? Core::TypeExtensions::GetTypeName(component) : "ICustomStoreProvider";
}

Engine::Task<Engine::Ref<IStoreController>> StoreLink::ChooseStore() {
    std::vector<Engine::Ref<ICustomStoreProvider>> providers;
    for (ICustomStoreProvider* provider : _owner.GetObject().GetComponents<ICustomStoreProvider>()) providers.emplace_back(provider);
    for (auto& provider : providers) {
        if (!provider) continue;
        std::string name = TypeNameOf(provider);
        std::stop_source cancellation;
        auto resolving = provider->ResolveStoreAsync(cancellation.get_token());
        double giveUpAt = Engine::Time::Now() + _settings._customStoreResolveTimeoutSeconds;
        if (!resolving.IsDone()) co_await Engine::Until([&] { return resolving.IsDone() || Engine::Time::Now() >= giveUpAt; });
        if (!resolving.IsDone()) {
            _log.Warning(
                fmt::format("Custom store provider '{}' timed out after {}s - skipping.", name, _settings._customStoreResolveTimeoutSeconds));
            cancellation.request_stop();
            continue;
        }
        Engine::Ref<IStoreController> store;
        try {
            store = resolving.Result();
        } catch (const std::exception& error) {
            _log.Error(fmt::format("Custom store provider '{}' threw while resolving - skipping. {}", name, error.what()));
        }
        if (!store || !provider || !provider->ActivateByDefault()) continue;
        _log.Info(
            fmt::format("Custom store injected: '{}' (via {}) - replacing the native platform store for this session.", store->StoreName(), name));
        co_return store;
    }
    co_return _owner.GetObject().GetComponent<IStoreController>();
}

void StoreLink::ListenToAccount(Accounts::IPlayerAccount& account) {
    _subscriptions.Listen(account.PlayerIdChanged(), {this, &StoreLink::SendPlayerToStore});
    SendPlayerToStore(account.PlayerId());
}

void StoreLink::SendPlayerToStore(const std::string& playerId) {
    if (!_store || playerId.empty()) return;
    if (auto* apple = _store->Apple()) apple->SetAppAccountToken(StoreAccountTokens::AppleAppAccountToken(playerId));
    if (auto* google = _store->GooglePlay()) google->SetObfuscatedAccountId(StoreAccountTokens::GoogleObfuscatedAccountId(playerId));
    _log.Info("Applied store account token(s) for fraud/attribution");
}

void StoreLink::OnStoreConnected() {
    _log.Info("Store connected - fetching products");
    _store->SetReconnectPolicy({});
    auto* account = AGame::Service<Accounts::IPlayerAccount>();
    if (account && _settings._setStoreAccountTokens) SendPlayerToStore(account->PlayerId());
    std::vector<ProductDefinition> catalog = CustomProductCatalog::GetCompleteCatalog(_store->StoreName());
    if (catalog.empty()) _log.Warning("No products found in catalog to fetch");
    _store->FetchProducts(std::move(catalog), {.MaxRetries = std::max(1, _settings._productFetchMaxAttempts - 1)});
}

void StoreLink::OnProductsFetched(const std::vector<StoreProductRef>& products) {
    _log.Info(fmt::format("Products fetched: {}", products.size()));
    if (std::exchange(_state, State::Open) != State::Open) _log.Info("Initialized");
    Opened.Dispatch();
    _signals.StateChanged.Dispatch();
}

void StoreLink::OnProductsFetchFailed(const std::string& reason, const std::vector<ProductDefinition>& failed) {
    _log.Error("Product fetch failed: " + reason);
    std::vector<std::string> ids;
    for (const ProductDefinition& definition : failed) ids.push_back(definition.StoreSpecificId);
    if (!ids.empty()) _log.Error(fmt::format("Failed product IDs: {}", fmt::join(ids, ", ")));
    if (!HasStarted()) _state = State::Failed;
    _signals.StateChanged.Dispatch();
}

void StoreLink::OnStoreDisconnected(const std::string& message) {
    if (!HasStarted()) return Fail("store disconnected before initialization completed: " + message, true);
    _log.Warning("Store disconnected: " + message);
    _signals.BillingUnavailable.Dispatch(message);
    _signals.StateChanged.Dispatch();
}

void StoreLink::Fail(const std::string& reason, bool recoverable) {
    _log.Error(fmt::format("Purchasing initialization failed - {}. Purchasing is unavailable{}", reason,
                           recoverable ? " for now; it recovers automatically if the store connects later." : " for this session."));
    _state = State::Failed;
    GooglePlayBillingUtils::CheckBillingAvailability();  // logs the reason
    _signals.BillingUnavailable.Dispatch(reason);
    _signals.StateChanged.Dispatch();
}

}  // namespace Orvo::Purchasing
