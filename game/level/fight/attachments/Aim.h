#pragma once

#include "framework/stats/modifiers/ModifiableVariable.h"
#include "game/level/fight/attachments/Turning.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

// The current target of a weapon, and the part of the weapon that turns towards the point where its shots will hit the target.
class Aim {
public:
    explicit Aim(const Orvo::Modifiers::FloatModifiableVariable& shotSpeed) : _shotSpeed(shotSpeed) {}
    // Sets the part of the weapon that turns towards the target. If part is null, the whole weapon turns.
    void Initialize(Engine::Transform& weapon, Engine::Transform* part, const Turning::Speed& speed);

    IUnit* Target() const { return _target.Get(); }
    bool HasLiveTarget() const { return _target && _target->IsAlive(); }
    void SetTarget(IUnit* target) { _target = target; }
    void Release() { _target = {}; }

    // Face, BeginTurn and Turn must only be called if HasLiveTarget is true.
    void Face() { Part().SetRotation(RotationToTarget()); }
    // Calculates the rotation towards the target, and returns the expected duration of the turn in seconds.
    float BeginTurn();
    bool HasTurned() const { return RemainingAngle() <= CloseEnough; }
    void Turn();
    void EndTurn() { _turning.current = 0; }

private:
    static constexpr float CloseEnough = 0.5f;  // remaining angle in degrees at which the turn counts as finished
    Engine::Transform& Part() const { return _turningPart ? *_turningPart : *_weapon; }
    Engine::Quaternion RotationToTarget() const;
    float RemainingAngle() const;

    const Orvo::Modifiers::FloatModifiableVariable& _shotSpeed;
    Engine::Ref<Engine::Transform> _weapon;
    Engine::Ref<Engine::Transform> _turningPart;
    UnitRef _target;
    Turning::Speed _turning;
    Engine::Quaternion _goal{1, 0, 0, 0};  // rotation towards the target, as calculated by BeginTurn or Turn
};

}  // namespace Entities::Level
