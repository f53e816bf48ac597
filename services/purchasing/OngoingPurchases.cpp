#include "services/purchasing/OngoingPurchases.h"

#include "engine/Time.h"

namespace Orvo::Purchasing {

void OngoingPurchases::Begin(const std::string& productId) {
    _askedAt[productId] = Engine::Time::RealSinceStart();
    _unanswered.erase(productId);
}

bool OngoingPurchases::IsAwaited(const std::string& productId) const {
    auto asked = _askedAt.find(productId);
    return asked != _askedAt.end() && Engine::Time::RealSinceStart() - asked->second < AnswerTimeout;
}

bool OngoingPurchases::GiveUp(const std::string& productId) {
    if (IsAwaited(productId) || _askedAt.erase(productId) == 0) return false;
    _unanswered.insert(productId);
    return true;
}

void OngoingPurchases::Renew() {
    for (auto& [product, askedAt] : _askedAt) askedAt = Engine::Time::RealSinceStart();
}

void OngoingPurchases::End(const std::string& productId) {
    _askedAt.erase(productId);
    _deferred.erase(productId);
    _unanswered.erase(productId);
}

bool OngoingPurchases::Defer(const std::string& productId) {
    _askedAt.erase(productId);
    _unanswered.erase(productId);
    return _deferred.insert(productId).second;
}

}  // namespace Orvo::Purchasing
