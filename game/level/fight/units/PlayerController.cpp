/*
 * Sets up the hero for a life and handles what differs from other units: a shield in front of the
 * health, dodging, critical hits and attachments. Damage first drains the shield, and the rest
 * goes to the base class. Listeners on the maximum health and shield turn later increases into
 * current health and shield, for which the last known values are remembered. Attachments are
 * passed on to a manager, which may be unassigned.
 */
#include "game/level/fight/units/PlayerController.h"

#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/numbers/MathExtensions.h"
#include "framework/core/scene/CameraService.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/hit_modifiers/Attack.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/fight/units/PlayerAttachments.h"
#include "game/level/fight/units/presentation/ShieldController.h"

namespace Entities::Level {

void PlayerController::Initialize() {
    BeginLife();
    for (auto* stat : {&CriticalChance(), &CriticalMultiplier(), &DodgeChance(), &MaxShield()}) stat->Clear();
    AUnitController::Initialize();
    if (const GameplayGlobalData* data = GameplayGlobalData::Instance()) {
        _maxHealth.SetBaseValue(static_cast<float>(data->BasePlayerMaxHealth));
        CriticalChance().SetBaseValue(data->BasePlayerCriticalChance);
        CriticalMultiplier().SetBaseValue(data->BasePlayerCriticalMultiplier);
        MaxShield().SetBaseValue(data->BasePlayerMaxShield);
        DodgeChance().SetBaseValue(data->BasePlayerDodgeChance);
    }
    ResetHealth(_maxHealth);
    _mostHealth = _maxHealth;
    // Added after the base value and the health are set. Otherwise the starting maximum would
    // itself count as an increase and cause healing.
    _maxHealth.ValueChanged().AddListener({this, &PlayerController::OnMaxHealthChanged});
    _shield = 0;
    if (auto* bubble = _shieldController ? _shieldController->ShieldCollider() : nullptr) bubble->SetOwner<IDamageable>(this);
    // Remembers the bonus that exists at the start, so OnMaxShieldChanged adds only what comes
    // later. The shield itself starts at 0.
    _shieldBonus = ShieldBonus();
    MaxShield().ValueChanged().AddListener({this, &PlayerController::OnMaxShieldChanged});
    if (auto* effects = EffectsController()) effects->Initialize(*this);
    // Sends the same value as previous and new health, so listeners learn the starting health.
    HealthChangedSignal().Dispatch(_maxHealth, _maxHealth);
    if (_attachmentsManager) _attachmentsManager->Initialize(*this);
}

// Returns only the damage that reaches the health. With a shield of 30, a hit of 50 empties the
// shield and passes on 20; a hit of 10 leaves a shield of 20 and returns 0.
float PlayerController::TakeDamage(float damage) {
    constexpr float HitShake = 0.05f;
    // NaN must be stopped here, because the comparison with 0 below is false for it and it would
    // reach the health.
    if (IsImmortal || std::isnan(damage)) return 0;
    if (_shield > 0) {
        float previousShield = _shield;
        SetShield(_shield - damage);
        damage -= previousShield;
    }
    if (damage <= 0) return 0;
    if (auto* shake = Orvo::Core::AGame::Service<Utils::CameraShakeController>()) shake->Shake(HitShake);
    return AUnitController::TakeDamage(damage);
}

// The strict comparison keeps a chance of 0 from dodging, even if the random value is 0.
void PlayerController::OnAttacked(AttackProcessingData& attack) { attack.IsDodge = Engine::Random::Value() < DodgeChance(); }

// Adds the critical chance of the tower's weapon and the base value of the hero's own chance. The hero's current value would count some bonuses
// twice, because bonuses for the hero also raise the chance of towers.
void PlayerController::OnAttacking(AttackProcessingData& attack) {
    TowerController* tower = attack.Source.ParentTower.Get();
    auto* weapon = tower ? Engine::As<IWeaponController>(tower->Attachment()) : nullptr;
    // For example, a weapon chance of 0.2 and a base value of 0.05 add 0.25 to the attack.
    attack.CritChance += weapon ? weapon->CriticalChance() + CriticalChance().BaseValue() : CriticalChance().CurrentValue();
    attack.CritDamageMultiplier =
        weapon ? weapon->CriticalMultiplier() + CriticalMultiplier().BaseValue() : attack.CritDamageMultiplier + CriticalMultiplier().CurrentValue();
}

// Also raises the current health with the maximum. Otherwise a card for more health would lower the fraction of health that counts for
// stars.
void PlayerController::OnMaxHealthChanged() {
    float previousMaximum = std::exchange(_mostHealth, _maxHealth.CurrentValue());
    // If the maximum rises from 100 to 120, a hero with 60 health is healed by 20. A lower maximum
    // heals nothing, and a dead hero is left alone.
    if (IsAlive() && _mostHealth > previousMaximum) Heal(_mostHealth - previousMaximum);
}

void PlayerController::OnMaxShieldChanged() {
    float previousBonus = std::exchange(_shieldBonus, ShieldBonus());
    // A bonus that grows from 10 to 25 adds 15 to the shield; a shrinking one adds 0.
    SetShield(_shield + std::max(_shieldBonus - previousBonus, 0.0f));
}

void PlayerController::SetShield(float value) {
    if (Orvo::Core::MathExtensions::Approximately(value, _shield)) return;
    // The inner max keeps the upper bound from falling below 0, since std::clamp is undefined if
    // its bounds are reversed.
    float previousShield = std::exchange(_shield, std::clamp(value, 0.0f, std::max(MaxShield().CurrentValue(), 0.0f)));
    if (_shieldController) {
        // Chooses one reaction: the shield appears, breaks or is hit. A drop from 30 to 20 counts
        // as a hit, while a drop from 30 to 0 only switches the shield off.
        if (previousShield <= 0 && _shield > 0) _shieldController->ToggleShield(true, false);
        else if (previousShield > 0 && _shield <= 0) _shieldController->ToggleShield(false, false);
        else if (value < previousShield) _shieldController->GetHit();
    }
    _shieldChanged.Dispatch(previousShield, _shield);
}

std::uint32_t PlayerController::TargetCollisionMask() const {
    return GameplayGlobalData::GroundEnemyLayers() | GameplayGlobalData::FlyingEnemyLayers();
}

Engine::Vector3 PlayerController::GetRandomTargetPosition(const AttackerPosition& attacker) const {
    if (_targetTransforms.empty()) return Position();
    if (!attacker) return _targetTransforms[Engine::Random::Range(0, static_cast<int>(_targetTransforms.size()))]->Position();
    Engine::Vector3 nearest = Position();
    float shortest = std::numeric_limits<float>::max();
    for (const auto& target : _targetTransforms) {
        Engine::Vector3 offset = target->Position() - *attacker;
        // Compares squared distances, which gives the same order without a square root. On a tie
        // the earlier target stays.
        if (glm::dot(offset, offset) >= shortest) continue;
        shortest = glm::dot(offset, offset);
        nearest = target->Position();
    }
    return nearest;
}

Engine::Vector3 PlayerController::GetFrontPosition() const { return _playerFrontPosition ? _playerFrontPosition->Position() : Position(); }
Engine::Vector3 PlayerController::GetArenaStartPosition() const { return _arenaStartPosition ? _arenaStartPosition->Position() : Position(); }
Engine::Transform& PlayerController::AttachmentAnchor() const { return _attachmentAnchor ? *_attachmentAnchor : GetTransform(); }

PlayerAttachmentController* PlayerController::AddAttachment(PlayerAttachmentDefinition& definition, bool startEnabled) {
    if (_attachmentsManager) return _attachmentsManager->AddAttachment(&definition, &AttachmentAnchor(), startEnabled);
    Debug::LogError("[PlayerController] AttachmentsManager is not assigned", this);
    return nullptr;
}

bool PlayerController::RemoveAttachment(const PlayerAttachmentDefinition& definition) {
    // A missing manager simply means that nothing was removed, whereas AddAttachment logs an
    // error.
    return _attachmentsManager && _attachmentsManager->RemoveAttachment(definition);
}

void PlayerController::RemoveAllAttachments() {
    if (_attachmentsManager) _attachmentsManager->RemoveAllAttachments();
}

void PlayerController::OnDestroy() {
    AUnitController::OnDestroy();
    // The manager's own OnDestroy also calls Terminate; whichever call comes second finds an empty
    // list.
    if (_attachmentsManager) _attachmentsManager->Terminate();
}

void PlayerController::Describe(Engine::TypeBuilder<PlayerController>& type) {
    using Self = PlayerController;
    type.Base<AUnitController>();
    // The shield and health values are not listed, because Initialize sets them anew.
    type.Fields<&Self::_playerFrontPosition, &Self::_arenaStartPosition, &Self::_shieldController, &Self::_gridController, &Self::_targetTransforms,
                &Self::_attachmentAnchor, &Self::_attachmentsManager>();
}

}  // namespace Entities::Level
