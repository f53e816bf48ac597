#pragma once

#include "liveops/leaderboards/LeaderboardsManager.h"

// Data about the player that others see on the leaderboard, in addition to the name and the score.
namespace Entities::Leaderboards {

class AvatarLeaderboardMetadataProvider : public ALeaderboardMetadataProvider {
public:
    static constexpr const char* AVATAR_KEY = "avatar";
    void PopulateMetadata(LeaderboardMetadata& metadata) const override;
};

// Adds the player's selected cosmetics, such as the avatar. The key of each cosmetic is the ID of its kind.
class PlayerCosmeticsLeaderboardMetadataProvider : public ALeaderboardMetadataProvider {
public:
    void PopulateMetadata(LeaderboardMetadata& metadata) const override;
};

class VipLeaderboardMetadataProvider : public ALeaderboardMetadataProvider {
public:
    static constexpr const char* VIP_KEY = "vip";
    void PopulateMetadata(LeaderboardMetadata& metadata) const override;
};

}  // namespace Entities::Leaderboards
