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
    // Distance in world units that the enemy walks beyond the point at which its weapons reach the hero.
    float _moveDistanceFromPlayerSafeBuffer = 0.05f;
    float _stopRelativeDistanceFromPlayer = 0;  // fraction of the arena's depth by which the enemy stops earlier
};

class AMovementBehaviourModuleInstance : public UnitBehaviourOf<AMovementBehaviourModule> {
public:
    Engine::Task<> Behaviour() override;
    void OnStateEntered() override { _finalZ.reset(); }
    // Returns the z coordinate at which the current movement ends. The module must have been enabled before.
    float FinalZ() const { return _finalZ.value_or(0); }
    bool HasReachedFinalPosition() const { return !IsActive() || Controller().Position().z <= _finalZ; }
    virtual Engine::Vector3 GetPositionInTime(float seconds) const { return Controller().Position(); }

protected:
    void OnBehaviourEnabled() override;
    void OnBehaviourDisabled() override;
    virtual Engine::Vector3 GetVelocity(const Engine::Vector3& current) = 0;
    float ArenaSize() const;

private:
    float FindFinalZ() const;

    std::optional<float> _finalZ;
};

// Walks straight ahead.
class SimpleMovementBehaviourModule : public AMovementBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<SimpleMovementBehaviourModule>& type);
    std::string_view Id() const override { return "SimpleMovement"; }
    void CreateInstances(Instances& into) override;
    float AverageTravelTime() const override { return UseDynamicSpeed ? (MinTimeToReachPlayer + MaxTimeToReachPlayer) / 2 : 0; }

    bool UseDynamicSpeed = true;      // if true, the speed is calculated from the times below; if false, it is the value of speed
    float Speed = 0;                  // world units per second; only used if useDynamicSpeed is false
    float MinTimeToReachPlayer = 30;  // least number of seconds in which an enemy crosses the arena
    float MaxTimeToReachPlayer = 40;  // greatest number of seconds in which an enemy crosses the arena
    // If true, the times are for the distance from the start of this movement to its end; if false, for the whole arena.
    bool TimeIsForOwnLeg = false;
    float Acceleration = 7.5f;  // greatest change of the speed per second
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
    float Smoothness = 1;      // 0 changes the direction suddenly, 1 smoothly
};

// Keeps enemies apart. It only changes the velocity that the movement module calculates.
class SeparationBehaviourModule : public AUnitBehaviourModule {
public:
    static void Describe(Engine::TypeBuilder<SeparationBehaviourModule>& type);
    std::string_view Id() const override { return "Separation"; }
    void CreateInstances(Instances& into) override;

    float Radius = 0.26f;             // radius in world units of the area that the enemy keeps free around itself
    float Weight = 1;                 // heavier enemies are pushed less
    float MaxSideSpeed = 0.5f;        // greatest speed at which other enemies push this one aside
    float SideAcceleration = 3;       // greatest change of the speed to the side per second
    float MaxLaneDrift = 1.5f;        // greatest distance to the side from the line on which the enemy walks
    float BlockedSpeedRatio = 0.25f;  // fraction of its speed that the enemy keeps while another enemy blocks its way
};

class SeparationBehaviourModuleInstance final : public UnitBehaviourOf<SeparationBehaviourModule> {
public:
    // Sets how strongly other enemies push this one to the right or left, and how much they slow it down.
    void SetPush(float push, float blocked);
    bool IsPushed() const { return _push != 0; }
    Engine::Vector3 Steer(Engine::Vector3 velocity);
    // Returns whether Steer was called since the last call of this function. Enemies that stand still don't steer.
    bool HasSteered() { return std::exchange(_hasSteered, false); }
    float Radius() const { return _radius; }

protected:
    void OnBehaviourEnabled() override;

private:
    float _radius = 0;
    float _push = 0;
    float _blocked = 0;
    bool _hasSteered = true;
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
