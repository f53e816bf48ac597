#pragma once

#include "engine/objects/Ref.h"
#include "engine/objects/Transform.h"
#include "engine/types/TypeFwd.h"

namespace Entities::Level {

class HeroUnit;

// Stays as far from something as it was when it began to follow.
class FollowTargetPosition : public Engine::Component {
public:
    void Follow(Engine::Transform* target);

protected:
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::Transform> _target;
    Engine::Vector3 _offset{0, 0, 0};
};

// Keeps the hero's gun at his hand, and firmly in it while he reloads.
class GunSocketFollower : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GunSocketFollower>& type);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    // The gun as seen from the hand.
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

    Engine::Ref<HeroUnit> _heroUnit;
    Grip _grip;
    Grip _attachedGrip;
    bool _isAttached = false;
    Engine::Quaternion _rotationBefore{1, 0, 0, 0};
};

// A drone that trails the hero on one side, changes sides near the edge of the field, and banks as it flies.
class PlayerDroneFollower : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlayerDroneFollower>& type);

protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    bool Link();
    bool ShouldSwapSide(const Engine::Vector3& target) const;
    void Follow(const Engine::Vector3& target, float deltaTime);
    void Tilt(float deltaTime);

    Engine::Ref<Engine::Transform> _target;  // the hero, if none is named
    float _smoothTime = 0.6f;
    float _maxSpeed = 3;
    float _deadZone = 0.5f;  // how far the target may go before the drone moves
    float _edgeX = 6.7f;
    float _passDistance = 1;  // how far the target walks past the drone before it changes sides
    float _sideSmoothTime = 1.2f;
    Engine::Ref<Engine::Transform> _tiltTransform;
    // Degrees for each unit of speed, and the most of them.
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
