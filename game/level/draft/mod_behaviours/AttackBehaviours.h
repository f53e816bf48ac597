#pragma once

#include "framework/core/Fwd.h"
#include "game/level/draft/mod_behaviours/AModBehaviour.h"

namespace Entities::Level {

class AEffectTypeDefinition;

// Runs a rule that changes single hits and stores nothing between them. Such a rule is a template with one function, ProcessAttack. While the rule
// is active, a copy of the template processes each hit.
class HitRuleInstance : public AAttackProcessorBehaviourInstanceWithFilter {
public:
    using Process = std::function<void(AttackProcessingData& hit)>;
    HitRuleInstance(IModBehaviourDefinition& definition, HitFilter filter, Process process)
        : AAttackProcessorBehaviourInstanceWithFilter(definition, std::move(filter)), _process(std::move(process)) {}

protected:
    void ProcessFilteredAttack(AttackProcessingData& hit) override { _process(hit); }

private:
    Process _process;
};

// Base of rules that process only the hits that pass the filters set by designers.
template <class Self>
class FilteredHitRule : public AModBehaviourTemplateWithFilter {
protected:
    std::shared_ptr<IModBehaviourInstance> GenerateInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter) const override {
        return std::make_shared<HitRuleInstance>(definition, std::move(filter),
                                                 [rule = static_cast<const Self&>(*this)](AttackProcessingData& hit) { rule.ProcessAttack(hit); });
    }
};

// Base of rules that receive all hits and select the relevant ones themselves.
template <class Self>
class PlainHitRule : public ABaseModBehaviourTemplate {
public:
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override {
        return std::make_shared<HitRuleInstance>(definition, HitFilter(),
                                                 [rule = static_cast<const Self&>(*this)](AttackProcessingData& hit) { rule.ProcessAttack(hit); });
    }
};

class DamageMultiplierBehaviourTemplate : public FilteredHitRule<DamageMultiplierBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<DamageMultiplierBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    float Multiplier = 1;  // factor of the damage
};

class DealNPctOfMaxHealthBehaviourTemplate : public FilteredHitRule<DealNPctOfMaxHealthBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<DealNPctOfMaxHealthBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    float MaxHpDamage = 0;      // fraction of the target's maximum health, added to the damage
    bool CanBeCritical = true;  // if false, a critical hit adds the same part as any other hit
};

// Increases the damage for each part of its health that the attacker has lost.
class DamageFromMissingHealthBehaviourTemplate : public FilteredHitRule<DamageFromMissingHealthBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<DamageFromMissingHealthBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    float BonusDamageFraction = 0;  // fraction of the damage that each full step of missing health adds
    float MissingHealthPct = 0;     // size of a step, as a fraction of the maximum health
};

class CritChanceFromMissingHealthBehaviourTemplate : public FilteredHitRule<CritChanceFromMissingHealthBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<CritChanceFromMissingHealthBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    float CritChance = 0;        // added to the hero's critical chance for each step of the target's missing health
    float MissingHealthPct = 0;  // size of a step, as a fraction of the maximum health
};

class DamageBonusFromEffectBehaviourTemplate : public FilteredHitRule<DamageBonusFromEffectBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<DamageBonusFromEffectBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override;
    Engine::Ref<AEffectTypeDefinition> Effect;  // the status effect that the target must have
    float PctDamageBonus = 0;                   // factor: 1.5 increases the damage by half
};

// Increases the damage with each enemy that the projectile has hit before.
class DmgIncreasePerProjectileHitBehaviourTemplate : public FilteredHitRule<DmgIncreasePerProjectileHitBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<DmgIncreasePerProjectileHitBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    float BonusDmgPerHitPct = 0;  // fraction of the damage: 0.1 adds 10% for each enemy that was hit before
};

class BonusCritChancePerProjectileHitBehaviourTemplate : public FilteredHitRule<BonusCritChancePerProjectileHitBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<BonusCritChancePerProjectileHitBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    float BonusCritChancePerHit = 0;  // added to the critical chance for each enemy that the projectile has hit before
};

// Any hit kills a target that has the effect.
class KillAffectedEnemiesBehaviourTemplate : public PlainHitRule<KillAffectedEnemiesBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<KillAffectedEnemiesBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override;
    Engine::Ref<AEffectTypeDefinition> Effect;  // the effect that makes a hit lethal
};

// Kills an attacker whose attack the hero dodges. If ReturnedBlows is above 0, deals that many times the attack's damage instead.
class KillDodgedEnemyBehaviourTemplate : public PlainHitRule<KillDodgedEnemyBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<KillDodgedEnemyBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    float ReturnedBlows = 0;  // multiplies the damage of the dodged attack; 0 kills the attacker
};

// Damages an enemy that hits the hero, with the probability ReflectChance.
class EnemyDamageReflectBehaviour : public PlainHitRule<EnemyDamageReflectBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<EnemyDamageReflectBehaviour>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    void PopulateParams(Orvo::Localization::LocalizedString& description, int level) const override;

    float ReflectChance = 1;                                                                 // from 0 to 1
    std::string ReflectChanceLocalizationValueID;                                            // the parameter of the text that shows the chance
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> ReflectChanceFormatter;  // the format of the chance in the text
    float HealthPercentageDamage = 1;                                                        // fraction of the attacker's current health
    std::string DamageLocalizationID;                                                        // the parameter of the text that shows the damage
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> HealthPercentageDamageFormatter;  // the format of the damage in the text
};

// Reflects enemy projectiles while the hero has a shield.
class ShieldReflectAttackBehaviourTemplate : public PlainHitRule<ShieldReflectAttackBehaviourTemplate> {
public:
    void ProcessAttack(AttackProcessingData& hit) const;
};

// Increases a tower's damage with each consecutive hit on the same target, up to a limit.
class SingleTargetConsecutiveHitBonusBehaviourTemplate : public AModBehaviourTemplateWithFilter {
public:
    static void Describe(Engine::TypeBuilder<SingleTargetConsecutiveHitBonusBehaviourTemplate>& type);
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override;
    float MaxBonusAdditiveFraction() const { return BonusDmgPerHitAdditiveFraction * MaxStacks; }

    float BonusDmgPerHitAdditiveFraction = 0;  // added for each consecutive hit: 0.1 adds 10%
    int MaxStacks = 5;                         // maximum number of hits that add to the bonus; the first hit adds nothing

protected:
    std::shared_ptr<IModBehaviourInstance> GenerateInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter) const override;
};

class SingleTargetConsecutiveHitBonusBehaviourInstance
    : public WithStats<AAttackProcessorBehaviourInstanceWithFilter, Stat<ISingleTargetConsecutiveHitBonusVariableOwner>,
                       Stat<ISingleTargetConsecutiveHitMaxBonusVariableOwner>> {
public:
    SingleTargetConsecutiveHitBonusBehaviourInstance(IModBehaviourDefinition& definition, HitFilter filter, float bonus, float maxBonus)
        : WithStats(definition, std::move(filter)) {
        SingleTargetConsecutiveHitBonus() = bonus;
        SingleTargetConsecutiveHitMaxBonus() = maxBonus;
    }
    void Initialize() override;

protected:
    void ProcessFilteredAttack(AttackProcessingData& hit) override;

private:
    struct TargetHitData {
        UnitRef lastTarget;
        int consecutiveHits = 0;
    };

    std::unordered_map<Engine::Ref<TowerController>, TargetHitData> _hitDataPerTower;
};

}  // namespace Entities::Level
