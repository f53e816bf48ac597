#include "engine/math/Angles.h"

namespace Engine {

// Avoids the calculation for axes without a turn, because most rotations have only one axis.
static Quaternion TurnAbout(const Vector3& axis, float radians) { return radians == 0 ? Quaternion(1, 0, 0, 0) : glm::angleAxis(radians, axis); }

Quaternion FromEuler(const Vector3& degrees) {
    Vector3 radians = glm::radians(degrees);
    return TurnAbout({0, 1, 0}, radians.y) * TurnAbout({1, 0, 0}, radians.x) * TurnAbout({0, 0, 1}, radians.z);
}

Vector3 ToEuler(const Quaternion& rotation) {
    glm::mat3 m = glm::mat3_cast(rotation);
    float sinX = std::clamp(-m[2][1], -1.0f, 1.0f);
    Vector3 radians(std::asin(sinX), 0, 0);
    if (std::abs(sinX) < 0.99999f) {
        radians.y = std::atan2(m[2][0], m[2][2]);
        radians.z = std::atan2(m[0][1], m[1][1]);
    } else {
        radians.y = std::atan2(-m[0][2], m[0][0]);  // when looking straight up or down, z and y turn about the same axis, so z is 0
    }
    Vector3 degrees = glm::degrees(radians);
    for (int i = 0; i < 3; ++i) {
        if (degrees[i] < 0) degrees[i] += 360;
    }
    return degrees;
}

Quaternion LookRotation(const Vector3& forward, const Vector3& up) {
    float length = glm::length(forward);
    if (length <= 1e-5f) return {1, 0, 0, 0};
    Vector3 z = forward / length;
    Vector3 x = glm::cross(up, z);
    float side = glm::length(x);
    if (side <= 1e-5f) {
        x = std::abs(z.y) > 0.5f ? Vector3(1, 0, 0) : Vector3(0, 1, 0);
        x = glm::normalize(x - z * glm::dot(x, z));
    } else {
        x /= side;
    }
    return glm::quat_cast(glm::mat3(x, glm::cross(z, x), z));
}

}  // namespace Engine
