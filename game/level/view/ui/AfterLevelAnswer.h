#pragma once

#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/level/fight/run/AfterLevelData.h"
#include "game/level/fight/run/RunRewards.h"

namespace Entities::Level {

class ALevelContext;

// The result of a run and its reward. The player already owns the reward. Only the part for a video ad is still to be claimed.
struct AfterLevelWindowContext {
    RunResultType ResultType = RunResultType::Loss;
    Orvo::Rewards::Reward Reward;
    Orvo::Rewards::RewardList DoubleableRewardInstances;  // the parts of Reward that a video ad doubles
    Orvo::Rewards::Reward DoubleRewardForDisplay;         // the whole reward after it is doubled
    Orvo::Rewards::Reward DoubleRewardRemainderToClaim;   // the part that doubling adds
    Orvo::Rewards::RewardList DoubledRewardInstances;     // the doubled parts of DoubleRewardForDisplay
    std::shared_ptr<Orvo::Rewards::ClaimResultContext> RewardClaimResultContext;
    std::shared_ptr<ALevelContext> LevelContext;
    int AchievedStars = 0;
    AfterLevelDataBag ExtraData;
};

// The player's choice. If the window returns no result, the player leaves the level.
struct AfterLevelWindowResult {
    bool StartNextStage = false;
    bool AutoNextStage = false;  // true if the countdown started the next stage, not the player
};

}  // namespace Entities::Level
