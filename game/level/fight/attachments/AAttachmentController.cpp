/*
 * Keeps the state that attachments share: owner, tower, overrides, the running loop and the
 * cooldown. The cooldown is a fraction that ChangeCooldown counts down to 0 and
 * SetCooldownProgress starts again, less the time by which the last one overran. Damage type and
 * target layers are looked up at each call, so an attack gets the values that apply when its
 * AttackInfo is made.
 */
#include "game/level/fight/attachments/AAttachmentController.h"

#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/TowerMaterialController.h"

namespace Entities::Level {

using Orvo::Core::AGame;

bool AAttachmentController::Initialize(AttachmentConfig* config, IUnit* ownerUnit, TowerController* parentTower) {
    _levelPools = AGame::Service<Level::LevelPools>();
    _config = config;
    StartStats(*config);
    _ownerUnit = ownerUnit;
    _parentTower = parentTower;
    _overrides.clear();
    // OwnerFilter reads _parentTower, so the tower must be stored before this line.
    if (!OwnerFilter().empty()) AddModifierFilter(OwnerFilter());
    return true;
}

void AAttachmentController::Terminate() { RemoveModifierFilter(OwnerFilter()); }

void AAttachmentController::StartLoop(Engine::FunctionRef<Engine::Task<>()> begin) {
    int count = ++_loopCount;
    Engine::Task<> loop = begin();
    // begin may itself start or stop the loop, which raises _loopCount. If this call got 5 and a
    // nested start made it 6, the nested loop is already stored, so the outer one is cancelled
    // instead of replacing it.
    if (count == _loopCount) _loop = std::move(loop);
    else loop.Cancel();
}

void AAttachmentController::StopLoop() {
    ++_loopCount;
    // _loop is already empty while Cancel runs.
    std::exchange(_loop, {}).Cancel();
}

void AAttachmentController::ReportWrongConfigType(const std::type_info& wantedType) {
    Debug::LogError(fmt::format("Parent config is not of type {}", Engine::ReadableName(wantedType)));
}

std::string AAttachmentController::OwnerFilter() const {
    TowerController* tower = _parentTower.Get();
    return tower ? tower->KindID() : "";
}

DamageTypeDefinition* AAttachmentController::DamageType() const {
    // An active override decides even if its DamageType is empty; the tower is not asked then.
    if (auto* damageTypeOverride = TryGetAttachmentConfigOverride<AttachmentConfigDamageTypeOverride>()) return damageTypeOverride->DamageType.Get();
    TowerController* tower = _parentTower.Get();
    return tower ? tower->DamageType() : nullptr;
}

bool AAttachmentController::IsLevelInPlay() const {
    LevelStateController* states = CurrentLevel::States();
    return states && states->IsInPlay();
}

RunInstance* AAttachmentController::Run() const { return CurrentLevel::Run(); }

std::uint32_t AAttachmentController::TargetMask() const {
    if (TowerController* tower = _parentTower.Get()) return tower->TargetMask();
    IUnit* owner = _ownerUnit.Get();
    return owner ? owner->TargetCollisionMask() : 0;
}

void AAttachmentController::ChangeCooldown(float deltaTime) {
    if (_cooldownProgress <= 0) return;
    float length = CooldownSeconds();
    // With a length of 2 s, 0.5 s takes 0.25 off. A progress of 0.1 becomes -0.15, so 0.15 is kept
    // as overflow and the next start at 1 begins at 0.85. A length of 0 would divide by zero;
    // subtracting 2 instead takes a progress of 1 to -1, which ends this cooldown and cancels the
    // next full one.
    _cooldownProgress -= length > 0 ? deltaTime / length : 2;
    if (_cooldownProgress >= 0) return;
    _cooldownOverflow = std::min(-_cooldownProgress, 1.0f);
    _cooldownProgress = 0;
}

void AAttachmentController::SetCooldownProgress(float progress) {
    _cooldownProgress = std::max(progress - std::exchange(_cooldownOverflow, 0), 0.0f);
}

void AAttachmentController::ShowCooldown() {
    if (_materialController) _materialController->SetCooldown(1 - _cooldownProgress);
}

Engine::Task<> AAttachmentController::DispatchAnticipation(bool tickCooldown) {
    // Without a listener nothing would call the action, and the loop below would never end.
    if (!_animationWithCallback.HasListeners()) co_return;
    // The action shares ownership of the flag, so it can still be called after this task was
    // cancelled.
    auto isDone = std::make_shared<bool>(false);
    _animationWithCallback.Dispatch(ANTICIPATION_ANIM_KEY, [isDone] { *isDone = true; });
    while (!*isDone) {
        if (tickCooldown) ChangeCooldown(FrameSeconds());
        co_await NextFrame();
    }
}

void AAttachmentController::AddAttachmentConfigOverrides(const AttachmentConfigOverrides& overrides) {
    _overrides.insert(_overrides.end(), overrides.begin(), overrides.end());
    OnAttachmentConfigOverridesChanged();
}

void AAttachmentController::RemoveAttachmentConfigOverrides(const AttachmentConfigOverrides& overrides) {
    for (const auto& removed : overrides) {
        // Removes one equal entry per removed override, so one that was added twice stays active
        // once.
        auto first = std::ranges::find(_overrides, removed);
        if (first != _overrides.end()) _overrides.erase(first);
    }
    OnAttachmentConfigOverridesChanged();
}

AttackInfo MakeAttackInfo(AAttachmentController& weapon, float damage, float variabilityPct, int attackIndex) {
    return {.Source = weapon.Source(),
            .BaseDamage = damage,
            .DamageVariability = variabilityPct / 100,
            .AttackIndex = attackIndex,
            .DamageType = weapon.DamageType(),
            .CollisionMask = weapon.TargetMask()};
}

void AAttachmentController::Describe(Engine::TypeBuilder<AAttachmentController>& type) { type.Field<&AAttachmentController::_materialController>(); }

}  // namespace Entities::Level
