#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IService.h"

namespace Entities {

// A service that returns which VIP memberships the player has. If the service doesn't exist, the player has no membership.
class IVipStatus : public Orvo::Core::IService {
public:
    virtual bool IsBasicActive() const = 0;
    virtual bool IsPremiumActive() const = 0;

    // Sent when anything about the memberships may have changed.
    Orvo::Utils::SafeSignal<> VipChanged;
};

}  // namespace Entities
