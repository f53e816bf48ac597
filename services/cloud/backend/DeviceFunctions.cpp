#include <nlohmann/json.hpp>
#include <random>

#include "engine/json/JsonSerializer.h"
#include "services/cloud/backend/DeviceWorld.h"

// The functions of the device's backend. What they do for everybody else stands in backend/functions.js.
namespace Orvo::EngineGameServices {

using Engine::Json;

Json DeviceWorld::Call(const std::string& playerId, const std::string& function, const Json& arguments,
                       const std::map<std::string, int>& boards) {
    if (function == "rename") return Rename(playerId, arguments.value("name", ""));
    if (function == "notifications") return Json::parse(Engine::JsonSerializer().Write(Player(playerId).Notifications));
    std::string board = arguments.value("board", "");
    auto cycles = boards.find(board);
    if (!board.empty() && cycles == boards.end()) throw RequestFailedError(BackendError::NotFound, "There is no leaderboard " + board);
    if (!board.empty() && function == "addScore") return AddScore(playerId, arguments, cycles->second);
    if (!board.empty() && function == "scores") return FindScores(playerId, arguments, cycles->second);
    if (!board.empty() && function == "cycles") return FindCycles(arguments, cycles->second);
    throw RequestFailedError(BackendError::NotFound, "There is no function " + function);
}

// The number behind it tells apart who like the same name.
Json DeviceWorld::Rename(const std::string& playerId, const std::string& name) {
    if (name.empty() || name.size() > 50 || name.find('#') != std::string::npos) {
        throw RequestFailedError(BackendError::InvalidParameters, "A name has 1 to 50 letters, and no #");
    }
    std::string fullName = fmt::format("{}#{:04}", name, std::random_device()() % 10000);
    Player(playerId).Name = fullName;
    for (auto& [board, cycles] : Boards) {
        for (auto& [cycle, scores] : cycles) {
            if (auto own = scores.find(playerId); own != scores.end()) own->second.PlayerName = fullName;
        }
    }
    return fullName;
}

// Leaderboards

namespace {

// Best first; of equals, who was there first.
std::vector<std::pair<std::string, DeviceScore>> InOrder(const DeviceWorld::Scores& scores) {
    std::vector<std::pair<std::string, DeviceScore>> ordered(scores.begin(), scores.end());
    std::ranges::stable_sort(ordered, [](const auto& a, const auto& b) {
        return a.second.Score != b.second.Score ? a.second.Score > b.second.Score : a.second.Updated < b.second.Updated;
    });
    return ordered;
}

Json Row(const std::pair<std::string, DeviceScore>& score, std::size_t rank) {
    return {{"playerId", score.first},          {"playerName", score.second.PlayerName}, {"rank", rank}, {"score", score.second.Score},
            {"metadata", score.second.Metadata}, {"updatedTime", score.second.Updated.UTC().ToText()}};
}

Json CycleAsJson(const BoardCycle& cycle) {
    Json json = {{"id", cycle.Id}, {"start", cycle.Start.ToText()}};
    if (cycle.End) json["end"] = cycle.End->ToText();
    return json;
}

}  // namespace

Json DeviceWorld::AddScore(const std::string& playerId, const Json& arguments, int days) {
    BoardCycle cycle = BoardCycle::At(days, DateTime::UtcNow());
    if (arguments.value("cycle", cycle.Id) != cycle.Id) throw RequestFailedError(BackendError::Conflict, "That cycle is over");
    Scores& scores = Boards[arguments.at("board").get<std::string>()][cycle.Id];
    bool isFirst = !scores.contains(playerId);
    DeviceScore& own = scores[playerId];
    double score = arguments.at("score").get<double>();
    if (isFirst || score > own.Score) {
        own.Score = score;
        own.Updated = DateTime::UtcNow();
    }
    own.PlayerName = Player(playerId).Name;
    own.Metadata = arguments.value("metadata", own.Metadata);
    return FindScores(playerId, {{"board", arguments.at("board")}, {"players", {playerId}}}, days).at("results").at(0);
}

Json DeviceWorld::FindScores(const std::string& playerId, const Json& arguments, int days) {
    std::string cycle = arguments.value("cycle", BoardCycle::At(days, DateTime::UtcNow()).Id);
    auto ordered = InOrder(Boards[arguments.at("board").get<std::string>()][cycle]);
    std::size_t offset = std::min<std::size_t>(std::max(arguments.value("offset", 0), 0), ordered.size());
    std::size_t end = offset + std::clamp(arguments.value("limit", 10), 0, 100);
    Json results = Json::array(), missing = Json::array();
    if (arguments.contains("players")) {
        for (const Json& id : arguments.at("players")) {
            auto found = std::ranges::find(ordered, id.get<std::string>(), [](const auto& score) { return score.first; });
            if (found == ordered.end()) missing.push_back(id);
            else results.push_back(Row(*found, static_cast<std::size_t>(found - ordered.begin())));
        }
        return {{"results", results}, {"missing", missing}};
    }
    if (arguments.contains("around")) {
        auto own = std::ranges::find(ordered, playerId, [](const auto& score) { return score.first; });
        if (own == ordered.end()) throw RequestFailedError(BackendError::NotFound, "The player has no score there");
        std::size_t place = static_cast<std::size_t>(own - ordered.begin()), range = std::clamp(arguments.value("around", 5), 0, 50);
        offset = place - std::min(place, range);
        end = place + range + 1;
    }
    for (std::size_t i = offset; i < std::min(end, ordered.size()); ++i) results.push_back(Row(ordered[i], i));
    return {{"offset", offset}, {"limit", end - offset}, {"total", ordered.size()}, {"results", results}};
}

Json DeviceWorld::FindCycles(const Json& arguments, int days) {
    BoardCycle current = BoardCycle::At(days, DateTime::UtcNow());
    Json past = Json::array();
    DateTime start = current.Start;
    for (int i = std::clamp(arguments.value("limit", 10), 0, 100); i > 0 && days > 0; --i) {
        BoardCycle before = BoardCycle::At(days, start - std::chrono::days(1));
        past.push_back(CycleAsJson(before));
        start = before.Start;
    }
    Json answer = {{"leaderboardId", arguments.at("board")}, {"results", past}, {"versionId", current.Id}, {"start", current.Start.ToText()}};
    if (current.End) answer["nextReset"] = current.End->ToText();
    return answer;
}

}  // namespace Orvo::EngineGameServices
