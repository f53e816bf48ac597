#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/core/time/DateTime.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/EGSResponse.h"

// The leaderboards of the backend, with the IDs in content/data/cloud/boards.json. A score never decreases, and only its player can raise
// it. Cycles end by the backend's clock.
namespace Orvo::EngineGameServices {

struct LeaderboardEntry {
    static void Describe(Engine::TypeBuilder<LeaderboardEntry>& type);
    std::string PlayerId;
    std::string PlayerName;  // with its suffix; empty if the player never chose a name
    int Rank = 0;            // 0 is the best
    double Score = 0;
    std::string Tier;
    std::optional<DateTime> UpdatedTime;
    std::string Metadata;  // the JSON text that was sent with the score
};

// A cycle of a leaderboard.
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
    int Offset = 0;  // rank of the first result; not set for a list of players
    int Limit = 0;
    int Total = 0;                              // number of players with a score, on all pages; only set by GetScores
    std::vector<std::string> MissingPlayerIds;  // requested players without a score
};
struct LeaderboardVersions {
    static void Describe(Engine::TypeBuilder<LeaderboardVersions>& type);
    std::string LeaderboardId;
    std::string VersionId;  // ID of the current cycle
    DateTime Start;
    std::optional<DateTime> NextReset;        // end of the current cycle; null if it never ends
    std::vector<LeaderboardVersion> Results;  // past cycles, newest first
};

struct AddPlayerScoreOptions {
    std::string Metadata;   // the JSON text of an object
    std::string VersionId;  // the request fails if this cycle is over; empty: the current cycle
};
struct GetScoresOptions {
    int Offset = 0;
    int Limit = 10;
    std::string VersionId;
};
struct GetScoresAroundPlayerOptions {
    int RangeLimit = 5;  // number of entries on each side of the player
    std::string VersionId;
};
struct GetLeaderboardVersionOptions {
    int Limit = 10;
};

// Forwards requests to the backend. Never throws. Errors are returned with the backend's code.
class LeaderboardsManager : public Loader::ALoadableServiceManager<LeaderboardsManager, Accounts::IPlayerAccount> {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardsManager>& type);

    Engine::Task<EGSResponse<LeaderboardScores>> GetScores(std::string leaderboardId, GetScoresOptions options = {});
    // Returns the player's entry, and the entries ranked directly before and after it. Fails with BackendError::NotFound if the player has no score.
    Engine::Task<EGSResponse<LeaderboardScores>> GetScoresAroundPlayer(std::string leaderboardId, GetScoresAroundPlayerOptions options = {});
    // Returns the player's entry after the request. It has the best score of the cycle, which may be higher than `score`.
    Engine::Task<EGSResponse<LeaderboardEntry>> AddPlayerScore(std::string leaderboardId, double score, AddPlayerScoreOptions options = {});
    Engine::Task<EGSResponse<LeaderboardEntry>> GetPlayerScore(std::string leaderboardId) { return FindOwn(std::move(leaderboardId), ""); }
    Engine::Task<EGSResponse<LeaderboardVersionEntry>> GetPlayerVersionScore(std::string leaderboardId, std::string versionId);
    Engine::Task<EGSResponse<LeaderboardScores>> GetScoresByPlayerIDs(std::string leaderboardId, std::vector<std::string> playerIds);
    Engine::Task<EGSResponse<LeaderboardVersions>> GetLeaderboardVersion(std::string leaderboardId, GetLeaderboardVersionOptions options = {});

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override { co_return; }

private:
    template <class T>
    Engine::Task<EGSResponse<T>> Ask(std::string function, Engine::Json arguments);
    Engine::Task<EGSResponse<LeaderboardEntry>> FindOwn(std::string leaderboardId, std::string versionId);
};

}  // namespace Orvo::EngineGameServices
