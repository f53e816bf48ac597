#pragma once

#include "engine/math/Vector.h"

namespace Entities::Utils {

// The ground of a level, as far as it is asked where a point of the screen lies on it.
class IWorldPlane {
public:
    virtual ~IWorldPlane() = default;
    virtual Engine::Vector3 ScreenToWorld(float x, float y) const = 0;
};

}  // namespace Entities::Utils
