#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/events/WeakDelegate.h"

namespace Orvo::Core {

// A promise for components that may be gone before it is kept: it takes only methods as listeners, calls the newest
// first, and lets whoever is gone drop out.
template <class... Args>
class WeakPromise : public Engine::Promise<Args...> {
protected:
    void Keep(Engine::ListenerList& listeners, Engine::AnyAction listener) override {
        AWeakDelegate::AddUnique(listeners, std::move(listener));
    }
};

}  // namespace Orvo::Core
