#pragma once

#include "framework/core/events/IEvent.h"
#include "game/level/fight/run/RunInstance.h"

namespace Entities::Level {

class ATowerDefinition;
struct LevelAggregativeStats;
struct WaveAgregativeStats;
using TowerDefinitions = std::vector<Engine::Ref<ATowerDefinition>>;

// All that the player could take along.
TowerDefinitions GetUnlockedTowers();

struct RunStartedEvent : Orvo::Core::IEvent {
    std::shared_ptr<RunInstance> Run;
    TowerDefinitions Loadout;  // all that are unlocked
    bool GoesOn = false;       // it began before the game was started
};

struct RunEndedEvent : Orvo::Core::IEvent {
    std::shared_ptr<RunInstance> Run;
    std::shared_ptr<LevelAggregativeStats> Stats;
    TowerDefinitions Loadout;
    std::shared_ptr<Orvo::Rewards::IRewardInstance> Reward;  // none between the floors of a challenge
    int AchievedStars = 0;
};

struct WaveCompletedEvent : Orvo::Core::IEvent {
    std::shared_ptr<RunInstance> Run;
    int WaveIndex = 0;
    WaveResultType Result = WaveResultType::Undefined;
    std::shared_ptr<WaveAgregativeStats> Stats;
};

// The player doubled what a run paid.
struct EventStageRewardsDoubled : Orvo::Core::IEvent {
    std::shared_ptr<Orvo::Rewards::IRewardInstance> Reward;  // what came on top
    std::shared_ptr<ALevelContext> LevelContext;
};

}  // namespace Entities::Level
