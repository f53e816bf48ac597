/*
 * Answers questions about an enemy type from its configured data: how a damage type changes a hit,
 * which death effect to play, and how strong the enemy is compared with a default unit. The
 * estimates ask the behaviour modules for their weapon damage, travel time and spawned units. The
 * power methods and the spawn sum call each other recursively, with a depth that grows by one per
 * generation. The Describe methods bind the fields to their saved names, and a converter merges
 * saved modules into the existing list by Id.
 */
#include "game/level/fight/units/EnemyDefinition.h"

#include "engine/json/JsonSerializer.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/numbers/Operator.h"
#include "framework/core/random/RandomHelper.h"
#include "game/level/fight/attributes/StatModifiers.h"
#include "game/level/fight/flow/LevelDifficultyScaling.h"
#include "game/level/fight/flow/SpawnAnticipation.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

namespace Entities::Level {

namespace {

// Returns the factor of the first modifier of this type, or 1 if there is none.
template <class TModifier>
float FactorOf(ALevelDifficultyScaling* scaling) {
    if (!scaling) return 1;
    for (const auto& modifier : scaling->GetCurrentModifiers()) {
        // The value is a percentage: 25 gives a factor of 1.25, and -40 gives 0.6. Further
        // modifiers of the same type are not added up.
        if (auto* fitting = Engine::As<TModifier>(modifier.get())) return 1 + fitting->Value() / 100;
    }
    return 1;
}

// Returns null for an empty list. Otherwise, the pointer leads into the given list, so it is valid
// only as long as that list is neither changed nor destroyed.
const LevelPools::TemplateReference* PickOne(const ParticleReferences& references) {
    if (references.empty()) return nullptr;
    return &references[Engine::Random::Range(0, static_cast<int>(references.size()))];
}

// Converts a list of modules to a JSON object with one member for each module, named by its Id. Reading changes the modules that are
// named and adds new ones, so that remote data only has to contain the changed values.
class BehaviourListConverter : public Engine::ValueConverter<BehaviourModules> {
public:
    void Write(Engine::JsonWriter& writer, const BehaviourModules& modules) override {
        writer.BeginObject();
        for (const auto& module : modules) {
            if (!module) continue;
            writer.Key(module->Id());
            writer.Write(module);
        }
        writer.EndObject();
    }

    void Read(const Engine::JsonReader& reader, BehaviourModules& modules) override {
        const Engine::Json& value = reader.Value();
        // A JSON null keeps the current modules. It doesn't clear the list.
        if (value.is_null()) return;
        if (!value.is_object()) reader.Fail(fmt::format("Unexpected token {} at the start of JSON.", Engine::TokenName(value)));
        for (const auto& [id, settings] : value.items()) {
            Engine::JsonReader entry = reader.Member(id, settings);
            // Searches from the back, so if several modules share an Id, the last one gets the
            // settings. Null entries are skipped, because they have no Id to compare.
            auto found = std::ranges::find_if(modules.rbegin(), modules.rend(), [&](const auto& module) { return module && module->Id() == id; });
            if (found != modules.rend()) {
                AUnitBehaviourModule& module = **found;
                // Reads into the existing object, so settings that the JSON leaves out can keep
                // their values. The type and the address must both belong to the most derived
                // class: typeid gives its type, and the cast to void* gives its start, which can
                // differ from the address of the base part.
                entry.Read(Engine::Type::Get(typeid(module)), dynamic_cast<void*>(&module));
            } else if (auto added = entry.Read<std::shared_ptr<AUnitBehaviourModule>>()) {
                modules.push_back(std::move(added));
            }
        }
    }
};

}  // namespace

// For a damage of 50, a flat value of -10 gives 40. An increase to 60 takes a value of 20 as
// AdditivePercentage, 1.2 as Multiplier or 0.2 as AdditiveFraction.
float UnitAffinityRecord::Apply(float damage) const {
    switch (ModifierType) {
        case Orvo::ValueScalingType::Flat: return damage + Value;
        case Orvo::ValueScalingType::AdditivePercentage: return damage * (1 + Value / 100);
        case Orvo::ValueScalingType::Multiplier: return damage * Value;
        case Orvo::ValueScalingType::AdditiveFraction: return damage * (1 + Value);
    }
    // Reached only with a modifier type that the switch doesn't handle. The damage then stays
    // unchanged.
    return damage;
}

EnemyDefinition::EnemyDefinition() : _spawnZones(std::make_shared<SpawnZoneSelection>()) {}

EnemyClassDefinition* EnemyClassDefinition::Default() {
    auto* provider = EnemyClassDefinitionsProvider::Instance();
    return provider ? provider->Default() : nullptr;
}

// The first override for the biome replaces the general affinities completely; the two lists are
// not merged. An override with an empty list therefore removes them in that biome. Without a
// biome, the general list applies.
const UnitAffinities& EnemyDefinition::GetAffinities(const BiomeDefinition* biome) const {
    for (const BiomeAffinityOverride& entry : _biomeAffinityOverrides) {
        if (biome && entry.Biome == biome) return entry.Affinities;
    }
    return _affinities;
}

// Only the first record for the damage type counts, so several records for one type don't stack.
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
        // An override without particles falls back to the general list, and later overrides for
        // the same damage type are not tried.
        break;
    }
    return PickOne(_deathEffectParticleList);
}

