/*
 * Keeps the player's progress through the stages in both modes. Stage instances are created on
 * demand and stay in a list whose positions equal the stage indices. The save data holds the
 * progress, the current stage and the mode in which it was selected. A finished level enters
 * through RecordResult, which updates the stage, then the highest completed index, then the
 * selection, and signals tell the listeners about each change.
 */
#include "game/meta/world/WorldManager.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/meta/world/WorldProgressSaveData.h"

namespace Entities::WorldProgress {

Engine::Task<> WorldManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // Must come before LeaveStageOfOtherMode, because the progress in Hard mode is read from the
    // instances that exist. If stage 4 is the highest completed one, this creates 0 to 5.
    GetStageInstance(HighestStageIndexCompleted() + 1);
    LeaveStageOfOtherMode();
    _saveDataVariable->Replaced.AddListener({this, &WorldManager::OnSaveReplaced});
    co_return;
}

WorldProgressSaveData& WorldManager::SaveData() const { return *_saveDataVariable->GetValue(); }
WorldManager::Stage WorldManager::GetCurrentStage() { return GetStageInstance(SaveData().CurrentStageIndex()); }
// Returns null after the last stage of the campaign, and GetStageInstance logs an error then.
WorldManager::Stage WorldManager::TryGetNextStage() { return GetStageInstance(SaveData().CurrentStageIndex() + 1); }
WorldManager::Stage WorldManager::TryGetPreviousStage() { return GetStageInstance(SaveData().CurrentStageIndex() - 1); }
int WorldManager::HighestStageIndexCompleted() const { return SaveData().HighestCompletedStageIndex(); }
int WorldManager::LostRunsCount() const { return _saveDataVariable ? SaveData().LostRunsCount() : 0; }
int WorldManager::TakeNextRunIndex() { return SaveData().TakeNextRunIndex(); }
int WorldManager::LastUsedSpeedIndex() const { return SaveData().LastUsedSpeedIndex(); }
void WorldManager::SetLastUsedSpeedIndex(int index) { SaveData().SetLastUsedSpeedIndex(index); }

void WorldManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<Level::IWorldProgress>();
}

void WorldManager::UnregisterService() {
    UnregisterAs<Level::IWorldProgress>();
    ALoadableServiceManager::UnregisterService();
}

void WorldManager::OnSaveReplaced() {
    // Keeps the instances, because others may hold them, and connects them to the new data before
    // anything reads their progress. If the new save has less progress, the surplus instances stay
    // in the list, and UnlockedStageInstances cuts them off.
    for (const Stage& stage : _stageInstances) stage->InitializeSaveData(SaveData());
    GetStageInstance(HighestStageIndexCompleted() + 1);
    LeaveStageOfOtherMode();
    WorldProgressChangedSignal.Dispatch();
    CurrentStageChangedSignal.Dispatch();
}

// Called after a save was loaded, because that restores the current stage, but not the mode. If the stage was selected in the other mode, selects the
// highest stage that is unlocked in the current mode: a stage from Hard mode is an old one in Normal mode, and a stage from Normal mode may still be
// locked in Hard mode.
void WorldManager::LeaveStageOfOtherMode() {
    if (SaveData().CurrentStageMode() == _currentStageDiffMode) return;
    // Sends no signal. OnSaveReplaced does that afterwards.
    SaveData().SetCurrentStageIndex(std::max(0, GetHighestUnlockedStageIndex(_currentStageDiffMode)));
    SaveData().SetCurrentStageMode(_currentStageDiffMode);
}

// Without a group of its own, Hard mode uses the stages of Normal mode.
StageGroup* WorldManager::GetStageGroup(StageDiffMode mode) const {
    return mode == StageDiffMode::Hard && _hardStageGroup ? _hardStageGroup.Get() : _stageGroup.Get();
}

std::string WorldManager::CurrentStageGroupID() const { return GetStageGroup(_currentStageDiffMode)->UniqueID(); }

// Creates all instances up to the index, so that there are no gaps: with 3 instances, a request
// for 5 adds 3, 4 and 5. A stage must exist in both groups.
WorldManager::Stage WorldManager::GetStageInstance(int stageIndex) {
    if (stageIndex < 0) return nullptr;
    while (stageIndex >= std::ssize(_stageInstances)) {
        int next = static_cast<int>(_stageInstances.size());
        StageGroup& hardGroup = *GetStageGroup(StageDiffMode::Hard);
        if (!_stageGroup->HasStage(next) || !hardGroup.HasStage(next)) {
            Debug::LogError(fmt::format("The campaign has no stage {}", next));
            return nullptr;
        }
        auto stage = std::make_shared<StageInstance>(next, _stageGroup->GetStageDefinition(next), hardGroup.GetStageDefinition(next));
        stage->InitializeSaveData(SaveData());
        // SetStageMode reaches only existing instances, so a new one must take over the mode here.
        stage->SetSelectedDiffMode(_currentStageDiffMode);
        _stageInstances.push_back(std::move(stage));
    }
    return _stageInstances[stageIndex];
}

AStageDefinition* WorldManager::GetStageDefinition(int stageIndex, StageDiffMode mode) {
    Stage stage = GetStageInstance(stageIndex);
    return stage ? stage->GetDefinition(mode) : nullptr;
}

WorldManager::Stages WorldManager::UnlockedStageInstances() {
    // Completed stages 0 to 4 give a count of 6, which includes the next stage. After the last
    // stage of the campaign there is no next one, so the min below limits the count. The selected
    // mode plays no part.
    int count = HighestStageIndexCompleted() + 2;
    GetStageInstance(count - 1);
    return {_stageInstances.begin(), _stageInstances.begin() + std::min<std::ptrdiff_t>(count, std::ssize(_stageInstances))};
}

