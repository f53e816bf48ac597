#pragma once

#include "engine/objects/Component.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/stats/Fwd.h"
#include "game/level/fight/units/effects/EffectsController.h"

namespace Entities::Level {

// The base of the hero and all enemies: health, stats and status effects.
class AUnitController : public Engine::Component, public IUnit {
public:
    static void Describe(Engine::TypeBuilder<AUnitController>& type);

    // Registers the unit for all bonuses. Called again whenever a unit is taken from its pool.
    virtual void Initialize();
    // Lets the unit act. Does nothing if the unit is dead or already enabled.
    virtual void EnableBehaviour();
    virtual void DisableBehaviour();
    bool IsBehaviourEnabled() const { return _isBehaviourEnabled; }
    void ToggleStun(bool) override {}

    std::uint32_t Life() const override { return _life; }
    float CurrentHealth() const override { return _currentHealth; }
    bool IsAlive() const override { return _currentHealth > 0; }
    Engine::Vector3 Position() const override;
    Engine::StageObject& RootStageObject() const override { return GetObject(); }
    // Sets the health without a hit or a heal: listeners get the new health as both values, so that they don't react to a difference.
    void OverrideHealth(float health) { SetCurrentHealth(health, health); }
    void Heal(float amount) override;
    void HealByPercent(float percent) override;
    float TakeDamage(float damage) override;
    // Reduces the health by exactly this damage. Unlike in TakeDamage, the unit's DamageTaken factor isn't applied.
    float TakeFinalDamage(float damage);
    // Die ends the life of the unit as a kill, Terminate removes the unit without a kill. Only the first call has an effect. Healing a dead unit
    // revives it.
    void Die() override { EndLife(LifeEnd::Death); }
    void Terminate() override { EndLife(LifeEnd::Termination); }

    Orvo::Modifiers::FloatModifiableVariable& MaxHealth() override { return _maxHealth; }
    Orvo::Modifiers::FloatModifiableVariable& MovementSpeed() override { return _movementSpeed; }
    Orvo::Modifiers::FloatModifiableVariable& DamageTaken() override { return _damageTaken; }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {&_maxHealth, &_movementSpeed, &_damageTaken}; }
    Level::EffectsController* EffectsController() const override { return _effectsController.Get(); }

    Engine::Signal<float, float>& HealthChangedSignal() override { return _healthChanged; }
    Engine::Signal<>& DiedSignal() override { return _died; }
    Engine::Signal<>& TerminatedSignal() override { return _terminated; }
    Engine::Signal<bool>& BehaviourStateChangedSignal() { return _behaviourStateChanged; }

protected:
    void OnDestroy() override;
    void SetCurrentHealth(float health, float previousHealth);  // notifies listeners with both values
    void ResetHealth(float health) {
        _currentHealth = health;
        OnHealthSet();
    }
    virtual void OnHealthSet() {}
    // Increases the life number, so that all UnitRef of the previous life become null.
    void BeginLife() {
        ++_life;
        _hasEnded = false;
    }
    enum class LifeEnd { Death, Termination, Removal };  // Removal notifies no listeners
    void EndLife(LifeEnd reason);
    void UnregisterModifiers();
    // Called when the unit dies, before listeners are notified.
    virtual void OnDying() {}
    // Called when a life ends in any way. Releases everything that belonged to this life.
    virtual void OnLifeEnded() {}
    // Called after listeners have been notified of the end. The unit is still in the level.
    virtual void OnUnitDestroyed() {}

private:
    Engine::Ref<Level::EffectsController> _effectsController;
    Engine::Ref<Orvo::Modifiers::ModifierManager> _modifierManager;
    // These signals log exceptions of listeners, so that a faulty listener can't stop the unit.
    Orvo::Utils::SafeSignal<float, float> _healthChanged;
    Orvo::Utils::SafeSignal<> _died;
    Orvo::Utils::SafeSignal<> _terminated;
    Orvo::Utils::SafeSignal<bool> _behaviourStateChanged;

protected:
    Orvo::Modifiers::FloatModifiableVariable _maxHealth{1000};
    Orvo::Modifiers::FloatModifiableVariable _damageTaken{1};
    Orvo::Modifiers::FloatModifiableVariable _movementSpeed{1};

private:
    // Read in every physics step. Placed next to the first members of EnemyController for the cache.
    float _currentHealth = 0;
    std::uint32_t _life = 0;
    bool _hasEnded = false;
    bool _isBehaviourEnabled = false;
};

}  // namespace Entities::Level
