#pragma once

#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "game/level/fight/run/ALevelContext.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::Level {
class RunRewardContext;
}
namespace Orvo::Currencies {
class ALevelPricingDefinition;
}

// What designers set of the campaign: its stages, their order, and what their stars are worth.
namespace Entities::WorldProgress {

using Level::AStageDefinition;
using Level::StageDiffMode;

// One star: the part of his health that the hero has to keep, and the chest that he gets for it.
struct StarRequirementEntry {
    static void Describe(Engine::TypeBuilder<StarRequirementEntry>& type);

    float HealthFractionRequirement = 0;
    Engine::Ref<Orvo::Rewards::ChestDefinition> ChestDefinition;
};

class StarRequirementDefinition : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<StarRequirementDefinition>& type);
    const std::vector<StarRequirementEntry>& Entries() const { return _entries; }

private:
    std::vector<StarRequirementEntry> _entries;
};

class CampaignStageDefinition : public AStageDefinition {
public:
    static void Describe(Engine::TypeBuilder<CampaignStageDefinition>& type);

    // None where a mode has no stars.
    const StarRequirementDefinition* GetStarChestRequirements(StageDiffMode diffMode) const;
    std::vector<float> StarHealthFractions(StageDiffMode mode) const override;
    const Orvo::Rewards::ARewardGenerator* GetRunRewardGenerator(StageDiffMode mode) const override;
    // Never none, but nothing for a run that was lost too soon.
    virtual Orvo::Rewards::Reward GenerateRunReward(const Level::RunRewardContext& context, StageDiffMode mode) const;
    Level::InGameLevelDefinition* OverrideInGameLevelingDefinition() const override { return _overrideInGameLevelingDefinition.Get(); }

private:
    Engine::Ref<StarRequirementDefinition> _starChestRequirements;
    Engine::Ref<StarRequirementDefinition> _hardModeStarChestRequirements;
    Engine::Ref<Level::InGameLevelDefinition> _overrideInGameLevelingDefinition;
};

// One that pays nothing.
class TestStageDefinition : public CampaignStageDefinition {
public:
    const Orvo::Rewards::ARewardGenerator* GetRunRewardGenerator(StageDiffMode) const override { return nullptr; }
    Orvo::Rewards::Reward GenerateRunReward(const Level::RunRewardContext& context, StageDiffMode mode) const override;
};

// Measures damage, by rules of its own.
class DpsTestStageDefinition : public TestStageDefinition {
public:
    static void Describe(Engine::TypeBuilder<DpsTestStageDefinition>& type);
    const Level::LevelTestRules* TestRules() const override { return &_testRules; }

private:
    Level::LevelTestRules _testRules;
};

// A stage of a challenge; it has no stars.
class ChallengeStageDefinition : public AStageDefinition {};

class StageDefinitionsTranslator
    : public Orvo::Saving::DefinitionsTranslator<AStageDefinition, StageDefinitionsTranslator, CampaignStageDefinition> {};

// The stages of a campaign in their order. After the last one come those of the loop, again and again, so there is always one more.
class StageGroup : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<StageGroup>& type);
    using StageList = std::vector<Engine::Ref<AStageDefinition>>;

    const StageList& Stages() const { return _stages; }
    const StageList& LoopingStages() const { return _loopingStages; }
    bool HasStage(int index) const { return index >= 0 && (index < std::ssize(_stages) || !_loopingStages.empty()); }
    // Throws where there is none.
    AStageDefinition* GetStageDefinition(int index) const;
    // Without the loop; none beyond the ends.
    AStageDefinition* TryGetNextStageDefinition(int index) const { return At(index + 1); }
    AStageDefinition* TryGetPreviousStageDefinition(int index) const { return At(index - 1); }

private:
    AStageDefinition* At(int index) const { return index >= 0 && index < std::ssize(_stages) ? _stages[index].Get() : nullptr; }

    StageList _stages;
    StageList _loopingStages;
};
class StageGroupsTranslator : public Orvo::Saving::DefinitionsTranslator<StageGroup, StageGroupsTranslator> {};

// An amount of a currency that grows with the tier for which the reward is made, such as the stage.
class ScaledCurrencyRewardDefinition : public Orvo::Rewards::AModifiedRewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ScaledCurrencyRewardDefinition>& type);
    Orvo::Rewards::Reward TryGenerateReward(bool simplify, const Orvo::Rewards::IRewardGeneratorContext* context) const override;

private:
    Engine::Ref<Orvo::Currencies::ALevelPricingDefinition> _levelPricingDefinition;
};

}  // namespace Entities::WorldProgress
