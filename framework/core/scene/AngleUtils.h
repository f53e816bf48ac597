#pragma once

#include "engine/math/Vector.h"

namespace Entities::Utils {

// Directions in the plane, in degrees counter-clockwise from the x axis.
class AngleUtils {
public:
    // 1 when the first lies counter-clockwise of the second by the shorter way, or opposite to it; -1 when clockwise.
    static int Compare(float angle1, float angle2);

    static Engine::Vector2 GetVectorFromAngle(float rotation);
    static Engine::Vector3 GetVectorFromAngle3D_XY(float rotation);
    static Engine::Vector3 GetVectorFromAngle3D_XZ(float rotation);
};

}  // namespace Entities::Utils
