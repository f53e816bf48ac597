/*
 * Turns a part about the upright axis towards a goal, smoothly and by the shorter way. Towards can
 * give the goal; Step moves the part by one frame and keeps its speed in Speed for the next call.
 */
#include "game/level/attachments/Turning.h"

#include "engine/Time.h"
#include "engine/math/Angles.h"
#include "engine/math/SmoothDamp.h"

namespace Entities::Level {

float Turning::YawOf(const Engine::Quaternion& rotation) { return Engine::ToEuler(rotation).y; }

float Turning::Difference(float fromYaw, float toYaw) {
    // fmod keeps the sign, so the result must be brought above -180 and up to 180: from 350 to 10
    // it is -340, which becomes 20.
    float difference = std::fmod(toYaw - fromYaw, 360.0f);
    return difference > 180 ? difference - 360 : difference <= -180 ? difference + 360 : difference;
}

Engine::Quaternion Turning::Towards(const Engine::Vector3& from, const Engine::Vector3& to) {
    return Engine::LookRotation({to.x - from.x, 0, to.z - from.z});
}

void Turning::Step(Engine::Transform& part, const Engine::Quaternion& goal, Speed& speed) {
    if (speed.durationPer180Degrees <= 0) {
        speed.current = 0;
        return part.SetRotation(goal);
    }
    float yaw = YawOf(part.Rotation());
    // The target may pass 360, so that the part doesn't turn the long way round: from 350 to 10 it
    // is 370. A duration of 1 allows at most 180 degrees per second.
    float next = Engine::SmoothDamp(yaw, yaw + Difference(yaw, YawOf(goal)), speed.current, speed.accelerationDuration, 180 / speed.durationPer180Degrees,
                                    static_cast<float>(Engine::Time::Delta()));
    part.SetRotation(Engine::FromEuler({0, next, 0}));
}

}  // namespace Entities::Level
