/*
 * Eases a float or a vector towards a target with the closed formula of a critically damped
 * spring. One template serves both types, and the velocity carries the motion from call to call.
 */
#include "engine/math/SmoothDamp.h"

#include <cmath>

namespace Engine {

template <class Value>
static Value Damp(const Value& current, const Value& target, Value& velocity, float smoothTime, float maxSpeed, float deltaTime) {
    // Avoids the division by zero below by jumping to the target.
    if (smoothTime <= 0) {
        velocity = Value(0);
        return target;
    }
    // Limits the distance so that the speed never exceeds maxSpeed.
    Value offset = current - target;
    // With maxSpeed 10 and smoothTime 0.5, farthest is 5, so an offset of 20 shrinks to 5.
    float distance = glm::length(offset), farthest = maxSpeed * smoothTime;
    if (distance > farthest) offset *= farthest / distance;

    float stiffness = 2 / smoothTime, decay = std::exp(-stiffness * deltaTime);
    Value drift = (velocity + stiffness * offset) * deltaTime;
    Value next = current - offset + (offset + drift) * decay;
    velocity = (velocity - stiffness * drift) * decay;

    // Positive if next lies past the target: from 0 to 10, a next of 11 gives 10 * 1.
    bool isBeyond = glm::dot(target - current, next - target) > 0;
    if (!isBeyond) return next;
    velocity = Value(0);
    return target;
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float maxSpeed, float deltaTime) {
    return Damp(current, target, velocity, smoothTime, maxSpeed, deltaTime);
}

Vector3 SmoothDamp(const Vector3& current, const Vector3& target, Vector3& velocity, float smoothTime, float maxSpeed, float deltaTime) {
    return Damp(current, target, velocity, smoothTime, maxSpeed, deltaTime);
}

}  // namespace Engine
