#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace Orvo::Adverts {

struct OfferWallEvent {
    enum class Kind { Connected, ConnectFailed, ContentReady, ContentFailed, Shown, Dismissed, Balance, BalanceFailed };

    Kind What = Kind::Connected;
    std::string Text;          // the placement, the currency, or what went wrong
    std::int64_t Balance = 0;  // all that the player has ever earned there
};

// The software behind an offer wall. It may answer on any thread, at once, late, twice or never.
class IOfferWallNetwork {
public:
    virtual ~IOfferWallNetwork() = default;
    // Heard from the start.
    std::function<void(const OfferWallEvent&)> OnEvent;

    // Without consent it may pay the player, and nothing else.
    virtual void SetHasUserConsent(bool hasConsent) = 0;
    virtual void Connect(const std::string& key, const std::string& userID) = 0;
    virtual void TrackPurchase(const std::string& currencyCode, double price) = 0;

    // A placement is a wall, or a message that leads to one.
    virtual void RequestContent(const std::string& placement) = 0;
    virtual bool IsContentReady(const std::string& placement) const = 0;
    virtual void ShowContent(const std::string& placement) = 0;
    virtual void RequestBalance() = 0;
};

}  // namespace Orvo::Adverts
