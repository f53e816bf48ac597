#pragma once

#include <map>

#include "engine/callbacks/Action.h"

namespace Orvo::Utils {

enum class CallbackPriority { MaxPriority = -1000, HighPriority = -500, StandardPriority = 0, LowPriority = 500, VeryLowPriority = 1000 };
enum class CallbackPromiseState { Pending = 0, Fulfilled = 1 };

// Something that others wait for, where it matters who goes first: the callback with the lowest number. Equal ones go in
// the order in which they came.
class CallbackPromise : public Engine::Tracked {
public:
    CallbackPromiseState State = CallbackPromiseState::Pending;

    // Called at once when it has happened already.
    void OnFulfilled(Engine::Action<> callback, CallbackPriority priority = CallbackPriority::StandardPriority) {
        OnFulfilled(std::move(callback), static_cast<int>(priority));
    }
    void OnFulfilled(Engine::Action<> callback, int priority);

    // Those who join during the call have their turn in the next one. An error in a callback ends it, and the promise
    // stays as it was.
    void DispatchCallbacks();
    void Clear();

private:
    std::multimap<int, Engine::Action<>> _callbacks;
};

}  // namespace Orvo::Utils
