#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/events/WeakDelegate.h"

namespace Orvo::Core {

// A promise for listeners that may be destroyed before it is fulfilled. It accepts only member functions and calls the newest first.
// Listeners of destroyed objects are removed.
template <class... Args>
class WeakPromise : public Engine::Promise<Args...> {
protected:
    void Keep(Engine::ListenerList& listeners, Engine::AnyAction listener) override { AWeakDelegate::AddUnique(listeners, std::move(listener)); }
};

}  // namespace Orvo::Core
