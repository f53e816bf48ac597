#include "services/purchasing/IAPManager.h"

#include "engine/types/Type.h"
#include "framework/core/text/Log.h"

namespace Orvo::Purchasing {

using Core::AGame;

IAPManager::IAPManager() {
    _webShop.SetManager(*this);
    _link.Found.AddListener({this, &IAPManager::ListenTo});
    _link.Opened.AddListener({this, &IAPManager::FetchPurchases});
}

Engine::Task<> IAPManager::LoadRoutine(Loader::ProgressCallback) {
    if (!_initializeOnAwake) {  // the game calls InitializePurchasing once everything that grants products is loaded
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
    _link.Close();
    ALoadableServiceManager::OnDestroy();
}

void IAPManager::InitializePurchasing() { InitializePurchasingAsync(); }

Engine::Task<> IAPManager::InitializePurchasingAsync() {
    if (_link.IsClosed()) AwaitGame();
    co_await _link.Open();
}

// Grants the queued orders once the game has loaded. This isn't possible earlier, because the listeners that grant products don't exist yet.
Engine::Task<> IAPManager::AwaitGame() {
    if (!AGame::IsLoaded()) co_await Engine::Until(&AGame::IsLoaded);
    if (!_deferPurchaseProcessing) ProcessPendingPurchases();
    else _log.Warning("Purchase processing is DEFERRED - startup/pending orders will be queued until ProcessPendingPurchases() is called.");
}

void IAPManager::ListenTo(IStoreController& store) {
    store.StoreConnected.AddListener({this, &IAPManager::OnStoreConnected});
    store.PurchasesFetched.AddListener({this, &IAPManager::OnPurchasesFetched});
    store.PurchasesFetchFailed.AddListener({this, &IAPManager::OnPurchasesFetchFailed});
    store.PurchasePending.AddListener({this, &IAPManager::OnPurchasePending});
    store.PurchaseConfirmed.AddListener({this, &IAPManager::OnPurchaseConfirmed});
    store.PurchaseFailed.AddListener({this, &IAPManager::OnPurchaseFailed});
    store.PurchaseDeferred.AddListener({this, &IAPManager::OnPurchaseDeferred});
}

StoreProductRef IAPManager::GetProduct(const std::string& productID) const {
    return IsReady() && !productID.empty() ? _link.Store()->GetProduct(productID) : nullptr;
}

std::vector<StoreProductRef> IAPManager::GetAllProducts() const { return IsReady() ? _link.Store()->GetProducts() : std::vector<StoreProductRef>(); }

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
                &Self::_initializationTimeoutSeconds, &Self::_webShop>();
    type.Field<&Self::_purchasingHistorySaveVariable>().Needed("_PurchasingHistorySaveVariable not assigned. Nothing can be granted without it.");
    type.Field<&Self::_priceConversions>().Needed("PriceConversions not assigned on the IAP manager");
    DescribeTexts(type);
}

}  // namespace Orvo::Purchasing
