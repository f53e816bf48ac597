#pragma once

#include "engine/objects/Component.h"

namespace Orvo::Debugging {

// Put on an object, it is where a debugger can wait for whoever destroys that.
class ObjectDestroyTracker : public Engine::Component {
protected:
    void OnDestroy() override;
};

}  // namespace Orvo::Debugging
