#pragma once

#include "engine/callbacks/Action.h"

namespace Orvo::Core {

// Waits until all of several services are there and calls back once. Whoever remembers one finds none afterwards.
class AServicesAwaiter : public Engine::Tracked {
public:
    // Waits no longer.
    void Dispose();

    virtual bool IsValid() const = 0;  // whether there is still someone to call
    virtual bool IsReady() const = 0;
    virtual void InvokeCallback() = 0;
};

}  // namespace Orvo::Core
