#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Rewards {
class ARewardGenerator;
}
namespace Entities::Utils {
class TextureScrollerPreset;
}

namespace Entities::Level {

class ALevelFlowDefinition;
class ALevelMutator;
struct LevelTestRules;
class TowerChanceTablePreset;
class EnemyDefinition;
class EnemyID;
class InGameLevelDefinition;
struct AccumulatedAffinity;

enum class StageDiffMode { Normal = 0, Hard = 1 };

// The surroundings of a stage: how it looks, and what enemies resist there.
class BiomeDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<BiomeDefinition>& type);
    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }

private:
    Orvo::VisualPresets::VisualPresetBundle _visual;
};
class BiomeDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<BiomeDefinition, BiomeDefinitionsTranslator> {};

// Which enemy stands behind a name that waves use, in one stage and from one of its missions on.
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
    Engine::Ref<EnemyDefinition> _enemyDefinition;
};
// Each entry from its mission on, the first also before. In ascending order.
class RangeWorldUnitMapping : public AWorldUnitMapping {
public:
    struct WorldEnemyRangeEntry {
        static void Describe(Engine::TypeBuilder<WorldEnemyRangeEntry>& type);
        Engine::Ref<EnemyDefinition> EnemyDefinition;
        int FromMission = 0;
    };
    static void Describe(Engine::TypeBuilder<RangeWorldUnitMapping>& type);
    EnemyDefinition* GetEnemyDefinition(int missionIndex) const override;

private:
    std::vector<WorldEnemyRangeEntry> _rangeEntries;
};

class WorldUnitRecord {
public:
    static void Describe(Engine::TypeBuilder<WorldUnitRecord>& type);

    EnemyID* ID() const { return _enemyID.Get(); }
    // The enemy's own default where the stage says nothing.
    EnemyDefinition* GetEnemyDefinition(int missionIndex) const;

private:
    Engine::Ref<EnemyID> _enemyID;
    std::shared_ptr<AWorldUnitMapping> _unitMapping;
};

// Which towers may be found from a wave on.
struct TowerChanceTableWaveRangeElement {
    static void Describe(Engine::TypeBuilder<TowerChanceTableWaveRangeElement>& type);
    int Index = 0;  // that of the wave, from 0
    Engine::Ref<Level::TowerChanceTablePreset> TowerChancePreset;
};

// What is fought in a stage, and where.
class AStageDefinition : public Orvo::Saving::SavedDefinition {
public:
    static constexpr int MinStageIndexForWeaknessHint = 5;
    static void Describe(Engine::TypeBuilder<AStageDefinition>& type);

    const std::vector<WorldUnitRecord>& UnitPresets() const { return _unitPresets; }
    ALevelFlowDefinition* Flow() const { return _flow.get(); }
    BiomeDefinition* Biome() const { return _biome.Get(); }
    const Orvo::VisualPresets::VisualPresetBundle* Visual() const { return _biome ? &_biome->Visual() : nullptr; }
    Utils::TextureScrollerPreset* BackgroundScrollerPreset() const { return _backgroundScrollerPreset.Get(); }

    // The names in its waves, and those of them behind which the stage puts nobody: they never come.
    std::vector<EnemyID*> GetRequiredEnemyIds() const;
    std::vector<EnemyID*> GetMissingRequiredEnemyIds() const;
    // Who comes depends on the night, counted from 0, since a place returns with others.
    std::vector<EnemyDefinition*> GetAllUsedEnemyDefinitions(int missionIndex = 0) const;
    // Group by group, how many of whom.
    using EnemySpawns = std::vector<std::pair<EnemyDefinition*, int>>;
    EnemySpawns GetEnemySpawns(int missionIndex) const;
    std::vector<AccumulatedAffinity> GetAccumulatedAffinities(int missionIndex) const;
    std::optional<AccumulatedAffinity> GetMostSignificantWeakness(int missionIndex) const;

    // Those of the campaign pay, and give stars for the part of his health that the hero has kept.
    virtual const Orvo::Rewards::ARewardGenerator* GetRunRewardGenerator(StageDiffMode) const { return nullptr; }
    virtual std::vector<float> StarHealthFractions(StageDiffMode) const { return {}; }
    // What levels cost in it, where that isn't as usual.
    virtual InGameLevelDefinition* OverrideInGameLevelingDefinition() const { return nullptr; }
    // Of a stage that only measures; none for all others.
    virtual const LevelTestRules* TestRules() const { return nullptr; }

    // Rules that it brings along, and how many towers it has room for.
    const std::vector<Engine::Ref<ALevelMutator>>& Mutators() const { return _mutators; }
    int TowerCountLimit() const { return _towerCountLimit; }
    // How many places of the grid lie under rubble, the last ones, and what is found there. None where that is nothing.
    int BonusCells() const { return _bonusCells; }
    TowerChanceTablePreset* BuriedTowers(int waveIndex) const;

private:
    std::vector<Engine::Ref<ALevelMutator>> _mutators;
    int _towerCountLimit = std::numeric_limits<int>::max();
    int _bonusCells = 0;
    std::vector<TowerChanceTableWaveRangeElement> _buriedTowers;  // by ascending waves
    Engine::Ref<Utils::TextureScrollerPreset> _backgroundScrollerPreset;
    Engine::Ref<BiomeDefinition> _biome;
    std::vector<WorldUnitRecord> _unitPresets;
    std::shared_ptr<ALevelFlowDefinition> _flow;
};

}  // namespace Entities::Level
