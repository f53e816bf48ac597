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
class EnemyDefinition;
class EnemyID;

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

// What is fought in a stage, and where.
class AStageDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<AStageDefinition>& type);

    const std::vector<WorldUnitRecord>& UnitPresets() const { return _unitPresets; }
    ALevelFlowDefinition* Flow() const { return _flow.get(); }
    BiomeDefinition* Biome() const { return _biome.Get(); }
    const Orvo::VisualPresets::VisualPresetBundle* Visual() const { return _biome ? &_biome->Visual() : nullptr; }
    Utils::TextureScrollerPreset* BackgroundScrollerPreset() const { return _backgroundScrollerPreset.Get(); }

    // Those of the campaign pay, and give stars for the part of his health that the hero has kept.
    virtual const Orvo::Rewards::ARewardGenerator* GetRunRewardGenerator(StageDiffMode) const { return nullptr; }
    virtual std::vector<float> StarHealthFractions(StageDiffMode) const { return {}; }

private:
    Engine::Ref<Utils::TextureScrollerPreset> _backgroundScrollerPreset;
    Engine::Ref<BiomeDefinition> _biome;
    std::vector<WorldUnitRecord> _unitPresets;
    std::shared_ptr<ALevelFlowDefinition> _flow;
};

}  // namespace Entities::Level
