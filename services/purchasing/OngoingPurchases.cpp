#include "services/purchasing/OngoingPurchases.h"

#include "engine/Time.h"

namespace Orvo::Purchasing {

void OngoingPurchases::Begin(const std::string& productId) { _askedAt[productId] = Engine::Time::RealSinceStart(); }

bool OngoingPurchases::IsAwaited(const std::string& productId) const {
    auto asked = _askedAt.find(productId);
    return asked != _askedAt.end() && Engine::Time::RealSinceStart() - asked->second < AnswerTimeout;
}

bool OngoingPurchases::GiveUp(const std::string& productId) { return !IsAwaited(productId) && _askedAt.erase(productId) > 0; }

void OngoingPurchases::End(const std::string& productId) {
    _askedAt.erase(productId);
    _deferred.erase(productId);
}

bool OngoingPurchases::Defer(const std::string& productId) {
    _askedAt.erase(productId);
    return _deferred.insert(productId).second;
}

}  // namespace Orvo::Purchasing
