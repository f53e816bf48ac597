/*
 * Answers the purchasing interface with fixed values and no-ops, so that code written against
 * IPurchasingManager also runs where nothing can be sold. Initialized() stays false, which leads
 * the product views into their unavailable branch and keeps their buttons disabled. The signals
 * are real objects owned by this class, so views can add and remove listeners as usual, but no
 * call here dispatches one. InitiatePurchase is the one method that leaves a trace, a warning in
 * the log.
 */
#include "framework/core/game/AServiceManager.h"
#include "framework/core/text/Debug.h"
#include "services/purchasing/IPurchasingManager.h"
#include "services/purchasing/PurchaseSignals.h"

namespace Orvo::Purchasing {

// Replaces the purchasing service on platforms without a store, such as browsers. Nothing can be bought there.
class WebGLIAPManager : public Core::AServiceManager<IPurchasingManager>, public IPurchasingManager {
public:
    // ProductTexts tests this before it asks for a product, so its State keeps the default
    // Unavailable. RestorePurchasesButton::Refresh reads it too and keeps its button disabled.
    bool Initialized() const override { return false; }
    Engine::Signal<>& OnStateChange() override { return _signals.StateChanged; }
    void InitializePurchasing() override {}

    // Null for any ID. PurchaseButton::Refresh turns its button off when it gets null.
    StoreProductRef GetProduct(const std::string&) const override { return nullptr; }
    std::vector<std::string> GetProductIDs() const override { return {}; }

    // Refuses at once. No result event follows, so a caller must use the returned false and not
    // wait for OnPurchaseResultEvent.
    bool InitiatePurchase(const std::string& productID) override {
        Debug::LogWarning(fmt::format("[WebGLIAPManager] InitiatePurchase('{}') - purchasing is not supported on this platform.", productID));
        return false;
    }
    bool IsPurchaseInProgress(const std::string&) override { return false; }
    bool IsProductDeferred(const std::string&) const override { return false; }
    bool MayBePaid(const std::string&) override { return false; }
    bool IsAnyPurchaseOpen() override { return false; }

    bool RestoringTransactions() const override { return false; }
    // Finishes without suspending. The false result means that nothing was restored.
    Engine::Task<bool> RestoreTransactions() override { co_return false; }
    bool PurchaseProcessingDeferred() const override { return false; }
    void ProcessPendingPurchases() override {}
    void RetryPendingPurchases() override {}

    // The optional holds a value, an inactive status for the requested ID, and is not nullopt.
    std::optional<SubscriptionStatus> GetSubscriptionStatus(const std::string& productId) const override {
        return SubscriptionStatus::Inactive(productId);
    }
    bool IsSubscriptionActive(const std::string&) const override { return false; }
    Engine::Signal<const SubscriptionStatus&>& OnSubscriptionStatusChanged() override { return _signals.SubscriptionChanged; }
    void ChangeSubscription(const std::string&, const std::string&) override {}

    Engine::Signal<const std::string&, const StoreProduct&>& OnInitiatingPurchaseEvent() override { return _signals.InitiatingPurchase; }
    Engine::Signal<const StoreProduct&, bool, bool, PurchaseFailureReason>& OnPurchaseResultEvent() override { return _signals.PurchaseResult; }
    Engine::Signal<const StoreProduct&, const StoreOrder&>& OnPurchaseClaimedEvent() override { return _signals.PurchaseClaimed; }
    Engine::Signal<const StoreProduct&>& OnPurchaseDeferredEvent() override { return _signals.PurchaseDeferred; }
    Engine::Signal<const StoreProduct&>& OnPurchaseUnansweredEvent() override { return _signals.PurchaseUnanswered; }
    Engine::Signal<const std::string&>& OnBillingUnavailableEvent() override { return _signals.BillingUnavailable; }

    std::string PendingPurchase() const override { return ""; }
    std::string UnavailableTitle() const override { return ""; }
    std::string UnavailableDescription() const override { return ""; }
    std::string UnavailablePrice() const override { return ""; }
    std::string MissingProductTitle() const override { return ""; }
    std::string MissingProductDescription() const override { return ""; }
    std::string MissingProductPrice() const override { return ""; }
    std::string PurchaseInProgressText() const override { return ""; }
    std::string MissingAccountText() const override { return ""; }

    // Callers must check for null before they convert a price.
    IAPPriceConversions* PriceConversions() const override { return nullptr; }
    void RegisterLogger(IIAPLogger&) override {}
    void Log(Engine::LogLevel, const std::string&) override {}

private:
    // Must stay declared before _signals: members are initialised in order of declaration, and
    // _signals is built from _log.
    PurchaseLog _log;
    PurchaseSignals _signals{_log};  // needed by the interface, but never dispatched
};
static const Engine::Described<WebGLIAPManager> described;

}  // namespace Orvo::Purchasing
