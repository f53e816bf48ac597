#pragma once

#include "engine/tasks/TaskLock.h"
#include "framework/core/events/SignalWithEOF.h"
#include "liveops/leaderboards/PastCycle.h"

namespace Orvo::Timer {
class MomentTimer;
}

namespace Entities::Leaderboards {

// A leaderboard at work. It refreshes, loads and sends one after another, so that each finds what the one before has left.
class LeaderboardInstance : public Engine::Tracked {
public:
    explicit LeaderboardInstance(LeaderboardDefinition& definition);
    ~LeaderboardInstance() override;
    LeaderboardDefinition& Definition() const { return _definition; }

    // The running cycle

    std::string Cycle() const { return CurrentVersion() ? CurrentVersion()->VersionId : ""; }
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
    std::string TimerId() const;

    // The player's own, which the device knows best.
    double Score() const;
    // What he has in the next one, where that has begun and nobody could tell yet.
    double NextScore() const;
    std::optional<Orvo::DateTime> NextCycle() const;
    // Replaces it, unless it is too little to be on the board. Saved at once; the provider hears of it as soon as it can be reached. Where the cycle
    // turns out to be over by then, he has the other score in the next one.
    void AddScore(double score, const LeaderboardMetadata& metadata = {}, double next = 0);
    bool RequiresMoreScoreToEnlist() const;
    static bool IsPlayer(const LeaderboardEntry& entry);
    // From 0 to 1: those who stand behind him, of all others. None where there are no others, or nobody answers.
    Answer<float> PartOfOthersBehindPlayer();

    // The last one in which he took part.
    PastCycle& Past() { return _past; }
    const PastCycle& Past() const { return _past; }

    // Rows, cycles, or what can be claimed.
    Orvo::Core::SignalWithEOF<> Changed;

    // These are the manager's.
    void Initialize(LeaderboardsManager& manager);
    void Dispose();
    // Asks anew which cycle runs and where the player stands.
    void Refresh() { RefreshAll(); }

private:
    friend Engine::TaskOwner& OwnerOf(const LeaderboardInstance& board) { return board._tasks; }

    LeaderboardData& Data() const;
    ALeaderboardProvider& Provider() const;
    const LeaderboardVersion* CurrentVersion() const { return _versions.empty() ? nullptr : &_versions.back(); }
    std::optional<Orvo::DateTime> NextCheck() const;
    Engine::Task<> RefreshAll();
    Engine::Task<> AskUntilAnswered();
    void AskLater();
    Engine::Task<> SendWhatIsNew();

    // Parts of what is done in turn.
    // One that doesn't run any more is closed, once its rank is known.
    Engine::Task<> RefreshVersion();
    void MoveToVersion(const LeaderboardVersion& version);
    Engine::Task<> UpdatePlayerLeaderboardEntry();
    void ShowPlayerEntry(const LeaderboardEntry& entry);
    Engine::Task<> SendScore();

    void TellOfChange();
    void OnNameChanged(const std::string& fullName);

    LeaderboardDefinition& _definition;
    Engine::Ref<LeaderboardsManager> _manager;  // while it runs
    PastCycle _past;
    std::vector<LeaderboardVersion> _versions;
    LeaderboardLoadingState _loadingState = LeaderboardLoadingState::Unavailable;
    LeaderboardEntries _loadedEntries;
    int _entryCount = 0;
    LeaderboardEntry _playerEntry;
    LeaderboardMetadata _scoreMetadata;
    double _newest = 0;        // what he has in the next cycle if this one turns out to be over
    bool _isScoreNew = false;  // the provider is to hear of it
    bool _isUnheard = false;   // it may not have heard of it
    bool _isReachable = false;
    bool _willRefresh = false;
    Engine::TaskLock _turns;
    Engine::Task<> _asking;
    std::unique_ptr<Orvo::Timer::MomentTimer> _timer;
    mutable Engine::TaskOwner _tasks;  // last, so that they end before what they work with
};

}  // namespace Entities::Leaderboards
