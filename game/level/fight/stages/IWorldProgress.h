#pragma once

#include "framework/core/game/IService.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::Level {

class StageInstance;

// The result of a run of a campaign stage.
struct StageResult {
    int StageIndex = 0;
    StageDiffMode Mode = StageDiffMode::Normal;
    bool IsWin = false;
    float RemainingHealth = 0;  // fraction of the hero's health, 0 to 1
    float ElapsedTime = 0;      // seconds
};

// The part of the campaign's progress that levels read and write. WorldManager implements it.
class IWorldProgress : public Orvo::Core::IService {
public:
    // Returns the player's progress in this stage, and creates it if the stage hasn't been played yet. Returns null if the campaign has no such
    // stage.
    virtual std::shared_ptr<StageInstance> GetStageInstance(int stageIndex) = 0;
    // Returns the stage that is played in this mode, or null if the campaign has no such stage.
    virtual AStageDefinition* GetStageDefinition(int stageIndex, StageDiffMode mode) = 0;
    virtual void SetCurrentStage(const std::shared_ptr<StageInstance>& stage, StageDiffMode mode) = 0;
    virtual std::string CurrentStageGroupID() const = 0;

    // Returns the number of runs that the player has started before, and increases it.
    virtual int TakeNextRunIndex() = 0;
    virtual int LastUsedSpeedIndex() const = 0;
    virtual void SetLastUsedSpeedIndex(int index) = 0;

    // Returns whether the player has earned the first star of the stage. The first star unlocks the faster game speeds of this stage.
    virtual bool IsStageCleared(int stageIndex, StageDiffMode mode) const = 0;
    virtual bool IsStageDiffModeUnlocked(StageDiffMode mode, int stageIndex) const = 0;
    // Stores the result if it is the best of the stage, and counts defeats. Must be called once after each run of a campaign stage.
    // Returns true if the result unlocked another stage.
    virtual bool RecordResult(const StageResult& result) = 0;
};

}  // namespace Entities::Level
