#pragma once

#include "framework/economy/Fwd.h"
#include "framework/economy/rewards/Chests.h"
#include "game/level/fight/run/ALevelContext.h"
#include "game/level/fight/stages/AStageDefinition.h"

// The data of the campaign: its stages, their order and the rewards for their stars.
namespace Entities::WorldProgress {

using Level::AStageDefinition;
using Level::StageDiffMode;

// A star: the fraction of health that the hero must keep (0 to 1), and the chest for it.
struct StarRequirementEntry {
    static void Describe(Engine::TypeBuilder<StarRequirementEntry>& type);

    float HealthFractionRequirement = 0;                          // fraction of the health that the hero must keep
    Engine::Ref<Orvo::Rewards::ChestDefinition> ChestDefinition;  // the chest that the player gets for this star
};

class StarRequirementDefinition : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<StarRequirementDefinition>& type);
    const std::vector<StarRequirementEntry>& Entries() const { return _entries; }

private:
    std::vector<StarRequirementEntry> _entries;  // one entry for each star
};

class CampaignStageDefinition : public AStageDefinition {
public:
    static void Describe(Engine::TypeBuilder<CampaignStageDefinition>& type);

    // Returns the stars of the mode with their chests. Returns null if the mode has no stars.
    const StarRequirementDefinition* GetStarChestRequirements(StageDiffMode diffMode) const;
    std::vector<float> StarHealthFractions(StageDiffMode mode) const override;
    const Orvo::Rewards::ARewardGenerator* GetRunRewardGenerator(StageDiffMode mode) const override;
    // Generates the reward of a run. Returns an empty reward, not null, for a run that was lost too early.
    virtual Orvo::Rewards::Reward GenerateRunReward(const Level::RunRewardContext& context, StageDiffMode mode) const;
    Level::InGameLevelDefinition* OverrideInGameLevelingDefinition() const override { return _overrideInGameLevelingDefinition.Get(); }

private:
    Engine::Ref<StarRequirementDefinition> _starChestRequirements;          // the stars and their chests
    Engine::Ref<StarRequirementDefinition> _hardModeStarChestRequirements;  // the stars and their chests in Hard mode
    // The experience that each level of a run costs in this stage. Null means the usual costs.
    Engine::Ref<Level::InGameLevelDefinition> _overrideInGameLevelingDefinition;
};

// A stage without rewards.
class TestStageDefinition : public CampaignStageDefinition {
public:
    const Orvo::Rewards::ARewardGenerator* GetRunRewardGenerator(StageDiffMode) const override { return nullptr; }
    Orvo::Rewards::Reward GenerateRunReward(const Level::RunRewardContext& context, StageDiffMode mode) const override;
};

// A stage for measuring damage, with separate rules.
class DpsTestStageDefinition : public TestStageDefinition {
public:
    static void Describe(Engine::TypeBuilder<DpsTestStageDefinition>& type);
    const Level::LevelTestRules* TestRules() const override { return &_testRules; }

private:
    Level::LevelTestRules _testRules;
};

// A stage of a challenge; it has no stars.
class ChallengeStageDefinition : public AStageDefinition {};

class StageDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<AStageDefinition, StageDefinitionsTranslator, CampaignStageDefinition> {
};

// The stages of a campaign in order. After the last one, the looping stages repeat without end, if there are any.
class StageGroup : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<StageGroup>& type);
    using StageList = std::vector<Engine::Ref<AStageDefinition>>;

    const StageList& Stages() const { return _stages; }
    const StageList& LoopingStages() const { return _loopingStages; }
    bool HasStage(int index) const { return index >= 0 && (index < std::ssize(_stages) || !_loopingStages.empty()); }
    // Returns the stage. Throws if it doesn't exist.
    AStageDefinition* GetStageDefinition(int index) const;
    // TryGetNextStageDefinition and TryGetPreviousStageDefinition ignore the looping stages, and return null if there is no such stage.
    AStageDefinition* TryGetNextStageDefinition(int index) const { return At(index + 1); }
    AStageDefinition* TryGetPreviousStageDefinition(int index) const { return At(index - 1); }

private:
    AStageDefinition* At(int index) const { return index >= 0 && index < std::ssize(_stages) ? _stages[index].Get() : nullptr; }

    StageList _stages;         // the stages in their order
    StageList _loopingStages;  // stages that are repeated after the last one
};
class StageGroupsTranslator : public Orvo::Saving::DefinitionsTranslator<StageGroup, StageGroupsTranslator> {};

}  // namespace Entities::WorldProgress
