#pragma once

#include <map>
#include <set>
#include <string>

namespace Orvo::Purchasing {

// What the player has tapped on and not received yet, so that nobody offers it to him once more meanwhile.
class OngoingPurchases {
public:
    static constexpr double AnswerTimeout = 30;  // seconds by the real clock, while the game is in front

    // The store is asked. A store that doesn't answer blocks nothing for longer than the timeout.
    void Begin(const std::string& productId);
    // True for one that had begun and has no answer. A later attempt is another one.
    bool GiveUp(const std::string& productId);
    // The player has been elsewhere, perhaps in the store's own window. From now on it has its time again.
    void Renew();
    // The store has answered.
    void End(const std::string& productId);
    // True when that is news.
    bool Defer(const std::string& productId);

    bool IsAwaited(const std::string& productId) const;
    bool IsDeferred(const std::string& productId) const { return _deferred.contains(productId); }
    // It was given up, and nothing has come since.
    bool IsUnanswered(const std::string& productId) const { return _unanswered.contains(productId); }

private:
    std::map<std::string, double> _askedAt;
    std::set<std::string> _deferred, _unanswered;
};

}  // namespace Orvo::Purchasing
