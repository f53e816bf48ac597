/*
 * Changes the damage or critical chance of hits, strikes back at attackers and turns projectiles
 * around. The simple rules keep no state: their const ProcessAttack reads the template's data and
 * writes its result into the hit, where later processors find it. Since some rules multiply the
 * damage while others add to it or replace it, their order matters for the result. The bonus for
 * consecutive hits has to remember earlier hits, so it has an instance class with a record for
 * each tower. The helpers at the top treat missing units and effects as "no bonus" where they
 * accept them.
 */
#include "game/level/draft/mod_behaviours/AttackBehaviours.h"

#include "engine/math/Angles.h"
#include "engine/math/Random.h"
#include "engine/math/Truncate.h"
#include "engine/types/Type.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/effects/EffectsController.h"

namespace Entities::Level {

namespace {

// Divides the unit's missing health into steps and returns the number of full steps. step is a fraction of the maximum health: with a step of 0.1, a
// unit at 75% health has 2 full steps. Returns 0 if step or the maximum health is 0.
int MissingSteps(IDamageable& unit, float step) {
    // Makes up for inexact floats. At 80% health and a step of 0.1, the quotient is slightly less
    // than 2, and without this addition the unit would have only 1 full step.
    constexpr float Rounding = 1e-4f;
    float maxHealth = unit.MaxHealth();
    // Health above the maximum would give a negative fraction, which max turns into 0.
    float missingFraction = maxHealth > 0 ? std::max(1 - unit.CurrentHealth() / maxHealth, 0.0f) : 0;
    return step > 0 ? Engine::Truncate<int>(std::floor(missingFraction / step + Rounding)) : 0;
}

// Gives false if the unit, the effect or the effects controller is missing, so callers can pass
// hit.Target unchecked. If it returns true, the unit isn't null;
// KillAffectedEnemiesBehaviourTemplate relies on this.
bool HasEffect(IDamageable* unit, const Engine::Ref<AEffectTypeDefinition>& effect) {
    EffectsController* effects = unit && effect ? unit->EffectsController() : nullptr;
    return effects && effects->IsEffectActive(*effect);
}

// Returns enough damage to kill the unit, even if the unit takes reduced damage.
float DeadlyDamage(IDamageable& unit) {
    float damageFactor = unit.DamageTaken();
    // For a unit with 100 health and a factor of 0.5, the result is 100 / 0.4995, about 200.2, of
    // which 100.1 gets through. The 0.999 keeps rounding from leaving the unit a trace of health.
    // A factor of 0 can't be a divisor and one of 1 or more needs no increase, so both give the
    // plain health.
    return unit.CurrentHealth() / (damageFactor > 0 && damageFactor < 1 ? damageFactor * 0.999f : 1);
}

// Returns how many hits the projectile made before this one. HitCount() doesn't include the current hit yet, because the projectile counts a hit only
// after it was processed.
int HitsBefore(const AttackProcessingData& hit) { return hit.Source.Projectile ? hit.Source.Projectile->HitCount() : 0; }

// Also serves as the test whether a hit is aimed at the hero: it gives null for other units and
// for a hit without a target.
PlayerController* HeroAsTarget(const AttackProcessingData& hit) {
    return hit.Target && hit.Target->Kind() == UnitKind::Hero ? Engine::As<PlayerController>(hit.Target) : nullptr;
}

// Makes rules of the same type conflict only if they refer to the same effect. Rules for different
// effects can then be active together, which the comparison of types in the base class wouldn't
// allow.
template <class T>
bool HasSameEffect(const T& behaviour, const IModBehaviourTemplate& other) {
    auto* same = Engine::As<const T>(&other);
    return same && same->Effect == behaviour.Effect;
}

}  // namespace

void DamageMultiplierBehaviourTemplate::ProcessAttack(AttackProcessingData& hit) const { hit.Damage *= Multiplier; }

void DealNPctOfMaxHealthBehaviourTemplate::ProcessAttack(AttackProcessingData& hit) const {
    if (!hit.Target) return;
    float added = hit.Target->MaxHealth() * MaxHpDamage;
    // If the bonus must not be critical but the hit is, the bonus is divided by the critical
    // multiplier in advance. With 400 maximum health and a MaxHpDamage of 0.05, the bonus is 20;
    // at a multiplier of 2, only 10 is added now and grows to 20 later. The check for a multiplier
    // above 0 prevents a division by zero.
    bool willGrow = !CanBeCritical && hit.IsCritical() && hit.CritDamageMultiplier > 0;
    hit.Damage += willGrow ? added / hit.CritDamageMultiplier : added;
}

void DamageFromMissingHealthBehaviourTemplate::ProcessAttack(AttackProcessingData& hit) const {
    // Counts the missing health of the attacker, not of the target. At 55% health, a step of 0.1
    // and a bonus of 0.05 give 4 full steps and a factor of 4 * 0.05 + 1 = 1.2. At full health the
    // factor is 1.
    if (hit.Attacker) hit.Damage *= MissingSteps(*hit.Attacker, MissingHealthPct) * BonusDamageFraction + 1;
}

// Unlike the damage rule above, this one counts the missing health of the target and only works
// for attacks by the hero. Hits without a kind of source are logged and left as they are.
void CritChanceFromMissingHealthBehaviourTemplate::ProcessAttack(AttackProcessingData& hit) const {
    if (!hit.Target || !hit.Attacker || hit.Attacker->Kind() != UnitKind::Hero) return;
    if (hit.Source.Kind == DamageSource::Type::None) {
        return Debug::LogWarning("[CritChanceFromMissingHealthBehaviourInstance] AttackProcessingData Source is null.");
    }
    // The chance is added and not multiplied, so it also helps a hit that had none. A target at
    // 40% health with a step of 0.2 has 3 full steps, which at a CritChance of 0.05 add 0.15.
    hit.CritChance += MissingSteps(*hit.Target, MissingHealthPct) * CritChance;
}

// Multiplies the damage of hits on targets with a certain status effect. PctDamageBonus is the
// whole factor and not an addition: 1 changes nothing, and the default of 0 takes away all damage,
// so the data has to set it.
class DamageBonusFromEffectBehaviourTemplate : public FilteredHitRule<DamageBonusFromEffectBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<DamageBonusFromEffectBehaviourTemplate>& type) {
        type.Base<AModBehaviourTemplateWithFilter>();
        type.Field<&DamageBonusFromEffectBehaviourTemplate::Effect>();
        type.Field<&DamageBonusFromEffectBehaviourTemplate::PctDamageBonus>().Between(0, 10);
    }
    void ProcessAttack(AttackProcessingData& hit) const {
        if (HasEffect(hit.Target, Effect)) hit.Damage *= PctDamageBonus;
    }
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override { return HasSameEffect(*this, other); }
    Engine::Ref<AEffectTypeDefinition> Effect;  // the status effect that the target must have
    float PctDamageBonus = 0;                   // factor: 1.5 increases the damage by half
};

