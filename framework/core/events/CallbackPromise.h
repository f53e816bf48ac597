#pragma once

#include <map>

#include "engine/callbacks/Action.h"

namespace Orvo::Utils {

enum class CallbackPriority { MaxPriority = -1000, HighPriority = -500, StandardPriority = 0, LowPriority = 500, VeryLowPriority = 1000 };
enum class CallbackPromiseState { Pending = 0, Fulfilled = 1 };

// A promise whose callbacks are called by priority, lowest number first. Callbacks with equal priority are called in the order in which
// they were added.
class CallbackPromise : public Engine::Tracked {
public:
    CallbackPromiseState State = CallbackPromiseState::Pending;

    // Adds a callback that is called when the promise is fulfilled. If it is already fulfilled, calls the callback immediately.
    void OnFulfilled(Engine::Action<> callback, CallbackPriority priority = CallbackPriority::StandardPriority) {
        OnFulfilled(std::move(callback), static_cast<int>(priority));
    }
    void OnFulfilled(Engine::Action<> callback, int priority);

    // Calls all callbacks, then marks the promise as fulfilled. Callbacks that are added meanwhile wait for the next call. If a callback
    // throws, the remaining ones aren't called and the state doesn't change.
    void DispatchCallbacks();
    void Clear();

private:
    std::multimap<int, Engine::Action<>> _callbacks;
};

}  // namespace Orvo::Utils
