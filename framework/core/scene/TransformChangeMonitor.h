#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/Transform.h"

namespace Orvo::Core {

// Tells at the end of a frame's updates that its object's place in the world has changed.
class TransformChangeMonitor : public Engine::Component {
public:
    Engine::Signal<Engine::Transform&> TransformChanged;

protected:
    void OnLateFrame() override;

private:
    std::uint64_t _seen = 0;
};

}  // namespace Orvo::Core
