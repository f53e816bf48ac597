#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "liveops/leaderboards/LeaderboardProvider.h"

namespace Entities::Leaderboards {

class LeaderboardData;
class LeaderboardDefinition;
class LeaderboardsManager;

// The last finished cycle in which the player took part: the player's rank, its reward, and the letter that contains the reward.
class PastCycle {
public:
    // manager is null while the leaderboard isn't running. changed is called after each change.
    PastCycle(LeaderboardDefinition& definition, const Engine::Ref<LeaderboardsManager>& manager, Engine::Action<> changed)
        : _definition(definition), _manager(manager), _changed(std::move(changed)) {}

    std::string Cycle() const;              // empty if the player hasn't taken part in a finished cycle
    int LastRankedLeaderboardRank() const;  // from 1; 0 if the player had no rank or has claimed the reward
    Answer<LeaderboardEntries> GetParticipatedVersionTopEntries(int count) const;
    Answer<LeaderboardEntry> GetParticipatedVersionPlayerEntry() const;
    Orvo::Rewards::Reward TryResolveLastReward() const;
    bool IsRewardClaimable() const;
    // Claims reward, which must be the one that was shown to the player. Returns false if the reward of this cycle can't be claimed.
    bool TryClaimReward(const Orvo::Rewards::Reward& reward, const Orvo::Rewards::ClaimMetaData& metaData);

    // The following functions are for LeaderboardInstance.

    // Sets another finished cycle. Sends an unclaimed reward of the previous one by letter first. If that fails, keeps the previous one.
    void MoveTo(const std::string& version);
    // Asks the provider for the player's rank in this cycle, and stores it. Returns false if the provider doesn't answer.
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