// Increases the damage with each enemy that the projectile has hit before.
class DmgIncreasePerProjectileHitBehaviourTemplate : public FilteredHitRule<DmgIncreasePerProjectileHitBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<DmgIncreasePerProjectileHitBehaviourTemplate>& type) {
        type.Base<AModBehaviourTemplateWithFilter>();
        type.Field<&DmgIncreasePerProjectileHitBehaviourTemplate::BonusDmgPerHitPct>().FormerName("consecutiveProjHitDmgBonusPct").Between(0, 10);
    }
    // The bonus grows evenly and doesn't compound. With 0.1, the third enemy gets the factor 0.1 *
    // 2 + 1 = 1.2. The first enemy, and hits without a projectile, get the factor 1.
    void ProcessAttack(AttackProcessingData& hit) const { hit.Damage *= BonusDmgPerHitPct * HitsBefore(hit) + 1; }
    float BonusDmgPerHitPct = 0;  // fraction of the damage: 0.1 adds 10% for each enemy that was hit before
};

class BonusCritChancePerProjectileHitBehaviourTemplate : public FilteredHitRule<BonusCritChancePerProjectileHitBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<BonusCritChancePerProjectileHitBehaviourTemplate>& type) {
        type.SaveName("BonusCritChancePerProjectileHitBehaviourTemplate").Base<AModBehaviourTemplateWithFilter>();
        type.Field<&BonusCritChancePerProjectileHitBehaviourTemplate::BonusCritChancePerHit>().Between(0, 1);
    }
    // With 0.05, the first enemy gets no extra chance and the third gets 0.1.
    void ProcessAttack(AttackProcessingData& hit) const { hit.CritChance += BonusCritChancePerHit * HitsBefore(hit); }
    float BonusCritChancePerHit = 0;  // added to the critical chance for each enemy that the projectile has hit before
};

