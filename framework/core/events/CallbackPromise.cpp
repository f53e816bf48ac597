#include "framework/core/events/CallbackPromise.h"

namespace Orvo::Utils {

void CallbackPromise::OnFulfilled(Engine::Action<> callback, int priority) {
    if (State == CallbackPromiseState::Fulfilled) callback();
    else _callbacks.emplace(priority, std::move(callback));
}

void CallbackPromise::DispatchCallbacks() {
    auto callbacks = _callbacks;
    for (const auto& [priority, callback] : callbacks) callback();
    State = CallbackPromiseState::Fulfilled;
}

void CallbackPromise::Clear() {
    _callbacks.clear();
    State = CallbackPromiseState::Pending;
}

}  // namespace Orvo::Utils
