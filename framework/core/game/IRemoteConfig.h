#pragma once

#include <optional>
#include <string>

#include "framework/core/game/IService.h"

namespace Orvo::Core {

// Values that the makers of the game change from afar.
class IRemoteConfig : public IService {
public:
    // The last one that arrived; nothing for what nobody has set.
    virtual std::optional<std::string> GetValue(const std::string& key) const = 0;
};

}  // namespace Orvo::Core
