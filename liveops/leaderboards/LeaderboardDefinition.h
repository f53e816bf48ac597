#pragma once

#include "framework/core/definitions/SavedDefinition.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "liveops/leaderboards/LeaderboardProvider.h"
#include "services/news/NewsEntry.h"

namespace Orvo::NotificationIcons {
class GlobalNotificationHolder;
}
namespace Orvo::Timer {
class MomentTimer;
}

// Leaderboards that begin anew in each cycle, and pay for the rank that the player has reached at its end. See docs/leaderboards.md.
namespace Entities::Leaderboards {

class LeaderboardData;
class LeaderboardDefinition;
class LeaderboardRewardTable;
class LeaderboardsManager;

// What the player's score comes from.
class ALeaderboardUpdater : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<ALeaderboardUpdater>&) {}
    virtual void Initialize(LeaderboardDefinition& leaderboard) = 0;
    virtual void Dispose() = 0;
};

class LeaderboardDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardDefinition>& type);
    LeaderboardDefinition();
    ~LeaderboardDefinition() override;

    // What it is called and what counts.
    const Orvo::VisualPresets::VisualPresetBundle& ScoreVisualPresetBundle() const { return _scoreVisualPresetBundle; }

    // The running cycle

    // Its first rows and that of the player, anew. Views follow Changed meanwhile.
    Engine::Task<> Load();
    LeaderboardLoadingState LoadingState() const { return _loadingState; }
    // The others are made up, on this device.
    bool IsLocal() const { return _manager && Provider().IsLocal(); }
    const LeaderboardEntries& LoadedEntries() const { return _loadedEntries; }
    int EntryCount() const { return _entryCount; }
    // As the provider has it; without a rank before it has one.
    const LeaderboardEntry& PlayerEntry() const { return _playerEntry; }
    bool IsRanked() const { return _playerEntry.Ranked(); }
    // What he sees of himself, also before the provider has heard of him.
    LeaderboardEntry OwnRow() const;
    // Counts down to its end.
    std::string TimerId() const { return UniqueID() + "Timer"; }

    // The player's own, which the device knows best.
    double Score() const;
    // Replaces it, unless it is too little to be on the board. Saved at once; the provider hears of it as soon as it can be reached. Where the cycle
    // turns out to be over by then, what it was added for counts alone in the next one.
    void AddScore(double score, const LeaderboardMetadata& metadata = {}, double alone = 0);
    double MinScoreToEnlist() const { return _minScoreToEnlist; }
    bool RequiresMoreScoreToEnlist() const { return Score() < _minScoreToEnlist && !IsRanked(); }
    bool IsPlayer(const LeaderboardEntry& entry) const;
    // From 0 to 1: those who stand behind him, of all others. None where there are no others, or nobody answers.
    Answer<float> PartOfOthersBehindPlayer() const;

    // The last one in which he took part

    int LastRankedLeaderboardRank() const;  // from 1; 0 when he had none, and as soon as he has its reward
    Answer<LeaderboardEntries> GetParticipatedVersionTopEntries(int count) const;
    Answer<LeaderboardEntry> GetParticipatedVersionPlayerEntry() const;
    LeaderboardRewardTable* RewardTable() const { return _rewardTable.Get(); }
    Orvo::Rewards::Reward TryResolveLastReward() const;
    bool IsRewardClaimable() const;
    // The one that he was shown.
    bool TryClaimReward(const Orvo::Rewards::Reward& reward, const Orvo::Rewards::ClaimMetaData& metaData);

    // Rows, cycles, or what can be claimed.
    Orvo::Core::SignalWithEOF<> Changed;

    // These are the manager's.
    void Initialize(LeaderboardsManager& manager);
    void Dispose();
    // Asks anew which cycle runs and where the player stands.
    void Refresh() { RefreshAll(); }
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const;

private:
    LeaderboardData& Data() const;
    ALeaderboardProvider& Provider() const;
    const LeaderboardVersion* CurrentVersion() const { return _versions.empty() ? nullptr : &_versions.back(); }
    // One that doesn't run any more is closed, once its rank is known.
    Engine::Task<> RefreshVersion();
    void MoveToVersion(const std::string& version);
    Engine::Task<bool> CheckLastVersionRank();
    Engine::Task<> UpdatePlayerLeaderboardEntry();
    void ShowPlayerEntry(const LeaderboardEntry& entry);
    Engine::Task<> SendScore();
    Engine::Task<> RefreshAll();
    Engine::Task<> AskUntilAnswered();
    std::optional<Orvo::DateTime> NextCheck() const;

    bool TryPostRewardNews();
    void SetRewardClaimed();
    void TellOfChange();

    std::shared_ptr<ALeaderboardProvider> _leaderboardProvider;
    std::shared_ptr<ALeaderboardProvider> _sharedLeaderboardProvider;  // in its place wherever the game plays against a server
    std::string _providerLeaderboardId;  // its own ID where there is none
    std::vector<std::shared_ptr<ALeaderboardUpdater>> _leaderboardUpdaters;
    Engine::Ref<LeaderboardRewardTable> _rewardTable;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _notificationHolder;
    Orvo::VisualPresets::VisualPresetBundle _scoreVisualPresetBundle;
    int _maxEntries = 100;
    double _minScoreToEnlist = 0;
    bool _postRewardAsNews = false;
    Orvo::News::NewsTextConfig _rewardNewsText;
    Orvo::DataStructures::UTimeSpan _rewardNewsDuration{std::chrono::days(7)};
    Engine::Ref<Engine::Sprite> _rewardNewsPicture;

    Engine::Ref<LeaderboardsManager> _manager;  // while it runs
    std::vector<LeaderboardVersion> _versions;
    LeaderboardLoadingState _loadingState = LeaderboardLoadingState::Unavailable;
    LeaderboardEntries _loadedEntries;
    int _entryCount = 0;
    LeaderboardEntry _playerEntry;
    LeaderboardMetadata _scoreMetadata;
    double _newest = 0;  // of the score: what was added last
    bool _isSending = false;
    Engine::Task<> _asking;
    std::unique_ptr<Orvo::Timer::MomentTimer> _timer;
};

struct LeaderboardRewardClaimedEvent : Orvo::Core::IEvent {
    Engine::Ref<LeaderboardDefinition> Definition;
    int Rank = 0;
    Orvo::Rewards::Reward Reward;
};

}  // namespace Entities::Leaderboards
