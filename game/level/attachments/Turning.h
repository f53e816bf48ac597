#pragma once

#include "engine/objects/Transform.h"

namespace Entities::Level {

// Weapons turn about their upright axis only.
struct Turning {
    // In degrees, from 0 to 360.
    static float YawOf(const Engine::Quaternion& rotation);
    // The shortest way from one to the other.
    static float Difference(float fromYaw, float toYaw);
    static Engine::Quaternion Towards(const Engine::Vector3& from, const Engine::Vector3& to);

    // How fast a part is turning, from one frame to the next.
    struct Speed {
        float durationPer180Degrees = 1;
        float accelerationDuration = 0.1f;
        float current = 0;
    };
    static void Step(Engine::Transform& part, const Engine::Quaternion& goal, Speed& speed);
};

}  // namespace Entities::Level
