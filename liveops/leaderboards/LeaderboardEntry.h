#pragma once

#include <map>

#include "framework/core/time/DateTime.h"
#include "framework/saving/SaveSerializer.h"

namespace Entities::Leaderboards {

// What is told of a player beside his score, such as his picture. Each value stands there as a save would have it.
class LeaderboardMetadata {
public:
    static void Describe(Engine::TypeBuilder<LeaderboardMetadata>& type);

    // As it is.
    void SetText(const std::string& key, std::string text) { _metadata[key] = std::move(text); }
    std::string GetText(const std::string& key) const;
    template <class T>
    void SetValue(const std::string& key, const T& value) {
        SetText(key, Orvo::Saving::SaveSerializer::Global().Write(value));
    }
    // None where there is none, or none that can be read as a T: others have written it.
    template <class T>
    std::optional<T> TryGetValue(const std::string& key) const {
        T value{};
        return TryRead(key, Engine::AnyValue::Of(value)) ? std::optional(std::move(value)) : std::nullopt;
    }
    // The JSON text of all, as a backend keeps it. One that can't be read is empty.
    std::string ToText() const;
    static LeaderboardMetadata Parse(const std::string& text);
    // Its own values give way to the other's, with a word in the log.
    void Merge(const LeaderboardMetadata& other);
    // What the other doesn't tell as well.
    LeaderboardMetadata Without(const LeaderboardMetadata& other) const;

private:
    static constexpr std::size_t MaxTextLength = 4096;
    bool TryRead(const std::string& key, Engine::AnyValue value) const;
    std::map<std::string, std::string> _metadata;
};

// As it is saved where a leaderboard is kept on the device.
struct LocalLeaderboardEntry {
    static void Describe(Engine::TypeBuilder<LocalLeaderboardEntry>& type);
    std::string PlayerName;
    std::string PlayerId;
    double Score = 0;
    LeaderboardMetadata Metadata;
};

struct LeaderboardEntry : LocalLeaderboardEntry {
    bool Ranked() const { return RankIndex >= 0; }
    int Rank() const { return RankIndex + 1; }  // from 1; 0 for none
    int RankIndex = -1;
};
using LeaderboardEntries = std::vector<LeaderboardEntry>;  // best first

// One cycle. Without an ID it is the time between two cycles.
struct LeaderboardVersion {
    std::string VersionId;
    Orvo::DateTime Start;
    std::optional<Orvo::DateTime> End;  // in UTC; none for one that lasts for ever
};

enum class LeaderboardLoadingState { Ready = 0, Loading = 1, Unavailable = 2 };

}  // namespace Entities::Leaderboards
