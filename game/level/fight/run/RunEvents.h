#pragma once

#include "engine/objects/Ref.h"
#include "framework/core/events/IEvent.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

enum class WaveResultType;
struct LevelAggregativeStats;
struct WaveAgregativeStats;
using TowerDefinitions = std::vector<Engine::Ref<ATowerDefinition>>;

// Returns all towers that the player has unlocked.
TowerDefinitions GetUnlockedTowers();

struct RunStartedEvent : Orvo::Core::IEvent {
    std::shared_ptr<RunInstance> Run;
    TowerDefinitions Loadout;  // all unlocked towers
    bool IsContinued = false;  // true if an interrupted run is continued
};

struct RunEndedEvent : Orvo::Core::IEvent {
    std::shared_ptr<RunInstance> Run;
    std::shared_ptr<LevelAggregativeStats> Stats;
    TowerDefinitions Loadout;
    std::shared_ptr<Orvo::Rewards::IRewardInstance> Reward;  // null between the floors of a challenge
    int AchievedStars = 0;
};

struct WaveCompletedEvent : Orvo::Core::IEvent {
    std::shared_ptr<RunInstance> Run;
    int WaveIndex = 0;
    WaveResultType Result{};
    std::shared_ptr<WaveAgregativeStats> Stats;
};

// Sent when the player has doubled the reward of a run.
struct EventStageRewardsDoubled : Orvo::Core::IEvent {
    std::shared_ptr<Orvo::Rewards::IRewardInstance> Reward;  // the additional reward
    std::shared_ptr<ALevelContext> LevelContext;
};

}  // namespace Entities::Level
