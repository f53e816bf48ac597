/*
 * Adds recoil and aiming to the pose of a drone. A shot only adds speed to three springs; OnFrame
 * advances them together with the smoothed yaw, and OnLateFrame writes the result. The pose is
 * computed from the recorded rest pose and not from the last frame, so errors don't add up. Once
 * all movement has almost stopped, the exact rest pose is restored and the transform is left alone
 * until something moves again.
 */
#include "game/level/fight/hero/DroneShootReaction.h"

#include "engine/Time.h"
#include "engine/math/Random.h"
#include "engine/math/SmoothDamp.h"
#include "engine/types/Type.h"
#include "game/level/fight/attachments/RangedWeaponController.h"
#include "game/level/fight/pace/Clock.h"

namespace Entities::Level {

using Engine::Vector3;

void DroneShootReaction::OnEnable() {
    if (!_reactionTransform) _reactionTransform = &GetTransform();
    if (!_directionReference) _directionReference = &GetTransform();
    // The rest pose is read at each enabling. This works because OnDisable restores a moved
    // transform first; otherwise a pose in the middle of a kick would become the new rest pose.
    _restPosition = _reactionTransform->LocalPosition();
    _restRotation = _reactionTransform->LocalRotation();
    _restScale = _reactionTransform->LocalScale();
    _nextScan = 0;
}

void DroneShootReaction::OnDisable() {
    // The subscriptions and the list must be cleared together. FindWeapons subscribes to weapons
    // that aren't in the list, so a subscription that stayed would make each later shot kick
    // twice.
    _whileEnabled.End();
    _weapons.clear();
    ResetSprings();
    if (_isMoved) ShowRestPose();
}

// Subscribes to the shots of all weapons below this object. Called repeatedly, because weapons can be added and removed later.
void DroneShootReaction::FindWeapons() {
    std::erase_if(_weapons, [](const auto& weapon) { return !weapon; });
    GetObject().ForEachInChildren<AAttachmentController>(true, [this](AAttachmentController& weapon) {
        if (Engine::Holds(_weapons, &weapon)) return;
        _whileEnabled.Listen(weapon.AnimationSignal(), {this, &DroneShootReaction::OnWeaponAnimation});
        _weapons.emplace_back(&weapon);
    });
}

void DroneShootReaction::OnWeaponAnimation(const std::string& key) {
    if (key != "Shoot") return;
    // With a variation of 0.25, the strength lies between 0.75 and 1.25. All three springs share
    // it, so the parts of one kick stay in proportion.
    float strength = 1 + Engine::Random::Range(-_kickVariation, _kickVariation);
    _position.Kick(_positionKick * strength);
    _pitch.Kick(_pitchKick * strength);
    _squash.Kick(_squashKick * strength);
}

void DroneShootReaction::OnFrame() {
    if (Engine::Time::Now() >= _nextScan) {
        _nextScan = Engine::Time::Now() + _rescanInterval;
        FindWeapons();
    }
    float deltaTime = FrameSeconds();
    if (deltaTime <= 0) return;
    _position.Tick(_stiffness, _damping, deltaTime);
    _pitch.Tick(_stiffness, _damping, deltaTime);
    _squash.Tick(_stiffness, _damping, deltaTime);
    // Turns in the shorter direction.
    float distance = std::remainder(FindTargetYaw() - _aimYaw, 360.0f);
    _aimYaw = Engine::SmoothDamp(_aimYaw, _aimYaw + distance, _aimYawVelocity, _aimYawSmoothTime, std::numeric_limits<float>::infinity(), deltaTime);
}

// Adds up horizontal directions of length 1, so near and far targets count the same. Targets on
// opposite sides cancel out, which gives 0, as does having no living target.
float DroneShootReaction::FindTargetYaw() const {
    constexpr float Shortest = 0.0001f;
    if (_aimYawWeight <= 0) return 0;
    Vector3 sum(0), position = GetTransform().Position();
    for (const auto& weapon : _weapons) {
        auto* ranged = Engine::As<RangedWeaponController>(weapon.Get());
        IUnit* target = ranged ? ranged->Target() : nullptr;
        if (!target || !target->IsAlive()) continue;
        Vector3 offset = target->Position() - position;
        offset.y = 0;
        if (glm::dot(offset, offset) > Shortest) sum += glm::normalize(offset);
    }
    if (glm::dot(sum, sum) <= Shortest) return 0;
    Vector3 forward = _directionReference->Forward();
    // The signed angle from the forward direction to the sum, where the lengths cancel out.
    // Forward along z and a sum along x give +90 degrees; a weight of 0.6 makes that 54, and the
    // limit cuts it to 30.
    float yaw = glm::degrees(std::atan2(sum.x * forward.z - sum.z * forward.x, sum.x * forward.x + sum.z * forward.z));
    return std::clamp(yaw * _aimYawWeight, -_maxAimYaw, _maxAimYaw);
}

bool DroneShootReaction::IsAtRest() const {
    return _position.IsAtRest(0.001f) && _pitch.IsAtRest(0.03f) && _squash.IsAtRest(0.01f) && std::abs(_aimYaw) < 0.01f &&
           std::abs(_aimYawVelocity) < 0.01f;
}

void DroneShootReaction::ResetSprings() {
    _position = {{0, 0, 0}, {0, 0, 0}};
    _pitch.Reset();
    _squash.Reset();
    _aimYaw = _aimYawVelocity = 0;
}

void DroneShootReaction::OnLateFrame() {
    if (!_reactionTransform || !_directionReference) return;
    if (!IsAtRest()) return Show();
    if (!_isMoved) return;
    ResetSprings();
    ShowRestPose();
}

void DroneShootReaction::ShowRestPose() {
    _isMoved = false;
    if (!_reactionTransform) return;
    _reactionTransform->SetLocalPosition(_restPosition);
    _reactionTransform->SetLocalRotation(_restRotation);
    _reactionTransform->SetLocalScale(_restScale);
}

void DroneShootReaction::Show() {
    const Engine::Transform* parent = _reactionTransform->Parent();
    // Local position and rotation are relative to the parent, so the axes of the direction
    // reference are converted to the parent's space first.
    Engine::Quaternion toParent = (parent ? glm::inverse(parent->Rotation()) : Engine::Quaternion(1, 0, 0, 0)) * _directionReference->Rotation();
    // The minus sign makes a positive pitch lift the side that the z axis points to.
    Engine::Quaternion pitch = glm::angleAxis(glm::radians(-_pitch.Value), toParent * Vector3(1, 0, 0));
    Engine::Quaternion yaw = glm::angleAxis(glm::radians(_aimYaw), toParent * Vector3(0, 1, 0));
    float squash = std::clamp(_squash.Value, -0.5f, 0.5f);
    _reactionTransform->SetLocalPosition(_restPosition + toParent * _position.Value);
    // Applied from right to left: the rest rotation, then yaw, then pitch.
    _reactionTransform->SetLocalRotation(pitch * yaw * _restRotation);
    // A squash of 0.4 scales the height by 0.6 and the width and depth by 1.2. The limit of 0.5
    // keeps the height factor from reaching 0.
    _reactionTransform->SetLocalScale(_restScale * Vector3(1 + squash / 2, 1 - squash, 1 + squash / 2));
    _isMoved = true;
}

void DroneShootReaction::Describe(Engine::TypeBuilder<DroneShootReaction>& type) {
    using Self = DroneShootReaction;
    type.Fields<&Self::_reactionTransform, &Self::_directionReference, &Self::_positionKick, &Self::_pitchKick, &Self::_squashKick,
                &Self::_kickVariation, &Self::_aimYawWeight, &Self::_maxAimYaw, &Self::_aimYawSmoothTime, &Self::_stiffness, &Self::_damping,
                &Self::_rescanInterval>();
}

}  // namespace Entities::Level
