#pragma once

#include "liveops/leaderboards/LeaderboardsManager.h"

// What others see of the player beside his score.
namespace Entities::Leaderboards {

class AvatarLeaderboardMetadataProvider : public ALeaderboardMetadataProvider {
public:
    static constexpr const char* AVATAR_KEY = "avatar";
    void PopulateMetadata(LeaderboardMetadata& metadata) const override;
};

// The pictures that he shows, each under the name of its kind.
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
