#pragma once

#include <optional>
#include <string>

#include "framework/core/time/DateTime.h"

namespace Orvo::Purchasing {

// Whether the player holds a subscription, as the store said last.
struct SubscriptionStatus {
    static SubscriptionStatus Inactive(std::string productId) { return {.ProductId = std::move(productId)}; }
    std::string ToString() const;
    bool operator==(const SubscriptionStatus&) const = default;

    std::string ProductId;
    bool IsKnown = false;  // false until the store has said something in this run
    bool IsActive = false;
    std::optional<DateTime> ExpiryUtc;  // the end of the current period, where the store names one
    bool IsAutoRenewing = false;
    bool IsCancelled = false;
    bool IsFreeTrial = false;
    bool IsIntroductoryPrice = false;
};

}  // namespace Orvo::Purchasing
