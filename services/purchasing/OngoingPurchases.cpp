#include "services/purchasing/OngoingPurchases.h"

#include "engine/Log.h"
#include "engine/Time.h"
#include "framework/saving/containers/DataContainerStorage.h"

namespace Orvo::Purchasing {

int OngoingPurchases::Begin(const std::string& productId) {
    _attempts[productId] = {++_lastNumber, Engine::Time::RealSinceStart()};
    return _lastNumber;
}

void OngoingPurchases::Save(const std::string& productId, const std::string& store) {
    if (!_history) return;
    _history->GetValue()->BeginPurchase(productId, store);
    Engine::Guarded("Saving that a purchase has begun", [this] { _history->ContainerDefinition()->Storage().SaveChanges(); });
}

void OngoingPurchases::End(const std::string& productId) {
    _attempts.erase(productId);
    if (_history) _history->GetValue()->EndPurchase(productId);
}

void OngoingPurchases::Renew() {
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
    return found != _attempts.end() && Engine::Time::RealSinceStart() - found->second.AskedAt >= AnswerTimeout;
}

}  // namespace Orvo::Purchasing
