#pragma once

// How the player does beside others.
namespace Entities::Social {

class ISocialStatsProvider {
public:
    virtual ~ISocialStatsProvider() = default;
    // From 0 to 1: the part of them who haven't held this stage so well.
    virtual float GetBetterThanPercentageOfPlayersForWorld(int worldIndex) = 0;
};

// Asks nobody: the further a stage, the fewer have come there. So what it says is for who makes the game, and no player sees it.
class FakeSocialStatsProvider : public ISocialStatsProvider {
public:
    float GetBetterThanPercentageOfPlayersForWorld(int worldIndex) override;
};

}  // namespace Entities::Social
