/*
 * Bundles the signals of the purchasing service with the log they share, so that a class such as
 * OrderDesk needs a single reference to announce events and to write messages.
 */
#pragma once

#include "services/purchasing/GuardedSignal.h"
#include "services/purchasing/StoreOrder.h"
#include "services/purchasing/SubscriptionStatus.h"

namespace Orvo::Purchasing {

// The signals of the purchasing service. IPurchasingManager describes them.
struct PurchaseSignals {
    explicit PurchaseSignals(PurchaseLog& log) : Log(log) {}

    // Must stay above the signals: members are initialized in the order of their declaration, and
    // each signal takes Log in its initializer. The log is only referenced, so it has to outlive
    // this struct.
    PurchaseLog& Log;
    GuardedSignal<> StateChanged{Log, "OnStateChange"};
    GuardedSignal<const std::string&, const StoreProduct&> InitiatingPurchase{Log, "OnInitiatingPurchaseEvent"};
    // PurchasingAnalyticsModule reads the first flag as whether the product was purchased.
    GuardedSignal<const StoreProduct&, bool, bool, PurchaseFailureReason> PurchaseResult{Log, "OnPurchaseResultEvent"};
    GuardedSignal<const StoreProduct&, const StoreOrder&> PurchaseClaimed{Log, "OnPurchaseClaimedEvent"};
    GuardedSignal<const StoreProduct&> PurchaseDeferred{Log, "OnPurchaseDeferredEvent"};
    GuardedSignal<const StoreProduct&> PurchaseUnanswered{Log, "OnPurchaseUnansweredEvent"};
    GuardedSignal<const std::string&> BillingUnavailable{Log, "OnBillingUnavailableEvent"};
    GuardedSignal<const SubscriptionStatus&> SubscriptionChanged{Log, "OnSubscriptionStatusChanged"};
    GuardedSignal<const std::string&> ProductPurchased{Log, "ProductPurchased"};
    GuardedSignal<bool> PurchaseEnded{Log, "PurchaseEndedSignal"};
};

}  // namespace Orvo::Purchasing