// Stores the mode together with the index, so that LeaveStageOfOtherMode can compare it after
// loading.
void WorldManager::ChooseStage(int stageIndex) {
    SaveData().SetCurrentStageIndex(stageIndex);
    SaveData().SetCurrentStageMode(_currentStageDiffMode);
    CurrentStageChangedSignal.Dispatch();
}

void WorldManager::SetCurrentStage(const Stage& stage) {
    if (stage) ChooseStage(stage->StageIndex());
}

void WorldManager::SetCurrentStage(const Stage& stage, StageDiffMode mode) {
    SetStageMode(mode);  // comes first, because Home then selects the highest stage of the mode
    SetCurrentStage(stage);
}

void WorldManager::SetStageMode(StageDiffMode mode) {
    if (mode == _currentStageDiffMode) return;
    _currentStageDiffMode = mode;
    SaveData().SetCurrentStageMode(mode);
    // Goes through a copy, because GetStageInstance may add to the list during the loop and make
    // its iterators invalid. The signal follows when all stages have the new mode.
    for (const Stage& stage : Stages(_stageInstances)) stage->SetSelectedDiffMode(mode);
    StageModeChangedSignal.Dispatch(mode);
}

bool WorldManager::IsStageDiffModeUnlocked(StageDiffMode mode, int stageIndex) const { return stageIndex <= GetHighestUnlockedStageIndex(mode); }

// Returns -1 if no stage is completed in Hard mode.
int WorldManager::GetHighestCompletedStageIndex(StageDiffMode mode) const {
    if (mode == StageDiffMode::Normal) return HighestStageIndexCompleted();
    int index = static_cast<int>(_stageInstances.size()) - 1;
    while (index >= 0 && !_stageInstances[index]->IsCompleted(mode)) --index;
    return index;
}

int WorldManager::GetHighestUnlockedStageIndex(StageDiffMode mode) const {
    int next = GetHighestCompletedStageIndex(mode) + 1;
    if (mode == StageDiffMode::Normal) return next;
    // Hard mode also waits for Normal mode. If StageNumberForHardMode(0) were 3, a highest
    // completed stage of 5 would allow Hard mode up to index 3, and one of 2 only index 0. Lower
    // values end at -1, which means that no stage is unlocked.
    int unlockedByNormalMode = HighestStageIndexCompleted() + 1 - StageNumberForHardMode(0);
    return std::max(std::min(next, unlockedByNormalMode), -1);
}

void WorldManager::SetHighestStageIndexCompleted(int stageIndex) {
    SaveData().SetHighestCompletedStageIndex(stageIndex);
    GetStageInstance(HighestStageIndexCompleted() + 1);
    WorldProgressChangedSignal.Dispatch();
    // Selects the highest unlocked stage. In Hard mode, this isn't always the next stage, because it may still be locked.
    ChooseStage(std::max(0, GetHighestUnlockedStageIndex(_currentStageDiffMode)));
}

void WorldManager::SetLostRunsCount(int count) {
    SaveData().SetLostRunsCount(count);
    LostCountChangedSignal.Dispatch();
}

int WorldManager::CurrentStageLostCount() const {
    const StageSaveData* stage = SaveData().TryGetStageSaveData(SaveData().CurrentStageIndex());
    const ModeSaveData* results = stage ? stage->TryGetModeSaveData(_currentStageDiffMode) : nullptr;
    return results ? results->LostCount() : 0;
}

bool WorldManager::IsStageCleared(int stageIndex, StageDiffMode mode) const {
    if (stageIndex < 0 || stageIndex >= std::ssize(_stageInstances)) return false;
    const Level::StageModeWrapper& stage = _stageInstances[stageIndex]->GetModeInstance(mode);
    // Counts a claimed star too, so the stage stays cleared after its chest was opened.
    return stage.IsStarRewardUnlocked(0) || stage.IsStarRewardClaimed(0);
}

// Returns true only if a victory raises the highest completed index. With 7 as the highest, a
// victory in stage 3 leaves it at 7 and returns false, but still selects a stage and sends the
// signals.
bool WorldManager::RecordResult(const Level::StageResult& result) {
    Stage stage = GetStageInstance(result.StageIndex);
    if (!stage) return false;
    Level::StageModeWrapper& mode = stage->GetModeInstance(result.Mode);
    // Comes before SetHighestStageIndexCompleted, which reads the completed stages of Hard mode to
    // choose the next one.
    mode.AddResult(result.IsWin ? result.RemainingHealth : 0, Orvo::ToTimeSpan(std::chrono::duration<double>(result.ElapsedTime)));
    if (!result.IsWin) {
        mode.SaveData()->SetLostCount(mode.SaveData()->LostCount() + 1);
        SetLostRunsCount(LostRunsCount() + 1);
        return false;
    }
    int highest = HighestStageIndexCompleted();
    SetHighestStageIndexCompleted(std::max(highest, result.StageIndex));
    return HighestStageIndexCompleted() > highest;
}

void WorldManager::Describe(Engine::TypeBuilder<WorldManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&WorldManager::_stageGroup>().Needed();
    // Not marked as needed, because GetStageGroup has a fallback.
    type.Field<&WorldManager::_hardStageGroup>();
    type.Field("save", &WorldManager::_saveDataVariable).FormerName("saveDataVariable").Needed();
}

}  // namespace Entities::WorldProgress
