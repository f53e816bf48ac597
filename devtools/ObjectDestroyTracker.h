#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Debugging {

// Add this component to an object to find out what destroys it: set a breakpoint in OnDestroy.
class ObjectDestroyTracker : public Engine::Component {
protected:
    void OnDestroy() override;
};

}  // namespace Orvo::Debugging
