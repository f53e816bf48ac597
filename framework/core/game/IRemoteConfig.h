#pragma once

#include <optional>
#include <string>

#include "framework/core/game/IService.h"

namespace Orvo::Core {

// Provides configuration values that can be changed on the server.
class IRemoteConfig : public IService {
public:
    // Returns the last received value, or nullopt if none is set.
    virtual std::optional<std::string> GetValue(const std::string& key) const = 0;
};

}  // namespace Orvo::Core
