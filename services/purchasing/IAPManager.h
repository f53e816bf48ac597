#pragma once

#include <set>

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/localization/LocalizedString.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/ASyncTrigger.h"
#include "services/purchasing/GuardedSignal.h"
#include "services/purchasing/IAPLogger.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/OngoingPurchases.h"
#include "services/purchasing/OrderDesk.h"
#include "services/purchasing/StoreController.h"
#include "services/purchasing/stores/WebShop.h"

namespace Orvo::Purchasing {

// Sells through the store that stands beside it, and has a desk that grants what was paid. See docs/purchasing.md for the way of an order.
class IAPManager : public Loader::ALoadableServiceManager<IPurchasingManager>,
                   public IPurchasingManager,
                   public IPurchasingHistoryTracker,
                   public CloudSave::IPurchaseResults,
                   public Core::IApplicationPauseHandler {
public:
    static void Describe(Engine::TypeBuilder<IAPManager>& type);
    IAPManager() { _webShop.SetManager(*this); }

    bool Initialized() const override { return _initialized; }
    Engine::Signal<>& OnStateChange() override { return _stateChanged; }
    void InitializePurchasing() override;
    Engine::Task<> InitializePurchasingAsync();
    // After those that the designer lists.
    void AddPurchaseListener(APurchaseListener& listener) { _purchaseListeners.emplace_back(&listener); }
    // What can be done besides while the store is one on the web.
    WebShop& GetWebShop() { return _webShop; }
    // Opens the page of a product there, or the first page without one.
    void RedirectToWebshop(const std::string& productID = "");
    std::string ActiveStoreName() const { return _store ? _store->StoreName() : ""; }

    StoreProductRef GetProduct(const std::string& productID) const override;
    std::vector<StoreProductRef> GetAllProducts() const;
    std::vector<std::string> GetProductIDs() const override;

    bool InitiatePurchase(const std::string& productID) override;
    bool IsPurchaseInProgress(const std::string& productId) override;
    bool IsProductDeferred(const std::string& productId) const override { return _ongoing.IsDeferred(productId); }

    bool RestoringTransactions() const override { return _restoring; }
    void RestoreTransactions() override;
    bool PurchaseProcessingDeferred() const override { return !_processingEnabled; }
    void ProcessPendingPurchases() override;
    void RetryPendingPurchases() override;
    void OnApplicationPause(bool paused) override;

    std::optional<SubscriptionStatus> GetSubscriptionStatus(const std::string& productId) const override;
    bool IsSubscriptionActive(const std::string& productId) const override;
    Engine::Signal<const SubscriptionStatus&>& OnSubscriptionStatusChanged() override { return _subscriptionChanged; }
    void ChangeSubscription(const std::string& fromProductId, const std::string& toProductId) override;

    Engine::Signal<const std::string&, const StoreProduct&>& OnInitiatingPurchaseEvent() override { return _initiatingPurchase; }
    Engine::Signal<const StoreProduct&, bool, bool, PurchaseFailureReason>& OnPurchaseResultEvent() override { return _purchaseResult; }
    Engine::Signal<const StoreProduct&, const StoreOrder&>& OnPurchaseClaimedEvent() override { return _purchaseClaimed; }
    Engine::Signal<const StoreProduct&>& OnPurchaseDeferredEvent() override { return _purchaseDeferred; }
    Engine::Signal<const StoreProduct&>& OnPurchaseUnansweredEvent() override { return _purchaseUnanswered; }
    Engine::Signal<const std::string&>& OnBillingUnavailableEvent() override { return _billingUnavailable; }
    Engine::Signal<bool>& PurchaseEndedSignal() override { return _purchaseEnded; }

    std::string PendingPurchase() const override { return Text(_pendingPurchaseTitleTerm, "Waiting for approval"); }
    std::string PurchaseInProgressText() const override { return Text(_purchaseInProgressTerm, "Processing..."); }
    std::string MissingAccountText() const override { return Text(_missingAccountTerm, "Unable to connect to the store billing service."); }
    std::string UnavailableTitle() const override { return Text(_unavailableTitleTerm, "N/A"); }
    std::string UnavailableDescription() const override { return Text(_unavailableDescriptionTerm, "Unavailable, probably offline or forbidden"); }
    std::string UnavailablePrice() const override { return Text(_unavailablePriceTerm, "Loading"); }
    std::string MissingProductTitle() const override { return Text(_missingProductTitleTerm, "Missing"); }
    std::string MissingProductDescription() const override { return Text(_missingProductDescriptionTerm, "Something went wrong"); }
    std::string MissingProductPrice() const override { return Text(_missingProductPriceTerm, "N/A"); }

    bool HasProductBeenClaimed(const std::string& productId) override;
    bool HasAnyProductBeenClaimed() override;
    void RegisterProductPurchased(const std::string& productId) override;
    float GetCumulativeSpendInUsd() override;
    Engine::Signal<const std::string&>& ProductPurchased() override { return _productPurchased; }
    std::string PrintPurchasingHistoryDebugInfo() { return _purchasingHistorySaveVariable ? History().PrintDebugInfo() : "No purchasing history data."; }

    IAPPriceConversions* PriceConversions() const override { return _priceConversions.Get(); }
    void RegisterLogger(IIAPLogger& logger) override { _loggers.emplace_back(&logger); }
    void Log(Engine::LogLevel level, const std::string& message) override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;
    void OnDestroy() override;

private:
    using Term = Localization::EngineLocalizedString;
    void LogInfo(const std::string& message) { Log(Engine::LogLevel::Info, message); }
    void LogWarning(const std::string& message) { Log(Engine::LogLevel::Warning, message); }
    void LogError(const std::string& message) { Log(Engine::LogLevel::Error, message); }
    static std::string Text(const Term& term, const char* otherwise);

    // The start.
    bool IsReady() const { return _initialized && _store; }
    Engine::Task<> Connect();
    Engine::Task<Engine::Ref<IStoreController>> ChooseStore();
    void ListenTo(IStoreController& store);
    void StopListening();
    void FailInitialization(const std::string& reason, bool recoverable);
    Engine::Task<> AwaitGame();
    void FollowAccount(Accounts::IPlayerAccount& account);
    void TellStoreOfPlayer(const std::string& playerId);
    void OnStoreConnected();
    void OnStoreDisconnected(const std::string& message);
    void OnProductsFetched(const std::vector<StoreProductRef>& products);
    void OnProductsFetchFailed(const std::string& reason, const std::vector<ProductDefinition>& failed);

    // The way of an order.
    bool TryStart(const std::string& productID, const char* caller);
    Engine::Task<> AwaitAnswer(std::string productID);
    Engine::Task<> PayOnTheWeb(StoreProductRef product, Engine::Task<std::string> choice);
    Engine::Task<> OpenWebshop(StoreProductRef product);
    void FailOnTheWeb(const StoreProductRef& product, PurchaseFailureReason reason, const char* details);
    void OnPurchasePending(const StoreOrder& order);
    void OnPurchaseFailed(const StoreOrder& order);
    void OnPurchaseConfirmed(const StoreOrder& order);
    void OnPurchaseDeferred(const StoreOrder& order);
    void OnPurchasesFetched(const std::vector<StoreOrder>& pending, const std::vector<StoreOrder>& confirmed);
    void OnPurchasesFetchFailed(const std::string& message);
    bool IsResolved(const StoreOrder& order);
    Engine::Task<> Process(StoreOrder order);
    PurchasingHistorySaveData& History();

    // What waits.
    void ReleaseDeferred(bool isAllowed, const char* trigger);
    void FetchPurchases();
    Engine::Task<> AwaitRestore(int request);
    void OnRestored(bool isSuccess, const std::string& error);

    void UpdateSubscriptions(const StoreOrder& order, const char* source);
    void UpdateAllSubscriptions(const std::vector<StoreOrder>& pending, const std::vector<StoreOrder>& confirmed);
    void Apply(SubscriptionStatus status, const char* source);

    OrderDesk::Listeners _purchaseListeners;
    bool _checkListenerBeforePurchase = true;
    bool _initializeOnAwake = true;
    bool _blockLoadUntilInitialized = true;
    bool _deferPurchaseProcessing = false;
    bool _releaseDeferredOnRestore = true;
    bool _releaseDeferredOnPurchase = true;
    bool _setStoreAccountTokens = true;
    int _productFetchMaxAttempts = 5;
    float _customStoreResolveTimeoutSeconds = 10;
    int _storeConnectMaxAttempts = 3;
    float _initializationTimeoutSeconds = 45;
    Engine::Ref<PurchasingHistorySaveVariable> _purchasingHistorySaveVariable;
    Engine::Ref<IAPPriceConversions> _priceConversions;
    WebShop _webShop;
    Term _pendingPurchaseTitleTerm, _purchaseInProgressTerm, _missingAccountTerm, _unavailableTitleTerm, _unavailableDescriptionTerm,
        _unavailablePriceTerm, _missingProductTitleTerm, _missingProductDescriptionTerm, _missingProductPriceTerm;

    Engine::Ref<IStoreController> _store;
    bool _initStarted = false;
    bool _initialized = false;
    bool _processingEnabled = false;
    OngoingPurchases _ongoing;
    OrderDesk _desk{*this, _purchaseListeners, _purchasingHistorySaveVariable, _priceConversions};
    std::vector<StoreOrder> _waiting;  // paid, while nothing may be granted yet
    std::optional<std::set<std::string>> _pendingProducts;  // of the store's open orders; none when they have changed
    bool _restoring = false;
    int _restoreRequest = 0;
    double _lastFetch = -std::numeric_limits<double>::infinity();
    std::map<std::string, SubscriptionStatus> _subscriptions;

    DefaultIAPLogger _defaultLogger;
    std::vector<Engine::Ref<IIAPLogger>> _loggers{&_defaultLogger};

    GuardedSignal<> _stateChanged{*this, "OnStateChange"};
    GuardedSignal<const std::string&, const StoreProduct&> _initiatingPurchase{*this, "OnInitiatingPurchaseEvent"};
    GuardedSignal<const StoreProduct&, bool, bool, PurchaseFailureReason> _purchaseResult{*this, "OnPurchaseResultEvent"};
    GuardedSignal<const StoreProduct&, const StoreOrder&> _purchaseClaimed{*this, "OnPurchaseClaimedEvent"};
    GuardedSignal<const StoreProduct&> _purchaseDeferred{*this, "OnPurchaseDeferredEvent"};
    GuardedSignal<const StoreProduct&> _purchaseUnanswered{*this, "OnPurchaseUnansweredEvent"};
    GuardedSignal<const std::string&> _billingUnavailable{*this, "OnBillingUnavailableEvent"};
    GuardedSignal<const SubscriptionStatus&> _subscriptionChanged{*this, "OnSubscriptionStatusChanged"};
    GuardedSignal<const std::string&> _productPurchased{*this, "ProductPurchased"};
    GuardedSignal<bool> _purchaseEnded{*this, "PurchaseEndedSignal"};
};

}  // namespace Orvo::Purchasing
