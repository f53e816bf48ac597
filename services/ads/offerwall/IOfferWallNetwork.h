#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Orvo::Adverts {

struct OfferWallEvent {
    enum class Kind { Connected, ConnectFailed, ContentReady, ContentFailed, Shown, Dismissed, Balance, BalanceFailed };

    Kind What = Kind::Connected;
    std::string Text;          // depends on What: the error of a failure, the currency of a balance, or the placement whose content is ready
    std::int64_t Balance = 0;  // all that the player has ever earned, including what is already paid out
};

// The SDK of an offer wall. Its events may arrive on any thread, immediately, late, twice or never.
class IOfferWallNetwork {
public:
    virtual ~IOfferWallNetwork() = default;
    // Called for each event. Must be set before Connect is called.
    std::function<void(const OfferWallEvent&)> OnEvent;

    // Tells the network whether the law at the player's location requires consent, and whether the player has given it. Without consent it may only
    // use the data needed to pay rewards.
    virtual void SetPrivacy(bool isSubjectToGDPR, bool hasConsent) = 0;
    virtual void Connect(const std::string& key, const std::string& userID) = 0;
    virtual void TrackPurchase(const std::string& currencyCode, double price) = 0;

    // Loads the content of a placement, which is an offer wall or a message that leads to one.
    virtual void RequestContent(const std::string& placement) = 0;
    virtual bool IsContentReady(const std::string& placement) const = 0;
    virtual void ShowContent(const std::string& placement) = 0;
    virtual void RequestBalance() = 0;
};

}  // namespace Orvo::Adverts