// The pointers lead into the lists of this definition and become invalid when those lists change.
// An effect that is listed twice is returned twice.
std::vector<const LevelPools::TemplateReference*> EnemyDefinition::AllDeathEffects() const {
    std::vector<const LevelPools::TemplateReference*> effects;
    for (const auto& effect : _deathEffectParticleList) effects.push_back(&effect);
    for (const auto& record : _deathEffectOverrides) {
        for (const auto& effect : record.DeathEffectParticles) effects.push_back(&effect);
    }
    return effects;
}

float EnemyDefinition::GetAverageTravelTime() const {
    float sum = 0;
    for (const auto& module : _behaviours) sum += module ? module->AverageTravelTime() : 0;
    // Without any travel time from the modules, the base time applies. The result also determines
    // how often a module with an interval spawns units.
    return sum > 0 ? sum : BASE_TIME_TO_REACH_PLAYER;
}

float EnemyDefinition::GetWeaponDps() const {
    float sum = 0;
    for (const auto& module : _behaviours) sum += module ? module->WeaponDps() : 0;
    return sum;
}

float EnemyDefinition::GetScaledHealth(ALevelDifficultyScaling* scaling) const { return _health * FactorOf<MaxHealthModifier>(scaling); }

float EnemyDefinition::GetSpawnedUnitsPower(int depth, Engine::FunctionRef<float(const EnemyDefinition&, int)> power) const {
    // Ends the recursion when units spawn each other in a circle, such as A spawning B and B
    // spawning A. The check for this further down only catches a unit that spawns itself directly.
    if (depth >= MAX_SPAWN_DEPTH) return 0;
    std::vector<Offspring> spawns;
    for (const auto& module : _behaviours) {
        if (module) module->CollectSpawns(spawns);
    }
    float sum = 0;
    for (const Offspring& spawn : spawns) {
        if (!spawn.unit || spawn.unit == this || spawn.count < 1) continue;
        // One spawn at the start plus one per interval: a travel time of 20 and an interval of 5
        // give 5 repetitions, so a count of 3 adds 15 times the unit's power. Fractions are kept.
        // Without an interval, the spawn happens once.
        float repetitions = spawn.interval > 0 ? GetAverageTravelTime() / spawn.interval + 1 : 1;
        sum += repetitions * static_cast<float>(spawn.count) * power(*spawn.unit, depth + 1);
    }
    return sum;
}

float EnemyDefinition::GetUnitPower(int depth, ALevelDifficultyScaling* scaling) const {
    float damage = GetWeaponDps() * FactorOf<DamageModifier>(scaling) / DEFAULT_UNIT_DPS;
    float health = GetScaledHealth(scaling) / DEFAULT_UNIT_HP;
    // A unit with the default damage and health gets (1 + 1) * 0.5 = 1, times its multiplier. The
    // multiplier doesn't affect the spawned units, which bring their own.
    return _powerMultiplier * (damage + health) * 0.5f +
           GetSpawnedUnitsPower(depth, [&](const EnemyDefinition& unit, int deeper) { return unit.GetUnitPower(deeper, scaling); });
}

