#pragma once

#include <string>

#include "framework/core/game/IService.h"

namespace Orvo::UserIdentification {

// Knows under which ID the player goes. A service from the moment that it does.
class IOrvoUserIDProvider : public Core::IService {
public:
    virtual std::string GetOrvoUserID() const = 0;
};

}  // namespace Orvo::UserIdentification
