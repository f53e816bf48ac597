#include "game/level/fight/units/EnemyDefinition.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/numbers/Operator.h"
#include "framework/core/random/RandomHelper.h"
#include "game/level/fight/attributes/StatModifiers.h"
#include "game/level/fight/flow/LevelDifficultyScaling.h"
#include "game/level/fight/flow/SpawnAnticipation.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"
#include "game/level/fight/units/behaviours/BehaviourListConverter.h"

namespace Entities::Level {

namespace {

// The factor by which a scaling changes a stat: that of its first modifier for it.
template <class TModifier>
float FactorOf(ALevelDifficultyScaling* scaling) {
    if (!scaling) return 1;
    for (const auto& modifier : scaling->GetCurrentModifiers()) {
        if (auto* fitting = Engine::As<TModifier>(modifier.get())) return 1 + fitting->Value() / 100;
    }
    return 1;
}

const LevelPools::TemplateReference* PickOne(const ParticleReferences& references) {
    if (references.empty()) return nullptr;
    return &references[Engine::Random::Range(0, static_cast<int>(references.size()))];
}

}  // namespace

float UnitAffinityRecord::Apply(float damage) const {
    switch (ModifierType) {
        case Orvo::ValueScalingType::Flat: return damage + Value;
        case Orvo::ValueScalingType::AdditivePercentage: return damage * (1 + Value / 100);
        case Orvo::ValueScalingType::Multiplier: return damage * Value;
        case Orvo::ValueScalingType::AdditiveFraction: return damage * (1 + Value);
    }
    return damage;
}

EnemyDefinition::EnemyDefinition() : _spawnZones(std::make_shared<SpawnZoneSelection>()) {}
EnemyDefinition::~EnemyDefinition() = default;

EnemyClassDefinition* EnemyClassDefinition::Default() {
    auto* provider = EnemyClassDefinitionsProvider::Instance();
    return provider ? provider->Default() : nullptr;
}

const UnitAffinities& EnemyDefinition::GetAffinities(const BiomeDefinition* biome) const {
    for (const BiomeAffinityOverride& own : _biomeAffinityOverrides) {
        if (biome && own.Biome == biome) return own.Affinities;
    }
    return _affinities;
}

float EnemyDefinition::ScaleDamageByAffinity(float damage, const DamageTypeDefinition* damageType, const BiomeDefinition* biome) const {
    if (!damageType) return damage;
    for (const UnitAffinityRecord& record : GetAffinities(biome)) {
        if (record.DamageType == damageType) return record.Apply(damage);
    }
    return damage;
}

const LevelPools::TemplateReference* EnemyDefinition::GetDeathEffectByDamageType(const DamageTypeDefinition* damageType) const {
    for (const DeathEffectOverrideRecord& record : _deathEffectOverrides) {
        if (!damageType || record.DamageType != damageType) continue;
        if (auto* effect = PickOne(record.DeathEffectParticles)) return effect;
        break;
    }
    return PickOne(_deathEffectParticleList);
}

std::vector<const LevelPools::TemplateReference*> EnemyDefinition::AllDeathEffects() const {
    std::vector<const LevelPools::TemplateReference*> all;
    for (const auto& effect : _deathEffectParticleList) all.push_back(&effect);
    for (const auto& record : _deathEffectOverrides) {
        for (const auto& effect : record.DeathEffectParticles) all.push_back(&effect);
    }
    return all;
}

// Estimates

float EnemyDefinition::GetAverageTravelTime() const {
    float sum = 0;
    for (const auto& module : _behaviours) sum += module ? module->AverageTravelTime() : 0;
    return sum > 0 ? sum : BASE_TIME_TO_REACH_PLAYER;
}

float EnemyDefinition::GetWeaponDps() const {
    float sum = 0;
    for (const auto& module : _behaviours) sum += module ? module->WeaponDps() : 0;
    return sum;
}

float EnemyDefinition::GetScaledHealth(ALevelDifficultyScaling* scaling) const { return _health * FactorOf<MaxHealthModifier>(scaling); }

float EnemyDefinition::GetSpawnedUnitsPower(int depth, Engine::FunctionRef<float(const EnemyDefinition&, int)> power) const {
    if (depth >= MAX_SPAWN_DEPTH) return 0;
    std::vector<AUnitBehaviourModule::Offspring> spawns;
    for (const auto& module : _behaviours) {
        if (module) module->CollectSpawns(spawns);
    }
    float sum = 0;
    for (const auto& [unit, count, interval] : spawns) {
        if (!unit || unit == this || count < 1) continue;
        float rounds = interval > 0 ? GetAverageTravelTime() / interval + 1 : 1;
        sum += rounds * static_cast<float>(count) * power(*unit, depth + 1);
    }
    return sum;
}

float EnemyDefinition::GetUnitPower(int depth, ALevelDifficultyScaling* scaling) const {
    float damage = GetWeaponDps() * FactorOf<DamageModifier>(scaling) / DEFAULT_UNIT_DPS;
    float health = GetScaledHealth(scaling) / DEFAULT_UNIT_HP;
    return _powerMultiplier * (damage + health) * 0.5f +
           GetSpawnedUnitsPower(depth, [&](const EnemyDefinition& unit, int deeper) { return unit.GetUnitPower(deeper, scaling); });
}

float EnemyDefinition::GetAffinityHealthFactor() const {
    if (_affinities.empty()) return 1;
    float sum = 0;
    for (const UnitAffinityRecord& record : _affinities) {
        sum += std::max(record.ModifierType == Orvo::ValueScalingType::Flat ? 1 : record.Apply(1), MIN_AFFINITY_DAMAGE_MULT);
    }
    return 1 / ((sum / static_cast<float>(_affinities.size()) - 1) * AFFINITY_MIX_WEIGHT + 1);
}

float EnemyDefinition::GetRawThreatPower(int depth) const {
    float health = std::max(_health, 0.0f) / THREAT_REFERENCE_HP;
    return _powerMultiplier * GetAffinityHealthFactor() * health * (_isRanged ? _rangedPowerMultiplier : 1) +
           GetSpawnedUnitsPower(depth, [](const EnemyDefinition& unit, int deeper) { return unit.GetRawThreatPower(deeper); });
}

std::vector<AccumulatedAffinity> UnitAffinityAccumulator::AccumulateAffinities(const EnemySpawns& spawns, const BiomeDefinition* biome) {
    std::vector<AccumulatedAffinity> all;
    for (const auto& [definition, count] : spawns) {
        if (!definition) continue;
        for (const UnitAffinityRecord& record : definition->GetAffinities(biome)) {
            if (!record.DamageType) continue;
            auto entry = std::ranges::find(all, record.DamageType, &AccumulatedAffinity::DamageType);
            if (entry == all.end()) entry = all.insert(all.end(), {.DamageType = record.DamageType});
            entry->TotalEnemyCount += count;
            if (record.IsWeakness()) entry->WeaknessCount += count;
            if (record.IsResistance()) entry->ResistanceCount += count;
        }
    }
    std::ranges::stable_sort(all, std::greater(), &AccumulatedAffinity::TotalEnemyCount);
    return all;
}

// What designers set

void UnitAffinityRecord::Describe(Engine::TypeBuilder<UnitAffinityRecord>& type) {
    type.Field("damageType", &UnitAffinityRecord::DamageType);
    type.Field("modifierType", &UnitAffinityRecord::ModifierType);
    type.Field("value", &UnitAffinityRecord::Value);
    type.Saved("Category", &UnitAffinityRecord::DamageType);
    type.Saved("ModType", &UnitAffinityRecord::ModifierType);
    type.Saved("Value", &UnitAffinityRecord::Value);
}

void BiomeAffinityOverride::Describe(Engine::TypeBuilder<BiomeAffinityOverride>& type) {
    type.Field("biome", &BiomeAffinityOverride::Biome);
    type.Field("affinities", &BiomeAffinityOverride::Affinities);
    type.Saved("Biome", &BiomeAffinityOverride::Biome);
    type.Saved("Affinities", &BiomeAffinityOverride::Affinities);
}

void DeathEffectOverrideRecord::Describe(Engine::TypeBuilder<DeathEffectOverrideRecord>& type) {
    type.Field("damageType", &DeathEffectOverrideRecord::DamageType);
    type.Field("deathEffectParticles", &DeathEffectOverrideRecord::DeathEffectParticles);
    type.Saved("DamageType", &DeathEffectOverrideRecord::DamageType);
    type.Saved("DeathEffect", &DeathEffectOverrideRecord::DeathEffectParticles);
}

void EnemyClassDefinition::Describe(Engine::TypeBuilder<EnemyClassDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("visuals", &EnemyClassDefinition::_visuals);
    type.Field("healthbarBehaviour", &EnemyClassDefinition::_healthbarBehaviour);
    type.Field("targetingPriority", &EnemyClassDefinition::_targetingPriority);
    type.Field("xpOrbCount", &EnemyClassDefinition::_xpOrbCount).AtLeast(0);
    type.Field("hpBarPrefab", &EnemyClassDefinition::_hpBarPrefab);
    type.Field("screenHpBarPrefab", &EnemyClassDefinition::_screenHpBarPrefab);
}
static const Engine::Described<EnemyClassDefinition> enemyClass;

void EnemyClassDefinitionsProvider::Describe(Engine::TypeBuilder<EnemyClassDefinitionsProvider>& type) {
    type.Base<DefinitionsTranslator>();
    type.Field("defaultDefinition", &EnemyClassDefinitionsProvider::_defaultDefinition);
}
static const Engine::Described<EnemyClassDefinitionsProvider> enemyClasses;

void EnemyDefinition::Describe(Engine::TypeBuilder<EnemyDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("forceSpawningDisabled", &EnemyDefinition::_forceSpawningDisabled);
    type.Field("visuals", &EnemyDefinition::_visuals);
    type.Field("enemyClass", &EnemyDefinition::_enemyClass);
    type.Field("unitLayerMask", &EnemyDefinition::_unitLayerMask);
    type.Field("prefab", &EnemyDefinition::_prefabRef).FormerName("prefabRef");
    type.Field("health", &EnemyDefinition::_health);
    type.Field("healthBarCount", &EnemyDefinition::_healthBarCount).AtLeast(1);
    type.Field("hpBarPrefabOverride", &EnemyDefinition::_hpBarPrefabOverride);
    type.Field("screenHpBarPrefabOverride", &EnemyDefinition::_screenHpBarPrefabOverride);
    type.Field("xpReward", &EnemyDefinition::_xpReward);
    type.Field("powerMultiplier", &EnemyDefinition::_powerMultiplier);
    type.Field("isRanged", &EnemyDefinition::_isRanged);
    type.Field("rangedPowerMultiplier", &EnemyDefinition::_rangedPowerMultiplier);
    type.Field("attributeSet", &EnemyDefinition::_attributeSet);
    type.Field("affinities", &EnemyDefinition::_affinities);
    type.Field("biomeAffinityOverrides", &EnemyDefinition::_biomeAffinityOverrides);
    type.Field("unitKnockbackResistance", &EnemyDefinition::_unitKnockbackResistance).Between(0, 1);
    type.Field("effectImmunities", &EnemyDefinition::_effectImmunities);
    type.Field("behaviours", &EnemyDefinition::_behaviours);
    type.Field("stopMovingWhenInRangeToAttack", &EnemyDefinition::_stopMovingWhenInRangeToAttack);
    type.Field("stopMovingRangeVariance", &EnemyDefinition::_stopMovingRangeVariance);
    type.Field("attackOnlyAfterStopping", &EnemyDefinition::_attackOnlyAfterStopping);
    type.Field("deathEffects", &EnemyDefinition::_deathEffectParticleList).FormerName("deathEffectParticleList");
    type.Field("deathEffectOverrides", &EnemyDefinition::_deathEffectOverrides);
    type.Field("spawnDistanceOffset", &EnemyDefinition::_spawnDistanceOffset);
    type.Field("spawnZones", &EnemyDefinition::_spawnZones);
    type.Field("spawnAnticipation", &EnemyDefinition::_spawnAnticipationDefinition).FormerName("spawnAnticipationDefinition");
    type.Field("spawnAnticipationScale", &EnemyDefinition::_spawnAnticipationScale).AtLeast(0);
    type.Field("dropsEliteSkillChoice", &EnemyDefinition::_dropsEliteSkillChoice);
    type.Field("skillChoiceType", &EnemyDefinition::_skillChoiceType);
    type.Field("skillChoiceRequiresVideoAd", &EnemyDefinition::_skillChoiceRequiresVideoAd);

    type.Saved("ForceSpawningDisabled", &EnemyDefinition::_forceSpawningDisabled);
    type.Saved("Health", &EnemyDefinition::_health);
    type.Saved("Xp", &EnemyDefinition::_xpReward);
    type.Saved("AttributeSet", &EnemyDefinition::_attributeSet);
    type.Saved("Affinities", &EnemyDefinition::_affinities);
    type.Saved("BiomeAffinities", &EnemyDefinition::_biomeAffinityOverrides);
    type.Saved("Behaviours", &EnemyDefinition::_behaviours).Convert(std::make_shared<BehaviourListConverter>());
    type.Saved("StopMovingWhenInRangeToAttack", &EnemyDefinition::_stopMovingWhenInRangeToAttack);
    type.Saved("AttackOnlyAfterStopping", &EnemyDefinition::_attackOnlyAfterStopping);
    type.Saved("SpawnDistanceOffset", &EnemyDefinition::_spawnDistanceOffset);
    type.Saved("SpawnZones", &EnemyDefinition::_spawnZones);
    type.Saved("SpawnAnticipDef", &EnemyDefinition::_spawnAnticipationDefinition);
    type.Saved("SpawnAnticipScale", &EnemyDefinition::_spawnAnticipationScale).AtLeast(0);
    type.Saved("DropsEliteSkillChoice", &EnemyDefinition::_dropsEliteSkillChoice);
    type.Saved("SkillChoiceType", &EnemyDefinition::_skillChoiceType);
    type.Saved("SkillChoiceForAd", &EnemyDefinition::_skillChoiceRequiresVideoAd);
}
static const Engine::Described<EnemyDefinition> enemy;

void DroneDefinition::Describe(Engine::TypeBuilder<DroneDefinition>& type) { type.Base<EnemyDefinition>(); }
static const Engine::Described<DroneDefinition> drone;

void EnemyID::Describe(Engine::TypeBuilder<EnemyID>& type) {
    type.Base<SavedDefinition>();
    type.Field("rank", &EnemyID::_rank);
    type.Field("defaultUnit", &EnemyID::_defaultUnit);
    type.Saved("rank", &EnemyID::_rank);
    type.Saved("unit", &EnemyID::_defaultUnit);
}
static const Engine::Described<EnemyID> enemyID;
static const Engine::Described<EnemyDefinitionsTranslator> enemies;
static const Engine::Described<EnemyIDTranslator> enemyIDs;

}  // namespace Entities::Level
