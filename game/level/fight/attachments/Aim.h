#pragma once

#include "framework/stats/modifiers/ModifiableVariable.h"
#include "game/level/fight/attachments/Turning.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

// Whom a weapon has in its sights, and the part of it that turns to where its shots will meet him.
class Aim {
public:
    explicit Aim(const Orvo::Modifiers::FloatModifiableVariable& shotSpeed) : _shotSpeed(shotSpeed) {}
    // The weapon itself turns where it has no part for that.
    void Initialize(Engine::Transform& weapon, Engine::Transform* part, const Turning::Speed& speed);

    IUnit* Target() const { return _target.Get(); }
    bool HasLiveTarget() const { return _target && _target->IsAlive(); }
    void TakeAim(IUnit* target) { _target = target; }
    void Release() { _target = {}; }

    // All that follows needs a target that lives.
    void Face() { Part().SetRotation(RotationToTarget()); }
    // The seconds that it should take.
    float BeginTurn();
    bool HasTurned() const { return AngleToGo() <= CloseEnough; }
    void Turn();
    void EndTurn() { _turning.current = 0; }

private:
    static constexpr float CloseEnough = 0.5f;  // degrees
    Engine::Transform& Part() const { return _part ? *_part : *_weapon; }
    Engine::Quaternion RotationToTarget() const;
    float AngleToGo() const;

    const Orvo::Modifiers::FloatModifiableVariable& _shotSpeed;
    Engine::Ref<Engine::Transform> _weapon;
    Engine::Ref<Engine::Transform> _part;
    UnitRef _target;
    Turning::Speed _turning;
    Engine::Quaternion _goal{1, 0, 0, 0};  // as the last turn saw it
};

}  // namespace Entities::Level
