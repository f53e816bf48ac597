/*
 * Computes the yaw from the weapon's position to the point where a shot would meet the moving
 * target, and turns the weapon or its part there.
 */
#include "game/level/fight/attachments/Aim.h"

#include "game/level/fight/targeting/CombatUtility.h"

namespace Entities::Level {

void Aim::Initialize(Engine::Transform& weapon, Engine::Transform* part, const Turning::Speed& speed) {
    _weapon = &weapon;
    _turningPart = part;
    _turning = speed;
}

Engine::Quaternion Aim::RotationToTarget() const {
    Engine::Vector3 root = _weapon->Position();
    return Turning::Towards(root, CombatUtility::GetInterceptPosition(*_target, root, _shotSpeed.CurrentValue()));
}

float Aim::RemainingAngle() const { return std::abs(Turning::Difference(Turning::YawOf(Part().Rotation()), Turning::YawOf(_goal))); }

float Aim::BeginTurn() {
    _goal = RotationToTarget();
    // With 0.4 s per 180 degrees and 0.1 s of acceleration, a turn of 90 degrees gives 0.2 + 0.1 =
    // 0.3 s.
    return RemainingAngle() / 180 * _turning.durationPer180Degrees + _turning.accelerationDuration;
}

void Aim::Turn() {
    _goal = RotationToTarget();
    Turning::Step(Part(), _goal, _turning);
}

}  // namespace Entities::Level