// Any hit kills a target that has the effect.
class KillAffectedEnemiesBehaviourTemplate : public PlainHitRule<KillAffectedEnemiesBehaviourTemplate> {
public:
    static void Describe(Engine::TypeBuilder<KillAffectedEnemiesBehaviourTemplate>& type) {
        type.Base<ABaseModBehaviourTemplate>().Field("effect", &KillAffectedEnemiesBehaviourTemplate::Effect);
    }
    void ProcessAttack(AttackProcessingData& hit) const {
        // Replaces the damage, so bonuses that were added earlier no longer matter. A dodged hit
        // keeps its value, because it doesn't strike the target.
        if (!hit.IsDodge && HasEffect(hit.Target, Effect)) hit.Damage = DeadlyDamage(*hit.Target);
    }
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override { return HasSameEffect(*this, other); }
    Engine::Ref<AEffectTypeDefinition> Effect;  // the effect that makes a hit lethal
};

// Lets the hero strike back at an attacker after a dodge. With ReturnedBlows at 3, a dodged hit of
// 20 returns 60. The value 0 stands for a deadly blow, whose damage depends on the attacker's
// health and not on the hit.
void KillDodgedEnemyBehaviourTemplate::ProcessAttack(AttackProcessingData& hit) const {
    PlayerController* hero = hit.IsDodge && hit.Attacker ? HeroAsTarget(hit) : nullptr;
    if (!hero) return;
    float damage = ReturnedBlows > 0 ? hit.Damage * ReturnedBlows : DeadlyDamage(*hit.Attacker);
    // The return is a separate hit with the hero as attacker and without a parent tower. The
    // dodged hit itself isn't changed.
    Hits::InitiateAttack(hero, *hit.Attacker, {.Source = {.Kind = DamageSource::Type::ModBehaviour}, .BaseDamage = damage});
}

// Damages an enemy that hits the hero, with the probability ReflectChance.
class EnemyDamageReflectBehaviour : public PlainHitRule<EnemyDamageReflectBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<EnemyDamageReflectBehaviour>& type) {
        using Self = EnemyDamageReflectBehaviour;
        type.Base<ABaseModBehaviourTemplate>();
        type.Fields<&Self::ReflectChanceFormatter, &Self::HealthPercentageDamageFormatter>();
        type.Field<&Self::HealthPercentageDamage>().Between(0, 10);
        type.Field<&Self::ReflectChance>().Between(0, 1);
        type.Field<&Self::DamageLocalizationID>().Names("placeholder");
        type.Field<&Self::ReflectChanceLocalizationValueID>().Names("placeholder");
    }
    void ProcessAttack(AttackProcessingData& hit) const {
        if (hit.IsDodge || !HeroAsTarget(hit) || !hit.Attacker || !hit.Attacker->IsAlive()) return;
        // The loss depends on the attacker's health and not on the strength of its hit: with 0.2,
        // an attacker at 50 health loses 10. A fraction below 1 takes less each time as the health
        // falls. TakeDamage is called directly, while KillDodgedEnemyBehaviourTemplate starts a
        // new attack.
        if (Engine::Random::Value() <= ReflectChance) hit.Attacker->TakeDamage(hit.Attacker->CurrentHealth() * HealthPercentageDamage);
    }
    void PopulateParams(Orvo::Localization::LocalizedString& description, int) const override {
        auto populate = [&](const std::string& name, float value, const auto& formatter) {
            // A value whose parameter has no name is left out of the text.
            if (!name.empty()) description.SetParameterValue(name, Orvo::Localization::FormatNumber(value, formatter.Get()));
        };
        populate(ReflectChanceLocalizationValueID, ReflectChance, ReflectChanceFormatter);
        populate(DamageLocalizationID, HealthPercentageDamage, HealthPercentageDamageFormatter);
    }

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
    void ProcessAttack(AttackProcessingData& hit) const {
        PlayerController* hero = hit.IsDodge ? nullptr : HeroAsTarget(hit);
        // The attacker is required because the projectile is sent back to it. Hits without a
        // projectile can't be reflected, even with a shield.
        AProjectile* projectile = hero && hero->Shield() > 0 && hit.Attacker ? hit.Source.Projectile.Get() : nullptr;
        if (!projectile) return;
        Engine::Vector3 from = projectile->GetTransform().Position();
        float distance = glm::distance(from, hit.Attacker->GetRandomTargetPosition(from));
        // The first distance only serves to estimate the flight time: 12 units at a speed of 6
        // take a time of 2. The projectile is then aimed at where the attacker will be after this
        // time. A speed of 0 would divide by zero, so it counts as no flight time.
        float flightTime = projectile->ProjectileSpeed() > 0 ? distance / projectile->ProjectileSpeed() : 0;
        Engine::Vector3 targetPosition = hit.Attacker->GetRandomTargetPositionInTime(from, flightTime);
        // The projectile has just hit the hero and has to survive this hit to fly back.
        projectile->ShouldDestroy = false;
        projectile->GetTransform().SetRotation(Engine::LookRotation(targetPosition - from));
        // Replaces the mask instead of extending it, so that the projectile now looks for enemies
        // on the ground and in the air and no longer for its earlier targets.
        projectile->CollisionMask = GameplayGlobalData::GroundEnemyLayers() | GameplayGlobalData::FlyingEnemyLayers();
    }
};

