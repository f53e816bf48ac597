#pragma once

#include <optional>

#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"

// How the player does beside others.
namespace Entities::Social {

class ISocialStatsProvider : public Orvo::Core::IService {
public:
    // From 0 to 1: the part of them whom he has left behind by now, when he has held this stage. None where nobody knows.
    virtual Engine::Task<std::optional<float>> GetBetterThanPercentageOfPlayersForWorld(int worldIndex) = 0;
};

}  // namespace Entities::Social
