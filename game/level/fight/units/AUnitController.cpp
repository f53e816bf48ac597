/*
 * Manages the health, stats and enabled state of a unit, and ends its life. Damage and healing go
 * through SetCurrentHealth, and damage that uses up the health leads through Die to EndLife.
 * EndLife runs once per life, until BeginLife or a health above 0 allows it again.
 */
#include "game/level/fight/units/AUnitController.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/modifiers/ModifierManager.h"

namespace Entities::Level {

using Orvo::Core::AGame;

void AUnitController::Initialize() {
    // A unit from the pool may still be registered. Removing it first prevents a second
    // registration.
    UnregisterModifiers();
    for (auto* stat : {&_movementSpeed, &_damageTaken, &_maxHealth}) stat->Clear();
    _modifierManager = AGame::Service<Orvo::Modifiers::ModifierManager>();
    if (_modifierManager) _modifierManager->AddReceiver(*this);
}

void AUnitController::UnregisterModifiers() {
    if (_modifierManager) _modifierManager->RemoveReceiver(*this);
    _modifierManager = nullptr;
}

void AUnitController::EnableBehaviour() {
    if (!IsAlive() || _isBehaviourEnabled) return;
    _isBehaviourEnabled = true;
    _behaviourStateChanged.Dispatch(true);
}

void AUnitController::DisableBehaviour() {
    if (!_isBehaviourEnabled) return;
    _isBehaviourEnabled = false;
    _behaviourStateChanged.Dispatch(false);
}

Engine::Vector3 AUnitController::Position() const { return GetTransform().Position(); }

void AUnitController::SetCurrentHealth(float health, float previousHealth) {
    // NaN must not get in, because comparisons with it are false and the unit would count as
    // neither alive nor properly killed.
    if (health == _currentHealth || std::isnan(health)) return;
    if (health > 0) _hasEnded = false;
    ResetHealth(health);
    _healthChanged.Dispatch(previousHealth, health);
}

// If bonuses have reduced the maximum to 0 or less, the unit keeps its health, because a unit without health can't be hit.
void AUnitController::Heal(float amount) {
    if (_maxHealth > 0) SetCurrentHealth(std::min(_currentHealth + amount, _maxHealth.CurrentValue()), _currentHealth);
}

void AUnitController::HealByPercent(float percent) { Heal(percent / 100 * _maxHealth); }

float AUnitController::TakeDamage(float damage) { return TakeFinalDamage(damage * _damageTaken); }

// Returns the full damage, not the health lost: a hit of 25 on 10 health returns 25. A dead unit
// returns 0.
float AUnitController::TakeFinalDamage(float damage) {
    if (!IsAlive() || std::isnan(damage)) return 0;
    SetCurrentHealth(std::max(_currentHealth - damage, 0.0f), _currentHealth);
    if (_currentHealth <= 0) Die();
    return damage;
}

void AUnitController::EndLife(LifeEnd reason) {
    // The flag is set before any callback runs, so a nested call from a listener returns at once.
    if (std::exchange(_hasEnded, true)) return;
    ResetHealth(0);
    if (reason == LifeEnd::Death) OnDying();
    if (_effectsController) _effectsController->DisableBehaviour();
    if (reason == LifeEnd::Death) _died.Dispatch();
    DisableBehaviour();
    if (reason == LifeEnd::Termination) _terminated.Dispatch();
    OnLifeEnded();
    // A removed unit is already leaving, so it skips the steps that follow a death or termination.
    if (reason != LifeEnd::Removal) OnUnitDestroyed();
}

void AUnitController::OnDestroy() { UnregisterModifiers(); }

void AUnitController::Describe(Engine::TypeBuilder<AUnitController>& type) { type.Field<&AUnitController::_effectsController>(); }

}  // namespace Entities::Level
