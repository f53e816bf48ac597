#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/time/TimeSpan.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/meta/world/StageDefinitions.h"

namespace Entities::WorldProgress {

class ModeSaveData;
class StageSaveData;
class WorldProgressSaveData;

// Sent when the player has claimed the chest of a star. Both numbers start at 1.
struct EventStarChestClaimed : Orvo::Core::IEvent {
    EventStarChestClaimed(int stageNumber, int starNumber) : StageNumber(stageNumber), StarNumber(starNumber) {}
    int StageNumber;
    int StarNumber;
};

}  // namespace Entities::WorldProgress

namespace Entities::Level {

class StageInstance;

// A stage in one difficulty mode: the player's best results, and the chests of its stars. Each chest is unlocked by the first victory in which the
// hero keeps enough health, and can be claimed once.
class StageModeWrapper {
public:
    using Stars = std::vector<WorldProgress::StarRequirementEntry>;
    StageModeWrapper(const StageInstance& stage, StageDiffMode mode) : _stage(stage), _mode(mode) {}

    int StageIndex() const;
    StageDiffMode Mode() const { return _mode; }
    AStageDefinition* Definition() const;
    // Returns the saved results. Returns null before the first one, and for a stage outside the campaign. Then the getters return the values of a new
    // stage.
    WorldProgress::ModeSaveData* SaveData() const;

    bool IsCompleted() const { return BestHealth() > 0; }
    float BestHealth() const;
    Orvo::TimeSpan LongestSurvivedTime() const;
    // Saves each value only if it is better than the previous best. Does nothing for a stage outside the campaign.
    void AddResult(float remainingHealth, Orvo::TimeSpan survivedTime);

    // Returns the stars and their chests. Returns an empty list if the stage has no stars.
    const Stars& GetStars() const;
    int GetTotalStarCount() const { return static_cast<int>(GetStars().size()); }
    bool IsStarRewardUnlocked(int index) const;
    bool IsStarRewardClaimed(int index) const;
    bool IsStarRewardClaimable(int index) const {
        return !IsStarRewardClaimed(index) && IsStarRewardUnlocked(index) && GetStars()[index].ChestDefinition;
    }
    // Returns true for a claimable chest until its arrival was shown.
    bool IsStarRewardUnseen(int index) const;
    void SetStarRewardSeen(int index);
    void SetAllStarRewardsSeen();
    bool HasUnseenStarReward() const { return Count(&StageModeWrapper::IsStarRewardUnseen) > 0; }
    int ClaimableRewardsCount() const { return Count(&StageModeWrapper::IsStarRewardClaimable); }
    int ClaimedStarRewardsCount() const;

    // Claims one chest. Returns false and changes nothing if that isn't possible.
    bool TryClaimStarReward(int index);
    // Claims all claimable chests and shows them in one window.
    bool TryClaimAllStarRewards(const Orvo::Rewards::OpenWindowClaimMetaData* metaDataOverride = nullptr) {
        return TryClaimChestsOf({this}, metaDataOverride);
    }
    // The same for several stages.
    static bool TryClaimChestsOf(const std::vector<StageModeWrapper*>& stages,
                                 const Orvo::Rewards::OpenWindowClaimMetaData* metaDataOverride = nullptr);

private:
    int Count(bool (StageModeWrapper::*test)(int) const) const;

    const StageInstance& _stage;
    StageDiffMode _mode;
};

// A stage of the campaign with the player's results. Exists once for each stage index.
class StageInstance : public Engine::Tracked {
public:
    explicit StageInstance(int stageIndex, AStageDefinition* definition, AStageDefinition* hardModeDefinition = nullptr)
        : _stageIndex(stageIndex), _definition(definition), _hardModeDefinition(hardModeDefinition) {}
    void InitializeSaveData(WorldProgress::WorldProgressSaveData& save);

    int StageIndex() const { return _stageIndex; }
    int StageNumber() const { return _stageIndex + 1; }
    int StageIndexCompletedToUnlockHardMode() const { return _stageIndex + 2; }
    // Returns the definition for the mode. If Hard mode has none, returns that of Normal mode.
    AStageDefinition* GetDefinition(StageDiffMode mode) const {
        return mode == StageDiffMode::Hard && _hardModeDefinition ? _hardModeDefinition.Get() : _definition.Get();
    }
    AStageDefinition* Definition() const { return GetDefinition(_selectedDiffMode); }
    WorldProgress::StageSaveData* SaveData() const;

    // Returns the mode in which views show this stage.
    StageDiffMode SelectedDiffMode() const { return _selectedDiffMode; }
    void SetSelectedDiffMode(StageDiffMode mode);
    Engine::Signal<> SelectedDiffModeChanged;

    StageModeWrapper& GetModeInstance(StageDiffMode mode) { return mode == StageDiffMode::Hard ? _hard : _normal; }
    bool IsCompleted(StageDiffMode mode) { return GetModeInstance(mode).IsCompleted(); }
    bool HasUnseenStarRewardInAnyMode() const { return _normal.HasUnseenStarReward() || _hard.HasUnseenStarReward(); }
    bool HasClaimableRewardInAnyMode() const { return _normal.ClaimableRewardsCount() + _hard.ClaimableRewardsCount() > 0; }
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
