#pragma once

#include "framework/core/scene/GlobalLayerMask.h"
#include "game/level/fight/attributes/IAttributeApplier.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/pooling/LevelPools.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/fight/stages/AStageDefinition.h"
#include "game/level/fight/units/effects/EffectsController.h"

namespace Entities::Level {

class ALevelDifficultyScaling;
class AUnitBehaviourModule;
class SpawnAnticipationDefinition;
class SpawnZoneSelection;

// How weak or strong an enemy is against one kind of damage.
struct UnitAffinityRecord {
    static void Describe(Engine::TypeBuilder<UnitAffinityRecord>& type);
    float Neutral() const { return ModifierType == Orvo::ValueScalingType::Multiplier ? 1.0f : 0.0f; }
    bool IsWeakness() const { return Value > Neutral(); }
    bool IsResistance() const { return Value < Neutral(); }
    float Apply(float damage) const;

    Engine::Ref<DamageTypeDefinition> DamageType;
    Orvo::ValueScalingType ModifierType = Orvo::ValueScalingType::Flat;
    float Value = 0;
};
using UnitAffinities = std::vector<UnitAffinityRecord>;

struct BiomeAffinityOverride {
    static void Describe(Engine::TypeBuilder<BiomeAffinityOverride>& type);
    Engine::Ref<BiomeDefinition> Biome;
    UnitAffinities Affinities;
};

using ParticleReferences = std::vector<LevelPools::TemplateReference>;
struct DeathEffectOverrideRecord {
    static void Describe(Engine::TypeBuilder<DeathEffectOverrideRecord>& type);
    Engine::Ref<DamageTypeDefinition> DamageType;
    ParticleReferences DeathEffectParticles;  // one of them, by chance
};

// What enemies of one rank have in common: ordinary ones, elites, bosses.
class EnemyClassDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<EnemyClassDefinition>& type);
    // Stands in where an enemy has no rank.
    static EnemyClassDefinition* Default();

    const Orvo::VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }
    Level::HealthbarBehaviour HealthbarBehaviour() const { return _healthbarBehaviour; }
    float TargetingPriority() const { return _targetingPriority; }
    int XpOrbCount() const { return _xpOrbCount; }
    Engine::StageObject* HpBarPrefab() const { return _hpBarPrefab.Get(); }
    Engine::StageObject* ScreenHpBarPrefab() const { return _screenHpBarPrefab.Get(); }

private:
    Orvo::VisualPresets::VisualPresetBundle _visuals;
    Level::HealthbarBehaviour _healthbarBehaviour = Level::HealthbarBehaviour::VisibleIfDamaged;
    float _targetingPriority = 1;
    int _xpOrbCount = 1;
    Engine::Ref<Engine::StageObject> _hpBarPrefab;
    Engine::Ref<Engine::StageObject> _screenHpBarPrefab;
};
// All ranks, and the one that stands in where none is given.
class EnemyClassDefinitionsProvider : public Orvo::Saving::DefinitionsTranslator<EnemyClassDefinition, EnemyClassDefinitionsProvider> {
public:
    static void Describe(Engine::TypeBuilder<EnemyClassDefinitionsProvider>& type);
    EnemyClassDefinition* Default() const { return _defaultDefinition.Get(); }

private:
    Engine::Ref<EnemyClassDefinition> _defaultDefinition;
};

