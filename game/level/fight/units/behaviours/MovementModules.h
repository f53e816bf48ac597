#pragma once

#include "game/level/fight/units/behaviours/AUnitBehaviourModuleInstance.h"

namespace Entities::Level {

// Moves an enemy towards the hero until it reaches its final position, which depends on its weapons and on these settings.
class AMovementBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<AMovementBehaviourModule>& type);
    bool WaitsForDeath() const override { return false; }
    float SafeBuffer() const { return _moveDistanceFromPlayerSafeBuffer; }
    float StopRelativeDistanceFromPlayer() const { return _stopRelativeDistanceFromPlayer; }

private:
    float _moveDistanceFromPlayerSafeBuffer = 0.05f;  // distance by which it goes nearer than its weapons need
    float _stopRelativeDistanceFromPlayer = 0;        // further distance from the hero, as a fraction of the arena's depth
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

    std::optional<float> _finalZ;  // where the current movement ends
};

// Walks straight ahead.
class SimpleMovementBehaviourModule : public AMovementBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<SimpleMovementBehaviourModule>& type);
    std::string_view Id() const override { return "SimpleMovement"; }
    void CreateInstances(Instances& into) override;
    float AverageTravelTime() const override { return UseDynamicSpeed ? (MinTimeToReachPlayer + MaxTimeToReachPlayer) / 2 : 0; }

    bool UseDynamicSpeed = true;  // calculates the speed from the times below; false uses speed
    float Speed = 0;              // units per second, without useDynamicSpeed
    float MinTimeToReachPlayer = 30;  // least seconds for the whole arena
    float MaxTimeToReachPlayer = 40;  // most seconds for the whole arena
    bool TimeIsForOwnLeg = false;     // the times are for the way from where this movement starts, not for the whole arena
    float Acceleration = 7.5f;        // greatest change of the speed per second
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

// Doesn't move.
class StationaryMovementBehaviourModule : public AMovementBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<StationaryMovementBehaviourModule>& type);
    std::string_view Id() const override { return "StationaryMovement"; }
    void CreateInstances(Instances& into) override;
};

// Walks in a zigzag.
class ZigZagMovementBehaviourModule : public SimpleMovementBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<ZigZagMovementBehaviourModule>& type);
    std::string_view Id() const override { return "ZigZagMovement"; }
    void CreateInstances(Instances& into) override;

    float SideSpeedRatio = 1;  // speed to the side as a fraction of the speed ahead
    float WeavePeriod = 8;     // seconds from left to right and back
    float Smoothness = 1;      // 0 turns at once, 1 turns smoothly
};

// Keeps enemies apart. It only changes the velocity that the movement module calculates.
class SeparationBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<SeparationBehaviourModule>& type);
    std::string_view Id() const override { return "Separation"; }
    void CreateInstances(Instances& into) override;

    float Radius = 0.26f;       // radius of the ground that it keeps free
    float Weight = 1;           // heavier enemies are pushed less
    float MaxSideSpeed = 0.5f;  // greatest speed at which it is pushed aside
    float SideAcceleration = 3;       // greatest change of the speed to the side per second
    float MaxLaneDrift = 1.5f;        // greatest distance to the side from its own line
    float BlockedSpeedRatio = 0.25f;  // fraction of its speed that is left behind another enemy
};

class SeparationBehaviourModuleInstance final : public UnitBehaviourOf<SeparationBehaviourModule> {
public:
    // Sets how far the other enemies push it to the right or left, and how much they slow it down.
    void Press(float push, float blocked);
    bool IsPressed() const { return _push != 0; }
    Engine::Vector3 Steer(Engine::Vector3 velocity);
    // Returns whether Steer was called since the last call of this function. Enemies that stand still don't steer.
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

// Replaces the walking animation.
class WalkAnimationOverrideBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<WalkAnimationOverrideBehaviourModule>& type);
    std::string_view Id() const override { return "WalkAnimationOverride"; }
    void CreateInstances(Instances& into) override;
    std::string AnimationKey;  // the animation in place of walking
};

}  // namespace Entities::Level
