#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

enum class StageDiffMode { Normal = 0, Hard = 1 };

// The surroundings of a stage. Enemies may have other weaknesses and resistances in each biome.
class BiomeDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<BiomeDefinition>& type);
    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }

private:
    Orvo::VisualPresets::VisualPresetBundle _visual;  // ground, light and weather of the level, name and picture in windows
};
class BiomeDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<BiomeDefinition, BiomeDefinitionsTranslator> {};

// Chooses the enemy for an enemy ID in the waves of one stage. It may depend on the mission: the index of the night, from 0.
class AWorldUnitMapping {
public:
    virtual ~AWorldUnitMapping() = default;
    virtual EnemyDefinition* GetEnemyDefinition(int missionIndex) const = 0;
};
class SingleWorldUnitMapping : public AWorldUnitMapping {
public:
    static void Describe(Engine::TypeBuilder<SingleWorldUnitMapping>& type);
    EnemyDefinition* GetEnemyDefinition(int) const override { return _enemyDefinition.Get(); }

private:
    Engine::Ref<EnemyDefinition> _enemyDefinition;  // the same enemy in all missions
};
// Chooses the enemy by the index of the mission: the last entry whose FromMission has been reached. Missions before the first entry also use the
// first entry.
class RangeWorldUnitMapping : public AWorldUnitMapping {
public:
    struct WorldEnemyRangeEntry {
        static void Describe(Engine::TypeBuilder<WorldEnemyRangeEntry>& type);
        Engine::Ref<EnemyDefinition> Enemy;
        int FromMission = 0;  // index of the first mission with this enemy, from 0
    };
    static void Describe(Engine::TypeBuilder<RangeWorldUnitMapping>& type);
    EnemyDefinition* GetEnemyDefinition(int missionIndex) const override;

private:
    std::vector<WorldEnemyRangeEntry> _enemyRangeEntries;  // sorted by fromMission
};

// Maps one enemy ID of the waves to an enemy of the stage.
class WorldUnitRecord {
public:
    static void Describe(Engine::TypeBuilder<WorldUnitRecord>& type);

    EnemyID* ID() const { return _enemyID.Get(); }
    // Returns the enemy for this mission. If the stage doesn't define one for the ID, returns the default enemy of the ID.
    EnemyDefinition* GetEnemyDefinition(int missionIndex) const;

private:
    Engine::Ref<EnemyID> _enemyID;                    // the ID by which waves refer to the enemy
    std::shared_ptr<AWorldUnitMapping> _unitMapping;  // chooses the enemy for the ID; if null, the default enemy of the ID
};

// The towers that the player may find under rubble from one wave on.
struct TowerChanceTableWaveRangeElement {
    static void Describe(Engine::TypeBuilder<TowerChanceTableWaveRangeElement>& type);
    int Index = 0;                                                 // index of the first wave, from 0
    Engine::Ref<Level::TowerChanceTablePreset> TowerChancePreset;  // the towers and their chances
};

// A stage: its waves, the enemies in them, and its surroundings and rules.
class AStageDefinition : public Orvo::Saving::SavedDefinition {
public:
    static constexpr int MinStageIndexForWeaknessHint = 5;
    static void Describe(Engine::TypeBuilder<AStageDefinition>& type);

    const std::vector<WorldUnitRecord>& UnitPresets() const { return _unitPresets; }
    ALevelFlowDefinition* Flow() const { return _flow.get(); }
    BiomeDefinition* Biome() const { return _biome.Get(); }
    const Orvo::VisualPresets::VisualPresetBundle* Visual() const { return _biome ? &_biome->Visual() : nullptr; }
    Utils::TextureScrollerPreset* BackgroundScrollerPreset() const { return _backgroundScrollerPreset.Get(); }

    // GetRequiredEnemyIds returns all enemy IDs in the waves. GetMissingRequiredEnemyIds returns those IDs that unitPresets doesn't contain; their
    // enemies never spawn.
    std::vector<EnemyID*> GetRequiredEnemyIds() const;
    std::vector<EnemyID*> GetMissingRequiredEnemyIds() const;
    // Returns all enemies that can spawn in this mission. missionIndex is the index of the night in the campaign, from 0, because later nights may
    // use the same stage with other enemies.
    std::vector<EnemyDefinition*> GetAllUsedEnemyDefinitions(int missionIndex = 0) const;
    // Returns the enemy and the count of each group, wave by wave.
    using EnemySpawns = std::vector<std::pair<EnemyDefinition*, int>>;
    EnemySpawns GetEnemySpawns(int missionIndex) const;
    std::vector<AccumulatedAffinity> GetAccumulatedAffinities(int missionIndex) const;
    // Returns the weakness of the boss. If there is no boss, or it has no weakness, returns the one that most enemies share.
    std::optional<AccumulatedAffinity> GetMostSignificantWeakness(int missionIndex) const;

    // Return the reward of the stage, and for each star the fraction of the hero's health (0 to 1) that must be left. Only stages of the campaign
    // have rewards and stars.
    virtual const Orvo::Rewards::ARewardGenerator* GetRunRewardGenerator(StageDiffMode) const { return nullptr; }
    virtual std::vector<float> StarHealthFractions(StageDiffMode) const { return {}; }
    // Returns the experience that each of the hero's levels needs in this stage. Returns null if the stage uses the general settings.
    virtual InGameLevelDefinition* OverrideInGameLevelingDefinition() const { return nullptr; }
    // Returns the rules of a test stage, or null for ordinary stages.
    virtual const LevelTestRules* TestRules() const { return nullptr; }

    const std::vector<Engine::Ref<ALevelMutator>>& Mutators() const { return _mutators; }
    int TowerCountLimit() const { return _towerCountLimit; }
    int BonusCells() const { return _bonusCells; }
    // Returns the towers that can be found under rubble during this wave, or null.
    TowerChanceTablePreset* BuriedTowers(int waveIndex) const;

private:
    std::vector<Engine::Ref<ALevelMutator>> _mutators;                    // special rules, shown to the player during the night
    int _towerCountLimit = std::numeric_limits<int>::max();               // most towers that may be built
    int _bonusCells = 0;                                                  // number of cells at the end of the grid that begin under rubble
    std::vector<TowerChanceTableWaveRangeElement> _buriedTowers;          // towers under the rubble, by ascending wave
    Engine::Ref<Utils::TextureScrollerPreset> _backgroundScrollerPreset;  // moving background of the level
    Engine::Ref<BiomeDefinition> _biome;                                  // surroundings, which also choose the affinities of enemies
    std::vector<WorldUnitRecord> _unitPresets;                            // the enemy for each enemy ID in the waves
    std::shared_ptr<ALevelFlowDefinition> _flow;                          // the waves
};

}  // namespace Entities::Level
