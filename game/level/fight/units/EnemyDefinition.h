#pragma once

#include "framework/core/scene/GlobalLayerMask.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/fight/stages/AStageDefinition.h"
#include "game/level/fight/units/effects/EffectsController.h"

namespace Entities::Level {

// Changes the damage of one type that an enemy takes.
struct UnitAffinityRecord {
    static void Describe(Engine::TypeBuilder<UnitAffinityRecord>& type);
    float Neutral() const { return ModifierType == Orvo::ValueScalingType::Multiplier ? 1.0f : 0.0f; }
    bool IsWeakness() const { return Value > Neutral(); }
    bool IsResistance() const { return Value < Neutral(); }
    float Apply(float damage) const;

    Engine::Ref<DamageTypeDefinition> DamageType;  // the type of damage that is changed
    // Flat adds value to the damage, AdditivePercentage adds value percent, AdditiveFraction adds the fraction (0.5 is 50%), Multiplier multiplies.
    Orvo::ValueScalingType ModifierType = Orvo::ValueScalingType::Flat;
    float Value = 0;  // amount of the change; if it increases the damage, the enemy is weak to this type, otherwise resistant
};
using UnitAffinities = std::vector<UnitAffinityRecord>;

// Replaces all affinities of an enemy in one biome.
struct BiomeAffinityOverride {
    static void Describe(Engine::TypeBuilder<BiomeAffinityOverride>& type);
    Engine::Ref<BiomeDefinition> Biome;  // the biome in which the enemy differs
    UnitAffinities Affinities;           // replace all affinities that the enemy has in other biomes
};

using ParticleReferences = std::vector<LevelPools::TemplateReference>;
// Replaces the death effects of an enemy that was killed by one type of damage.
struct DeathEffectOverrideRecord {
    static void Describe(Engine::TypeBuilder<DeathEffectOverrideRecord>& type);
    Engine::Ref<DamageTypeDefinition> DamageType;  // type of the hit that killed the enemy
    ParticleReferences DeathEffectParticles;       // particles of the death effect; one entry is chosen at random
};

// The properties that all enemies of one rank share. Ranks are ordinary enemies, elites and bosses.
class EnemyClassDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<EnemyClassDefinition>& type);
    // Returns the rank of enemies without a rank of their own, or null if the data define no such rank.
    static EnemyClassDefinition* Default();

    const Orvo::VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }
    Level::HealthbarBehaviour HealthbarBehaviour() const { return _healthbarBehaviour; }
    float TargetingPriority() const { return _targetingPriority; }
    int XpOrbCount() const { return _xpOrbCount; }
    Engine::StageObject* HpBarPrefab() const { return _hpBarPrefab.Get(); }
    Engine::StageObject* ScreenHpBarPrefab() const { return _screenHpBarPrefab.Get(); }

private:
    Orvo::VisualPresets::VisualPresetBundle _visuals;  // name, icon and colors of the rank in windows
    // Shows the health bar always, or only when the enemy is damaged.
    Level::HealthbarBehaviour _healthbarBehaviour = Level::HealthbarBehaviour::VisibleIfDamaged;
    float _targetingPriority = 1;                         // towers that aim by priority choose the highest
    int _xpOrbCount = 1;                                  // number of orbs that share the enemy's experience
    Engine::Ref<Engine::StageObject> _hpBarPrefab;        // health bar above the enemy
    Engine::Ref<Engine::StageObject> _screenHpBarPrefab;  // health bar at the edge of the screen, for bosses
};
// Lists all ranks and the default rank.
class EnemyClassDefinitionsProvider : public Orvo::Saving::DefinitionsTranslator<EnemyClassDefinition, EnemyClassDefinitionsProvider> {
public:
    static void Describe(Engine::TypeBuilder<EnemyClassDefinitionsProvider>& type);
    EnemyClassDefinition* Default() const { return _defaultDefinition.Get(); }

private:
    Engine::Ref<EnemyClassDefinition> _defaultDefinition;  // rank of enemies without a rank
};

// A kind of enemy.
class EnemyDefinition : public Orvo::Saving::SavedDefinition, public Orvo::Attributes::IAttributeSetHolder {
public:
    static constexpr float DEFAULT_UNIT_HP = 80;
    static constexpr float DEFAULT_UNIT_DPS = 5;
    static constexpr float THREAT_REFERENCE_HP = 100;
    static constexpr float BASE_TIME_TO_REACH_PLAYER = 35;
    static constexpr float AFFINITY_MIX_WEIGHT = 0.5f;
    static constexpr float MIN_AFFINITY_DAMAGE_MULT = 0.2f;
    static constexpr int MAX_SPAWN_DEPTH = 3;
    static void Describe(Engine::TypeBuilder<EnemyDefinition>& type);
    EnemyDefinition();

