#pragma once

#include "framework/core/game/IService.h"
#include "game/level/stages/AStageDefinition.h"

namespace Entities::Level {

class StageInstance;

// How far the player has come in the campaign, as far as a level asks and tells. The world's manager registers as this.
class IWorldProgress : public Orvo::Core::IService {
public:
    // Made when the campaign has no instance of it yet; none beyond the campaign.
    virtual std::shared_ptr<StageInstance> GetStageInstance(int stageIndex) = 0;
    virtual void SetCurrentStage(const std::shared_ptr<StageInstance>& stage, StageDiffMode mode) = 0;
    virtual std::string CurrentStageGroupID() const = 0;

    // Counts the runs of all times, this one included.
    virtual int TakeNextRunIndex() = 0;
    virtual int LastUsedSpeedIndex() const = 0;
    virtual void SetLastUsedSpeedIndex(int index) = 0;

    // Whether a stage's first star has been earned, which opens its faster speeds.
    virtual bool IsStageCleared(int stageIndex, StageDiffMode mode) const = 0;
    // After a run: keeps the best. True when it unlocked a further stage.
    virtual bool RecordResult(int stageIndex, StageDiffMode mode, bool isWin, int stars, int reachedWave) = 0;
};

}  // namespace Entities::Level
