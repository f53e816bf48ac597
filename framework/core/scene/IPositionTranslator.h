#pragma once

#include "engine/objects/Transform.h"

namespace Orvo::Utils {

// Converts positions between the world and the screen. Viewport positions range from (0, 0) to (1, 1).
class IPositionTranslator {
public:
    using Vector3 = Engine::Vector3;

    virtual ~IPositionTranslator() = default;
    virtual Vector3 WorldToViewport(const Vector3& point) const = 0;
    virtual Vector3 ViewportToWorld(const Vector3& point) const = 0;
    virtual Vector3 WorldToScreen(const Vector3& point) const = 0;
    virtual Vector3 ScreenToWorld(const Vector3& point) const = 0;
};

class APositionTranslator : public Engine::Component, public IPositionTranslator {};

}  // namespace Orvo::Utils
