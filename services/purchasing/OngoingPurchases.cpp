/*
 * Combines the attempts of this session, which are numbered and timed in memory, with the
 * purchases that the device has on record. Ending an attempt stops its timeout, while the device's
 * record can keep the product closed to another purchase.
 */
#include "services/purchasing/OngoingPurchases.h"

#include "engine/Time.h"

namespace Orvo::Purchasing {

int OngoingPurchases::Begin(const std::string& productId) {
    // Replaces an earlier attempt for this product. If that was number 4 and this is 5, IsOpen
    // with 4 is false from now on.
    _attempts[productId] = {++_lastNumber, Engine::Time::RealSinceStart()};
    return _lastNumber;
}

void OngoingPurchases::End(const std::string& productId) {
    _attempts.erase(productId);
    _device.End(productId);
}

bool OngoingPurchases::SetWaiting(const std::string& productId) {
    _attempts.erase(productId);
    return _device.SetWaiting(productId);
}

void OngoingPurchases::RestartTimeouts() {
    for (auto& [product, attempt] : _attempts) attempt.AskedAt = Engine::Time::RealSinceStart();
}

bool OngoingPurchases::IsOpen(const std::string& productId, int number) const {
    auto found = _attempts.find(productId);
    return found != _attempts.end() && found->second.Number == number;
}

bool OngoingPurchases::IsAwaited(const std::string& productId) const {
    auto found = _attempts.find(productId);
    return found != _attempts.end() && !found->second.IsLate;
}

bool OngoingPurchases::HasTimedOut(const std::string& productId) const {
    auto found = _attempts.find(productId);
    // An attempt asked at second 100 has timed out from second 130 on.
    return found != _attempts.end() && Engine::Time::RealSinceStart() - found->second.AskedAt >= AnswerTimeout;
}

}  // namespace Orvo::Purchasing
