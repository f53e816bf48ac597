#pragma once

#include "game/level/fight/run/StageLevelContext.h"
#include "liveops/challenges/CheckpointChallengeModule.h"

namespace Entities::Seasonality {

// An attempt at a challenge: several stages (floors) in a row. The hero keeps the skills and the health from one floor to the next.
class ChallengeLevelContext : public Level::ALevelContext {
public:
    static void Describe(Engine::TypeBuilder<ChallengeLevelContext>& type);
    ChallengeLevelContext() = default;
    explicit ChallengeLevelContext(CheckpointChallengeModule& challenge);
    // Returns the challenge attempt to which the run belongs, or null if the run isn't part of a challenge.
    static const ChallengeLevelContext* Of(const Level::RunInstance* run);

    // Returns the module of the challenge, or null if the season no longer exists.
    CheckpointChallengeModule* Challenge() const;
    SeasonInstance* Season() const { return Challenge() ? Challenge()->ParentSeason() : nullptr; }
    int StartStageIndex() const { return _startStageIndex; }
    int CurrentStageIndexWithinAttempt() const { return _floor; }
    int CurrentStageIndexGlobal() const { return _startStageIndex + _floor; }

    std::string StateID() const override { return "ChallengeLevelContext"; }
    std::string GameModeAnalyticsID() const override { return "challenge"; }
    std::string StageGroupAnalyticsID() const override;
    int StageNumber() const override { return CurrentStageIndexGlobal() + 1; }
    std::shared_ptr<Level::StageInstance> Stage() const override;
    Level::AStageDefinition* StageDefinition() const override;
    Level::ALevelFlowDefinition* LevelFlowDefinition() const override;
    const Level::LevelSkillChoiceSet& SkillChoices() const override;
    int TowerCountLimit() const override;
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> GetVisualBundle() const override;
    Level::BiomeDefinition* Biome() const override { return StageDefinition() ? StageDefinition()->Biome() : nullptr; }
    Utils::TextureScrollerPreset* GetBackgroundScrollerPreset() const override;
    Level::InGameLevelDefinition* OverrideInGameLevelingDefinition() const override;
    std::vector<Engine::Ref<Level::ALevelMutator>> GetLevelMutators() const override;
    Engine::AssetReference<Engine::StageObject> LevelUiOverride() const override;
    std::vector<Level::IRunLifecycleHook*> RunLifecycleHooks() const override;
    Orvo::View::WindowDefinition* AfterLevelWindow() const override { return Challenge() ? Challenge()->AfterLevelWindow() : nullptr; }
    Level::WorldLevelDifficultyScalingPreset* DifficultyScalingPreset() const override;
    int SpawnSeed() const override { return CurrentStageIndexGlobal(); }
    bool HidesWeaknessHint() const override { return true; }  // because a rule of the challenge may reduce this kind of damage

    Level::RunRewardsState GetCurrentRewardState(const Level::RunInstance& run) const override;
    bool IsChallenge() const override { return true; }
    void SaveVictory(const Level::RunInstance& won) override;
    void RecordResult(const Level::RunInstance& run) override;
    std::shared_ptr<Level::ALevelContext> CreateNextContext() const override;
    bool HasNextFloor() const override { return Challenge() && _floor + 1 < Challenge()->StagesPerAttempt(); }
    void ProceedToNextFloor() override;
    std::optional<int> Floor() const override { return _floor; }

private:
    std::shared_ptr<const Level::RunRewardContext> RewardContext(const Level::RunInstance& run, Level::RunResultType result) const;
    void RecordPay(const Level::RunInstance& won);
    void AnnounceFloorWon();

    std::string _seasonID;
    Engine::Ref<Orvo::Seasonality::SeasonModuleID> _moduleID;
    mutable Engine::Ref<CheckpointChallengeModule> _challenge;
    int _startStageIndex = 0;
    int _floor = 0;
    int _maxReachedBefore = -1;
};

class ChallengeRunFilter : public Level::IRunFilter {
public:
    static void Describe(Engine::TypeBuilder<ChallengeRunFilter>& type);
    bool Matches(const Level::ALevelContext* context) const override;

private:
    Engine::Ref<Orvo::Seasonality::SeasonModuleID> _challengeModuleID;  // only runs of this challenge pass the filter; null means any challenge
};

}  // namespace Entities::Seasonality
