#pragma once

#include <map>
#include <string>

#include "services/purchasing/DevicePurchases.h"

namespace Orvo::Purchasing {

// Tracks purchases that have started and have no result yet, so that the player can't pay twice.
class OngoingPurchases {
public:
    static constexpr double AnswerTimeout = 30;  // seconds to wait for the store's answer; the time in the background doesn't count
    // The argument is a member of the owner.
    explicit OngoingPurchases(DevicePurchases& device) : _device(device) {}

    // Starts an attempt to buy the product, and returns its number.
    int Begin(const std::string& productId);
    void End(const std::string& productId);
    // Ends the attempt, but not the purchase, because another person has to approve it. Returns false if this was already known.
    bool SetWaiting(const std::string& productId);
    // Restarts all timeouts. Called after the game was in the background, perhaps because of the store's own window.
    void RestartTimeouts();

    // Returns whether this attempt has no result yet.
    bool IsOpen(const std::string& productId, int number) const;
    // Returns whether there is an attempt without a result. The product can't be bought again meanwhile.
    bool IsOpen(const std::string& productId) const { return _attempts.contains(productId) || _device.Open().contains(productId); }
    bool IsAnyOpen() const { return !_attempts.empty() || !_device.Open().empty(); }
    // Returns whether the store is being asked for the result.
    bool IsAttempted(const std::string& productId) const { return _attempts.contains(productId); }
    // Returns whether the result is still expected soon.
    bool IsAwaited(const std::string& productId) const;
    bool HasTimedOut(const std::string& productId) const;
    void SetLate(const std::string& productId) { _attempts.at(productId).IsLate = true; }

private:
    struct Attempt {
        int Number;
        double AskedAt;  // seconds since the start of the game
        bool IsLate = false;
    };
    DevicePurchases& _device;                  // also contains those from before the start of the game
    std::map<std::string, Attempt> _attempts;  // by product
    int _lastNumber = 0;
};

}  // namespace Orvo::Purchasing
