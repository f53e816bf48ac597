#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/meta/world/StageDefinitions.h"
#include "game/meta/world/WorldProgressSaveData.h"

namespace Entities::WorldProgress {

// The player has taken the chest of a star. Both count from 1.
struct EventStarChestClaimed : Orvo::Core::IEvent {
    EventStarChestClaimed(int stageNumber, int starNumber) : StageNumber(stageNumber), StarNumber(starNumber) {}
    int StageNumber;
    int StarNumber;
};

}  // namespace Entities::WorldProgress

namespace Entities::Level {

class StageInstance;

// A stage in one difficulty: the best that the player has done there, and the chests of its stars. Each opens with the first victory
// that left the hero enough of his health, and is claimed once.
class StageModeWrapper {
public:
    using Stars = std::vector<WorldProgress::StarRequirementEntry>;
    StageModeWrapper(const StageInstance& stage, StageDiffMode mode) : _stage(stage), _mode(mode) {}

    int StageIndex() const;
    StageDiffMode Mode() const { return _mode; }
    AStageDefinition* Definition() const;
    // None for a stage outside the campaign. Then all reads as nothing done, and nothing is kept.
    WorldProgress::ModeSaveData* SaveData() const;

    bool IsCompleted() const { return BestHealth() > 0; }
    float BestHealth() const { return SaveData() ? SaveData()->BestHealth() : 0; }
    Orvo::TimeSpan LongestSurvivedTime() const { return SaveData() ? SaveData()->LongestSurvivedTime() : Orvo::TimeSpan::zero(); }
    // Keeps the best of all runs.
    void AddResult(float remainingHealth, Orvo::TimeSpan survivedTime);

    // Empty where there are none.
    const Stars& GetStars() const;
    int GetTotalStarCount() const { return static_cast<int>(GetStars().size()); }
    bool IsStarRewardUnlocked(int index) const;
    bool IsStarRewardClaimed(int index) const { return SaveData() && SaveData()->IsStarRewardClaimed(index); }
    bool IsStarRewardClaimable(int index) const { return IsStarRewardUnlocked(index) && !IsStarRewardClaimed(index); }
    // Until the player has watched it arrive.
    bool IsStarRewardUnseen(int index) const { return IsStarRewardClaimable(index) && !SaveData()->IsStarRewardSeen(index); }
    void SetStarRewardSeen(int index) { if (SaveData()) SaveData()->SetStarRewardSeen(index, true); }
    void SetAllStarRewardsSeen();
    bool HasUnseenStarReward() const { return Count(&StageModeWrapper::IsStarRewardUnseen) > 0; }
    int ClaimableRewardsCount() const { return Count(&StageModeWrapper::IsStarRewardClaimable); }
    int ClaimedStarRewardsCount() const { return SaveData() ? SaveData()->GetStarRewardsClaimed() : 0; }

    // False when there is nothing to claim, or when it can't be claimed: then nothing has changed.
    bool TryClaimStarReward(int index);
    // All at once, in one window.
    bool TryClaimAllStarRewards(const Orvo::Rewards::OpenWindowClaimMetaData* metaDataOverride = nullptr);

private:
    int Count(bool (StageModeWrapper::*test)(int) const) const;

    const StageInstance& _stage;
    StageDiffMode _mode;
};

// One place in the campaign, with what the player has done there. The campaign has just one of each.
class StageInstance : public Engine::Tracked {
public:
    explicit StageInstance(int stageIndex, AStageDefinition* definition, AStageDefinition* hardModeDefinition = nullptr)
        : _stageIndex(stageIndex), _definition(definition), _hardModeDefinition(hardModeDefinition) {}
    void InitializeSaveData(WorldProgress::WorldProgressSaveData& save) { _saveData = &save.GetOrCreateStageSaveData(_stageIndex); }

    int StageIndex() const { return _stageIndex; }
    int StageNumber() const { return _stageIndex + 1; }
    int StageIndexCompletedToUnlockHardMode() const { return _stageIndex + 2; }
    // That of Normal mode where a mode has none of its own.
    AStageDefinition* GetDefinition(StageDiffMode mode) const {
        return mode == StageDiffMode::Hard && _hardModeDefinition ? _hardModeDefinition.Get() : _definition.Get();
    }
    AStageDefinition* Definition() const { return GetDefinition(_selectedDiffMode); }
    WorldProgress::StageSaveData* SaveData() const { return _saveData.Get(); }

    // In which the views of this stage show it.
    StageDiffMode SelectedDiffMode() const { return _selectedDiffMode; }
    void SetSelectedDiffMode(StageDiffMode mode);
    Engine::Signal<> SelectedDiffModeChanged;

    StageModeWrapper& GetModeInstance(StageDiffMode mode) { return mode == StageDiffMode::Hard ? _hard : _normal; }
    bool IsCompleted(StageDiffMode mode) { return GetModeInstance(mode).IsCompleted(); }
    bool HasUnseenStarRewardInAnyMode() const { return _normal.HasUnseenStarReward() || _hard.HasUnseenStarReward(); }
    int ClaimedStarRewardsCountAcrossAllModes() const { return _normal.ClaimedStarRewardsCount() + _hard.ClaimedStarRewardsCount(); }

private:
    int _stageIndex;
    Engine::Ref<AStageDefinition> _definition;
    Engine::Ref<AStageDefinition> _hardModeDefinition;
    Engine::Ref<WorldProgress::StageSaveData> _saveData;
    StageDiffMode _selectedDiffMode = StageDiffMode::Normal;
    StageModeWrapper _normal{*this, StageDiffMode::Normal};
    StageModeWrapper _hard{*this, StageDiffMode::Hard};
};

}  // namespace Entities::Level