// Converts the average damage factor into a health factor: taking less damage counts as having
// more health. Factors of 0.5 and 1 average 0.75, which with a mix weight of 0.5 would give 1 /
// 0.875, about 1.14. Biome overrides are not considered.
float EnemyDefinition::GetAffinityHealthFactor() const {
    if (_affinities.empty()) return 1;
    float sum = 0;
    for (const UnitAffinityRecord& record : _affinities) {
        // A flat bonus has no fixed ratio to the damage, so it counts as neutral. The lower limit
        // keeps a single strong resistance from dominating the average.
        sum += std::max(record.ModifierType == Orvo::ValueScalingType::Flat ? 1 : record.Apply(1), MIN_AFFINITY_DAMAGE_MULT);
    }
    return 1 / ((sum / static_cast<float>(_affinities.size()) - 1) * AFFINITY_MIX_WEIGHT + 1);
}

// The affinity and ranged factors apply only to the unit's own share. Spawned units are added with
// their own factors.
float EnemyDefinition::GetRawThreatPower(int depth) const {
    return _powerMultiplier * GetAffinityHealthFactor() * ThreatBasePowerDisplay() * (_isRanged ? _rangedPowerMultiplier : 1) +
           GetSpawnedUnitsPower(depth, [](const EnemyDefinition& unit, int deeper) { return unit.GetRawThreatPower(deeper); });
}

// Leaves out the unit's own power and any difficulty scaling.
float EnemyDefinition::SpawnedUnitsPowerDisplay() const {
    return GetSpawnedUnitsPower(0, [](const EnemyDefinition& unit, int depth) { return unit.GetUnitPower(depth, nullptr); });
}

float EnemyDefinition::SpawnedUnitsThreatDisplay() const {
    return GetSpawnedUnitsPower(0, [](const EnemyDefinition& unit, int depth) { return unit.GetRawThreatPower(depth); });
}

std::vector<AccumulatedAffinity> UnitAffinityAccumulator::AccumulateAffinities(const EnemySpawns& spawns, const BiomeDefinition* biome) {
    std::vector<AccumulatedAffinity> affinities;
    for (const auto& [definition, count] : spawns) {
        if (!definition) continue;
        for (const UnitAffinityRecord& record : definition->GetAffinities(biome)) {
            if (!record.DamageType) continue;
            auto entry = std::ranges::find(affinities, record.DamageType, &AccumulatedAffinity::DamageType);
            // The insertion can move the elements in memory, so the iterator must be taken from
            // its result.
            if (entry == affinities.end()) entry = affinities.insert(affinities.end(), {.DamageType = record.DamageType});
            // Counts are weighted by the number of enemies: 10 weak and 5 resistant ones give a
            // total of 15, with 10 weaknesses and 5 resistances.
            entry->TotalEnemyCount += count;
            if (record.IsWeakness()) entry->WeaknessCount += count;
            if (record.IsResistance()) entry->ResistanceCount += count;
        }
    }
    // The stable sort keeps damage types with equal totals in the order in which they were first
    // found.
    std::ranges::stable_sort(affinities, std::greater(), &AccumulatedAffinity::TotalEnemyCount);
    return affinities;
}

void UnitAffinityRecord::Describe(Engine::TypeBuilder<UnitAffinityRecord>& type) {
    using Self = UnitAffinityRecord;
    type.Fields<&Self::DamageType, &Self::ModifierType, &Self::Value>();
    type.Saved("Category", &Self::DamageType);
    type.Saved("ModType", &Self::ModifierType);
    type.Saved("Value", &Self::Value);
}

void BiomeAffinityOverride::Describe(Engine::TypeBuilder<BiomeAffinityOverride>& type) {
    type.BothCapitalized<&BiomeAffinityOverride::Biome, &BiomeAffinityOverride::Affinities>();
}

