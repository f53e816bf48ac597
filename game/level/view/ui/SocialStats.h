#pragma once

#include <optional>

#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"

// Compares the player with other players.
namespace Entities::Social {

class ISocialStatsProvider : public Orvo::Core::IService {
public:
    // Returns the fraction of other players (0 to 1) that the player has overtaken by clearing this stage. Returns nullopt if it is unknown.
    virtual Engine::Task<std::optional<float>> GetBetterThanPercentageOfPlayersForWorld(int worldIndex) = 0;
};

}  // namespace Entities::Social
