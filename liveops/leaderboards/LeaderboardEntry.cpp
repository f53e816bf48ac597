/*
 * Keeps the additional data of an entry as a map from key to serialized text, and registers the
 * saved fields of the metadata and of a local entry. Typed reads go through TryRead, which takes
 * the text from GetText and lets the save serializer fill the caller's variable. ToText and Parse
 * convert the whole map with the same serializer. When reading throws a standard exception, it is
 * logged and becomes false or empty metadata.
 */
#include "liveops/leaderboards/LeaderboardEntry.h"

#include "engine/Log.h"
#include "engine/types/Type.h"

namespace Entities::Leaderboards {

std::string LeaderboardMetadata::GetText(const std::string& key) const {
    auto found = _metadata.find(key);
    // Text longer than 4096 bytes counts as missing, so a caller can't tell it from an absent key
    // or an empty value.
    return found == _metadata.end() || found->second.size() > MaxTextLength ? "" : found->second;
}

bool LeaderboardMetadata::TryRead(const std::string& key, Engine::AnyValue value) const {
    std::string text = GetText(key);
    if (text.empty()) return false;
    try {
        Orvo::Saving::SaveSerializer::Global().Populate(text, value);
        return true;
    } catch (const std::exception& error) {
        Engine::Log::Warning(fmt::format("Failed to read a value from the metadata of a leaderboard entry: {}", error.what()));
        return false;
    }
}

std::string LeaderboardMetadata::ToText() const { return Orvo::Saving::SaveSerializer::Global().Write(*this); }

LeaderboardMetadata LeaderboardMetadata::Parse(const std::string& text) {
    LeaderboardMetadata metadata;
    try {
        Orvo::Saving::SaveSerializer::Global().Populate(text, metadata);
        return metadata;
    } catch (const std::exception& error) {
        Engine::Log::Warning(fmt::format("Failed to deserialize metadata: {}", error.what()));
        // Doesn't return metadata here, in case Populate filled part of it before it threw.
        return {};
    }
}

void LeaderboardMetadata::Merge(const LeaderboardMetadata& other) {
    for (const auto& [key, text] : other._metadata) {
        if (_metadata.contains(key))
            Engine::Log::Error(fmt::format("[LeaderboardMetadata] Merge key collision on '{}' - overwriting existing value.", key));
        _metadata[key] = text;
    }
}

LeaderboardMetadata LeaderboardMetadata::Without(const LeaderboardMetadata& other) const {
    LeaderboardMetadata remaining = *this;
    // Compares keys only: {a: 1, b: 2} without {a: 9} leaves {b: 2}.
    std::erase_if(remaining._metadata, [&](const auto& value) { return other._metadata.contains(value.first); });
    return remaining;
}

void LeaderboardMetadata::Describe(Engine::TypeBuilder<LeaderboardMetadata>& type) { type.Saved<&LeaderboardMetadata::_metadata>(); }
void LocalLeaderboardEntry::Describe(Engine::TypeBuilder<LocalLeaderboardEntry>& type) {
    type.Saved<&LocalLeaderboardEntry::PlayerName, &LocalLeaderboardEntry::PlayerId>();
    type.Saved<&LocalLeaderboardEntry::Score>().AtLeast(0);
    type.Saved<&LocalLeaderboardEntry::Metadata>();
}

}  // namespace Entities::Leaderboards
