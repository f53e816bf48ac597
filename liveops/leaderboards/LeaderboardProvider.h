#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/loader/ILoadable.h"
#include "liveops/leaderboards/LeaderboardEntry.h"

namespace Entities::Leaderboards {

// The answer of a provider. Empty if the provider doesn't know the answer, for example because its server can't be reached. That differs from an
// empty list and from an entry without a rank.
template <class T>
using Answer = Engine::Task<std::optional<T>>;

// Stores the scores of one leaderboard and defines which cycle is running. An empty version means the running cycle.
class ALeaderboardProvider : public Engine::Tracked {
public:
    virtual void Initialize(const std::string& leaderboardId) { _leaderboardId = leaderboardId; }
    void Dispose() { _subscriptions.End(); }
    virtual void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const = 0;

    // Returns true if there are no other players on the leaderboard.
    virtual bool IsLocal() const { return false; }

    // Returns up to limit past cycles, oldest first, followed by the current state: the running cycle, or the time between two cycles.
    virtual Answer<std::vector<LeaderboardVersion>> GetVersions(int limit) = 0;
    // Returns the player's entry. It has no rank if the player isn't on the leaderboard.
    virtual Answer<LeaderboardEntry> GetPlayerScore(std::string version = "") = 0;
    // Sets the player's score and returns the player's entry after the change. A finished cycle accepts no scores.
    virtual Answer<LeaderboardEntry> TrySetScoreForPlayer(double score, LeaderboardMetadata metadata, std::string version) = 0;
    virtual Answer<LeaderboardEntries> GetTopScores(int count, int offset = 0, std::string version = "") = 0;
    // Returns about count entries, with the player in the middle if possible. Returns an empty list if the player isn't on the leaderboard.
    virtual Answer<LeaderboardEntries> GetScoresAroundPlayer(int count, std::string version = "") = 0;
    virtual Answer<int> GetEntryCount(std::string version = "") = 0;

    // Sent when new data may be available.
    Orvo::Utils::SafeSignal<> Changed;

protected:
    const std::string& LeaderboardId() const { return _leaderboardId; }

    Orvo::Core::Subscriptions _subscriptions;

private:
    std::string _leaderboardId;
};

// Base class for providers that have all entries on the device.
class ALocalLeaderboardProvider : public ALeaderboardProvider {
public:
    bool IsLocal() const override { return true; }
    Answer<LeaderboardEntry> GetPlayerScore(std::string version) override;
    Answer<LeaderboardEntries> GetTopScores(int count, int offset, std::string version) override;
    Answer<LeaderboardEntries> GetScoresAroundPlayer(int count, std::string version) override;
    Answer<int> GetEntryCount(std::string version) override;

protected:
    // Returns all entries of the cycle. Returns nullopt if they aren't available now, and an empty list for a cycle that no longer exists.
    virtual std::optional<LeaderboardEntries> TryGetEntries(const std::string& version) const = 0;
    virtual std::string PlayerId() const;

private:
    LeaderboardEntries::const_iterator FindPlayer(const LeaderboardEntries& entries) const;
};

}  // namespace Entities::Leaderboards
