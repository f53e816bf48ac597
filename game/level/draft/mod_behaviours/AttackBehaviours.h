#pragma once

#include "framework/core/Fwd.h"
#include "game/level/draft/mod_behaviours/AModBehaviour.h"

namespace Entities::Level {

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

// Kills an attacker whose attack the hero dodges. If ReturnedBlows is above 0, deals that many times the attack's damage instead.
class KillDodgedEnemyBehaviourTemplate : public PlainHitRule<KillDodgedEnemyBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<KillDodgedEnemyBehaviourTemplate>& type);
    void ProcessAttack(AttackProcessingData& hit) const;
    float ReturnedBlows = 0;  // multiplies the damage of the dodged attack; 0 kills the attacker
};

}  // namespace Entities::Level
