#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/events/AWaitUntilCompleted.h"

namespace Orvo::Core {

// Waits until the promise is fulfilled or rejected. Its State returns which of the two has happened.
//
//     co_await WaitForPromise(promise);
class WaitForPromise final : public AWaitUntilCompleted {
public:
    explicit WaitForPromise(Engine::BasePromise& promise) { promise.Finally({this, &WaitForPromise::Complete}); }
};

}  // namespace Orvo::Core
