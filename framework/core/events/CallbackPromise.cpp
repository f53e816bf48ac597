/*
 * Keeps callbacks sorted by priority and leaves them registered after a dispatch, so another
 * dispatch calls them again unless Clear was called.
 */
#include "framework/core/events/CallbackPromise.h"

namespace Orvo::Utils {

void CallbackPromise::OnFulfilled(Engine::Action<> callback, int priority) {
    if (State == CallbackPromiseState::Fulfilled) callback();
    else _callbacks.emplace(priority, std::move(callback));
}

void CallbackPromise::DispatchCallbacks() {
    // Iterates over a copy, since a callback may add callbacks, clear the list or destroy the
    // promise.
    auto callbacks = _callbacks;
    Engine::ObjectId self = Id();
    for (const auto& [priority, callback] : callbacks) callback();
    if (!self.HasEnded()) State = CallbackPromiseState::Fulfilled;
}

void CallbackPromise::Clear() {
    _callbacks.clear();
    State = CallbackPromiseState::Pending;
}

}  // namespace Orvo::Utils
