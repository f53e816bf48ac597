#pragma once

#include "framework/core/definitions/SavedDefinition.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/loader/ILoadable.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "liveops/leaderboards/LeaderboardEntry.h"
#include "services/news/NewsEntry.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

// Leaderboards that begin anew in each cycle, and pay for the rank that the player has at its end. See docs/leaderboards.md.
namespace Entities::Leaderboards {

class LeaderboardDefinition;
class LeaderboardsManager;

// Keeps the scores, by the IDs of the cycles. One that asks a server answers with what it knows, and tells when it knows more.
class ALeaderboardProvider : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<ALeaderboardProvider>&) {}
    virtual void Start() = 0;
    virtual void Stop() = 0;
    virtual void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const = 0;

    // The one that players see. Empty between two.
    virtual std::string CurrentCycle() const = 0;
    // False also for one that it doesn't know.
    virtual bool IsOver(const std::string& cycle) const = 0;
    virtual LeaderboardEntries Entries(const std::string& cycle) const = 0;
    // The player's in the current cycle. False when that takes no more scores.
    virtual bool TrySetScore(double score) = 0;

    Orvo::Utils::SafeSignal<> Changed;
};

// What the player's score comes from.
class ALeaderboardUpdater : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<ALeaderboardUpdater>&) {}
    virtual void Start(LeaderboardDefinition& leaderboard) = 0;
    virtual void Stop() = 0;
};

class LeaderboardDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardDefinition>& type);

    // Of the current cycle.
    LeaderboardEntries Entries() const;
    double Score() const;
    void SubmitScore(double score);
    // None for a rank that brings nothing.
    Orvo::Rewards::Reward GenerateReward(int rank) const;

    // The player's in the last cycle that is over, from 1. 0 when he had none, and as soon as he has its reward.
    int LastRank() const;
    bool IsRewardClaimable() const { return FindReward(LastRank()); }
    // That of his last rank, which he was shown.
    bool TryClaimReward(const Orvo::Rewards::Reward& reward, const Orvo::Rewards::ClaimMetaData& metaData);

    // The entries, or what can be claimed.
    Orvo::Core::SignalWithEOF<> Changed;

    // These are the manager's.
    void Start(LeaderboardsManager& manager);
    void Stop();
    void Refresh();
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const;

private:
    struct RankReward {
        static void Describe(Engine::TypeBuilder<RankReward>& type);
        int From = 1;
        int To = 1;
        Orvo::Rewards::InlineBundleGenerator Reward;
    };
    const RankReward* FindReward(int rank) const;
    void CloseCycle();
    void TellOfChange();
    void SetLastRank(int rank);
    void SendRewardByLetter(const std::string& cycle, int rank) const;

    std::shared_ptr<ALeaderboardProvider> _provider;
    std::vector<std::shared_ptr<ALeaderboardUpdater>> _updaters;
    std::vector<RankReward> _rewards;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
    Orvo::News::NewsTextConfig _letter;
    Engine::Ref<Engine::Sprite> _letterPicture;
    Engine::Ref<LeaderboardsManager> _manager;  // while it runs
};

struct LeaderboardRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<LeaderboardDefinition> Definition;
    int Rank = 0;
    Orvo::Rewards::Reward Reward;
};

}  // namespace Entities::Leaderboards
