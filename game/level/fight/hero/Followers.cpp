/*
 * Places objects relative to others in the late frame: one at a fixed offset, a gun at a hand, and
 * a drone beside the hero. The first two take over the target's movement at once, while the drone
 * keeps its own smoothed position and velocity between frames. All of them measure an offset or
 * grip from where the objects are at the start, so their placement at that moment matters.
 */
#include "game/level/fight/hero/Followers.h"

#include "engine/math/Angles.h"
#include "engine/math/SmoothDamp.h"
#include "engine/types/Type.h"
#include "game/level/fight/hero/HeroUnit.h"
#include "game/level/fight/hero/HeroUnitHorizontalMovement.h"
#include "game/level/fight/pace/Clock.h"

namespace Entities::Level {

using Engine::Vector3;

void FollowTargetPosition::Follow(Engine::Transform* target) {
    _target = target;
    // The offset is in world space, so it doesn't turn with the target.
    _offset = target ? GetTransform().Position() - target->Position() : Vector3(0);
}

void FollowTargetPosition::OnLateFrame() {
    if (_target) GetTransform().SetPosition(_target->Position() + _offset);
}

void GunSocketFollower::OnCreate() {
    if (!_gun) _gun = &GetTransform();
    auto* hero = GetObject().GetComponentInParent<HeroUnit>(true);
    if (hero) hero->ReloadingSignal.AddListener({this, &GunSocketFollower::OnReloadingChanged});
    // Measured once, so the gun and the hand must already be in their intended pose here.
    if (_socket) _grip = CurrentGrip();
}

GunSocketFollower::Grip GunSocketFollower::CurrentGrip() const {
    return {_socket->InverseTransformPoint(_gun->Position()), glm::inverse(_socket->Rotation()) * _gun->Rotation()};
}

void GunSocketFollower::OnReloadingChanged(bool isReloading) {
    // A start is ignored while disabled, but an end still passes, because OnDisable uses it to
    // release the gun.
    if (isReloading && !IsActiveAndEnabled()) return;
    // The exchange stores the new state and returns the old one. A repeated start therefore stops
    // here and can't overwrite the saved rotation with one from the reload.
    if (!_attachWhileReloading || !_gun || !_socket || std::exchange(_isAttached, isReloading) == isReloading) return;
    // Only the rotation needs restoring; OnLateFrame sets the position from the normal grip again.
    if (!isReloading) return _gun->SetLocalRotation(_rotationBefore);
    _rotationBefore = _gun->LocalRotation();
    // Measured anew, so the gun doesn't jump when it begins to turn with the hand.
    _attachedGrip = CurrentGrip();
}

void GunSocketFollower::OnLateFrame() {
    if (!_gun || !_socket) return;
    const Grip& grip = _isAttached ? _attachedGrip : _grip;
    _gun->SetPosition(_socket->TransformPoint(grip.position));
    if (_isAttached || _matchRotation) _gun->SetRotation(_socket->Rotation() * grip.rotation);
}

void PlayerDroneFollower::OnCreate() {
    if (_tiltTransform) _baseRotation = _tiltTransform->LocalRotation();
}

// Tried again in each late frame until there is a target. The offset measured here belongs to side
// 1; side -1 mirrors its x.
bool PlayerDroneFollower::Link() {
    auto* hero = _target ? nullptr : HeroUnitHorizontalMovement::Find();
    if (hero) _target = hero->MovedTransform();
    if (!_target) return false;
    _anchor = _target->Position();
    _position = GetTransform().Position();
    _offset = _position - _anchor;
    return true;
}

void PlayerDroneFollower::OnLateFrame() {
    if (!_isLinked) _isLinked = Link();
    // If the target becomes null after linking, the drone stays where it is and doesn't look for
    // another.
    if (!_isLinked || !_target) return;
    float deltaTime = FrameSeconds();
    if (deltaTime <= 0) return;
    Vector3 target = _target->Position();
    if (ShouldSwapSide(target)) _side = -_side;
    MoveTowards(target, deltaTime);
    if (_tiltTransform) Tilt(deltaTime);
}

// The field is centred on x = 0. With an offset of 2, side 1 and the target at x = 5, this side
// gives 7, which is beyond the edge of 6.7, and the other gives 3, so the drone swaps.
bool PlayerDroneFollower::ShouldSwapSide(const Vector3& target) const {
    float distanceThisSide = std::abs(target.x + _offset.x * _side);
    float distanceOtherSide = std::abs(target.x - _offset.x * _side);
    if (distanceThisSide > _edgeX && distanceOtherSide < distanceThisSide) return true;
    float towardsDrone = _offset.x >= 0 ? _side : -_side;
    // Also swaps when the target has passed the drone: with the drone at x = 2 on the right and a
    // distance of 1, from x = 3 on. The other side must lie within the edge, or the first rule
    // could send the drone straight back.
    return _passDistance > 0 && distanceOtherSide <= _edgeX && towardsDrone * (target.x - _position.x) >= _passDistance;
}

void PlayerDroneFollower::MoveTowards(const Vector3& target, float deltaTime) {
    constexpr float Unlimited = std::numeric_limits<float>::infinity();
    Vector3 offset = target - _anchor;
    float distance = glm::length(offset);
    // Pulls the anchor along only by the excess: at a distance of 0.8 and a dead zone of 0.5 it
    // moves 0.3.
    if (distance > _deadZone) _anchor += offset * ((distance - _deadZone) / distance);
    _sideBlend = Engine::SmoothDamp(_sideBlend, _side, _sideVelocity, _sideSmoothTime, Unlimited, deltaTime);
    Vector3 restPosition = _anchor + Vector3(_sideBlend * _offset.x, _offset.y, _offset.z);
    // Also updates the velocity that Tilt reads, so this must run before Tilt. A maximum speed of
    // 0 or less means no limit.
    _position = Engine::SmoothDamp(_position, restPosition, _velocity, _smoothTime, _maxSpeed > 0 ? _maxSpeed : Unlimited, deltaTime);
    GetTransform().SetPosition(_position);
}

void PlayerDroneFollower::Tilt(float deltaTime) {
    Vector3 velocity = glm::length(_velocity) < _idleSpeed ? Vector3(0) : _velocity;
    if (const Engine::Transform* parent = _tiltTransform->Parent()) velocity = glm::inverse(parent->Rotation()) * velocity;
    // Now the velocity is in the axes of the untilted pose, which the angles below are added to.
    velocity = glm::inverse(_baseRotation) * velocity;
    auto angle = [](float speed, float perSpeed, float maxAngle) { return std::clamp(speed * perSpeed, -std::abs(maxAngle), std::abs(maxAngle)); };
    // Sideways speed 3 at 4 degrees per unit gives 12, so the yaw is 12 and the roll is limited to
    // -10.
    Vector3 goal(angle(velocity.z, _pitchPerSpeed, _maxPitch), angle(velocity.x, _yawPerSpeed, _maxYaw), angle(-velocity.x, _tiltPerSpeed, _maxTilt));
    _tilt = Engine::SmoothDamp(_tilt, goal, _tiltVelocity, _tiltSmoothTime, std::numeric_limits<float>::infinity(), deltaTime);
    _tiltTransform->SetLocalRotation(_baseRotation * Engine::FromEuler(_tilt));
}

void GunSocketFollower::Describe(Engine::TypeBuilder<GunSocketFollower>& type) {
    type.Field<&GunSocketFollower::_socket>().Needed();
    type.Fields<&GunSocketFollower::_gun, &GunSocketFollower::_matchRotation, &GunSocketFollower::_attachWhileReloading>();
}
static const Engine::Described<FollowTargetPosition> described;

void PlayerDroneFollower::Describe(Engine::TypeBuilder<PlayerDroneFollower>& type) {
    using Self = PlayerDroneFollower;
    type.Fields<&Self::_target, &Self::_smoothTime, &Self::_maxSpeed, &Self::_deadZone, &Self::_edgeX, &Self::_passDistance, &Self::_sideSmoothTime,
                &Self::_tiltTransform, &Self::_tiltPerSpeed, &Self::_maxTilt, &Self::_pitchPerSpeed, &Self::_maxPitch, &Self::_yawPerSpeed,
                &Self::_maxYaw, &Self::_tiltSmoothTime, &Self::_idleSpeed>();
}

}  // namespace Entities::Level
