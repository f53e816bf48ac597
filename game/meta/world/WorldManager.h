#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/level/fight/stages/IWorldProgress.h"
#include "game/meta/world/StageInstance.h"

namespace Entities::WorldProgress {

using Level::StageInstance;

// The campaign: its stages, how far the player has come, and which of them he may play. A stage opens with the victory before it.
// The same stage can be played in Hard mode once the one two places later is won, and the Hard mode of the one before.
class WorldManager : public Orvo::Loader::ALoadableServiceManager<WorldManager>, public Level::IWorldProgress {
public:
    using Stage = std::shared_ptr<StageInstance>;
    using Stages = std::vector<Stage>;
    static void Describe(Engine::TypeBuilder<WorldManager>& type);

    // The stage that the player has chosen, or will play next.
    Stage GetCurrentStage() { return GetStageInstance(SaveData().CurrentStageIndex()); }
    void SetCurrentStage(const Stage& stage);
    Stage TryGetNextStage() { return GetStageInstance(SaveData().CurrentStageIndex() + 1); }
    Stage TryGetPreviousStage() { return GetStageInstance(SaveData().CurrentStageIndex() - 1); }
    // The mode that menus show and play; a new start of the game begins in Normal.
    StageDiffMode CurrentStageDiffMode() const { return _currentStageDiffMode; }
    void SetStageMode(StageDiffMode mode);

    // None below 0, and beyond a campaign without a loop.
    Stage GetStageInstance(int stageIndex) override;
    // All that were asked for so far, in order: at least those that are open.
    const Stages& StageInstances() const { return _stageInstances; }
    // Open in Normal mode.
    Stages UnlockedStageInstances();
    bool IsStageDiffModeUnlocked(StageDiffMode mode, int stageIndex) const override;
    // -1 when there is none.
    int GetHighestCompletedStageIndex(StageDiffMode mode) const;
    int GetHighestUnlockedStageIndex(StageDiffMode mode) const;

    int HighestStageIndexCompleted() const { return SaveData().HighestCompletedStageIndex(); }
    // Goes on to the stage after it.
    void SetHighestStageIndexCompleted(int stageIndex);
    int LostRunsCount() const { return _saveDataVariable ? SaveData().LostRunsCount() : 0; }
    void SetLostRunsCount(int count);

    WorldProgressSaveData& SaveData() const { return *_saveDataVariable->GetValue(); }
    StageGroup* GetStageGroup(StageDiffMode mode) const;

    Orvo::Utils::SafeSignal<> WorldProgressChangedSignal;  // after every victory
    Orvo::Utils::SafeSignal<> CurrentStageChangedSignal;   // also when it is chosen again
    Orvo::Utils::SafeSignal<StageDiffMode> StageModeChangedSignal;
    Orvo::Utils::SafeSignal<> LostCountChangedSignal;

    // For levels.
    Level::AStageDefinition* GetStageDefinition(int stageIndex, StageDiffMode mode) override;
    void SetCurrentStage(const Stage& stage, StageDiffMode mode) override;
    std::string CurrentStageGroupID() const override;
    int TakeNextRunIndex() override { return SaveData().TakeNextRunIndex(); }
    int LastUsedSpeedIndex() const override { return SaveData().LastUsedSpeedIndex(); }
    void SetLastUsedSpeedIndex(int index) override { SaveData().SetLastUsedSpeedIndex(index); }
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
    Engine::Ref<StageGroup> _hardStageGroup;  // the same stages where there is none
    Engine::Ref<WorldProgressSaveDataVariable> _saveDataVariable;

    Stages _stageInstances;
    StageDiffMode _currentStageDiffMode = StageDiffMode::Normal;
};

}  // namespace Entities::WorldProgress
