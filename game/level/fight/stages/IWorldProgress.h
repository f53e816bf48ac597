#pragma once

#include "framework/core/game/IService.h"
#include "game/level/fight/stages/AStageDefinition.h"

namespace Entities::Level {

class StageInstance;

// How a run of a campaign stage ended.
struct StageResult {
    int StageIndex = 0;
    StageDiffMode Mode = StageDiffMode::Normal;
    bool IsWin = false;
    float RemainingHealth = 0;  // of the hero, from 0 to 1
    float ElapsedTime = 0;      // seconds
};

// How far the player has come in the campaign, as far as a level asks and tells. The world's manager registers as this.
class IWorldProgress : public Orvo::Core::IService {
public:
    // Made when the campaign has no instance of it yet; none beyond the campaign.
    virtual std::shared_ptr<StageInstance> GetStageInstance(int stageIndex) = 0;
    // What is fought there; none beyond the campaign.
    virtual AStageDefinition* GetStageDefinition(int stageIndex, StageDiffMode mode) = 0;
    virtual void SetCurrentStage(const std::shared_ptr<StageInstance>& stage, StageDiffMode mode) = 0;
    virtual std::string CurrentStageGroupID() const = 0;

    // Counts the runs of all times, this one included.
    virtual int TakeNextRunIndex() = 0;
    virtual int LastUsedSpeedIndex() const = 0;
    virtual void SetLastUsedSpeedIndex(int index) = 0;

    // Whether a stage's first star has been earned, which opens its faster speeds.
    virtual bool IsStageCleared(int stageIndex, StageDiffMode mode) const = 0;
    virtual bool IsStageDiffModeUnlocked(StageDiffMode mode, int stageIndex) const = 0;
    // Once after each run of a campaign stage: keeps the best, and counts the lost ones. True when it opened a further stage.
    virtual bool RecordResult(const StageResult& result) = 0;
};

}  // namespace Entities::Level
