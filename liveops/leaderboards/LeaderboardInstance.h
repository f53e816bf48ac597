#pragma once

#include "engine/tasks/TaskLock.h"
#include "framework/core/events/SignalWithEOF.h"
#include "framework/scheduling/Fwd.h"
#include "liveops/leaderboards/PastCycle.h"

namespace Entities::Leaderboards {

// A running leaderboard. Its operations (refresh, load, send) run one after another, so that each of them uses the result of the previous one.
class LeaderboardInstance : public Engine::Tracked {
public:
    explicit LeaderboardInstance(LeaderboardDefinition& definition);
    ~LeaderboardInstance() override;
    LeaderboardDefinition& Definition() const { return _definition; }

    // Returns the ID of the running cycle, or an empty string.

    std::string Cycle() const { return CurrentVersion() ? CurrentVersion()->VersionId : ""; }
    // Loads the first rows and the player's entry. Views are notified by Changed.
    Engine::Task<> Load();
    LeaderboardLoadingState LoadingState() const { return _loadingState; }
    // Returns true if the other entries are generated on this device.
    bool IsLocal() const { return _manager && Provider().IsLocal(); }
    const LeaderboardEntries& LoadedEntries() const { return _loadedEntries; }
    int EntryCount() const { return _entryCount; }
    // Returns the player's entry as the provider has last returned it. It has no rank until the provider knows one.
    const LeaderboardEntry& PlayerEntry() const { return _playerEntry; }
    bool IsRanked() const { return _playerEntry.Ranked(); }
    // Returns the row that the player sees. Also works if the provider has no entry of the player yet.
    LeaderboardEntry PlayerRow() const;
    // ID of the timer that counts down to the end of the cycle.
    std::string TimerId() const;

    // Returns the player's saved score, which may be newer than the provider's.
    double Score() const;
    // Returns the player's score in the next cycle. Used if that cycle has started, but the provider hasn't confirmed it yet.
    double NextScore() const;
    std::optional<Orvo::DateTime> NextCycle() const;
    // Replaces the player's score, unless it is below MinScoreToEnlist() or no cycle is running. Saves it at once and sends it to the provider as
    // soon as possible. If the provider then answers that the cycle is over, nextScore becomes the score in the next cycle.
    void AddScore(double score, const LeaderboardMetadata& metadata = {}, double nextScore = 0);
    bool RequiresMoreScoreToEnlist() const;
    static bool IsPlayer(const LeaderboardEntry& entry);
    // Returns the fraction of the other players that rank below the player, from 0 to 1. Returns nullopt if the player has no
    // rank, if there are no other players, or if the provider doesn't answer.
    Answer<float> FractionOfPlayersBehind();

    // The last finished cycle in which the player took part.
    PastCycle& Past() { return _pastCycle; }
    const PastCycle& Past() const { return _pastCycle; }

    // Sent when rows, cycles or claimable rewards have changed.
    Orvo::Core::SignalWithEOF<> Changed;

    // The following functions are for LeaderboardsManager.
    void Initialize(LeaderboardsManager& manager);
    void Dispose();
    // Asks the provider for the running cycle and the player's entry.
    void Refresh() { RefreshAll(); }

private:
    friend Engine::TaskOwner& OwnerOf(const LeaderboardInstance& board) { return board._tasks; }

    LeaderboardData& Data() const;
    ALeaderboardProvider& Provider() const;
    const LeaderboardVersion* CurrentVersion() const { return _versions.empty() ? nullptr : &_versions.back(); }
    std::optional<Orvo::DateTime> NextRefreshTime() const;
    Engine::Task<> RefreshAll();
    Engine::Task<> RetryUntilAnswered();
    void RetryLater();
    Engine::Task<> SendNewScore();

    // The following functions are steps of the operations. The caller must hold _operationLock.

    // Moves on to the provider's current cycle. First looks up the player's rank in the stored past cycle, because the move may replace it.
    Engine::Task<> RefreshVersion();
    void MoveToVersion(const LeaderboardVersion& version);
    Engine::Task<> UpdatePlayerLeaderboardEntry();
    void ShowPlayerEntry(const LeaderboardEntry& entry);
    Engine::Task<> SendScore();

    void NotifyChanged();
    void OnNameChanged(const std::string& fullName);

    LeaderboardDefinition& _definition;
    Engine::Ref<LeaderboardsManager> _manager;  // null while the leaderboard isn't running
    PastCycle _pastCycle;
    std::vector<LeaderboardVersion> _versions;
    LeaderboardLoadingState _loadingState = LeaderboardLoadingState::Unavailable;
    LeaderboardEntries _loadedEntries;
    int _entryCount = 0;
    LeaderboardEntry _playerEntry;
    LeaderboardMetadata _scoreMetadata;
    double _nextScore = 0;     // the player's score in the next cycle if this one turns out to be over
    bool _isScoreNew = false;  // the score has changed since it was last sent to the provider
    bool _isUnsent = false;    // the last attempt to send the score failed, or the provider has returned a lower score
    bool _isReachable = false;
    bool _willRefresh = false;
    Engine::TaskLock _operationLock;
    Engine::Task<> _retries;
    std::unique_ptr<Orvo::Timer::MomentTimer> _timer;
    Orvo::Core::Subscriptions _subscriptions;  // active from Initialize to Dispose
    mutable Engine::TaskOwner _tasks;          // last, so that tasks end before the members that they use
};

}  // namespace Entities::Leaderboards