// Counts for each tower how often it has hit the same target in a row. The bonus for each hit and
// its limit are separate stats, so a modifier that raises one doesn't raise the other.
class SingleTargetConsecutiveHitBonusBehaviourInstance
    : public WithStats<AAttackProcessorBehaviourInstanceWithFilter, Stat<ISingleTargetConsecutiveHitBonusVariableOwner>,
                       Stat<ISingleTargetConsecutiveHitMaxBonusVariableOwner>> {
public:
    SingleTargetConsecutiveHitBonusBehaviourInstance(IModBehaviourDefinition& definition, HitFilter filter, float bonus, float maxBonus)
        : WithStats(definition, std::move(filter)) {
        SingleTargetConsecutiveHitBonus() = bonus;
        SingleTargetConsecutiveHitMaxBonus() = maxBonus;
    }
    void Initialize() override {
        AAttackProcessorBehaviourInstanceWithFilter::Initialize();
        // A rule that is initialized again starts without counts from its previous run.
        _hitDataPerTower.clear();
    }

protected:
    void ProcessFilteredAttack(AttackProcessingData& hit) override {
        if (!hit.Source.ParentTower) return;
        // The first access creates an empty entry for the tower. Its lastTarget names no unit, so
        // the first hit on a unit is treated as a change of target.
        TargetHitData& tower = _hitDataPerTower[hit.Source.ParentTower];
        UnitRef target = hit.Target;
        // Only the last target is remembered: a tower that hits A, then B, then A again starts
        // anew at 1 each time. The hit that starts a row gets no bonus.
        if (tower.lastTarget != target) {
            tower = {target, 1};
            return;
        }
        ++tower.consecutiveHits;
        // The count includes the current hit, so 1 is subtracted. With a bonus of 0.1 and a limit
        // of 0.5, the second hit gets the factor 1.1, the sixth 1.5, and later ones stay at 1.5.
        hit.Damage *=
            1 + std::min(SingleTargetConsecutiveHitBonus() * (tower.consecutiveHits - 1), SingleTargetConsecutiveHitMaxBonus().CurrentValue());
    }

private:
    struct TargetHitData {
        UnitRef lastTarget;
        int consecutiveHits = 0;
    };

    // Towers that shoot at the same unit have separate entries, so they neither extend nor
    // interrupt each other's row.
    std::unordered_map<Engine::Ref<TowerController>, TargetHitData> _hitDataPerTower;
};

