#pragma once

#include "engine/objects/Transform.h"

namespace Engine {

// Turns are given in degrees about the axes and applied about z, then x, then y.
Quaternion FromEuler(const Vector3& degrees);
Vector3 ToEuler(const Quaternion& rotation);  // each from 0 to 360

// Looks along forward with up as upright as it can be; no turn at all for a direction without length.
Quaternion LookRotation(const Vector3& forward, const Vector3& up = {0, 1, 0});

}  // namespace Engine
