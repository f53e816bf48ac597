#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/meta/world/StageInstance.h"

namespace Entities::WorldProgress {

using Level::StageInstance;
class WorldProgressSaveDataVariable;

// The campaign: its stages, the player's progress and the current stage. Completing a stage unlocks the next one. Hard mode of a stage is unlocked
// when the stage two places later is completed in Normal mode, and the previous stage in Hard mode.
class WorldManager : public Orvo::Loader::ALoadableServiceManager<WorldManager>, public Level::IWorldProgress {
public:
    using Stage = std::shared_ptr<StageInstance>;
    using Stages = std::vector<Stage>;
    static void Describe(Engine::TypeBuilder<WorldManager>& type);

    // Returns the stage that the player has selected or will play next.
    Stage GetCurrentStage();
    void SetCurrentStage(const Stage& stage);
    Stage TryGetNextStage();
    Stage TryGetPreviousStage();
    // Returns the mode that menus show and start. It isn't saved: each start of the game begins in Normal mode.
    StageDiffMode CurrentStageDiffMode() const { return _currentStageDiffMode; }
    void SetStageMode(StageDiffMode mode);

    // Returns the stage with the player's results. Returns null if stageIndex is negative, or if it is beyond the end of a campaign without looping
    // stages.
    Stage GetStageInstance(int stageIndex) override;
    // Returns all stages that were requested so far, in order. They include at least the unlocked ones.
    const Stages& StageInstances() const { return _stageInstances; }
    // Returns the stages that are unlocked in Normal mode.
    Stages UnlockedStageInstances();
    bool IsStageDiffModeUnlocked(StageDiffMode mode, int stageIndex) const override;
    // Returns the number of the stage that the player must complete in Normal mode to unlock stageIndex in Hard mode.
    static int StageNumberForHardMode(int stageIndex) { return stageIndex + 3; }
    // GetHighestCompletedStageIndex and GetHighestUnlockedStageIndex return -1 if there is no such stage.
    int GetHighestCompletedStageIndex(StageDiffMode mode) const;
    int GetHighestUnlockedStageIndex(StageDiffMode mode) const;

    int HighestStageIndexCompleted() const;
    // Saves the highest completed stage, then selects the highest stage that is unlocked in the current mode.
    void SetHighestStageIndexCompleted(int stageIndex);
    int LostRunsCount() const;
    void SetLostRunsCount(int count);
    // Returns how often the player has lost the current stage in the current mode.
    int CurrentStageLostCount() const;

    WorldProgressSaveData& SaveData() const;
    StageGroup* GetStageGroup(StageDiffMode mode) const;

    Orvo::Utils::SafeSignal<> WorldProgressChangedSignal;  // sent after each victory and after the save was replaced
    Orvo::Utils::SafeSignal<> CurrentStageChangedSignal;   // also sent if the same stage is selected again
    Orvo::Utils::SafeSignal<StageDiffMode> StageModeChangedSignal;
    Orvo::Utils::SafeSignal<> LostCountChangedSignal;

    // The functions of IWorldProgress, which levels use.
    Level::AStageDefinition* GetStageDefinition(int stageIndex, StageDiffMode mode) override;
    void SetCurrentStage(const Stage& stage, StageDiffMode mode) override;
    std::string CurrentStageGroupID() const override;
    int TakeNextRunIndex() override;
    int LastUsedSpeedIndex() const override;
    void SetLastUsedSpeedIndex(int index) override;
    bool IsStageCleared(int stageIndex, StageDiffMode mode) const override;
    bool RecordResult(const Level::StageResult& result) override;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    void OnSaveReplaced();
    void ChooseStage(int stageIndex);
    void LeaveStageOfOtherMode();

    Engine::Ref<StageGroup> _stageGroup;
    Engine::Ref<StageGroup> _hardStageGroup;  // null: uses the stages of Normal mode
    Engine::Ref<WorldProgressSaveDataVariable> _saveDataVariable;

    Stages _stageInstances;
    StageDiffMode _currentStageDiffMode = StageDiffMode::Normal;
};

}  // namespace Entities::WorldProgress
