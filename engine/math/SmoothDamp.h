#pragma once

#include "engine/math/Vector.h"

namespace Engine {

// Moves a value towards its target like a damped spring, without overshooting. After smoothTime seconds, it has covered about 60% of the distance.
// The caller stores the velocity between the calls.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime);
Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, float smoothTime, float maxSpeed, float deltaTime);

}  // namespace Engine
