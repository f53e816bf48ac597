#pragma once

#include "engine/objects/Transform.h"

namespace Entities::Level {

// How weapons turn, which they do about their upright axis only, and what they shoot.
struct Turning {
    // In degrees, from 0 to 360.
    static float YawOf(const Engine::Quaternion& rotation);
    // The shortest way from one to the other.
    static float Difference(float fromYaw, float toYaw);
    static Engine::Quaternion Towards(const Engine::Vector3& from, const Engine::Vector3& to);
    // In degrees, about whichever axis.
    static float AngleBetween(const Engine::Quaternion& from, const Engine::Quaternion& to);
    // Ends at the goal, or so many degrees nearer to it.
    static Engine::Quaternion Limited(const Engine::Quaternion& from, const Engine::Quaternion& to, float maxDegrees);

    // Where a beam looks that sweeps over so many degrees, some times to and fro, from 0 to 1 of its time.
    static float SweepAngle(float range, int passes, float progress);

    // How fast a part is turning, from one frame to the next.
    struct Speed {
        float durationPer180Degrees = 1;
        float accelerationDuration = 0.1f;
        float current = 0;
    };
    static void Step(Engine::Transform& part, const Engine::Quaternion& goal, Speed& speed);
};

}  // namespace Entities::Level
