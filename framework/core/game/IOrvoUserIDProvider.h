#pragma once

#include <string>

#include "framework/core/game/IService.h"

namespace Orvo::UserIdentification {

// Provides the ID of the player's account. Registered as a service as soon as the ID is known.
class IOrvoUserIDProvider : public Core::IService {
public:
    virtual std::string GetOrvoUserID() const = 0;
};

}  // namespace Orvo::UserIdentification
