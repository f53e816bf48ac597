#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/events/AWaitUntilTold.h"

namespace Orvo::Core {

// Stands until a promise is kept or broken; which of the two, its State tells.
//
//     co_await WaitForPromise(promise);
class WaitForPromise final : public AWaitUntilTold {
public:
    explicit WaitForPromise(Engine::BasePromise& promise) { promise.Finally({this, &WaitForPromise::Complete}); }
};

}  // namespace Orvo::Core
