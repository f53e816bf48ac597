/*
 * Answers leaderboard queries through the backend's LeaderboardsManager and converts its rows to
 * the types of ALeaderboardProvider. Each query is a coroutine that gets the service from
 * Leaderboards(), awaits one request for LeaderboardId() and then checks the response. An
 * unsuccessful response becomes nullopt, except that the two queries about the player treat
 * NotFound as a valid answer. No rows are cached here, and a sign-in only dispatches Changed.
 * Initialize must come before the queries, because it hands the ID to the base class.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "liveops/leaderboards/LeaderboardProvider.h"
#include "services/cloud/LeaderboardsManager.h"
#include "services/cloud/backend/ABackend.h"

namespace Entities::Leaderboards {

// A leaderboard on the backend, shared with other players.
class EGSLeaderboardProvider : public ALeaderboardProvider {
public:
    void Initialize(const std::string& leaderboardId) override;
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
    // Static, so that ConvertEntries can pass it to std::ranges::transform as a plain function
    // pointer.
    static LeaderboardEntry ConvertEntry(const Orvo::EngineGameServices::LeaderboardEntry& entry);
    static LeaderboardEntries ConvertEntries(const std::vector<Orvo::EngineGameServices::LeaderboardEntry>& entries);
    // Notifies listeners, because another player may have signed in.
    void OnSignedIn() { Changed.Dispatch(); }
};

using Orvo::Core::AGame;
using Orvo::EngineGameServices::ABackend;
using Orvo::EngineGameServices::BackendError;

void EGSLeaderboardProvider::Initialize(const std::string& leaderboardId) {
    ALeaderboardProvider::Initialize(leaderboardId);
    // If there is no ABackend service at this moment, nothing is subscribed, and a later sign-in
    // doesn't dispatch Changed.
    if (auto* backend = AGame::Service<ABackend>()) _subscriptions.Listen(backend->SignedIn, {this, &EGSLeaderboardProvider::OnSignedIn});
}

// Uses the same alias as the lookup in Leaderboards(), so the declared dependency and the service
// in use stay the same type.
void EGSLeaderboardProvider::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const { dependencies.insert(typeid(Backend)); }

EGSLeaderboardProvider::Backend& EGSLeaderboardProvider::Leaderboards() {
    auto* leaderboards = AGame::Service<Backend>();
    if (!leaderboards) throw std::runtime_error("The backend has no leaderboards");
    return *leaderboards;
}

// Reads the metadata only as strings, because other players' devices have sent it.
LeaderboardEntry EGSLeaderboardProvider::ConvertEntry(const Orvo::EngineGameServices::LeaderboardEntry& entry) {
    LeaderboardEntry converted;
    converted.PlayerId = entry.PlayerId;
    converted.PlayerName = entry.PlayerName;
    converted.Score = entry.Score;
    converted.RankIndex = entry.Rank;
    constexpr std::size_t MaxLength = 64 * 1024;
    // Text of up to 65,536 bytes is parsed. If it is empty or longer, the row keeps its player,
    // score and rank, but has default metadata.
    if (!entry.Metadata.empty() && entry.Metadata.size() <= MaxLength) converted.Metadata = LeaderboardMetadata::Parse(entry.Metadata);
    return converted;
}

LeaderboardEntries EGSLeaderboardProvider::ConvertEntries(const std::vector<Orvo::EngineGameServices::LeaderboardEntry>& entries) {
    LeaderboardEntries converted;
    std::ranges::transform(entries, std::back_inserter(converted), &ConvertEntry);
    return converted;
}

Answer<std::vector<LeaderboardVersion>> EGSLeaderboardProvider::GetVersions(int limit) {
    auto response = co_await Leaderboards().GetLeaderboardVersion(LeaderboardId(), {limit});
    // This only adds a log entry. The check below decides what the caller gets.
    if (response.ErrorCode == BackendError::NotFound) {
        Debug::LogError(fmt::format("Couldn't find version history for Leaderboard {}", LeaderboardId()));
    }
    // A response without a current version ID also counts as unanswered, because the version
    // appended last would have no ID.
    if (!response.Sucessfull || response.Value.VersionId.empty()) co_return std::nullopt;
    std::vector<LeaderboardVersion> versions;
    // Walks the results backwards and then appends the current version, so that one comes last.
    // Results C, B, A with the current version D give A, B, C, D. The limit applies only to the
    // request, so the list is one longer than the results.
    for (const auto& version : std::views::reverse(response.Value.Results)) versions.push_back({version.Id, version.Start, version.End});
    versions.push_back({response.Value.VersionId, response.Value.Start, response.Value.NextReset});
    co_return versions;
}

// Returns an entry without a rank if the backend has answered that the player has no row.
Answer<LeaderboardEntry> EGSLeaderboardProvider::GetPlayerScore(std::string version) {
    // Keeps just the status of whichever call is made, so that both branches share the check at
    // the end.
    Orvo::EngineGameServices::EGSResponse<> outcome;
    LeaderboardEntry entry;
    if (version.empty()) {
        auto response = co_await Leaderboards().GetPlayerScore(LeaderboardId());
        // Must happen before the response is moved into outcome, because its value can't be relied
        // on afterwards.
        if (response.Sucessfull) entry = ConvertEntry(response.Value);
        outcome = std::move(response);
    } else {
        auto response = co_await Leaderboards().GetPlayerVersionScore(LeaderboardId(), std::move(version));
        if (response.Sucessfull) entry = ConvertEntry(response.Value);
        outcome = std::move(response);
    }
    // NotFound returns the untouched default entry, so the caller can tell a player without a
    // score from a failed request, which gives nullopt.
    co_return outcome.Sucessfull || outcome.ErrorCode == BackendError::NotFound ? std::optional(entry) : std::nullopt;
}

Answer<LeaderboardEntry> EGSLeaderboardProvider::TrySetScoreForPlayer(double score, LeaderboardMetadata metadata, std::string version) {
    auto response = co_await Leaderboards().AddPlayerScore(LeaderboardId(), score, {metadata.ToText(), std::move(version)});
    // The entry is built from the backend's reply and not from the score that was sent, so the
    // caller sees what the backend reports.
    co_return response.Sucessfull ? std::optional(ConvertEntry(response.Value)) : std::nullopt;
}

Answer<LeaderboardEntries> EGSLeaderboardProvider::GetTopScores(int count, int offset, std::string version) {
    auto response = co_await Leaderboards().GetScores(LeaderboardId(), {offset, count, std::move(version)});
    co_return response.Sucessfull ? std::optional(ConvertEntries(response.Value.Results)) : std::nullopt;
}

Answer<LeaderboardEntries> EGSLeaderboardProvider::GetScoresAroundPlayer(int count, std::string version) {
    // The division rounds down: a count of 10 or 11 requests 5, and a count of 1 requests 0.
    auto response = co_await Leaderboards().GetScoresAroundPlayer(LeaderboardId(), {count / 2, std::move(version)});
    // A player without a row has no neighbours, so this is an empty list and not a failure.
    if (!response.Sucessfull && response.ErrorCode == BackendError::NotFound) co_return LeaderboardEntries();
    co_return response.Sucessfull ? std::optional(ConvertEntries(response.Value.Results)) : std::nullopt;
}

Answer<int> EGSLeaderboardProvider::GetEntryCount(std::string version) {
    // Requests a single row from offset 0, because Total comes with the response and the rows
    // themselves aren't needed.
    auto response = co_await Leaderboards().GetScores(LeaderboardId(), {0, 1, std::move(version)});
    co_return response.Sucessfull ? std::optional(response.Value.Total) : std::nullopt;
}

static const Engine::Described<EGSLeaderboardProvider> described;

}  // namespace Entities::Leaderboards
