#include "liveops/leaderboards/LeaderboardEntry.h"

#include "engine/Log.h"
#include "engine/types/Type.h"

namespace Entities::Leaderboards {

void LeaderboardMetadata::Read(const std::string& text, Engine::AnyValue value) {
    try {
        Orvo::Saving::SaveSerializer::Global().Populate(text, value);
    } catch (const std::exception& error) {
        Engine::Log::Warning(fmt::format("What a leaderboard tells of a player can't be read: {}", error.what()));
    }
}

void LeaderboardMetadata::Describe(Engine::TypeBuilder<LeaderboardMetadata>& type) { type.Saved("metadata", &LeaderboardMetadata::_metadata); }
void LocalLeaderboardEntry::Describe(Engine::TypeBuilder<LocalLeaderboardEntry>& type) {
    type.Saved("playerName", &LocalLeaderboardEntry::PlayerName);
    type.Saved("playerId", &LocalLeaderboardEntry::PlayerId);
    type.Saved("score", &LocalLeaderboardEntry::Score);
    type.Saved("metadata", &LocalLeaderboardEntry::Metadata);
}

}  // namespace Entities::Leaderboards
