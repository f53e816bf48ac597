#pragma once

#include "engine/objects/Transform.h"
#include "framework/core/events/SafeSignal.h"

namespace Orvo::Core {

// Reports in the late update of each frame whether the object's world transform has changed.
class TransformChangeMonitor : public Engine::Component {
public:
    Utils::SafeSignal<Engine::Transform&> TransformChanged;

protected:
    void OnLateFrame() override;

private:
    std::uint64_t _lastChangeCount = 0;
};

}  // namespace Orvo::Core
