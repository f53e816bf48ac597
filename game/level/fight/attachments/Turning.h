#pragma once

#include "engine/objects/Transform.h"

namespace Entities::Level {

// Functions for the rotation of weapons. Most weapons only turn about the vertical axis.
namespace Turning {

// Returns the angle about the vertical axis in degrees, from 0 to 360.
float YawOf(const Engine::Quaternion& rotation);
// Returns the shortest turn from one angle to the other, from -180 to 180 degrees.
float Difference(float fromYaw, float toYaw);
Engine::Quaternion Towards(const Engine::Vector3& from, const Engine::Vector3& to);
// Returns the angle in degrees between two rotations about any axis.
float AngleBetween(const Engine::Quaternion& from, const Engine::Quaternion& to);
// Returns the rotation that results if from turns by at most maxDegrees towards to.
Engine::Quaternion Limited(const Engine::Quaternion& from, const Engine::Quaternion& to, float maxDegrees);

// Returns the current angle in degrees of a beam that swings from side to side over range degrees. passes is the number of swings, progress the
// elapsed fraction of the time (0 to 1).
float SweepAngle(float range, int passes, float progress);

// The settings and the current speed of a turning part.
struct Speed {
    float durationPer180Degrees = 1;
    float accelerationDuration = 0.1f;
    float current = 0;
};
void Step(Engine::Transform& part, const Engine::Quaternion& goal, Speed& speed);

}  // namespace Turning

}  // namespace Entities::Level