// Increases a tower's damage with each consecutive hit on the same target, up to a limit.
class SingleTargetConsecutiveHitBonusBehaviourTemplate : public AModBehaviourTemplateWithFilter {
public:
    static void Describe(Engine::TypeBuilder<SingleTargetConsecutiveHitBonusBehaviourTemplate>& type) {
        type.Base<AModBehaviourTemplateWithFilter>();
        type.Field<&SingleTargetConsecutiveHitBonusBehaviourTemplate::BonusDmgPerHitAdditiveFraction>()
            .FormerName("bonusDmgPerHitPct")
            .Between(0, 10);
        type.Field<&SingleTargetConsecutiveHitBonusBehaviourTemplate::MaxStacks>().Between(0, 100);
    }
    bool IsConflictingWith(const IModBehaviourTemplate& other) const override {
        auto* same = Engine::As<const SingleTargetConsecutiveHitBonusBehaviourTemplate>(&other);
        // Compares the pointers and not the contents of the filters. Two rules conflict if they
        // share one filter object or if neither names towers; equal filters in separate objects
        // don't conflict.
        return same && same->TowerFilter() == TowerFilter();
    }
    // Gives the limit as a fraction, for example 0.1 * 5 = 0.5. It is calculated once for each
    // instance, which then treats it as an independent stat.
    float MaxBonusAdditiveFraction() const { return BonusDmgPerHitAdditiveFraction * MaxStacks; }

    float BonusDmgPerHitAdditiveFraction = 0;  // added for each consecutive hit: 0.1 adds 10%
    int MaxStacks = 5;                         // maximum number of hits that add to the bonus; the first hit adds nothing

protected:
    std::shared_ptr<IModBehaviourInstance> GenerateInstanceWithFilter(IModBehaviourDefinition& definition, HitFilter filter) const override {
        return std::make_shared<SingleTargetConsecutiveHitBonusBehaviourInstance>(definition, std::move(filter), BonusDmgPerHitAdditiveFraction,
                                                                                  MaxBonusAdditiveFraction());
    }
};

void DamageMultiplierBehaviourTemplate::Describe(Engine::TypeBuilder<DamageMultiplierBehaviourTemplate>& type) {
    type.Base<AModBehaviourTemplateWithFilter>().Field("multiplier", &DamageMultiplierBehaviourTemplate::Multiplier).Between(0, 100);
}
void DealNPctOfMaxHealthBehaviourTemplate::Describe(Engine::TypeBuilder<DealNPctOfMaxHealthBehaviourTemplate>& type) {
    type.Base<AModBehaviourTemplateWithFilter>().Field("maxHpDamage", &DealNPctOfMaxHealthBehaviourTemplate::MaxHpDamage).Between(0, 1);
    type.Field<&DealNPctOfMaxHealthBehaviourTemplate::CanBeCritical>();
}
void DamageFromMissingHealthBehaviourTemplate::Describe(Engine::TypeBuilder<DamageFromMissingHealthBehaviourTemplate>& type) {
    type.Base<AModBehaviourTemplateWithFilter>();
    // A step of 0 is allowed and switches the bonus off, because MissingSteps then returns 0.
    type.Field<&DamageFromMissingHealthBehaviourTemplate::MissingHealthPct>().Between(0, 1);
    type.Field<&DamageFromMissingHealthBehaviourTemplate::BonusDamageFraction>().Between(0, 10);
}
void CritChanceFromMissingHealthBehaviourTemplate::Describe(Engine::TypeBuilder<CritChanceFromMissingHealthBehaviourTemplate>& type) {
    type.Base<AModBehaviourTemplateWithFilter>();
    type.Field<&CritChanceFromMissingHealthBehaviourTemplate::MissingHealthPct>().Between(0, 1);
    type.Field<&CritChanceFromMissingHealthBehaviourTemplate::CritChance>().Between(0, 1);
}
void KillDodgedEnemyBehaviourTemplate::Describe(Engine::TypeBuilder<KillDodgedEnemyBehaviourTemplate>& type) {
    // The lower limit includes 0, which ProcessAttack treats as a deadly blow and not as no
    // damage.
    type.Base<ABaseModBehaviourTemplate>().Field<&KillDodgedEnemyBehaviourTemplate::ReturnedBlows>().AtLeast(0);
}

// The rule has no fields and no Describe method of its own. This object, created with the other
// static ones, is what instantiates Engine::Described for it, so it has to stay although no code
// here reads it.
static const Engine::Described<ShieldReflectAttackBehaviourTemplate> described;

}  // namespace Entities::Level
