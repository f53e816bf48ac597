#pragma once

#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"

namespace Entities::Level {

class IWeaponAttachmentWithRange;

// Brings an enemy towards the hero, as far as its weapons and designers want it to go.
class AMovementBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<AMovementBehaviourModule>& type);
    bool WaitsForDeath() const override { return false; }
    float SafeBuffer() const { return _moveDistanceFromPlayerSafeBuffer; }
    float StopRelativeDistanceFromPlayer() const { return _stopRelativeDistanceFromPlayer; }

private:
    float _moveDistanceFromPlayerSafeBuffer = 0.05f;
    float _stopRelativeDistanceFromPlayer = 0;
};

class AMovementBehaviourModuleInstance : public UnitBehaviourOf<AMovementBehaviourModule> {
public:
    void Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data) override;
    Engine::Task<> Behaviour() override;
    void OnStateEntered() override { _finalZ.reset(); }
    bool HasReachedFinalPosition() const { return !IsActive() || Controller().Position().z <= _finalZ; }
    virtual Engine::Vector3 GetPositionInTime(float seconds) const { return Controller().Position(); }

protected:
    void OnBehaviourEnabled() override;
    void OnBehaviourDisabled() override;
    virtual Engine::Vector3 GetVelocity(const Engine::Vector3& current) = 0;
    float ArenaSize() const;
    float FinalZ() const { return _finalZ.value_or(0); }

private:
    float FindFinalZ() const;

    std::optional<float> _finalZ;  // of this leg
};

class SimpleMovementBehaviourModule : public AMovementBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<SimpleMovementBehaviourModule>& type);
    std::string_view Id() const override { return "SimpleMovement"; }
    void CreateInstances(Instances& into) override;
    float AverageTravelTime() const override { return UseDynamicSpeed ? (MinTimeToReachPlayer + MaxTimeToReachPlayer) / 2 : 0; }

    bool UseDynamicSpeed = true;
    float Speed = 0;
    float MinTimeToReachPlayer = 30;  // for a whole arena, unless...
    float MaxTimeToReachPlayer = 40;
    bool TimeIsForOwnLeg = false;
    float Acceleration = 7.5f;
};

class SimpleMovementBehaviourModuleInstance : public AMovementBehaviourModuleInstance {
public:
    void Initialize(EnemyController& controller, AUnitBehaviourModule& module, AUnitControllerModuleData* data) override;
    void OnStateEntered() override;
    Engine::Vector3 GetPositionInTime(float seconds) const override;

protected:
    void OnBehaviourEnabled() override;
    Engine::Vector3 GetVelocity(const Engine::Vector3& current) override;
    virtual float GetSideVelocity(float damped, float speed) { return damped; }
    float CurrentSpeed() const;

private:
    const SimpleMovementBehaviourModule& Settings() const { return static_cast<const SimpleMovementBehaviourModule&>(Module()); }

    float _targetSpeed = 0;
    float _targetDuration = 0;
    bool _isLegSpeedKnown = false;
};

class StationaryMovementBehaviourModule : public AMovementBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<StationaryMovementBehaviourModule>& type);
    std::string_view Id() const override { return "StationaryMovement"; }
    void CreateInstances(Instances& into) override;
};

class ZigZagMovementBehaviourModule : public SimpleMovementBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<ZigZagMovementBehaviourModule>& type);
    std::string_view Id() const override { return "ZigZagMovement"; }
    void CreateInstances(Instances& into) override;

    float SideSpeedRatio = 1;  // of its speed ahead
    float WeavePeriod = 8;     // seconds from left to right and back
    float Smoothness = 1;      // 0 turns at once, 1 eases through the turns
};

// Keeps units from standing in one another. It only steers: the movement module asks it.
class SeparationBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<SeparationBehaviourModule>& type);
    std::string_view Id() const override { return "Separation"; }
    void CreateInstances(Instances& into) override;

    float Radius = 0.26f;  // of the ground that it wants for itself
    float Weight = 1;      // against being pushed
    float MaxSideSpeed = 0.5f;
    float SideAcceleration = 3;
    float MaxLaneDrift = 1.5f;
    float BlockedSpeedRatio = 0.25f;  // what is left of its speed behind another
};

class SeparationBehaviourModuleInstance final : public UnitBehaviourOf<SeparationBehaviourModule> {
public:
    // What the crowd around it does to it: aside to the right or left, and how much it is held up.
    void Press(float push, float blocked);
    bool IsPressed() const { return _push != 0; }
    Engine::Vector3 Steer(Engine::Vector3 velocity);
    // Whether it had to steer since this was last looked up: who stands at the wall hasn't.
    bool WasAsked() { return std::exchange(_wasAsked, false); }
    float Radius() const { return _radius; }

protected:
    void OnBehaviourEnabled() override;

private:
    float _radius = 0;
    float _push = 0;
    float _blocked = 0;
    bool _wasAsked = true;
    std::optional<float> _laneX;
};

class WalkAnimationOverrideBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<WalkAnimationOverrideBehaviourModule>& type);
    std::string_view Id() const override { return "WalkAnimationOverride"; }
    void CreateInstances(Instances& into) override;
    std::string AnimationKey;
};

}  // namespace Entities::Level