    bool ForceSpawningDisabled() const { return _forceSpawningDisabled; }
    const Orvo::VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }
    EnemyClassDefinition* EnemyClass() const { return _enemyClass.Get(); }
    // Returns whether the enemy's health is shown at the edge of the screen.
    bool IsBoss() const { return _enemyClass && _enemyClass->ScreenHpBarPrefab(); }
    const Orvo::Utils::GlobalLayerMask* UnitLayerMask() const { return _unitLayerMask.Get(); }
    std::optional<int> Layer() const { return _unitLayerMask ? _unitLayerMask->TryGetLayerIndex() : std::nullopt; }
    const LevelPools::TemplateReference& PrefabRef() const { return _prefabRef; }
    float Health() const { return _health; }
    int HealthBarCount() const { return _healthBarCount; }
    Engine::StageObject* HpBarPrefabOverride() const { return _hpBarPrefabOverride.Get(); }
    Engine::StageObject* ScreenHpBarPrefabOverride() const { return _screenHpBarPrefabOverride.Get(); }
    int XpReward() const { return _xpReward; }
    bool IsRanged() const { return _isRanged; }
    float UnitKnockbackResistance() const { return _unitKnockbackResistance; }
    const EffectsController::EffectTypes& EffectImmunities() const { return _effectImmunities; }
    const std::vector<std::shared_ptr<AUnitBehaviourModule>>& Behaviours() const { return _behaviours; }
    bool StopMovingWhenInRangeToAttack() const { return _stopMovingWhenInRangeToAttack; }
    float StopMovingRangeVariance() const { return _stopMovingRangeVariance; }
    bool AttackOnlyAfterStopping() const { return _attackOnlyAfterStopping; }
    float SpawnDistanceOffset() const { return _spawnDistanceOffset; }
    const SpawnZoneSelection& SpawnZones() const { return *_spawnZones; }
    Level::SpawnAnticipationDefinition* SpawnAnticipationDefinition() const { return _spawnAnticipationDefinition.Get(); }
    float SpawnAnticipationScale() const { return _spawnAnticipationScale; }

    bool DropsEliteSkillChoice() const { return _dropsEliteSkillChoice; }
    Level::SkillChoiceType SkillChoiceType() const { return _skillChoiceType; }
    bool SkillChoiceRequiresVideoAd() const { return _skillChoiceRequiresVideoAd; }
    // Drones are counted separately in analytics.
    virtual bool IsDrone() const { return false; }

    const UnitAffinities& GetAffinities(const BiomeDefinition* biome) const;
    float ScaleDamageByAffinity(float damage, const DamageTypeDefinition* damageType, const BiomeDefinition* biome) const;
    const LevelPools::TemplateReference* GetDeathEffectByDamageType(const DamageTypeDefinition* damageType) const;
    std::vector<const LevelPools::TemplateReference*> AllDeathEffects() const;

    // The following functions estimate the enemy's strength, to measure waves. An enemy with DEFAULT_UNIT_HP and DEFAULT_UNIT_DPS has a unit power of
    // 1.
    float UnitPower() const { return GetUnitPower(0, nullptr); }
    float GetScaledUnitPower(ALevelDifficultyScaling& scaling) const { return GetUnitPower(0, &scaling); }
    float RawThreatPower() const { return GetRawThreatPower(0); }
    float GetScaledHealth(ALevelDifficultyScaling* scaling) const;
    float GetAverageTravelTime() const;

    // The following functions return the values from which the strength is estimated. Designers use them to compare enemies.
    float HealthRatioDisplay() const { return _health / DEFAULT_UNIT_HP; }
    float WeaponDpsDisplay() const { return GetWeaponDps(); }
    float DpsRatioDisplay() const { return GetWeaponDps() / DEFAULT_UNIT_DPS; }
    float SpawnedUnitsPowerDisplay() const;
    float ThreatBasePowerDisplay() const { return std::max(_health, 0.0f) / THREAT_REFERENCE_HP; }
    float AffinityEffectiveHpMultiplierDisplay() const { return GetAffinityHealthFactor(); }
    float SpawnedUnitsThreatDisplay() const;
    float RawThreatPowerDisplay() const { return RawThreatPower(); }
    float AverageTravelTimeDisplay() const { return GetAverageTravelTime(); }
    float ThreatPerSecondDisplay() const { return RawThreatPower() / GetAverageTravelTime(); }

    const Orvo::Attributes::AttributeSet& Attributes() const { return _attributeSet; }
    const Orvo::Attributes::IAttributeSet& GetAttributeSet() const override { return _attributeSet; }
    using IAttributeSetHolder::TryGetAttributeValue;
    std::optional<AttributeValue> TryGetAttributeValue(const AttributeDefinition& definition, std::optional<int> level = {}) const override {
        return _attributeSet.TryGetAttributeValue(definition, level.value_or(1));
    }

