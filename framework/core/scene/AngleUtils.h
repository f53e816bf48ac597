#pragma once

#include "engine/math/Vector.h"

namespace Entities::Utils {

// Functions for directions in a plane, in degrees counter-clockwise from the x axis.
namespace AngleUtils {

// Returns 1 if the shortest turn from angle2 to angle1 is counter-clockwise or half a turn, -1 if it is clockwise, and 0 if they are equal.
int Compare(float angle1, float angle2);

Engine::Vector2 GetVectorFromAngle(float rotation);
Engine::Vector3 GetVectorFromAngle3D_XY(float rotation);
Engine::Vector3 GetVectorFromAngle3D_XZ(float rotation);

}  // namespace AngleUtils

}  // namespace Entities::Utils
