#pragma once

#include "engine/callbacks/Action.h"

namespace Orvo::Core {

// Waits until several services are registered, then calls back once and is destroyed.
class AServicesAwaiter : public Engine::Tracked {
public:
    // Stops waiting.
    void Dispose();

    virtual bool IsValid() const = 0;  // false if the callback's object was destroyed
    virtual bool IsReady() const = 0;
    virtual void InvokeCallback() = 0;
};

}  // namespace Orvo::Core
