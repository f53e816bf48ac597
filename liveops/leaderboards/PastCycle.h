#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "liveops/leaderboards/LeaderboardProvider.h"

namespace Entities::Leaderboards {

class LeaderboardData;
class LeaderboardDefinition;
class LeaderboardsManager;

// The last cycle of a leaderboard in which the player took part: his rank, what it pays, and the letter that brings it.
class PastCycle {
public:
    // Of its leaderboard, which has the manager while it runs, and tells others of changes.
    PastCycle(LeaderboardDefinition& definition, const Engine::Ref<LeaderboardsManager>& manager, Engine::Action<> changed)
        : _definition(definition), _manager(manager), _changed(std::move(changed)) {}

    int LastRankedLeaderboardRank() const;  // from 1; 0 when he had none, and as soon as he has its reward
    Answer<LeaderboardEntries> GetParticipatedVersionTopEntries(int count) const;
    Answer<LeaderboardEntry> GetParticipatedVersionPlayerEntry() const;
    Orvo::Rewards::Reward TryResolveLastReward() const;
    bool IsRewardClaimable() const;
    // The one that he was shown.
    bool TryClaimReward(const Orvo::Rewards::Reward& reward, const Orvo::Rewards::ClaimMetaData& metaData);

    // These are the leaderboard's.
    // Another one is over. What he never took of the one before comes by letter, so that the next rank has its place.
    void MoveTo(const std::string& version);
    // False when the provider doesn't know his rank yet.
    Engine::Task<bool> CheckLastVersionRank();

private:
    friend Engine::TaskOwner& OwnerOf(const PastCycle& cycle) { return cycle._tasks; }

    LeaderboardData& Data() const;
    bool TryPostRewardNews();
    void SetRewardClaimed();

    LeaderboardDefinition& _definition;
    const Engine::Ref<LeaderboardsManager>& _manager;
    Engine::Action<> _changed;
    mutable Engine::TaskOwner _tasks;
};

struct LeaderboardRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<LeaderboardDefinition> Definition;
    int Rank = 0;
    Orvo::Rewards::Reward Reward;
};

}  // namespace Entities::Leaderboards
