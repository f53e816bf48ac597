#include "services/purchasing/IAPManager.h"

#include "engine/Time.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "services/purchasing/ProductCatalog.h"
#include "services/purchasing/StoreAccountTokens.h"
#include "services/purchasing/stores/StoreDevice.h"

namespace Orvo::Purchasing {

using Core::AGame;

Engine::Task<> IAPManager::LoadRoutine(Loader::ProgressCallback) {
    if (!_purchasingHistorySaveVariable) _log.Error("_PurchasingHistorySaveVariable not assigned. Nothing can be granted without it.");
    if (!_initializeOnAwake) {  // the game starts it when all is there that grants what was bought
        _log.Info("Initialization in Awake is off. Initialize manually when ready to process purchases.");
        co_return;
    }
    if (_blockLoadUntilInitialized) co_await InitializePurchasingAsync();
    else InitializePurchasing();
}

void IAPManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<IPurchasingHistoryTracker>();
    RegisterAs<CloudSave::IPurchaseResults>();
}

void IAPManager::UnregisterService() {
    UnregisterAs<CloudSave::IPurchaseResults>();
    UnregisterAs<IPurchasingHistoryTracker>();
    ALoadableServiceManager::UnregisterService();
}

void IAPManager::OnDestroy() {
    if (_store) StopListening();
    AGame::CancelOnServiceWeak<Accounts::IPlayerAccount>({this, &IAPManager::FollowAccount});
    if (auto* account = AGame::Service<Accounts::IPlayerAccount>()) account->PlayerIdChanged().RemoveListener({this, &IAPManager::TellStoreOfPlayer});
    ALoadableServiceManager::OnDestroy();
}

void IAPManager::InitializePurchasing() { InitializePurchasingAsync(); }

Engine::Task<> IAPManager::InitializePurchasingAsync() {
    if (_initialized) {
        _log.Warning("InitializePurchasing() - already initialized!");
        co_return;
    }
    if (std::exchange(_initStarted, true)) {
        _log.Warning("InitializePurchasing() - already initializing!");
        co_await Engine::Until([this] { return _initialized; });
        co_return;
    }
    AwaitGame();
    double giveUpAt = Engine::Time::RealSinceStart() + _initializationTimeoutSeconds;
    Engine::Task<> connecting = Connect();  // goes on when this has given up
    co_await Engine::Until([=, this] { return _initialized || Engine::Time::RealSinceStart() >= giveUpAt; });
    if (!_initialized) FailInitialization(fmt::format("the store did not respond within {:.0f}s", _initializationTimeoutSeconds), true);
}

// From now on everyone is there who grants what was bought. An order that came earlier has waited for this.
Engine::Task<> IAPManager::AwaitGame() {
    if (!AGame::IsLoaded()) co_await Engine::Until(&AGame::IsLoaded);
    if (!_deferPurchaseProcessing) ProcessPendingPurchases();
    else _log.Warning("Purchase processing is DEFERRED - startup/pending orders will be queued until ProcessPendingPurchases() is called.");
}

Engine::Task<> IAPManager::Connect() {
    _store = co_await ChooseStore();
    if (!_store) {
        FailInitialization("there is no store", false);
        co_return;
    }
    ListenTo(*_store);
    if (_setStoreAccountTokens) AGame::OnServiceWeak<Accounts::IPlayerAccount>({this, &IAPManager::FollowAccount});
    try {
        co_await _store->Connect({.MaxRetries = std::max(1, _storeConnectMaxAttempts - 1)});
    } catch (const std::exception& error) {
        FailInitialization(fmt::format("store connection threw: {}", error.what()), true);
    }
}

static std::string TypeNameOf(const Engine::Ref<ICustomStoreProvider>& provider) {
    auto* component = Engine::As<Engine::Component>(provider.Get());
    return component ? Core::TypeExtensions::GetTypeName(component) : "ICustomStoreProvider";
}

