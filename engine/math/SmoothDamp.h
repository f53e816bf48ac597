#pragma once

#include "engine/math/Vector.h"

namespace Engine {

// Follows a target like a damped spring: quickly from afar, gently near it and never beyond, there after about the smooth
// time. The caller keeps the velocity from one call to the next.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime);
Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, float smoothTime, float maxSpeed, float deltaTime);

}  // namespace Engine
