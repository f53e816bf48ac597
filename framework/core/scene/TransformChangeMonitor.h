#pragma once

#include "engine/objects/Transform.h"
#include "framework/core/events/SafeSignal.h"

namespace Orvo::Core {

// Tells at the end of a frame's updates that its object's place in the world has changed.
class TransformChangeMonitor : public Engine::Component {
public:
    Utils::SafeSignal<Engine::Transform&> TransformChanged;

protected:
    void OnLateFrame() override;

private:
    std::uint64_t _seen = 0;
};

}  // namespace Orvo::Core
