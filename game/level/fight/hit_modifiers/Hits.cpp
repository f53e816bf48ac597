/*
 * Carries one hit from the attack data to the damage. Damage and the critical roll are drawn
 * first, then attacker, target and the pre-hit processors can change the result. After that the
 * damage is dealt or the hit is dropped, and the post-hit processors run in both cases. All steps
 * share one AttackProcessingData, so each sees the changes of the steps before it.
 */
#include "game/level/fight/hit_modifiers/Hits.h"

#include "engine/Log.h"
#include "engine/math/Random.h"
#include "engine/math/Truncate.h"
#include "framework/core/game/AGame.h"
#include "framework/core/scene/CameraService.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/units/VitalNumbers.h"
#include "game/level/fight/units/effects/EffectsController.h"

namespace Entities::Level {

namespace {

// Reads each entry just before its call, because an earlier processor may have destroyed a later
// one, which is then null in this list.
void RunProcessors(const AttackProcessorList& processors, AttackProcessorType type, AttackProcessingData& data) {
    for (std::size_t i = 0; i < processors.size(); ++i) {
        const AttackProcessor* processor = processors[i];
        if (processor && processor->Type == type) Engine::Guarded("An attack processor", [&] { processor->ProcessAction(data); });
    }
}

void Land(AttackProcessingData& data, const AttackProcessorList& processors) {
    constexpr float CriticalShake = 0.1f;
    bool isHero = data.Target->Kind() == UnitKind::Hero;
    // Decided once, before the post-hit processors run, so the damage, the shake and the number
    // agree even if a processor changes the chance.
    bool isCritical = data.IsCritical();
    float healthBefore = data.Target->CurrentHealth();
    // Health and position are read before the damage, because the hit and its processors may
    // change both.
    Engine::Vector3 position = data.Target->Position();
    // The multiplier is not written back, so post-hit processors find the damage without it in
    // data.Damage.
    float damageTaken = data.Target->TakeDamage(isCritical ? data.Damage * data.CritDamageMultiplier : data.Damage);
    RunProcessors(processors, AttackProcessorType::PostHit, data);

    auto* shake = isCritical ? Orvo::Core::AGame::Service<Utils::CameraShakeController>() : nullptr;
    if (shake) shake->Shake(CriticalShake);
    if (isHero) return;
    // The fraction is cut off, so a hit of 0.7 damage shows no number.
    if (int number = Engine::Truncate<int>(damageTaken))
        VitalNumberSpawnerService::Show(number, position, isCritical ? VitalNumberType::Critical : VitalNumberType::Default);
    TowerController* tower = data.Source.ParentTower.Get();
    auto* analytics = tower && tower->Definition() ? Orvo::Core::AGame::Service<LevelAnalyticsController>() : nullptr;
    // Damage beyond the remaining health isn't credited: if the target had 30 health and took 50
    // damage, the tower gets 30.
    if (analytics) analytics->TrackTowerDamage(*tower->Definition(), std::min(healthBefore, damageTaken));
}

}  // namespace

void Hits::InitiateAttack(IUnit* attacker, IDamageable& target, const AttackInfo& attack, const std::optional<Engine::Vector3>& position,
                          std::span<const AttackProcessor* const> additionalProcessors) {
    // Here the hit ends before anyone is notified, so not even the post-hit processors run.
    if (!target.IsAlive() || target.Targetability() == TargetabilityState::Untargetable) return;
    const RunInstance* run = CurrentLevel::Run();
    bool isExact = run && run->TestRules().DisableDamageVariability;
    AttackProcessingData data{.Attacker = attacker,
                              .Target = &target,
                              .Source = attack.Source,
                              .Position = position ? *position : target.Position(),
                              .Damage = isExact ? attack.BaseDamage : attack.GetVariableDamage(),
                              .DamageType = attack.DamageType.Get()};
    // The roll is drawn now but compared only when the damage is dealt, so processors can still
    // turn the result. With a roll of 0.3, a chance of 0.25 isn't critical, but it is once a
    // processor raises it to 0.35.
    data.CritChanceRoll = Engine::Random::Value();
    if (attacker) attacker->OnAttacking(data);
    target.OnAttacked(data);

    HitProcessors borrowedList;
    AttackProcessorList& processors = borrowedList.List();
    if (auto* effects = target.EffectsController()) effects->CollectAttackProcessors(processors, EffectAttackProcessorType::Incoming);
    if (auto* effects = attacker ? attacker->EffectsController() : nullptr)
        effects->CollectAttackProcessors(processors, EffectAttackProcessorType::Outgoing);
    // Only the registered processors are sorted by priority. Those of the effects and of this
    // single hit are appended behind them and run in the order in which they were added.
    processors.insert(processors.end(), additionalProcessors.begin(), additionalProcessors.end());

    RunProcessors(processors, AttackProcessorType::PreHit, data);
    // An ignored hit shows no dodge text, even if it is also marked as dodged.
    if (!data.Ignore && data.IsDodge) VitalNumberSpawnerService::Show(0, data.Position + Engine::Vector3(0, 1, 0), VitalNumberType::Dodge, false);
    // A processor may have killed the target.
    if (data.Ignore || data.IsDodge || data.Damage == 0 || !target.IsAlive()) RunProcessors(processors, AttackProcessorType::PostHit, data);
    else Land(data, processors);
}

}  // namespace Entities::Level
