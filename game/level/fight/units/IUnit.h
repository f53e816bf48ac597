#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/math/Vector.h"
#include "game/level/fight/attributes/StatOwners.h"

namespace Engine {
class StageObject;
}

namespace Entities::Level {

class EffectsController;
class IUnit;
struct AttackProcessingData;

enum class UnitKind : std::uint8_t { Enemy, Hero, AimTarget };
enum class HealthbarBehaviour { VisibleIfDamaged = 0, VisibleAlways = 1, Undefined = 2 };
// What may hit a unit: everything; only what reaches it without aiming, such as areas; nothing.
enum class TargetabilityState : std::uint8_t { Targetable = 0, AreaEffectsOnly = 1, Untargetable = 2 };

// Whatever can be hit. Weapons, projectiles, effects and health bars know a unit by this and no more.
class IDamageable : public virtual IMaxHealthVariableOwner, public virtual IDamageTakenVariableOwner {
public:
    virtual UnitKind Kind() const = 0;
    // Which of its lives this is: a pooled unit comes back as another. See UnitRef.
    virtual std::uint32_t Life() const = 0;
    virtual TargetabilityState Targetability() const { return TargetabilityState::Targetable; }
    virtual IUnit& Unit() = 0;

    virtual Engine::Signal<float, float>& HealthChangedSignal() = 0;  // before, now
    virtual Engine::Signal<>& DiedSignal() = 0;
    virtual Engine::Signal<>& TerminatedSignal() = 0;  // gone without dying

    virtual float CurrentHealth() const = 0;
    virtual bool IsAlive() const = 0;
    virtual Engine::Vector3 Position() const = 0;
    virtual Engine::StageObject& RootStageObject() const = 0;
    virtual Level::HealthbarBehaviour HealthbarBehaviour() const { return Level::HealthbarBehaviour::Undefined; }

    // A hit is on its way to it. What it is counts before anybody else has a say: what it can't stand, how well it dodges.
    virtual void OnAttacked(AttackProcessingData&) {}
    virtual void Heal(float amount) = 0;
    virtual void HealByPercent(float percent) = 0;
    // Gives what was dealt after the unit's own factor, which may be more than it had left.
    virtual float TakeDamage(float damage) = 0;
    virtual void Die() = 0;
    virtual void Terminate() = 0;

    // Places to aim at; a unit with several gives the one nearest to the attacker, where that is given.
    using AttackerPosition = std::optional<Engine::Vector3>;
    virtual Engine::Vector3 GetPositionInTime(float seconds) const = 0;
    virtual Engine::Vector3 GetRandomTargetPosition(const AttackerPosition& attacker) const = 0;
    virtual Engine::Vector3 GetRandomTargetPositionInTime(const AttackerPosition& attacker, float seconds) const = 0;
    // Approaching units keep their distance from here.
    virtual Engine::Vector3 GetFrontPosition() const = 0;

    virtual Level::EffectsController* EffectsController() const = 0;
    // Several may stun at once; the unit acts again when the last has let go. The suspension of a battle is another matter.
    virtual void ToggleStun(bool isStunned) = 0;
    // Whatever it does stands still meanwhile, its weapons too, and goes on from there.
    virtual bool IsHeld() const { return false; }
};

// Belongs to a unit: its weapons, its effects, or the unit itself.
class IUnitComponent {
public:
    virtual ~IUnitComponent() = default;
    virtual IUnit* OwnerUnit() = 0;
};

class IMovable : public virtual IMovementSpeedVariableOwner {};

// An enemy, the hero, or what stands in for a target while the player aims by hand.
class IUnit : public IDamageable, public IMovable, public IUnitComponent {
public:
    IUnit& Unit() final { return *this; }
    IUnit* OwnerUnit() override { return this; }
    // The layers that its weapons may hit.
    virtual std::uint32_t TargetCollisionMask() const = 0;
    // A hit of its own is on its way.
    virtual void OnAttacking(AttackProcessingData&) {}
};

// Remembers a unit for the length of one life. A pooled enemy that lives again as another reads as none.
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
