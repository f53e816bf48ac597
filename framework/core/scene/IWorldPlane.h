#pragma once

#include "engine/math/Vector.h"

namespace Entities::Utils {

// Converts screen positions to points on the ground of the level.
class IWorldPlane {
public:
    virtual ~IWorldPlane() = default;
    virtual Engine::Vector3 ScreenToWorld(float x, float y) const = 0;
};

}  // namespace Entities::Utils
