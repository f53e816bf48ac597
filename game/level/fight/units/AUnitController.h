#pragma once

#include "engine/objects/Component.h"
#include "engine/types/TypeFwd.h"
#include "framework/core/events/SafeSignal.h"
#include "game/level/fight/units/effects/EffectsController.h"

namespace Orvo::Modifiers {
class ModifierManager;
}

namespace Entities::Level {

// What the hero and all enemies share: health, three stats, status effects, and one death per life.
class AUnitController : public Engine::Component, public IUnit {
public:
    static void Describe(Engine::TypeBuilder<AUnitController>& type);

    // Registers for all bonuses in force. Pooled units come here again in each life.
    virtual void Initialize();
    // Only the living can be enabled. Enabling twice does nothing.
    virtual void EnableBehaviour();
    virtual void DisableBehaviour();
    bool IsBehaviourEnabled() const { return _isBehaviourEnabled; }
    void ToggleStun(bool) override {}

    std::uint32_t Life() const override { return _life; }
    float CurrentHealth() const override { return _currentHealth; }
    bool IsAlive() const override { return _currentHealth > 0; }
    Engine::Vector3 Position() const override;
    Engine::StageObject& RootStageObject() const override { return GetObject(); }
    void OverrideHealth(float health) { SetCurrentHealth(health); }
    void Heal(float amount) override;
    void HealByPercent(float percent) override;
    float TakeDamage(float damage) override;
    // Past the unit's own factor.
    float TakeFinalDamage(float damage);
    // A life ends once, by death or without one. Healing the dead, as a revive does, begins a new life.
    void Die() override { EndLife(LifeEnd::Death); }
    void Terminate() override { EndLife(LifeEnd::Termination); }

    Orvo::Modifiers::FloatModifiableVariable& MaxHealth() override { return _maxHealth; }
    Orvo::Modifiers::FloatModifiableVariable& MovementSpeed() override { return _movementSpeed; }
    Orvo::Modifiers::FloatModifiableVariable& DamageTaken() override { return _damageTaken; }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override {
        return {&_maxHealth, &_movementSpeed, &_damageTaken};
    }
    Level::EffectsController* EffectsController() const override { return _effectsController.Get(); }

    Engine::Signal<float, float>& HealthChangedSignal() override { return _healthChanged; }
    Engine::Signal<>& DiedSignal() override { return _died; }
    Engine::Signal<>& TerminatedSignal() override { return _terminated; }
    Engine::Signal<bool>& BehaviourStateChangedSignal() { return _behaviourStateChanged; }

protected:
    void OnDestroy() override;
    void SetCurrentHealth(float health);  // tells of it
    void ResetHealth(float health) {
        _currentHealth = health;
        OnHealthSet();
    }
    virtual void OnHealthSet() {}
    // Others who remember the unit's last life find none from now on.
    void BeginLife() {
        ++_life;
        _hasEnded = false;
    }
    enum class LifeEnd { Death, Termination, Removal };  // the last one tells nobody
    void EndLife(LifeEnd how);
    void LeaveModifiers();
    // What the dying still do before others count them as gone.
    virtual void OnDying() {}
    // Puts away all that belonged to this life.
    virtual void OnLifeEnded() {}
    // A death, or an end without one, has been told; the unit has yet to leave.
    virtual void OnUnitDestroyed() {}

private:
    Engine::Ref<Level::EffectsController> _effectsController;
    Engine::Ref<Orvo::Modifiers::ModifierManager> _modifierManager;
    // A life goes on, and ends, whatever goes wrong with those who hear of it.
    Orvo::Utils::SafeSignal<float, float> _healthChanged;
    Orvo::Utils::SafeSignal<> _died;
    Orvo::Utils::SafeSignal<> _terminated;
    Orvo::Utils::SafeSignal<bool> _behaviourStateChanged;

protected:
    Orvo::Modifiers::FloatModifiableVariable _maxHealth{1000};
    Orvo::Modifiers::FloatModifiableVariable _damageTaken{1};
    Orvo::Modifiers::FloatModifiableVariable _movementSpeed{1};

private:
    // Each step reads these, beside the first ones of an enemy.
    float _currentHealth = 0;
    std::uint32_t _life = 0;
    bool _hasEnded = false;
    bool _isBehaviourEnabled = false;
};

}  // namespace Entities::Level