void DeathEffectOverrideRecord::Describe(Engine::TypeBuilder<DeathEffectOverrideRecord>& type) {
    type.Fields<&DeathEffectOverrideRecord::DamageType, &DeathEffectOverrideRecord::DeathEffectParticles>();
    type.Saved("DamageType", &DeathEffectOverrideRecord::DamageType);
    type.Saved("DeathEffect", &DeathEffectOverrideRecord::DeathEffectParticles);
}

void EnemyClassDefinition::Describe(Engine::TypeBuilder<EnemyClassDefinition>& type) {
    using Self = EnemyClassDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_visuals, &Self::_healthbarBehaviour, &Self::_targetingPriority>();
    type.Field<&Self::_xpOrbCount>().AtLeast(0);
    type.Fields<&Self::_hpBarPrefab, &Self::_screenHpBarPrefab>();
}

void EnemyClassDefinitionsProvider::Describe(Engine::TypeBuilder<EnemyClassDefinitionsProvider>& type) {
    type.Base<DefinitionsTranslator>();
    type.Field<&EnemyClassDefinitionsProvider::_defaultDefinition>();
}

void EnemyDefinition::Describe(Engine::TypeBuilder<EnemyDefinition>& type) {
    using Self = EnemyDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_visuals, &Self::_enemyClass, &Self::_unitLayerMask>();
    type.Field("prefab", &Self::_prefabRef).FormerName("prefabRef");
    type.BothCapitalized<&Self::_health, &Self::_forceSpawningDisabled, &Self::_attributeSet, &Self::_affinities,
                         &Self::_stopMovingWhenInRangeToAttack, &Self::_attackOnlyAfterStopping, &Self::_spawnDistanceOffset, &Self::_spawnZones,
                         &Self::_dropsEliteSkillChoice, &Self::_skillChoiceType>();
    type.Field<&Self::_healthBarCount>().AtLeast(1);
    type.Fields<&Self::_hpBarPrefabOverride, &Self::_screenHpBarPrefabOverride>();
    type.Field<&Self::_xpReward>().AtLeast(0);
    // At 0, the unit's own share of its power vanishes, but the units it spawns still count.
    type.Field<&Self::_powerMultiplier>().Between(0, 3);
    type.Field<&Self::_isRanged>();
    type.Field<&Self::_rangedPowerMultiplier>().Between(1, 3);
    type.Field<&Self::_biomeAffinityOverrides>();
    type.Field<&Self::_unitKnockbackResistance>().Between(0, 1);
    type.Fields<&Self::_effectImmunities, &Self::_behaviours>();
    type.Field<&Self::_stopMovingRangeVariance>().Between(0, 1);
    type.Field("deathEffects", &Self::_deathEffectParticleList).FormerName("deathEffectParticleList");
    type.Field<&Self::_deathEffectOverrides>();
    type.Field("spawnAnticipation", &Self::_spawnAnticipationDefinition).FormerName("spawnAnticipationDefinition");
    type.Field<&Self::_spawnAnticipationScale>().AtLeast(0);
    type.Field<&Self::_skillChoiceRequiresVideoAd>();

    type.Saved("Xp", &Self::_xpReward);
    type.Saved("BiomeAffinities", &Self::_biomeAffinityOverrides);
    // The converter is what makes the saved form an object keyed by module Id, so a partial object
    // can change single modules.
    type.Saved("Behaviours", &Self::_behaviours).Convert(std::make_shared<BehaviourListConverter>());
    type.Saved("SpawnAnticipDef", &Self::_spawnAnticipationDefinition);
    type.Saved("SpawnAnticipScale", &Self::_spawnAnticipationScale);
    type.Saved("SkillChoiceForAd", &Self::_skillChoiceRequiresVideoAd);
}

static const Engine::Described<DroneDefinition, EnemyDefinitionsTranslator, EnemyIDTranslator> described;

void EnemyID::Describe(Engine::TypeBuilder<EnemyID>& type) {
    type.Base<SavedDefinition>();
    type.Fields<&EnemyID::_rank, &EnemyID::_defaultUnit>();
    type.Saved<&EnemyID::_rank>();
    type.Saved("unit", &EnemyID::_defaultUnit);
}

}  // namespace Entities::Level
