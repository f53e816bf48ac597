#pragma once

#include "engine/objects/Transform.h"

namespace Engine {

// Converts angles in degrees to a rotation, which is applied about z, then x, then y.
Quaternion FromEuler(const Vector3& degrees);
Vector3 ToEuler(const Quaternion& rotation);  // each from 0 to 360

// Returns the rotation that looks along forward and keeps up as vertical as possible. If the length of forward is 0, returns the identity.
Quaternion LookRotation(const Vector3& forward, const Vector3& up = {0, 1, 0});

}  // namespace Engine
