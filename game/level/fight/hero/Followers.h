#pragma once

#include "engine/objects/Ref.h"
#include "engine/objects/Transform.h"

namespace Entities::Level {

// Follows a target, and keeps the distance at which it started.
class FollowTargetPosition : public Engine::Component {
public:
    void Follow(Engine::Transform* target);

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Transform> _target;
    Engine::Vector3 _offset{0, 0, 0};
};

// Keeps the gun at the hero's hand. While the hero reloads, it also turns with the hand.
class GunSocketFollower : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GunSocketFollower>& type);

protected:
    void OnCreate() override;
    void OnDisable() override { OnReloadingChanged(false); }
    void OnLateFrame() override;

private:
    // Position and rotation of the gun relative to the hand.
    struct Grip {
        Engine::Vector3 position{0, 0, 0};
        Engine::Quaternion rotation{1, 0, 0, 0};
    };
    Grip CurrentGrip() const;
    void OnReloadingChanged(bool isReloading);

    Engine::Ref<Engine::Transform> _gun;
    Engine::Ref<Engine::Transform> _socket;
    bool _matchRotation = false;
    bool _attachWhileReloading = true;

    Grip _grip;
    Grip _attachedGrip;
    bool _isAttached = false;
    Engine::Quaternion _rotationBefore{1, 0, 0, 0};
};

// A drone that follows the hero at one side. It changes sides near the edge of the field, and tilts while it flies.
class PlayerDroneFollower : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlayerDroneFollower>& type);

protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    bool Link();
    bool ShouldSwapSide(const Engine::Vector3& target) const;
    void MoveTowards(const Engine::Vector3& target, float deltaTime);
    void Tilt(float deltaTime);

    Engine::Ref<Engine::Transform> _target;  // the object to follow; if null, the hero
    float _smoothTime = 0.6f;
    float _maxSpeed = 3;
    float _deadZone = 0.5f;  // distance in world units that the target can move before the drone follows
    float _edgeX = 6.7f;
    float _passDistance = 1;  // distance by which the target must pass the drone before it changes sides
    float _sideSmoothTime = 1.2f;
    Engine::Ref<Engine::Transform> _tiltTransform;
    // Tilt in degrees for each world unit per second of speed, and the greatest tilt in degrees.
    float _tiltPerSpeed = 4, _maxTilt = 10;
    float _pitchPerSpeed = 2.5f, _maxPitch = 8;
    float _yawPerSpeed = 4, _maxYaw = 20;
    float _tiltSmoothTime = 0.15f;
    float _idleSpeed = 0.05f;

    bool _isLinked = false;
    Engine::Vector3 _offset{0, 0, 0};
    Engine::Vector3 _anchor{0, 0, 0};
    Engine::Vector3 _position{0, 0, 0};
    Engine::Vector3 _velocity{0, 0, 0};
    float _side = 1;
    float _sideBlend = 1, _sideVelocity = 0;
    Engine::Quaternion _baseRotation{1, 0, 0, 0};
    Engine::Vector3 _tilt{0, 0, 0};
    Engine::Vector3 _tiltVelocity{0, 0, 0};
};

}  // namespace Entities::Level