// One kind of enemy.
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
    ~EnemyDefinition() override;

    bool ForceSpawningDisabled() const { return _forceSpawningDisabled; }
    const Orvo::VisualPresets::VisualPresetBundle& Visuals() const { return _visuals; }
    EnemyClassDefinition* EnemyClass() const { return _enemyClass.Get(); }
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
    // Counted apart in reports.
    virtual bool IsDrone() const { return false; }

    const UnitAffinities& GetAffinities(const BiomeDefinition* biome) const;
    float ScaleDamageByAffinity(float damage, const DamageTypeDefinition* damageType, const BiomeDefinition* biome) const;
    const LevelPools::TemplateReference* GetDeathEffectByDamageType(const DamageTypeDefinition* damageType) const;
    std::vector<const LevelPools::TemplateReference*> AllDeathEffects() const;

    // Estimates, for those who plan waves and tell the player what comes.
    float UnitPower() const { return GetUnitPower(0, nullptr); }
    float GetScaledUnitPower(ALevelDifficultyScaling& scaling) const { return GetUnitPower(0, &scaling); }
    float RawThreatPower() const { return GetRawThreatPower(0); }
    float GetScaledHealth(ALevelDifficultyScaling* scaling) const;
    float GetAverageTravelTime() const;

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
    // The sum for all that it brings along, each by the given estimate.
    float GetSpawnedUnitsPower(int depth, Engine::FunctionRef<float(const EnemyDefinition&, int)> power) const;

    bool _forceSpawningDisabled = false;
    Orvo::VisualPresets::VisualPresetBundle _visuals;
    Engine::Ref<EnemyClassDefinition> _enemyClass;
    Engine::Ref<Orvo::Utils::GlobalLayerMask> _unitLayerMask;
    LevelPools::TemplateReference _prefabRef;
    float _health = 0;
    int _healthBarCount = 1;
    Engine::Ref<Engine::StageObject> _hpBarPrefabOverride;
    Engine::Ref<Engine::StageObject> _screenHpBarPrefabOverride;
    int _xpReward = 0;
    float _powerMultiplier = 1;
    bool _isRanged = false;
    float _rangedPowerMultiplier = 1.5f;
    Orvo::Attributes::AttributeSet _attributeSet;
    UnitAffinities _affinities;
    std::vector<BiomeAffinityOverride> _biomeAffinityOverrides;
    float _unitKnockbackResistance = 0;
    EffectsController::EffectTypes _effectImmunities;
    std::vector<std::shared_ptr<AUnitBehaviourModule>> _behaviours;
    bool _stopMovingWhenInRangeToAttack = true;
    float _stopMovingRangeVariance = 0;
    bool _attackOnlyAfterStopping = true;
    ParticleReferences _deathEffectParticleList;
    std::vector<DeathEffectOverrideRecord> _deathEffectOverrides;
    float _spawnDistanceOffset = 0;
    std::shared_ptr<SpawnZoneSelection> _spawnZones;
    Engine::Ref<Level::SpawnAnticipationDefinition> _spawnAnticipationDefinition;
    float _spawnAnticipationScale = 1;
    bool _dropsEliteSkillChoice = false;
    Level::SkillChoiceType _skillChoiceType = Level::SkillChoiceType::EliteClaimAll;
    bool _skillChoiceRequiresVideoAd = false;
};
class EnemyDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<EnemyDefinition, EnemyDefinitionsTranslator> {};

class DroneDefinition : public EnemyDefinition {
public:
    bool IsDrone() const override { return true; }
};

// A name that waves use, behind which each stage puts an enemy of its own.
class EnemyID : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<EnemyID>& type);
    EnemyClassDefinition* Rank() const { return _rank.Get(); }
    EnemyDefinition* DefaultUnit() const { return _defaultUnit.Get(); }

private:
    Engine::Ref<EnemyClassDefinition> _rank;
    Engine::Ref<EnemyDefinition> _defaultUnit;
};
class EnemyIDTranslator : public Orvo::Saving::DefinitionsTranslator<EnemyID, EnemyIDTranslator> {};

// How many of a stage's enemies are weak or strong against one kind of damage.
struct AccumulatedAffinity {
    Engine::Ref<DamageTypeDefinition> DamageType;
    int WeaknessCount = 0;
    int ResistanceCount = 0;
    int TotalEnemyCount = 0;
    bool IsWeakness() const { return WeaknessCount > ResistanceCount; }
    bool IsResistance() const { return ResistanceCount > WeaknessCount; }
};
struct UnitAffinityAccumulator {
    using EnemySpawns = std::vector<std::pair<EnemyDefinition*, int>>;
    // The most frequent first.
    static std::vector<AccumulatedAffinity> AccumulateAffinities(const EnemySpawns& spawns, const BiomeDefinition* biome);
};

}  // namespace Entities::Level
