#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/saving/containers/PersistentSaveTree.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "game/level/fight/stages/AStageDefinition.h"

// The campaign in the player's save.
namespace Entities::WorldProgress {

using Level::StageDiffMode;

// The player's best results in one stage and mode, and the state of its chests.
class ModeSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<ModeSaveData>& type);

    float BestHealth() const { return _bestHealth; }  // above 0 means that the stage is completed
    void SetBestHealth(float health) { Set(_bestHealth, health); }
    int LostCount() const { return _lostCount; }
    void SetLostCount(int count) { Set(_lostCount, count); }
    Orvo::TimeSpan LongestSurvivedTime() const { return _longestSurvivedTime.value_or(Orvo::TimeSpan::zero()); }
    void SetLongestSurvivedTime(Orvo::TimeSpan time) { Set(_longestSurvivedTime, std::chrono::floor<std::chrono::seconds>(time)); }

    bool IsStarRewardClaimed(int index) const { return Get(_claimedRewardStates, index); }
    void SetStarRewardClaimed(int index, bool isClaimed) { SetFlag(_claimedRewardStates, index, isClaimed); }
    int GetStarRewardsClaimed() const { return static_cast<int>(std::ranges::count(_claimedRewardStates, true)); }
    bool IsStarRewardSeen(int index) const { return Get(_seenRewardStates, index); }
    void SetStarRewardSeen(int index, bool isSeen) { SetFlag(_seenRewardStates, index, isSeen); }

private:
    friend class StageSaveData;
    using Flags = std::vector<bool>;  // one for each star; missing ones count as false

    static bool Get(const Flags& flags, int index) { return index >= 0 && index < std::ssize(flags) && flags[index]; }
    void SetFlag(Flags& flags, int index, bool value);
    void ForgetSeenRewards();
    bool HasResult() const;
    void Set(auto& member, const auto& value) {
        member = value;
        SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }

    float _bestHealth = 0;
    int _lostCount = 0;
    Flags _claimedRewardStates;
    Flags _seenRewardStates;
    std::optional<Orvo::DataStructures::UTimeSpan> _longestSurvivedTime;
};

class StageSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<StageSaveData>& type);
    // Returns null if the player has no result in this mode. A save contains thousands of stages, so only a result may create the data of a mode.
    ModeSaveData* TryGetModeSaveData(StageDiffMode mode) const;
    ModeSaveData& GetOrCreateModeSaveData(StageDiffMode mode);

protected:
    void OnRegistered() override { RegisterNodes(_modeSaveData); }
    void OnUnregistered() override { UnregisterNodes(_modeSaveData); }

private:
    // Returns the data of Normal mode. The functions below fill them from older saves, which contain only Normal mode and store its fields directly
    // in this class.
    ModeSaveData& Old() { return GetOrCreateModeSaveData(StageDiffMode::Normal); }
    void ReadClaimed(std::optional<ModeSaveData::Flags> flags);
    void ReadSeen(std::optional<ModeSaveData::Flags> flags);
    void ReadTime(std::optional<Orvo::DataStructures::UTimeSpan> time);
    void ReadHealth(float health);
    void ReadLostCount(int count);
    void RemoveModesWithoutResult();

    std::map<std::string, std::unique_ptr<ModeSaveData>> _modeSaveData;  // by the mode's name
};

class WorldProgressSaveData : public Orvo::Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<WorldProgressSaveData>& type);
    void Initialize() override { RegisterNodes(_stageSaveData); }
    void WriteDefaults() override;

    int CurrentStageIndex() const { return _currentStageIndex; }
    void SetCurrentStageIndex(int index) { Set(_currentStageIndex, index); }
    // Returns the mode in which the current stage was selected.
    StageDiffMode CurrentStageMode() const { return _isCurrentStageHard ? StageDiffMode::Hard : StageDiffMode::Normal; }
    void SetCurrentStageMode(StageDiffMode mode) { Set(_isCurrentStageHard, mode == StageDiffMode::Hard); }
    // Returns the number of the stage to which the player has scrolled only to open an old chest, or 0. If the game ends there, the next start
    // selects the highest unlocked stage instead.
    int VisitedStageNumber() const { return _visitedStageNumber; }
    void SetVisitedStageNumber(int number) { Set(_visitedStageNumber, number); }
    int HighestCompletedStageIndex() const { return _highestCompletedStageIndex; }  // -1 before the first victory
    void SetHighestCompletedStageIndex(int index) { Set(_highestCompletedStageIndex, std::min(index, LastStage - 1)); }
    int LastUsedSpeedIndex() const { return _lastUsedSpeedIndex; }
    void SetLastUsedSpeedIndex(int index) { Set(_lastUsedSpeedIndex, index); }
    int LostRunsCount() const { return _lostRunsCount; }
    void SetLostRunsCount(int count) { Set(_lostRunsCount, count); }
    int TakeNextRunIndex();

    StageSaveData* TryGetStageSaveData(int stageIndex) const;
    StageSaveData& GetOrCreateStageSaveData(int stageIndex);

private:
    // The index of the last stage. It can be won, but unlocks no other. The game still loads quickly with so many stages, and a player who wins eleven
    // nights a day needs five years to get there.
    static constexpr int LastStage = 19'999;

    template <typename T>
    void Set(T& member, T value) {
        if (std::exchange(member, value) == value) return;
        SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }

    // Fields that are missing in a save are 0.
    int _currentStageIndex = 0;
    bool _isCurrentStageHard = false;
    int _highestCompletedStageIndex = 0;
    int _nextRunIndex = 0;
    std::map<int, std::unique_ptr<StageSaveData>> _stageSaveData;
    int _lastUsedSpeedIndex = 0;
    int _lostRunsCount = 0;
    int _visitedStageNumber = 0;
};

class WorldProgressSaveDataVariable : public Orvo::Saving::NotifiesWhenReplaced<Orvo::Saving::APersistentTreeVariable<WorldProgressSaveData>> {};

}  // namespace Entities::WorldProgress
