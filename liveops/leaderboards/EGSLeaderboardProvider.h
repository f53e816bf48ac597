#pragma once

#include "liveops/leaderboards/LeaderboardProvider.h"
#include "services/cloud/LeaderboardsManager.h"

namespace Entities::Leaderboards {

// A leaderboard on the backend, shared with other players.
class EGSLeaderboardProvider : public ALeaderboardProvider {
public:
    void Initialize(const std::string& leaderboardId) override;
    void Dispose() override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

    Answer<std::vector<LeaderboardVersion>> GetVersions(int limit) override;
    Answer<LeaderboardEntry> GetPlayerScore(std::string version) override;
    Answer<LeaderboardEntry> TrySetScoreForPlayer(double score, LeaderboardMetadata metadata, std::string version) override;
    Answer<LeaderboardEntries> GetTopScores(int count, int offset, std::string version) override;
    Answer<LeaderboardEntries> GetScoresAroundPlayer(int count, std::string version) override;
    Answer<int> GetEntryCount(std::string version) override;

private:
    using Backend = Orvo::EngineGameServices::LeaderboardsManager;
    // Throws if the backend isn't available, so that the request counts as unanswered.
    static Backend& Leaderboards();
    static LeaderboardEntry ConvertEntry(const Orvo::EngineGameServices::LeaderboardEntry& entry);
    static LeaderboardEntries ConvertEntries(const std::vector<Orvo::EngineGameServices::LeaderboardEntry>& entries);
    // Notifies listeners, because another player may have signed in.
    void OnSignedIn() { Changed.Dispatch(); }
};

}  // namespace Entities::Leaderboards
