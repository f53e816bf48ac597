/*
 * Turns calls about leaderboards into JSON requests to three backend functions, "scores",
 * "addScore" and "cycles", and their answers into typed responses. For builds the arguments that
 * the requests have in common, and Ask sends them and logs unexpected failures. The player's own
 * entry has no function of its own: FindOwn gets it as a list of scores without neighbours. No
 * results are kept between calls.
 */
#include "services/cloud/LeaderboardsManager.h"

#include <nlohmann/json.hpp>

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "services/cloud/CloudCodeManager.h"

namespace Orvo::EngineGameServices {

using Engine::Json;
using Engine::Task;

template <class T>
Task<EGSResponse<T>> LeaderboardsManager::Ask(std::string function, Json arguments) {
    EGSResponse<T> response = co_await CallBackend<T>(std::move(function), std::move(arguments));
    // Null if the failure carries no error of this kind. Such a failure isn't a regular answer, so
    // it is logged. The caller gets the response unchanged in both cases.
    const RequestFailedError* error = response.RequestError();
    // These errors are regular answers: there is no score, or the cycle is over.
    bool isAnswer = error && (error->ErrorCode == BackendError::NotFound || error->ErrorCode == BackendError::Conflict);
    if (!response.Sucessfull && !isAnswer) Debug::LogError("[Leaderboards] " + response.FailureReason, this);
    co_return response;
}

static Json For(std::string leaderboardId, std::string versionId) {
    Json arguments = {{"board", std::move(leaderboardId)}};
    // Without this argument, the request is about the current cycle.
    if (!versionId.empty()) arguments["cycle"] = std::move(versionId);
    return arguments;
}

Task<EGSResponse<LeaderboardScores>> LeaderboardsManager::GetScores(std::string leaderboardId, GetScoresOptions options) {
    Json arguments = For(std::move(leaderboardId), std::move(options.VersionId));
    arguments["offset"] = options.Offset;
    arguments["limit"] = options.Limit;
    // This method isn't a coroutine and just hands on the task of Ask. That works because Ask
    // takes its parameters by value, so they live in its own frame after this method has returned.
    return Ask<LeaderboardScores>("scores", std::move(arguments));
}

Task<EGSResponse<LeaderboardScores>> LeaderboardsManager::GetScoresAroundPlayer(std::string leaderboardId, GetScoresAroundPlayerOptions options) {
    Json arguments = For(std::move(leaderboardId), std::move(options.VersionId));
    // Takes the place of offset and limit. With a RangeLimit of 5, the answer has up to 11
    // entries: 5 before the player, the player, and 5 after. Near the top or the end there are
    // fewer.
    arguments["around"] = options.RangeLimit;
    return Ask<LeaderboardScores>("scores", std::move(arguments));
}

Task<EGSResponse<LeaderboardEntry>> LeaderboardsManager::AddPlayerScore(std::string leaderboardId, double score, AddPlayerScoreOptions options) {
    Json arguments = For(std::move(leaderboardId), std::move(options.VersionId));
    arguments["score"] = score;
    if (!options.Metadata.empty()) arguments["metadata"] = std::move(options.Metadata);
    return Ask<LeaderboardEntry>("addScore", std::move(arguments));
}

Task<EGSResponse<LeaderboardEntry>> LeaderboardsManager::FindOwn(std::string leaderboardId, std::string versionId) {
    Json arguments = For(std::move(leaderboardId), std::move(versionId));
    // Asks for no neighbours, so the first result is the player's own entry.
    arguments["around"] = 0;
    EGSResponse<LeaderboardScores> response = co_await Ask<LeaderboardScores>("scores", std::move(arguments));
    if (!response.Sucessfull) co_return EGSResponse<>(response);
    // An empty list must be caught here, because front() is undefined for it.
    if (response.Value.Results.empty()) co_return EGSResponse<>::GetInvalidResponse("The player has no score there");
    co_return EGSResponse<LeaderboardEntry>::GetValidResponse(response.Value.Results.front());
}

Task<EGSResponse<LeaderboardVersionEntry>> LeaderboardsManager::GetPlayerVersionScore(std::string leaderboardId, std::string versionId) {
    // versionId is copied rather than moved, because it is needed again for the result. Only the
    // ID of the version is filled in there; Start and End keep their defaults.
    EGSResponse<LeaderboardEntry> response = co_await FindOwn(std::move(leaderboardId), versionId);
    if (!response.Sucessfull) co_return EGSResponse<>(response);
    co_return EGSResponse<LeaderboardVersionEntry>::GetValidResponse({std::move(response.Value), {.Id = versionId}});
}

Task<EGSResponse<LeaderboardScores>> LeaderboardsManager::GetScoresByPlayerIDs(std::string leaderboardId, std::vector<std::string> playerIds) {
    Json arguments = For(std::move(leaderboardId), "");
    arguments["players"] = std::move(playerIds);
    return Ask<LeaderboardScores>("scores", std::move(arguments));
}

Task<EGSResponse<LeaderboardVersions>> LeaderboardsManager::GetLeaderboardVersion(std::string leaderboardId, GetLeaderboardVersionOptions options) {
    Json arguments = For(std::move(leaderboardId), "");
    arguments["limit"] = options.Limit;
    return Ask<LeaderboardVersions>("cycles", std::move(arguments));
}

// The descriptions name the fields that are read from an answer. LeaderboardVersionEntry has none
// of its own, because GetPlayerVersionScore puts it together from an entry and an ID.
void LeaderboardEntry::Describe(Engine::TypeBuilder<LeaderboardEntry>& type) {
    using Self = LeaderboardEntry;
    type.Saved<&Self::PlayerId, &Self::PlayerName, &Self::Rank, &Self::Score, &Self::Tier, &Self::UpdatedTime, &Self::Metadata>();
}
void LeaderboardVersion::Describe(Engine::TypeBuilder<LeaderboardVersion>& type) {
    type.Saved<&LeaderboardVersion::Id, &LeaderboardVersion::Start, &LeaderboardVersion::End>();
}
void LeaderboardScores::Describe(Engine::TypeBuilder<LeaderboardScores>& type) {
    using Self = LeaderboardScores;
    type.Saved<&Self::Results, &Self::Offset, &Self::Limit, &Self::Total>();
    // Has an explicit name, because the key differs from the name of the field.
    type.Saved("missing", &Self::MissingPlayerIds);
}
void LeaderboardVersions::Describe(Engine::TypeBuilder<LeaderboardVersions>& type) {
    using Self = LeaderboardVersions;
    type.Saved<&Self::LeaderboardId, &Self::VersionId, &Self::Start, &Self::NextReset, &Self::Results>();
}
void LeaderboardsManager::Describe(Engine::TypeBuilder<LeaderboardsManager>& type) {
    type.Name("Orvo.EngineGameServices.Leaderboards.LeaderboardsManager").Base<Core::ABaseServiceManager>();
}

}  // namespace Orvo::EngineGameServices