private:
    float GetUnitPower(int depth, ALevelDifficultyScaling* scaling) const;
    float GetRawThreatPower(int depth) const;
    float GetWeaponDps() const;
    float GetAffinityHealthFactor() const;
    // Returns the summed power of all enemies that this one spawns. power estimates one of them.
    float GetSpawnedUnitsPower(int depth, Engine::FunctionRef<float(const EnemyDefinition&, int)> power) const;

    bool _forceSpawningDisabled = false;                          // if true, this enemy doesn't spawn in waves
    Orvo::VisualPresets::VisualPresetBundle _visuals;             // name, description and icon in windows
    Engine::Ref<EnemyClassDefinition> _enemyClass;                // rank of the enemy if the wave doesn't define one
    Engine::Ref<Orvo::Utils::GlobalLayerMask> _unitLayerMask;     // layer of walking or flying enemies, by which towers choose their targets
    LevelPools::TemplateReference _prefabRef;                     // template of the enemy in the level
    float _health = 0;                                            // maximum health before the stage's difficulty and other bonuses
    int _healthBarCount = 1;                                      // the health is shown as this many bars, one behind the other
    Engine::Ref<Engine::StageObject> _hpBarPrefabOverride;        // health bar above the enemy; if null, the health bar of its rank
    Engine::Ref<Engine::StageObject> _screenHpBarPrefabOverride;  // health bar at the edge of the screen, for bosses; if null, the one of its rank
    int _xpReward = 0;                                            // experience that the enemy drops; it raises the hero's level in the run
    float _powerMultiplier = 1;                                   // factor of the estimated strength, for abilities that the estimate can't see
    // If true, the estimated strength is multiplied by rangedPowerMultiplier; has no other effect.
    bool _isRanged = false;
    float _rangedPowerMultiplier = 1.5f;                             // factor of the estimated strength if the enemy is ranged
    Orvo::Attributes::AttributeSet _attributeSet;                    // stats of all its weapons; a weapon module may override them
    UnitAffinities _affinities;                                      // weaknesses and resistances; the first entry of a damage type counts
    std::vector<BiomeAffinityOverride> _biomeAffinityOverrides;      // replace affinities in some biomes
    float _unitKnockbackResistance = 0;                              // fraction of each push that the enemy resists: 0 is pushed fully, 1 not at all
    EffectsController::EffectTypes _effectImmunities;                // status effects that can't be applied to the enemy
    std::vector<std::shared_ptr<AUnitBehaviourModule>> _behaviours;  // movement, attacks and abilities
    // If true, the enemy stops as soon as its weapon with the shortest range reaches the hero.
    bool _stopMovingWhenInRangeToAttack = true;
    // Random part of the range that the enemy still walks before it stops: 0 stops at full range, 1 anywhere between full range and the hero.
    float _stopMovingRangeVariance = 0;
    bool _attackOnlyAfterStopping = true;                          // if false, the enemy also attacks while it moves
    ParticleReferences _deathEffectParticleList;                   // particles of the death effect; one entry is chosen at random
    std::vector<DeathEffectOverrideRecord> _deathEffectOverrides;  // replace deathEffects for some damage types
    float _spawnDistanceOffset = 0;                                // moves the spawn point away from the hero, or towards the hero if negative
    std::shared_ptr<SpawnZoneSelection> _spawnZones;               // zones of the arena in which the enemy spawns, unless the wave defines others
    Engine::Ref<Level::SpawnAnticipationDefinition> _spawnAnticipationDefinition;     // marker on the ground before it spawns
    float _spawnAnticipationScale = 1;                                                // size of the marker
    bool _dropsEliteSkillChoice = false;                                              // if true, the enemy drops a chest with cards when it dies
    Level::SkillChoiceType _skillChoiceType = Level::SkillChoiceType::EliteClaimAll;  // how the cards of its chest are chosen
    // If true, the player must watch a video ad or pay gems to open the chest.
    bool _skillChoiceRequiresVideoAd = false;
};
class EnemyDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<EnemyDefinition, EnemyDefinitionsTranslator> {};

// An enemy that is counted separately in analytics.
class DroneDefinition : public EnemyDefinition {
public:
    bool IsDrone() const override { return true; }
};

// A placeholder for an enemy in waves. Each stage maps it to one of its enemies, so that several stages can share waves.
class EnemyID : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<EnemyID>& type);
    EnemyClassDefinition* Rank() const { return _rank.Get(); }
    EnemyDefinition* DefaultUnit() const { return _defaultUnit.Get(); }

private:
    Engine::Ref<EnemyClassDefinition> _rank;    // rank of the spawned enemy
    Engine::Ref<EnemyDefinition> _defaultUnit;  // enemy for this ID in stages that don't choose one
};
class EnemyIDTranslator : public Orvo::Saving::DefinitionsTranslator<EnemyID, EnemyIDTranslator> {};

// Counts how many enemies of a stage are weak or resistant to one type of damage.
struct AccumulatedAffinity {
    Engine::Ref<DamageTypeDefinition> DamageType;
    int WeaknessCount = 0;
    int ResistanceCount = 0;
    int TotalEnemyCount = 0;
    bool IsWeakness() const { return WeaknessCount > ResistanceCount; }
    bool IsResistance() const { return ResistanceCount > WeaknessCount; }
};
namespace UnitAffinityAccumulator {

using EnemySpawns = std::vector<std::pair<EnemyDefinition*, int>>;
// Returns one entry for each damage type, sorted by the number of enemies it concerns, highest first.
std::vector<AccumulatedAffinity> AccumulateAffinities(const EnemySpawns& spawns, const BiomeDefinition* biome);

}  // namespace UnitAffinityAccumulator

}  // namespace Entities::Level
