/*
 * Builds a one-line description of a subscription, in which the expiry and the flags appear only
 * if they are set.
 */
#include "services/purchasing/SubscriptionStatus.h"

namespace Orvo::Purchasing {

std::string SubscriptionStatus::ToString() const {
    std::string text = fmt::format("Subscription '{}': {}", ProductId, IsActive ? "ACTIVE" : "inactive");
    if (ExpiryUtc) {
        std::string expiry = ExpiryUtc->ToText();  // "2024-05-01T10:00:00.0000000Z"
        // Takes the date and, after the "T", the time without fractions: "2024-05-01 10:00:00Z".
        text += fmt::format(", expires {} {}Z", expiry.substr(0, 10), expiry.substr(11, 8));
    }
    if (IsAutoRenewing) text += ", auto-renew";
    if (IsCancelled) text += ", cancelled";
    if (IsFreeTrial) text += ", free-trial";
    return text;
}

}  // namespace Orvo::Purchasing
