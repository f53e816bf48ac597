#pragma once

#include "framework/saving/GlobalData.h"
#include "framework/stats/modifiers/IModifierProvider.h"
#include "framework/stats/modifiers/IModifierTemplate.h"

namespace Entities::Level {

class ALevelFlowDefinition;

// Bonuses for all enemies of a run.
class ALevelDifficultyScaling : public Engine::Tracked, public Orvo::Modifiers::IModifierProvider {
public:
    virtual void SetWave(int waveIndex) {}
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

private:
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
};

using LevelableTemplates = std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>>;

// Bonuses that stay the same for the whole run. Each template calculates its bonus for this level. The health of enemies is multiplied by
// healthWeight.
class StaticLevelDifficultyScaling : public ALevelDifficultyScaling {
public:
    StaticLevelDifficultyScaling(const LevelableTemplates& templates, const std::string& id, int level, float healthWeight = 1);
    Orvo::Modifiers::ModifierList GetCurrentModifiers() override { return _modifiers; }

private:
    Orvo::Modifiers::ModifierList _modifiers;
};

// Bonuses that grow from wave to wave.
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

// The bonuses of several scalings together.
class CompoundLevelDifficultyScaling : public ALevelDifficultyScaling {
public:
    explicit CompoundLevelDifficultyScaling(std::vector<std::shared_ptr<ALevelDifficultyScaling>> scalings) : _scalings(std::move(scalings)) {}
    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    void SetWave(int waveIndex) override;

private:
    std::vector<std::shared_ptr<ALevelDifficultyScaling>> _scalings;
};

// Makes enemies stronger if the player's equipment is strong.
class ItemPowerBasedDifficultyConfig {
public:
    static void Describe(Engine::TypeBuilder<ItemPowerBasedDifficultyConfig>& type);
    std::shared_ptr<ALevelDifficultyScaling> GetModifiersForItemPower(int itemPower) const;
    bool IsEmpty() const { return _itemPowerBasedModifiers.empty(); }

private:
    LevelableTemplates _itemPowerBasedModifiers;  // bonuses of enemies by the power of the player's equipment
};

// The bonuses of enemies by stage, by wave, and by the power of the player's equipment.
class WorldLevelDifficultyScalingPreset : public Orvo::Data::AGlobalDataObject<WorldLevelDifficultyScalingPreset> {
public:
    static void Describe(Engine::TypeBuilder<WorldLevelDifficultyScalingPreset>& type);
    // Returns the bonuses that stay the same during a whole run of the stage. If flow contains a health weight for the stage, the health of all
    // enemies is multiplied by it.
    std::shared_ptr<ALevelDifficultyScaling> GetModifiersForStageIndex(int index, const ALevelFlowDefinition* flow = nullptr) const;
    // Returns all bonuses for a run.
    std::shared_ptr<ALevelDifficultyScaling> CreateForRun(int stageIndex, const ALevelFlowDefinition* flow, int itemPower) const;
    // Returns the tower level that is needed to win this stage, measured with automatic players. Returns 0 if it wasn't measured.
    int NeededTowerLevel(int stageIndex) const;
    // Reports mistakes for ./play --check.
    void FindMistakes(const Engine::AssetReview& review) const;

private:
    bool _isHard = false;                       // if true, uses the health weights of the hard mode
    LevelableTemplates _modifiers;              // bonuses by the index of the stage, from 0
    LevelableTemplates _modifiersPerWave;       // bonuses by the index of the wave, from 0
    ItemPowerBasedDifficultyConfig _itemPower;  // bonuses by the power of the player's equipment
    std::vector<int> _nightsOfTowerLevels;      // numbers of the nights from which towers need level 2, level 3, and so on
};

}  // namespace Entities::Level
