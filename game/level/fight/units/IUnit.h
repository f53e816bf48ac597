#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/math/Vector.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/attributes/StatOwners.h"

namespace Entities::Level {

enum class UnitKind : std::uint8_t { Enemy, Hero, AimTarget };
enum class HealthbarBehaviour { VisibleIfDamaged = 0, VisibleAlways = 1, Undefined = 2 };
// Defines what can hit a unit: everything, only areas and other damage without a target, or nothing.
enum class TargetabilityState : std::uint8_t { Targetable = 0, AreaEffectsOnly = 1, Untargetable = 2 };

// Anything that can be hit. Weapons, projectiles, effects and health bars only use this interface.
class IDamageable : public virtual IMaxHealthVariableOwner, public virtual IDamageTakenVariableOwner {
public:
    virtual UnitKind Kind() const = 0;
    // Returns the number of the current life. It changes when a pooled unit is used again. See UnitRef.
    virtual std::uint32_t Life() const = 0;
    virtual TargetabilityState Targetability() const { return TargetabilityState::Targetable; }
    virtual IUnit& Unit() = 0;

    virtual Engine::Signal<float, float>& HealthChangedSignal() = 0;  // previous and new health
    virtual Engine::Signal<>& DiedSignal() = 0;
    virtual Engine::Signal<>& TerminatedSignal() = 0;  // notifies listeners when the unit is removed without being killed

    virtual float CurrentHealth() const = 0;
    virtual bool IsAlive() const = 0;
    virtual Engine::Vector3 Position() const = 0;
    virtual Engine::StageObject& RootStageObject() const = 0;
    virtual Level::HealthbarBehaviour HealthbarBehaviour() const { return Level::HealthbarBehaviour::Undefined; }

    // Called when the unit is hit, before any AttackProcessor. Applies the unit's own resistances and its chance to dodge.
    virtual void OnAttacked(AttackProcessingData&) {}
    virtual void Heal(float amount) = 0;
    virtual void HealByPercent(float percent) = 0;
    // Reduces the health by the damage, multiplied by the unit's factor for taken damage. Returns this product, which may be higher than the
    // remaining health.
    virtual float TakeDamage(float damage) = 0;
    virtual void Die() = 0;
    virtual void Terminate() = 0;

    // GetPositionInTime returns the position that the unit will probably have after this time. GetRandomTargetPosition and
    // GetRandomTargetPositionInTime return a point to aim at. If the unit has several points, they choose the one nearest to the attacker, or a
    // random one without an attacker.
    using AttackerPosition = std::optional<Engine::Vector3>;
    virtual Engine::Vector3 GetPositionInTime(float seconds) const = 0;
    virtual Engine::Vector3 GetRandomTargetPosition(const AttackerPosition& attacker) const = 0;
    virtual Engine::Vector3 GetRandomTargetPositionInTime(const AttackerPosition& attacker, float seconds) const = 0;
    // Returns the point of this unit from which its distance to other units is measured.
    virtual Engine::Vector3 GetFrontPosition() const = 0;

    virtual Level::EffectsController* EffectsController() const = 0;
    // Starts or ends one stun. If several stuns are active, the unit acts again when all of them have ended.
    virtual void ToggleStun(bool isStunned) = 0;
    // Returns whether the unit and its weapons are stopped, for example by a stun. They continue where they stopped.
    virtual bool IsHeld() const { return false; }
};

// A part of a unit, such as a weapon, or the unit itself.
class IUnitComponent {
public:
    virtual ~IUnitComponent() = default;
    virtual IUnit* OwnerUnit() = 0;
};

class IMovable : public virtual IMovementSpeedVariableOwner {};

// An enemy, the hero, or an invisible target for weapons that shoot at a point.
class IUnit : public IDamageable, public IMovable, public IUnitComponent {
public:
    IUnit& Unit() final { return *this; }
    IUnit* OwnerUnit() override { return this; }
    // Returns the layers that the unit's weapons can hit.
    virtual std::uint32_t TargetCollisionMask() const = 0;
    // Called when the unit hits another one, before the damage is dealt.
    virtual void OnAttacking(AttackProcessingData&) {}
};

// A reference to a unit during one life. It becomes null when the unit returns to its pool or is destroyed. Before that, it also refers to a
// dead unit, so callers must check IsAlive.
class UnitRef {
public:
    UnitRef() = default;
    UnitRef(std::nullptr_t) {}
    UnitRef(IUnit* unit) : _unit(unit), _life(unit ? unit->Life() : 0) {}
    UnitRef(IDamageable* target) : UnitRef(target ? &target->Unit() : nullptr) {}

    IUnit* Get() const {
        IUnit* unit = _unit.Get();
        return unit && unit->Life() == _life ? unit : nullptr;
    }
    explicit operator bool() const { return Get() != nullptr; }
    IUnit* operator->() const { return Get(); }
    IUnit& operator*() const { return *Get(); }
    bool operator==(const UnitRef&) const = default;
    bool operator==(const IUnit* unit) const { return Get() == unit; }

private:
    Engine::Ref<IUnit> _unit;
    std::uint32_t _life = 0;
};

}  // namespace Entities::Level
