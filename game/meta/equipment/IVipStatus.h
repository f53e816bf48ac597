#pragma once

#include "framework/core/game/IService.h"

namespace Entities {

// Whether the player is a member of the watch's circle. Where there is no such service, nobody is.
class IVipStatus : public Orvo::Core::IService {
public:
    virtual bool IsBasicActive() const = 0;
    virtual bool IsPremiumActive() const = 0;
};

}  // namespace Entities
