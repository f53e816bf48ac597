/*
 * Connects the game to its stores and tracks whether purchasing is ready. Loading calls
 * InitializePurchasingAsync, which starts ConnectStores and waits for a result or a timeout. Each
 * store gets a StoreLink that reports back through signals, and the first link is the seller,
 * whose products complete the initialization. A failure also sets _isInitialized, so nobody waits
 * forever, and a seller that answers later is still picked up. Orders are released separately,
 * once the game has loaded.
 */
#include "services/purchasing/IAPManager.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Log.h"
#include "services/purchasing/StoreChoice.h"
#include "services/purchasing/stores/StoreDevice.h"

namespace Orvo::Purchasing {

using Core::AGame;

IAPManager::IAPManager() { _webShop.SetManager(*this); }

Engine::Task<> IAPManager::LoadRoutine(Loader::ProgressCallback) {
    if (!_initializeOnAwake) {  // the game calls InitializePurchasing once everything that grants products is loaded
        _log.Info("Initialization in Awake is off. Initialize manually when ready to process purchases.");
        co_return;
    }
    // If loading isn't blocked, the task is started and left to run, and its result arrives
    // through signals.
    if (_blockLoadUntilInitialized) co_await InitializePurchasingAsync();
    else InitializePurchasing();
}

void IAPManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<IPurchasingHistoryTracker>();
    RegisterAs<CloudSave::IPurchaseResults>();
    AGame::RegisterService<DevicePurchases>(&_device);
}

void IAPManager::UnregisterService() {
    // _device is a member, so its registration must end before this object is destroyed.
    AGame::UnregisterService<DevicePurchases>(&_device);
    UnregisterAs<CloudSave::IPurchaseResults>();
    UnregisterAs<IPurchasingHistoryTracker>();
    ALoadableServiceManager::UnregisterService();
}

Engine::Task<> IAPManager::InitializePurchasingAsync() {
    // The flag is never reset, so each later call only waits for the first one and connects
    // nothing again.
    if (std::exchange(_isInitializing, true)) {
        _log.Warning(_isInitialized ? "InitializePurchasing() - already initialized!" : "InitializePurchasing() - already initializing!");
        co_await Engine::Until([this] { return _isInitialized; });
        co_return;
    }
    // Not awaited, because it waits until the game is loaded, while loading may itself be waiting
    // for this method.
    GrantQueuedOrdersWhenLoaded();
    // Runs alongside the wait below, so the time limit also covers a slow choice of the store.
    Engine::Task<> opening = ConnectStores();
    double giveUpAt = Engine::Time::UnscaledNow() + _initializationTimeoutSeconds;  // doesn't count the time in which the device sleeps
    co_await Engine::Until([=, this] { return _isInitialized || Engine::Time::UnscaledNow() >= giveUpAt; });
    if (!_isInitialized) Fail(fmt::format("the store did not respond within {:.0f}s", _initializationTimeoutSeconds), true);
}

// Besides the store that sells, asks the phone's own and all others that were ever used on this device.
Engine::Task<> IAPManager::ConnectStores() {
    Engine::Ref<IStoreController> phoneStore = GetObject().GetComponent<IStoreController>();
    Engine::Ref<IStoreController> seller = co_await ChooseStore(*this, _customStoreResolveTimeoutSeconds, _log);
    if (!seller) {
        Fail("there is no store", false);
        co_return;
    }
    // The seller must be connected first, because IsSeller and the product queries rely on
    // _links.front().
    ConnectStore(*seller);
    for (IStoreController* store : AvailableStores()) {
        // The seller may come up here again, but ConnectStore skips a store that already has a
        // link.
        if (store == phoneStore.Get() || _device.IsUsed(store->StoreName())) ConnectStore(*store);
    }
    // Loops over a copy, so that ending a purchase can't disturb the iteration.
    for (const auto& [product, store] : std::map(_device.Open())) {
        if (!FindLink(store)) _ongoing.End(product);  // this version of the game lacks the store
    }
}

std::vector<IStoreController*> IAPManager::AvailableStores() const {
    std::vector<IStoreController*> stores = GetObject().GetComponents<IStoreController>();
    std::erase_if(stores, [](const IStoreController* store) { return !store->IsAvailable(); });
    return stores;
}

StoreLink* IAPManager::FindLink(std::string_view storeName) const {
    auto found = std::ranges::find_if(_links, [&](const auto& link) { return link->Store().StoreName() == storeName; });
    return found == _links.end() ? nullptr : found->get();
}

