#pragma once

#include <map>

#include "framework/core/time/DateTime.h"
#include "framework/saving/SaveSerializer.h"

namespace Entities::Leaderboards {

// Additional data of a leaderboard entry, such as the player's avatar. Each value is stored in the format of saves.
class LeaderboardMetadata {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardMetadata>& type);

    // Stores text under key. Unlike SetValue, doesn't convert the value to the format of saves.
    void SetText(const std::string& key, std::string text) { _metadata[key] = std::move(text); }
    std::string GetText(const std::string& key) const;
    template <class T>
    void SetValue(const std::string& key, const T& value) {
        SetText(key, Orvo::Saving::SaveSerializer::Global().Write(value));
    }
    // Returns the value as type T, or nullopt if the key is missing or the value can't be read as T. The value may be invalid, because other devices
    // write it.
    template <class T>
    std::optional<T> TryGetValue(const std::string& key) const {
        T value{};
        return TryRead(key, Engine::AnyValue::Of(value)) ? std::optional(std::move(value)) : std::nullopt;
    }
    // Returns all values as one JSON string for a backend. Parse returns empty metadata if the string can't be read.
    std::string ToText() const;
    static LeaderboardMetadata Parse(const std::string& text);
    // Copies all values of other into this object. If a key exists in both, the value of other is used and an error is logged.
    void Merge(const LeaderboardMetadata& other);
    // Returns the values whose keys don't exist in other.
    LeaderboardMetadata Without(const LeaderboardMetadata& other) const;

private:
    static constexpr std::size_t MaxTextLength = 4096;
    bool TryRead(const std::string& key, Engine::AnyValue value) const;
    std::map<std::string, std::string> _metadata;
};

// An entry as it is saved by leaderboards on the device.
struct LocalLeaderboardEntry {
    static void Describe(Engine::TypeBuilder<LocalLeaderboardEntry>& type);
    std::string PlayerName;
    std::string PlayerId;
    double Score = 0;
    LeaderboardMetadata Metadata;
};

struct LeaderboardEntry : LocalLeaderboardEntry {
    bool Ranked() const { return RankIndex >= 0; }
    int Rank() const { return RankIndex + 1; }  // from 1; 0 means no rank
    int RankIndex = -1;
};
using LeaderboardEntries = std::vector<LeaderboardEntry>;  // best first

// A cycle of a leaderboard. An empty VersionId means the time between two cycles.
struct LeaderboardVersion {
    std::string VersionId;
    Orvo::DateTime Start;
    std::optional<Orvo::DateTime> End;  // in UTC; nullopt if the cycle never ends
};

enum class LeaderboardLoadingState { Ready = 0, Loading = 1, Unavailable = 2 };

}  // namespace Entities::Leaderboards
