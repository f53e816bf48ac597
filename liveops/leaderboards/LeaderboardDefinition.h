#pragma once

#include "framework/core/definitions/SavedDefinition.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/ui/Fwd.h"
#include "liveops/leaderboards/LeaderboardProvider.h"
#include "services/news/NewsEntry.h"

// Leaderboards that restart in each cycle and reward the rank that the player has at its end. See docs/leaderboards.md.
namespace Entities::Leaderboards {

class LeaderboardInstance;
class LeaderboardRewardTable;

// A source of scores for the player.
class ALeaderboardUpdater : public Engine::Tracked {
public:
    virtual void Initialize(LeaderboardInstance& leaderboard) = 0;
    void Dispose() { _subscriptions.End(); }

protected:
    Orvo::Core::Subscriptions _subscriptions;
};

// Defines a leaderboard: its provider, the sources of its scores and the rewards for ranks.
class LeaderboardDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardDefinition>& type);
    LeaderboardDefinition();
    ~LeaderboardDefinition() override;

    // Returns the running leaderboard of this definition.
    LeaderboardInstance& Board() const { return *_board; }

    // Name and look of the score.
    const Orvo::VisualPresets::VisualPresetBundle& ScoreVisualPresetBundle() const { return _scoreVisualPresetBundle; }
    double MinScoreToEnlist() const { return _minScoreToEnlist; }
    int MaxEntries() const { return _maxEntries; }
    const std::vector<std::shared_ptr<ALeaderboardUpdater>>& Updaters() const { return _leaderboardUpdaters; }

    // Throws if no provider is set.
    ALeaderboardProvider& Provider() const;
    const std::string& ProviderLeaderboardId() const { return _providerLeaderboardId.empty() ? UniqueID() : _providerLeaderboardId; }
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const;

    LeaderboardRewardTable* RewardTable() const { return _rewardTable.Get(); }
    Orvo::NotificationIcons::GlobalNotificationHolder* Badge() const { return _notificationHolder.Get(); }
    // If true, a badge announces each new cycle until the player opens a leaderboard.
    bool AnnouncesNewCycle() const { return _announcesNewCycle; }
    bool SendsRewardsByLetter() const { return _postRewardAsNews; }
    Orvo::News::NewsEntry WriteLetter(const Orvo::Rewards::Reward& reward, int rank, const std::string& cycle) const;

private:
    std::shared_ptr<ALeaderboardProvider> _leaderboardProvider;
    std::shared_ptr<ALeaderboardProvider> _sharedLeaderboardProvider;  // replaces _leaderboardProvider if a server is configured
    std::string _providerLeaderboardId;                                // the leaderboard's ID at the provider; if empty, UniqueID() is used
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
