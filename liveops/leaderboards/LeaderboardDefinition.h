#pragma once

#include "framework/core/definitions/SavedDefinition.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "liveops/leaderboards/LeaderboardProvider.h"
#include "services/news/NewsEntry.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}

// Leaderboards that begin anew in each cycle, and pay for the rank that the player has reached at its end. See docs/leaderboards.md.
namespace Entities::Leaderboards {

class LeaderboardInstance;
class LeaderboardRewardTable;

// What the player's score comes from.
class ALeaderboardUpdater : public Engine::Tracked {
public:
    virtual void Initialize(LeaderboardInstance& leaderboard) = 0;
    virtual void Dispose() = 0;
};

// The sheet of a leaderboard: who keeps its scores, what they come from, and what ranks bring.
class LeaderboardDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardDefinition>& type);
    LeaderboardDefinition();
    ~LeaderboardDefinition() override;

    // The same at work.
    LeaderboardInstance& Board() const { return *_board; }

    // What it is called and what counts.
    const Orvo::VisualPresets::VisualPresetBundle& ScoreVisualPresetBundle() const { return _scoreVisualPresetBundle; }
    double MinScoreToEnlist() const { return _minScoreToEnlist; }
    int MaxEntries() const { return _maxEntries; }
    const std::vector<std::shared_ptr<ALeaderboardUpdater>>& Updaters() const { return _leaderboardUpdaters; }

    // Throws where there is none.
    ALeaderboardProvider& Provider() const;
    const std::string& ProviderLeaderboardId() const { return _providerLeaderboardId.empty() ? UniqueID() : _providerLeaderboardId; }
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const;

    LeaderboardRewardTable* RewardTable() const { return _rewardTable.Get(); }
    Orvo::NotificationIcons::GlobalNotificationHolder* Badge() const { return _notificationHolder.Get(); }
    // Whether players are told that it has begun anew, and forget that once they look at it.
    bool AnnouncesNewCycle() const { return _announcesNewCycle; }
    bool BringsRewardsByLetter() const { return _postRewardAsNews; }
    Orvo::News::NewsEntry WriteLetter(const Orvo::Rewards::Reward& reward, int rank, const std::string& cycle) const;

private:
    std::shared_ptr<ALeaderboardProvider> _leaderboardProvider;
    std::shared_ptr<ALeaderboardProvider> _sharedLeaderboardProvider;  // in its place wherever the game plays against a server
    std::string _providerLeaderboardId;                                // its own ID where there is none
    std::vector<std::shared_ptr<ALeaderboardUpdater>> _leaderboardUpdaters;
    Engine::Ref<LeaderboardRewardTable> _rewardTable;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
    Orvo::VisualPresets::VisualPresetBundle _scoreVisualPresetBundle;
    int _maxEntries = 100;
    double _minScoreToEnlist = 0;
    bool _announcesNewCycle = true;
    bool _postRewardAsNews = false;
    Orvo::News::NewsTextConfig _rewardNewsText;
    Orvo::DataStructures::UTimeSpan _rewardNewsDuration{std::chrono::days(7)};
    Engine::Ref<Engine::Sprite> _rewardNewsPicture;

    std::unique_ptr<LeaderboardInstance> _board;
};

}  // namespace Entities::Leaderboards
