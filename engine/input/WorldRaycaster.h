#pragma once

#include "engine/objects/Component.h"
#include "engine/types/TypeFwd.h"

namespace Engine {

// Lets fingers reach what its camera sees: objects with colliders get the events of a pointer wherever no element of the
// interface lies over them. It stands beside the camera.
class WorldRaycaster : public Component {
public:
    static void Describe(TypeBuilder<WorldRaycaster>& type);

    std::uint32_t EventMask = ~0u;  // the layers that it looks at
    bool IsolatesLayers = false;    // they are for fingers alone: no body ever touches what is on them

    // Returns the nearest object at a screen position, or null.
    static StageObject* HitAt(const Vector2& position);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Engine