Engine::Task<Engine::Ref<IStoreController>> IAPManager::ChooseStore() {
    std::vector<Engine::Ref<ICustomStoreProvider>> providers;
    for (ICustomStoreProvider* provider : GetObject().GetComponents<ICustomStoreProvider>()) providers.emplace_back(provider);
    for (auto& provider : providers) {
        if (!provider) continue;
        std::string name = TypeNameOf(provider);
        std::stop_source cancellation;
        auto resolving = provider->ResolveStoreAsync(cancellation.get_token());
        double giveUpAt = Engine::Time::Now() + _customStoreResolveTimeoutSeconds;
        if (!resolving.IsDone()) co_await Engine::Until([&] { return resolving.IsDone() || Engine::Time::Now() >= giveUpAt; });
        if (!resolving.IsDone()) {
            _log.Warning(fmt::format("Custom store provider '{}' timed out after {}s - skipping.", name, _customStoreResolveTimeoutSeconds));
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
    co_return GetObject().GetComponent<IStoreController>();
}

void IAPManager::ListenTo(IStoreController& store) {
    store.StoreConnected.AddListener({this, &IAPManager::OnStoreConnected});
    store.StoreDisconnected.AddListener({this, &IAPManager::OnStoreDisconnected});
    store.ProductsFetched.AddListener({this, &IAPManager::OnProductsFetched});
    store.ProductsFetchFailed.AddListener({this, &IAPManager::OnProductsFetchFailed});
    store.PurchasesFetched.AddListener({this, &IAPManager::OnPurchasesFetched});
    store.PurchasesFetchFailed.AddListener({this, &IAPManager::OnPurchasesFetchFailed});
    store.PurchasePending.AddListener({this, &IAPManager::OnPurchasePending});
    store.PurchaseConfirmed.AddListener({this, &IAPManager::OnPurchaseConfirmed});
    store.PurchaseFailed.AddListener({this, &IAPManager::OnPurchaseFailed});
    store.PurchaseDeferred.AddListener({this, &IAPManager::OnPurchaseDeferred});
}

void IAPManager::StopListening() {
    _store->StoreConnected.RemoveListener({this, &IAPManager::OnStoreConnected});
    _store->StoreDisconnected.RemoveListener({this, &IAPManager::OnStoreDisconnected});
    _store->ProductsFetched.RemoveListener({this, &IAPManager::OnProductsFetched});
    _store->ProductsFetchFailed.RemoveListener({this, &IAPManager::OnProductsFetchFailed});
    _store->PurchasesFetched.RemoveListener({this, &IAPManager::OnPurchasesFetched});
    _store->PurchasesFetchFailed.RemoveListener({this, &IAPManager::OnPurchasesFetchFailed});
    _store->PurchasePending.RemoveListener({this, &IAPManager::OnPurchasePending});
    _store->PurchaseConfirmed.RemoveListener({this, &IAPManager::OnPurchaseConfirmed});
    _store->PurchaseFailed.RemoveListener({this, &IAPManager::OnPurchaseFailed});
    _store->PurchaseDeferred.RemoveListener({this, &IAPManager::OnPurchaseDeferred});
}

void IAPManager::FollowAccount(Accounts::IPlayerAccount& account) {
    account.PlayerIdChanged().AddListener({this, &IAPManager::TellStoreOfPlayer});
    TellStoreOfPlayer(account.PlayerId());
}

void IAPManager::TellStoreOfPlayer(const std::string& playerId) {
    if (!_store || playerId.empty()) return;
    if (auto* apple = _store->Apple()) apple->SetAppAccountToken(StoreAccountTokens::AppleAppAccountToken(playerId));
    if (auto* google = _store->GooglePlay()) google->SetObfuscatedAccountId(StoreAccountTokens::GoogleObfuscatedAccountId(playerId));
    _log.Info("Applied store account token(s) for fraud/attribution");
}

void IAPManager::OnStoreConnected() {
    _log.Info("Store connected - fetching products");
    _store->SetReconnectPolicy({});
    _webShop.OnConnected(*_store);
    auto* account = AGame::Service<Accounts::IPlayerAccount>();
    if (account && _setStoreAccountTokens) TellStoreOfPlayer(account->PlayerId());
    std::vector<ProductDefinition> catalog = CustomProductCatalog::GetCompleteCatalog(ActiveStoreName());
    if (catalog.empty()) _log.Warning("No products found in catalog to fetch");
    _store->FetchProducts(std::move(catalog), {.MaxRetries = std::max(1, _productFetchMaxAttempts - 1)});
}

void IAPManager::OnProductsFetched(const std::vector<StoreProductRef>& products) {
    _log.Info(fmt::format("Products fetched: {}", products.size()));
    if (!std::exchange(_initialized, true)) _log.Info("Initialized");
    FetchPurchases();
    _signals.StateChanged.Dispatch();
}

void IAPManager::OnProductsFetchFailed(const std::string& reason, const std::vector<ProductDefinition>& failed) {
    _log.Error("Product fetch failed: " + reason);
    std::vector<std::string> ids;
    for (const ProductDefinition& definition : failed) ids.push_back(definition.StoreSpecificId);
    if (!ids.empty()) _log.Error(fmt::format("Failed product IDs: {}", fmt::join(ids, ", ")));
    _initialized = true;
    _signals.StateChanged.Dispatch();
}

void IAPManager::OnStoreDisconnected(const std::string& message) {
    if (!_initialized) return FailInitialization("store disconnected before initialization completed: " + message, true);
    _log.Warning("Store disconnected: " + message);
    _signals.BillingUnavailable.Dispatch(message);
    _signals.StateChanged.Dispatch();
}

void IAPManager::FailInitialization(const std::string& reason, bool recoverable) {
    _log.Error(fmt::format("Purchasing initialization failed - {}. Purchasing is unavailable{}", reason,
                         recoverable ? " for now; it recovers automatically if the store connects later." : " for this session."));
    _initialized = true;
    GooglePlayBillingUtils::CheckBillingAvailability();  // its word in the log helps to find the reason
    _signals.BillingUnavailable.Dispatch(reason);
    _signals.StateChanged.Dispatch();
}

StoreProductRef IAPManager::GetProduct(const std::string& productID) const {
    return IsReady() && !productID.empty() ? _store->GetProduct(productID) : nullptr;
}

std::vector<StoreProductRef> IAPManager::GetAllProducts() const { return IsReady() ? _store->GetProducts() : std::vector<StoreProductRef>(); }

std::vector<std::string> IAPManager::GetProductIDs() const {
    std::vector<std::string> ids;
    for (const StoreProductRef& product : GetAllProducts()) ids.push_back(product->Definition.Id);
    return ids;
}

PurchasingHistorySaveData& IAPManager::History() { return *_purchasingHistorySaveVariable->GetValue(); }
bool IAPManager::HasProductBeenClaimed(const std::string& productId) {
    return _purchasingHistorySaveVariable && History().HasProductBeenClaimed(productId);
}
bool IAPManager::HasAnyProductBeenClaimed() { return _purchasingHistorySaveVariable && History().HasAnyProductBeenClaimed(); }
float IAPManager::GetCumulativeSpendInUsd() { return _purchasingHistorySaveVariable ? History().CumulativeSpendInUsd() : 0; }

void IAPManager::Describe(Engine::TypeBuilder<IAPManager>& type) {
    using Self = IAPManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_purchaseListeners, &Self::_checkListenerBeforePurchase, &Self::_initializeOnAwake>();
    type.Field<&Self::_blockLoadUntilInitialized>().FormerName("waitForDataLoad");
    type.Fields<&Self::_deferPurchaseProcessing, &Self::_releaseDeferredOnRestore, &Self::_releaseDeferredOnPurchase, &Self::_setStoreAccountTokens,
                &Self::_productFetchMaxAttempts, &Self::_customStoreResolveTimeoutSeconds, &Self::_storeConnectMaxAttempts,
                &Self::_initializationTimeoutSeconds, &Self::_purchasingHistorySaveVariable, &Self::_priceConversions, &Self::_webShop>();
    DescribeTexts(type);
}
static const Engine::Described<IAPManager> described;

}  // namespace Orvo::Purchasing
