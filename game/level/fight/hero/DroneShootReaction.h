#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "engine/objects/Ref.h"
#include "engine/objects/Transform.h"

namespace Entities::Level {

class AAttachmentController;

// A value that swings back to 0 after each impulse.
template <class T>
struct Spring {
    T Value{};
    T Velocity{};

    void Tick(float stiffness, float damping, float deltaTime) {
        Velocity = (Velocity - Value * (stiffness * deltaTime)) * std::max(0.0f, 1 - damping * deltaTime);
        Value += Velocity * deltaTime;
    }
    void Kick(const T& impulse) { Velocity += impulse; }
    void Reset() { *this = {}; }
    bool IsAtRest(float epsilon) const { return Length(Value) < epsilon && Length(Velocity) < epsilon; }

private:
    static float Length(float value) { return std::abs(value); }
    static float Length(const Engine::Vector3& value) { return glm::length(value); }
};
using DampedSpring = Spring<float>;
using DampedSpring3 = Spring<Engine::Vector3>;

// Pushes a drone back with every shot of its weapons, and turns it towards their targets.
class DroneShootReaction : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DroneShootReaction>& type);

protected:
    void OnEnable() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDisable() override;
    int ExecutionOrder() const override { return -50; }

private:
    void FindWeapons();
    void OnWeaponAnimation(const std::string& key);
    float FindTargetYaw() const;
    bool IsAtRest() const;
    void ResetSprings();
    void ShowRestPose();
    void Show();

    Engine::Ref<Engine::Transform> _reactionTransform;   // the part that shots push and turn; no other code may move it
    Engine::Ref<Engine::Transform> _directionReference;  // its x axis points to the right, its z axis towards the enemies
    // Speed that each shot adds: world units per second for the position, degrees per second for the angle.
    Engine::Vector3 _positionKick{0, -2, -4.5f};
    float _pitchKick = 180;
    float _squashKick = 1.3f;
    float _kickVariation = 0.25f;
    float _aimYawWeight = 0.6f;
    float _maxAimYaw = 30;
    float _aimYawSmoothTime = 0.25f;
    float _stiffness = 90;
    float _damping = 8;
    float _rescanInterval = 1;

    std::vector<Engine::Ref<AAttachmentController>> _weapons;
    Engine::Subscriptions _whileEnabled;
    double _nextScan = 0;
    DampedSpring3 _position{{0, 0, 0}, {0, 0, 0}};
    DampedSpring _pitch;
    DampedSpring _squash;
    float _aimYaw = 0, _aimYawVelocity = 0;
    Engine::Vector3 _restPosition{0, 0, 0};
    Engine::Quaternion _restRotation{1, 0, 0, 0};
    Engine::Vector3 _restScale{1, 1, 1};
    bool _isMoved = false;
};

}  // namespace Entities::Level