// Does nothing if the store is already connected.
void IAPManager::ConnectStore(IStoreController& store) {
    if (std::ranges::any_of(_links, [&](const auto& link) { return &link->Store() == &store; })) return;
    // The link is a separate heap object, so this reference and the pointers from FindLink stay
    // valid when _links grows. It is in the list before any signal arrives, because IsSeller reads
    // the first entry.
    StoreLink& link = *_links.emplace_back(std::make_unique<StoreLink>(*this, store, *this, _log));
    link.Connected.AddListener({this, &IAPManager::OnConnected});
    link.Unavailable.AddListener({this, &IAPManager::OnUnavailable});
    link.ProductsLoaded.AddListener({this, &IAPManager::OnProductsLoaded});
    link.OrdersLoaded.AddListener({this, &IAPManager::OnOrdersLoaded});
    link.OrderReceived.AddListener({this, &IAPManager::OnOrderReceived});
    // Comes after the listeners are added, so that they don't miss the first results.
    link.Update();
}

void IAPManager::OnConnected(StoreLink& link) {
    if (IsSeller(link)) _webShop.OnConnected(link.Store());
}

void IAPManager::OnUnavailable(StoreLink& link, const std::string& reason) {
    if (!IsSeller(link)) return;
    // Before initialization ends, this must go through Fail to release those who wait. Afterwards,
    // including after a timeout, only the signals are sent.
    if (!_isInitialized) return Fail("store connection threw: " + reason, true);
    _signals.BillingUnavailable.Dispatch(reason);
    _signals.StateChanged.Dispatch();
}

// The recoverable flag changes only the text in the log. If there is no store, _links stays empty,
// so IsReady remains false although _isInitialized is true.
void IAPManager::Fail(const std::string& reason, bool recoverable) {
    _log.Error(fmt::format("Purchasing initialization failed - {}. Purchasing is unavailable{}", reason,
                           recoverable ? " for now; it recovers automatically if the store connects later." : " for this session."));
    // Set before the signals, so that their listeners already see the finished state.
    _isInitialized = true;
    GooglePlayBillingUtils::CheckBillingAvailability();  // logs the reason
    _signals.BillingUnavailable.Dispatch(reason);
    _signals.StateChanged.Dispatch();
}

void IAPManager::OnProductsLoaded(StoreLink& link) {
    if (!IsSeller(link)) return;
    // If the seller answers after a timeout, the flag is already true: nothing is logged, and
    // StateChanged alone tells the game that products are there.
    if (!std::exchange(_isInitialized, true)) _log.Info("Initialized");
    _signals.StateChanged.Dispatch();
}

// Grants the queued orders once the game has loaded. This isn't possible earlier, because the listeners that grant products don't exist yet.
Engine::Task<> IAPManager::GrantQueuedOrdersWhenLoaded() {
    if (!AGame::IsLoaded()) co_await Engine::Until(&AGame::IsLoaded);
    // ProcessPendingPurchases returns without effect until the game is loaded, hence the wait
    // above.
    if (!_deferPurchaseProcessing) ProcessPendingPurchases();
    else _log.Warning("Purchase processing is DEFERRED - startup/pending orders will be queued until ProcessPendingPurchases() is called.");
}

StoreProductRef IAPManager::GetProduct(const std::string& productID) const {
    // IsReady also protects front(), which must not be called on an empty list. Only the seller is
    // searched, so a product that just another connected store offers isn't found.
    return IsReady() && !productID.empty() ? _links.front()->FindProduct(productID) : nullptr;
}

std::vector<std::string> IAPManager::GetProductIDs() const {
    std::vector<std::string> ids;
    if (!IsReady()) return ids;
    for (const StoreProductRef& product : _links.front()->Products()) ids.push_back(product->Definition.Id);
    return ids;
}

bool IAPManager::HasProductBeenClaimed(const std::string& productId) {
    // The variable is checked first because History() dereferences it. Without it, no product
    // counts as claimed.
    return _purchasingHistorySaveVariable && History().HasProductBeenClaimed(productId);
}

void IAPManager::Describe(Engine::TypeBuilder<IAPManager>& type) {
    using Self = IAPManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_purchaseListeners, &Self::_checkListenerBeforePurchase, &Self::_initializeOnAwake>();
    type.Field<&Self::_blockLoadUntilInitialized>().FormerName("waitForDataLoad");
    type.Fields<&Self::_deferPurchaseProcessing, &Self::_releaseDeferredOnRestore, &Self::_releaseDeferredOnPurchase, &Self::_setStoreAccountTokens,
                &Self::_productFetchMaxAttempts, &Self::_customStoreResolveTimeoutSeconds, &Self::_storeConnectMaxAttempts,
                &Self::_initializationTimeoutSeconds, &Self::_webShop>();
    type.Field<&Self::_purchasingHistorySaveVariable>().Needed("_PurchasingHistorySaveVariable not assigned. Nothing can be granted without it.");
    type.Field<&Self::_priceConversions>().Needed("PriceConversions not assigned on the IAP manager");
    DescribeTexts(type);
}

}  // namespace Orvo::Purchasing
