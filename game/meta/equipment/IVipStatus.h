#pragma once

#include "framework/core/game/IService.h"

namespace Entities {

// Returns which VIP memberships the player has. If this service doesn't exist, the player has none.
class IVipStatus : public Orvo::Core::IService {
public:
    virtual bool IsBasicActive() const = 0;
    virtual bool IsPremiumActive() const = 0;
};

}  // namespace Entities
