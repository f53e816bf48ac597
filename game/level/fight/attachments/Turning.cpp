/*
 * Does the angle arithmetic for turning weapons: shortest turns, limited turns, smoothed turns and
 * sweeps. Only Step changes anything, namely the part and its stored speed.
 */
#include "game/level/fight/attachments/Turning.h"

#include "engine/math/Angles.h"
#include "engine/math/SmoothDamp.h"
#include "game/level/fight/pace/Clock.h"

namespace Entities::Level {

float Turning::YawOf(const Engine::Quaternion& rotation) { return Engine::ToEuler(rotation).y; }

float Turning::Difference(float fromYaw, float toYaw) {
    // fmod keeps the sign, so the result is brought into range afterwards: from 350 to 10 gives
    // -340, then 20.
    float difference = std::fmod(toYaw - fromYaw, 360.0f);
    return difference > 180 ? difference - 360 : difference <= -180 ? difference + 360 : difference;
}

Engine::Quaternion Turning::Towards(const Engine::Vector3& from, const Engine::Vector3& to) {
    return Engine::LookRotation({to.x - from.x, 0, to.z - from.z});
}

float Turning::AngleBetween(const Engine::Quaternion& from, const Engine::Quaternion& to) {
    // A quaternion and its negative are the same rotation, hence abs. min keeps rounding errors
    // out of acos.
    return glm::degrees(2 * std::acos(std::min(std::abs(glm::dot(from, to)), 1.0f)));
}

Engine::Quaternion Turning::Limited(const Engine::Quaternion& from, const Engine::Quaternion& to, float maxDegrees) {
    float angle = AngleBetween(from, to);
    return angle <= maxDegrees || angle < 1e-3f ? to : glm::slerp(from, to, maxDegrees / angle);
}

void Turning::Step(Engine::Transform& part, const Engine::Quaternion& goal, Speed& speed) {
    if (speed.durationPer180Degrees <= 0) {
        speed.current = 0;
        return part.SetRotation(goal);
    }
    float yaw = YawOf(part.Rotation());
    // Aims at the yaw plus the shortest turn, so that 350 to 10 runs via 370 and not backwards.
    float nextYaw = Engine::SmoothDamp(yaw, yaw + Difference(yaw, YawOf(goal)), speed.current, speed.accelerationDuration,
                                       180 / speed.durationPer180Degrees, FrameSeconds());
    part.SetRotation(Engine::FromEuler({0, nextYaw, 0}));
}

float Turning::SweepAngle(float range, int passes, float progress) {
    float passCount = static_cast<float>(std::max(passes, 1));
    float distance = std::clamp(progress, 0.0f, 1.0f) * passCount;
    // At progress 1 the last pass still counts. With range 60 and 2 passes, progress 0, 0.5 and 1
    // give -30, 30 and -30.
    float pass = std::min(std::floor(distance), passCount - 1);
    float angle = range * (distance - pass - 0.5f);
    return static_cast<int>(pass) % 2 == 0 ? angle : -angle;
}

}  // namespace Entities::Level
