#pragma once

#include "framework/saving/GlobalData.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

namespace Entities::Level {

class ALevelFlowDefinition;

// Bonuses that make the enemies of a run stronger.
class ALevelDifficultyScaling : public Engine::Tracked, public Orvo::Modifiers::IModifierProvider {
public:
    virtual void SetWave(int waveIndex) {}
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

private:
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
};

using LevelableTemplates = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;

// The same for the whole run.
class StaticLevelDifficultyScaling : public ALevelDifficultyScaling {
public:
    StaticLevelDifficultyScaling(const LevelableTemplates& templates, const std::string& id, int level, float healthWeight = 1);
    Orvo::Modifiers::ModifierList GetCurrentModifiers() override { return _modifiers; }

private:
    Orvo::Modifiers::ModifierList _modifiers;
};

class PerWaveLevelDifficultyScaling : public ALevelDifficultyScaling {
public:
    PerWaveLevelDifficultyScaling() = default;
    explicit PerWaveLevelDifficultyScaling(LevelableTemplates modifiersPerWave) : _modifiersPerWave(std::move(modifiersPerWave)) {}
    static void Describe(Engine::TypeBuilder<PerWaveLevelDifficultyScaling>& type);
    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    void SetWave(int waveIndex) override;

private:
    LevelableTemplates _modifiersPerWave;
    int _waveIndex = 0;
};

class CompoundLevelDifficultyScaling : public ALevelDifficultyScaling {
public:
    explicit CompoundLevelDifficultyScaling(std::vector<std::shared_ptr<ALevelDifficultyScaling>> scalings) : _scalings(std::move(scalings)) {}
    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    void SetWave(int waveIndex) override;

private:
    std::vector<std::shared_ptr<ALevelDifficultyScaling>> _scalings;
};

// How enemies answer a hero who wears better things.
class ItemPowerBasedDifficultyConfig {
public:
    static void Describe(Engine::TypeBuilder<ItemPowerBasedDifficultyConfig>& type);
    std::shared_ptr<ALevelDifficultyScaling> GetModifiersForItemPower(int itemPower) const;
    bool IsEmpty() const { return _itemPowerBasedModifiers.empty(); }

private:
    LevelableTemplates _itemPowerBasedModifiers;
};

// How enemies grow from stage to stage, from wave to wave, and with the hero.
class WorldLevelDifficultyScalingPreset : public Orvo::Data::AGlobalDataObject<WorldLevelDifficultyScalingPreset> {
public:
    static void Describe(Engine::TypeBuilder<WorldLevelDifficultyScalingPreset>& type);
    // The waves say whether their crowd has more health than others, or less.
    std::shared_ptr<ALevelDifficultyScaling> GetModifiersForStageIndex(int index, const ALevelFlowDefinition* flow = nullptr) const;
    // All that there is in a run.
    std::shared_ptr<ALevelDifficultyScaling> CreateForRun(int stageIndex, const ALevelFlowDefinition* flow, int itemPower) const;
    // What the towers of those who win this stage are like, as measured; 0 where nobody has.
    int NeededTowerLevel(int stageIndex) const;

private:
    bool _isHard = false;  // which weight of a crowd counts
    LevelableTemplates _modifiers;
    LevelableTemplates _modifiersPerWave;
    ItemPowerBasedDifficultyConfig _itemPower;
    std::vector<int> _nightsOfTowerLevels;  // those from which on the second level is needed, the third, and so on
};

}  // namespace Entities::Level
