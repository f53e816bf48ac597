#pragma once

#include <cstdint>
#include <optional>

#include "framework/core/game/IService.h"

namespace Orvo::Analytics {

// Provides the total time that the player has spent in the game, without time in the background.
class IEngagementTimeTracker : public Core::IService {
public:
    // Returns the total time in whole seconds, or null if the time isn't tracked.
    virtual std::optional<std::int64_t> TotalUserEngagement() const = 0;
};

}  // namespace Orvo::Analytics
