#pragma once

#include "engine/objects/Component.h"

namespace Engine {

// Sends pointer events to objects with colliders that its camera sees, if no UI element is above them. Must be on the object of the camera.
class WorldRaycaster : public Component {
public:
    static void Describe(TypeBuilder<WorldRaycaster>& type);

    std::uint32_t EventMask = ~0u;  // the layers whose objects can be touched
    bool IsolatesLayers = false;    // turns off physical collisions for these layers, because they are only used for touches

    // Returns the nearest object at a screen position, or null.
    static StageObject* HitAt(const Vector2& position);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Engine
