#pragma once

#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "game/level/fight/run/AfterLevelData.h"
#include "game/level/fight/run/RunRewards.h"

namespace Entities::Level {

class ALevelContext;

// How a run ended and what it has paid. That is the player's already; only what a video adds is still to be claimed.
struct AfterLevelWindowContext {
    RunResultType ResultType = RunResultType::Loss;
    Orvo::Rewards::Reward Reward;
    Orvo::Rewards::Reward DoubleRewardForDisplay;        // all that he has once it is doubled
    Orvo::Rewards::Reward DoubleRewardRemainderToClaim;  // what that adds
    Orvo::Rewards::RewardList DoubledRewardInstances;    // the doubled ones among those of the display
    std::shared_ptr<Orvo::Rewards::ClaimResultContext> RewardClaimResultContext;
    std::shared_ptr<ALevelContext> LevelContext;
    int AchievedStars = 0;
    AfterLevelDataBag ExtraData;
};

// What the player wants next. Where there is none, he wants to leave.
struct AfterLevelWindowResult {
    bool StartNextStage = false;
    bool AutoNextStage = false;  // the game went on by itself
};

}  // namespace Entities::Level
