#pragma once

#include <cstdint>
#include <optional>

#include "framework/core/game/IService.h"

namespace Orvo::Analytics {

// Knows how much time the player has spent with the game in front of him.
class IEngagementTimeTracker : public Core::IService {
public:
    // In whole seconds; none where his time isn't counted.
    virtual std::optional<std::int64_t> TotalUserEngagement() const = 0;
};

}  // namespace Orvo::Analytics
