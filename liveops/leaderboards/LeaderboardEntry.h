#pragma once

#include <map>

#include "framework/saving/SaveSerializer.h"

namespace Entities::Leaderboards {

// What is told of a player beside his score, such as his picture. Each value stands there as a save would have it.
class LeaderboardMetadata {
public:
    static constexpr const char* AVATAR = "avatar";
    static void Describe(Engine::TypeBuilder<LeaderboardMetadata>& type);

    template <class T>
    void SetValue(const std::string& key, const T& value) {
        _metadata[key] = Orvo::Saving::SaveSerializer::Global().Write(value);
    }
    // A new value where there is none that can be read.
    template <class T>
    T GetValue(const std::string& key) const {
        T value{};
        if (auto found = _metadata.find(key); found != _metadata.end()) Read(found->second, Engine::AnyValue::Of(value));
        return value;
    }

private:
    static void Read(const std::string& text, Engine::AnyValue value);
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
    int Rank = 0;  // from 1; 0 for whoever has no score yet
    bool IsPlayer = false;
};
using LeaderboardEntries = std::vector<LeaderboardEntry>;  // best first

}  // namespace Entities::Leaderboards
