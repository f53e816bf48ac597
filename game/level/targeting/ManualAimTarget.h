/*
 * Lets code that expects a unit aim at a bare place, by answering the whole unit interface with
 * fixed values. Each question about position, now or later, leads back to the object's own
 * transform, so moving the object moves the aim. Healing, damage, stun and death change nothing,
 * and it reports itself alive throughout.
 */
#pragma once

#include "engine/objects/Component.h"
#include "game/level/units/IUnit.h"

namespace Entities::Level {

// Stands in for a target where a weapon is to shoot at a place. Nothing ever happens to it.
class ManualAimTarget : public Engine::Component, public IUnit {
public:
    static void Describe(Engine::TypeBuilder<ManualAimTarget>&) {}

    UnitKind Kind() const override { return UnitKind::AimTarget; }
    std::uint32_t Life() const override { return 0; }
    float CurrentHealth() const override { return 1; }
    bool IsAlive() const override { return true; }
    Engine::Vector3 Position() const override { return GetTransform().Position(); }
    Engine::StageObject& RootStageObject() const override { return GetObject(); }
    void Heal(float) override {}
    void HealByPercent(float) override {}
    // The amount is dropped: TakeDamage(50) returns 0, CurrentHealth stays 1 and no signal is
    // raised.
    float TakeDamage(float) override { return 0; }
    void Die() override {}
    void Terminate() override {}
    void ToggleStun(bool) override {}
    // With no bit set, masking it with any layer gives 0.
    std::uint32_t TargetCollisionMask() const override { return 0; }

    // The time is ignored, so leading the target by two seconds gives the same point as aiming at
    // it now.
    Engine::Vector3 GetPositionInTime(float) const override { return Position(); }
    Engine::Vector3 GetRandomTargetPosition(const AttackerPosition&) const override { return Position(); }
    Engine::Vector3 GetRandomTargetPositionInTime(const AttackerPosition&, float) const override { return Position(); }
    Engine::Vector3 GetFrontPosition() const override { return Position(); }
    // Callers must be ready for null. The type is qualified because, within the class, the plain
    // name means this method.
    Level::EffectsController* EffectsController() const override { return nullptr; }

    // The interface hands out references, so real variables must exist behind them. Modifying this
    // one does not affect CurrentHealth, which is a constant 1.
    Orvo::Modifiers::FloatModifiableVariable& MaxHealth() override { return _maxHealth; }
    Orvo::Modifiers::FloatModifiableVariable& MovementSpeed() override { return _movementSpeed; }
    Orvo::Modifiers::FloatModifiableVariable& DamageTaken() override { return _damageTaken; }
    // Empty although three variables exist, so code that walks this list does not reach them.
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {}; }
    Engine::Signal<float, float>& HealthChangedSignal() override { return _healthChanged; }
    Engine::Signal<>& DiedSignal() override { return _died; }
    Engine::Signal<>& TerminatedSignal() override { return _terminated; }

private:
    Orvo::Modifiers::FloatModifiableVariable _maxHealth{1};
    Orvo::Modifiers::FloatModifiableVariable _movementSpeed{0};
    Orvo::Modifiers::FloatModifiableVariable _damageTaken{0};
    Engine::Signal<float, float> _healthChanged;
    Engine::Signal<> _died;
    Engine::Signal<> _terminated;
};

}  // namespace Entities::Level
