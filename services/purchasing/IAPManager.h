#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/cloud/ASyncTrigger.h"
#include "services/purchasing/OngoingPurchases.h"
#include "services/purchasing/OrderDesk.h"
#include "services/purchasing/PurchaseTexts.h"
#include "services/purchasing/StoreLink.h"
#include "services/purchasing/SubscriptionBook.h"
#include "services/purchasing/stores/WebShop.h"

namespace Orvo::Purchasing {

// Sells products through a store, which is another component of the same object, and grants paid orders through an OrderDesk. docs/purchasing.md
// describes the steps of an order.
class IAPManager : public Loader::ALoadableServiceManager<IPurchasingManager>,
                   public PurchaseTexts,
                   public StoreLink::Settings,
                   public IPurchasingHistoryTracker,
                   public CloudSave::IPurchaseResults,
                   public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<IAPManager>& type);
    IAPManager();

    bool Initialized() const override { return _isInitialized; }
    Engine::Signal<>& OnStateChange() override { return _signals.StateChanged; }
    void InitializePurchasing() override { InitializePurchasingAsync(); }
    Engine::Task<> InitializePurchasingAsync();
    // Adds a listener after those that designers list.
    void AddPurchaseListener(APurchaseListener& listener) { _purchaseListeners.emplace_back(&listener); }
    // Returns the additional functions for web stores.
    WebShop& GetWebShop() { return _webShop; }
    // Opens the product's page in the web shop, or its start page without a product.
    void RedirectToWebshop(const std::string& productID = "");
    // Sells the product through this payment provider, without asking the player to choose one. Returns false if the purchase can't start.
    bool PurchaseViaProvider(const std::string& productID, const std::string& paymentProvider);
    std::string ActiveStoreName() const { return _links.empty() ? "" : _links.front()->Store().StoreName(); }
    // Returns the store in which the player owns this subscription or permanent product, or null.
    StoreLink* FindSubscription(const std::string& productId) const;

    StoreProductRef GetProduct(const std::string& productID) const override;
    std::vector<std::string> GetProductIDs() const override;
    std::string GetStoreName(const std::string& productID) const override {
        StoreLink* owner = FindSubscription(productID);
        return owner ? owner->Store().StoreName() : ActiveStoreName();
    }

    bool InitiatePurchase(const std::string& productID) override;
    bool IsPurchaseInProgress(const std::string& productId) override;
    bool IsProductDeferred(const std::string& productId) const override { return HasOrder(productId, OrderState::Deferred); }
    bool MayBePaid(const std::string& productId) override { return _ongoing.IsOpen(productId) || IsPurchaseInProgress(productId); }
    bool IsAnyPurchaseOpen() override;

    bool RestoringTransactions() const override { return _restoring; }
    Engine::Task<bool> RestoreTransactions() override;
    bool PurchaseProcessingDeferred() const override { return !_processingEnabled; }
    void ProcessPendingPurchases() override;
    void RetryPendingPurchases() override;
    void OnApplicationPause(bool paused) override;

    std::optional<SubscriptionStatus> GetSubscriptionStatus(const std::string& productId) const override {
        return _subscriptions.StatusOf(productId);
    }
    bool IsSubscriptionActive(const std::string& productId) const override;
    Engine::Signal<const SubscriptionStatus&>& OnSubscriptionStatusChanged() override { return _signals.SubscriptionChanged; }
    void ChangeSubscription(const std::string& fromProductId, const std::string& toProductId) override;

    Engine::Signal<const std::string&, const StoreProduct&>& OnInitiatingPurchaseEvent() override { return _signals.InitiatingPurchase; }
    Engine::Signal<const StoreProduct&, bool, bool, PurchaseFailureReason>& OnPurchaseResultEvent() override { return _signals.PurchaseResult; }
    Engine::Signal<const StoreProduct&, const StoreOrder&>& OnPurchaseClaimedEvent() override { return _signals.PurchaseClaimed; }
    Engine::Signal<const StoreProduct&>& OnPurchaseDeferredEvent() override { return _signals.PurchaseDeferred; }
    Engine::Signal<const StoreProduct&>& OnPurchaseUnansweredEvent() override { return _signals.PurchaseUnanswered; }
    Engine::Signal<const std::string&>& OnBillingUnavailableEvent() override { return _signals.BillingUnavailable; }
    Engine::Signal<bool>& PurchaseEndedSignal() override { return _signals.PurchaseEnded; }

    bool HasProductBeenClaimed(const std::string& productId) override;
    bool HasAnyProductBeenClaimed() override { return _purchasingHistorySaveVariable && History().HasAnyProductBeenClaimed(); }
    void RegisterProductPurchased(const std::string& productId) override { _desk.Register(productId); }
    float GetCumulativeSpendInUsd() override { return _purchasingHistorySaveVariable ? History().CumulativeSpendInUsd() : 0; }
    Engine::Signal<const std::string&>& ProductPurchased() override { return _signals.ProductPurchased; }
    std::string PrintPurchasingHistoryDebugInfo() {
        return _purchasingHistorySaveVariable ? History().PrintDebugInfo() : "No purchasing history data.";
    }

    IAPPriceConversions* PriceConversions() const override { return _priceConversions.Get(); }
    void RegisterLogger(IIAPLogger& logger) override { _log.Register(logger); }
    void Log(Engine::LogLevel level, const std::string& message) override { _log.Write(level, message); }

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    // Functions for the connections to stores.
    bool IsReady() const { return _isInitialized && !_links.empty(); }
    Engine::Task<> ConnectStores();
    std::vector<IStoreController*> AvailableStores() const;
    void ConnectStore(IStoreController& store);
    StoreLink* FindLink(std::string_view storeName) const;
    bool IsSeller(const StoreLink& link) const { return &link == _links.front().get(); }
    Engine::Task<> GrantQueuedOrdersWhenLoaded();
    void Fail(const std::string& reason, bool recoverable);
    void OnConnected(StoreLink& link);
    void OnUnavailable(StoreLink& link, const std::string& reason);
    void OnProductsLoaded(StoreLink& link);
    void OnOrdersLoaded(StoreLink& link);

    // Functions for the steps of an order, from the request to the confirmation.
    int TryStartPurchase(const std::string& productID, const char* caller);  // returns the number of the attempt, or 0
    Engine::Task<> OpenStartPage();
    Engine::Task<> RunPurchase(PurchaseRequest request, int attempt);                // reports the result by signals
    Engine::Task<StoreOrder> RequestPurchase(PurchaseRequest request, int attempt);  // returns the store's answer, or throws
    Engine::Task<> CheckOwnership(StoreProductRef product);                          // throws a PurchaseError if the player must not buy the product
    Engine::Task<> AwaitAnswer(std::string productID, int attempt);
    Engine::Task<> AwaitOrder(StoreLink& link, std::string productID, int attempt, double seconds = StoreLink::LongestListingDelay);
    Engine::Task<> ResumePurchase(StoreLink& link, std::string productID);
    void EndWithoutOrder(const StoreLink& link, const std::string& productID, int attempt, const PurchaseError& reason);
    bool IsAskingPlayer() const { return _webShop.IsAskingPlayer() || _links.front()->Store().IsAskingPlayer(); }
    void ReportFailure(const StoreProduct& product, const PurchaseError& error);
    bool HasOrder(const std::string& productId, OrderState state) const;
    void OnOrderReceived(StoreLink& link, const StoreOrder& order);
    void HandleOrder(StoreLink& link, const StoreOrder& order);
    void HandleWaitingOrder(const StoreLink& link, const StoreOrder& order);
    bool AreProductsKnown(const StoreOrder& order);
    Engine::Task<> GrantAndConfirm(StoreLink& link, StoreOrder order);
    void UpdateSubscriptions();
    void RecordListedProducts(const StoreLink& link);
    PurchasingHistorySaveData& History() { return *_purchasingHistorySaveVariable->GetValue(); }
    void ReleaseDeferred(bool isAllowed, const char* trigger);

    OrderDesk::Listeners _purchaseListeners;
    bool _checkListenerBeforePurchase = true;
    bool _initializeOnAwake = true;
    bool _blockLoadUntilInitialized = true;
    bool _deferPurchaseProcessing = false;
    bool _releaseDeferredOnRestore = true;
    bool _releaseDeferredOnPurchase = true;
    Engine::Ref<PurchasingHistorySaveVariable> _purchasingHistorySaveVariable;
    Engine::Ref<IAPPriceConversions> _priceConversions;
    WebShop _webShop;

    bool _isInitialized = false;  // true after the first attempt to load the products, even if it has failed
    bool _isInitializing = false;
    bool _processingEnabled = false;
    DevicePurchases _device;
    OngoingPurchases _ongoing{_device};
    PurchaseLog _log;
    PurchaseSignals _signals{_log};
    std::vector<std::unique_ptr<StoreLink>> _links;  // the first store sells; from others the player may still have orders and subscriptions
    std::set<std::string> _ordersInProgress;         // transactions that are being granted, saved or confirmed
    OrderDesk _desk{*this, _signals, _purchaseListeners, _purchasingHistorySaveVariable, _device, _priceConversions};
    bool _restoring = false;
    double _lastFetch = -std::numeric_limits<double>::infinity();
    SubscriptionBook _subscriptions{_signals};
};

}  // namespace Orvo::Purchasing
