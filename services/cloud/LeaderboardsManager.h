#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/DateTime.h"
#include "services/cloud/EGSResponse.h"

// The leaderboards of the backend, by their IDs in content/data/cloud/boards.json. Each player's score only ever rises, and only he can raise
// it; when a cycle ends, the backend's clock says.
namespace Orvo::EngineGameServices {

struct LeaderboardEntry {
    static void Describe(Engine::TypeBuilder<LeaderboardEntry>& type);
    std::string PlayerId;
    std::string PlayerName;  // with its suffix; empty for who never chose one
    int Rank = 0;            // from 0
    double Score = 0;
    std::string Tier;
    std::optional<DateTime> UpdatedTime;
    std::string Metadata;  // the JSON text that came with the score
};

// One cycle.
struct LeaderboardVersion {
    static void Describe(Engine::TypeBuilder<LeaderboardVersion>& type);
    std::string Id;
    DateTime Start;
    std::optional<DateTime> End;
};
struct LeaderboardVersionEntry : LeaderboardEntry {
    LeaderboardVersion Version;
};

struct LeaderboardScores {
    static void Describe(Engine::TypeBuilder<LeaderboardScores>& type);
    std::vector<LeaderboardEntry> Results;
};
struct LeaderboardScoresPage {
    static void Describe(Engine::TypeBuilder<LeaderboardScoresPage>& type);
    int Offset = 0;
    int Limit = 0;
    int Total = 0;  // players with a score, on all pages
    std::vector<LeaderboardEntry> Results;
};
struct LeaderboardScoresWithMissingPlayers {
    static void Describe(Engine::TypeBuilder<LeaderboardScoresWithMissingPlayers>& type);
    std::vector<LeaderboardEntry> Results;
    std::vector<std::string> MissingPlayerIds;
};
struct LeaderboardVersions {
    static void Describe(Engine::TypeBuilder<LeaderboardVersions>& type);
    std::string LeaderboardId;
    std::string VersionId;  // of the current one
    DateTime Start;
    std::optional<DateTime> NextReset;        // none when it never ends
    std::vector<LeaderboardVersion> Results;  // those that are over, the last one first
};

struct AddPlayerScoreOptions {
    std::string Metadata;   // the JSON text of an object
    std::string VersionId;  // refused when that cycle is over; the current one when empty
};
struct GetScoresOptions {
    int Offset = 0;
    int Limit = 10;
    std::string VersionId;
};
struct GetScoresAroundPlayerOptions {
    int RangeLimit = 5;  // to either side
    std::string VersionId;
};
struct GetLeaderboardVersionOptions {
    int Limit = 10;
};

// Forwards to the backend. Nothing throws: a failure is an answer, with the backend's code.
class LeaderboardsManager : public Loader::ALoadableServiceManager<LeaderboardsManager> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardsManager>& type);

    Engine::Task<EGSResponse<LeaderboardScoresPage>> GetScores(std::string leaderboardId, GetScoresOptions options = {});
    // NotFound for a player without a score, as below.
    Engine::Task<EGSResponse<LeaderboardScores>> GetScoresAroundPlayer(std::string leaderboardId, GetScoresAroundPlayerOptions options = {});
    // Gives his row as it is then, also when he had more before.
    Engine::Task<EGSResponse<LeaderboardEntry>> AddPlayerScore(std::string leaderboardId, double score, AddPlayerScoreOptions options = {});
    Engine::Task<EGSResponse<LeaderboardEntry>> GetPlayerScore(std::string leaderboardId);
    Engine::Task<EGSResponse<LeaderboardVersionEntry>> GetPlayerVersionScore(std::string leaderboardId, std::string versionId);
    Engine::Task<EGSResponse<LeaderboardScoresWithMissingPlayers>> GetScoresByPlayerIDs(std::string leaderboardId, std::vector<std::string> playerIds);
    Engine::Task<EGSResponse<LeaderboardVersions>> GetLeaderboardVersion(std::string leaderboardId, GetLeaderboardVersionOptions options = {});

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override { co_return; }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    template <class T>
    Engine::Task<EGSResponse<T>> Ask(std::string function, Engine::Json arguments);
    Engine::Task<EGSResponse<LeaderboardEntry>> FindOwn(std::string leaderboardId, std::string versionId);
};

}  // namespace Orvo::EngineGameServices
