/*
 * Refuses lambdas without an owner before a list changes, and clears out dead listeners whenever
 * it adds one, so that a list that is never dispatched doesn't fill up with them.
 */
#include "framework/core/events/WeakDelegate.h"

namespace Orvo::Core {

void AWeakDelegate::Add(Engine::ListenerList& listeners, Engine::AnyAction listener) {
    RequireMethod(listener);
    listeners.RemoveGone();
    // A plain function without an owner passes RequireMethod but is silently ignored here.
    if (listener.Owner().WasSet()) listeners.AddFirst(std::move(listener));
}

bool AWeakDelegate::AddUnique(Engine::ListenerList& listeners, Engine::AnyAction listener) {
    if (listeners.Contains(listener)) return false;
    Add(listeners, std::move(listener));
    return true;
}

void AWeakDelegate::RequireMethod(const Engine::AnyAction& callback) {
    if (!callback.IsLambda() || callback.Owner().WasSet()) return;
    throw std::logic_error("Delegate must not have its own closure, and must be a class-method");
}

void AWeakDelegate::ThrowDisposed() { throw std::runtime_error("Weak Target is gone"); }

}  // namespace Orvo::Core
