#pragma once

#include <map>
#include <set>
#include <string>

namespace Orvo::Purchasing {

// Tracks purchases that have started and aren't granted yet, so that the player can't start them twice.
class OngoingPurchases {
public:
    static constexpr double AnswerTimeout = 30;  // seconds to wait for the store's answer; the time in the background doesn't count

    // Starts to wait for the store's answer. After the timeout the product can be bought again.
    void Begin(const std::string& productId);
    // Marks the purchase as unanswered if the timeout has passed. Returns false if the store has answered, or if the purchase was started again in
    // the meantime.
    bool GiveUp(const std::string& productId);
    // Restarts all timeouts. Called after the game was in the background, perhaps because of the store's own window.
    void Renew();
    // Stops tracking the purchase, because the store has answered.
    void End(const std::string& productId);
    // Marks the purchase as waiting for approval. Returns false if it already was.
    bool Defer(const std::string& productId);

    bool IsAwaited(const std::string& productId) const;
    bool IsDeferred(const std::string& productId) const { return _deferred.contains(productId); }
    // Returns whether the timeout has passed and there is still no answer.
    bool IsUnanswered(const std::string& productId) const { return _unanswered.contains(productId); }

private:
    std::map<std::string, double> _askedAt;
    std::set<std::string> _deferred, _unanswered;
};

}  // namespace Orvo::Purchasing
