#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ILoadable.h"
#include "liveops/leaderboards/LeaderboardEntry.h"

namespace Entities::Leaderboards {

// None means that the provider doesn't know, such as while its server can't be reached. That is something else than no entries, or a player
// without a rank.
template <class T>
using Answer = Engine::Task<std::optional<T>>;

// Keeps the scores of one leaderboard and says which cycle runs. Where no cycle is named, it is that one.
class ALeaderboardProvider : public Engine::Tracked {
public:
    virtual void Initialize(const std::string& leaderboardId) { _leaderboardId = leaderboardId; }
    virtual void Dispose() {}
    virtual void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const = 0;

    // There are no other players on it.
    virtual bool IsLocal() const { return false; }

    // Oldest first; the last one is running, or is the time between two cycles.
    virtual Answer<std::vector<LeaderboardVersion>> GetVersions(int limit) = 0;
    // The player's own; without a rank where he has none.
    virtual Answer<LeaderboardEntry> GetPlayerScore(std::string version = "") = 0;
    // Answers with what he has then. A cycle that is over takes nothing more.
    virtual Answer<LeaderboardEntry> TrySetScoreForPlayer(double score, LeaderboardMetadata metadata, std::string version) = 0;
    virtual Answer<LeaderboardEntries> GetTopScores(int count, int offset = 0, std::string version = "") = 0;
    // About so many, with the player in the middle.
    virtual Answer<LeaderboardEntries> GetScoresAroundPlayer(int count, std::string version = "") = 0;
    virtual Answer<int> GetEntryCount(std::string version = "") = 0;

    // It knows more than it did.
    Orvo::Utils::SafeSignal<> Changed;

protected:
    const std::string& LeaderboardId() const { return _leaderboardId; }

private:
    std::string _leaderboardId;
};

// One that has all entries at hand.
class ALocalLeaderboardProvider : public ALeaderboardProvider {
public:
    bool IsLocal() const override { return true; }
    Answer<LeaderboardEntry> GetPlayerScore(std::string version) override;
    Answer<LeaderboardEntries> GetTopScores(int count, int offset, std::string version) override;
    Answer<LeaderboardEntries> GetScoresAroundPlayer(int count, std::string version) override;
    Answer<int> GetEntryCount(std::string version) override;

protected:
    // None for a cycle that it doesn't know.
    virtual std::optional<LeaderboardEntries> TryGetEntries(const std::string& version) const = 0;
    virtual std::string PlayerId() const;

private:
    LeaderboardEntries::const_iterator FindPlayer(const LeaderboardEntries& entries) const;
};

}  // namespace Entities::Leaderboards
