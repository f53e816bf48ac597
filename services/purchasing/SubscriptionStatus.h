#pragma once

#include <optional>
#include <string>

#include "framework/core/time/DateTime.h"

namespace Orvo::Purchasing {

// The state of a subscription, as last reported by the store.
struct SubscriptionStatus {
    static SubscriptionStatus Inactive(std::string productId) { return {.ProductId = std::move(productId)}; }
    std::string ToString() const;
    bool operator==(const SubscriptionStatus&) const = default;
    // Returns whether the player continues to pay for the subscription.
    bool WillRenew() const { return IsActive && !IsCancelled; }

    std::string ProductId;
    bool IsKnown = false;  // false until the store has reported the subscription in this session
    bool IsActive = false;
    std::optional<DateTime> ExpiryUtc;     // end of the current period, if the store reports it
    std::optional<DateTime> PaidSinceUtc;  // since when the player has paid without a gap, if the store reports it
    bool IsAutoRenewing = false;
    bool IsCancelled = false;
    bool IsFreeTrial = false;
    bool IsIntroductoryPrice = false;
};

}  // namespace Orvo::Purchasing
