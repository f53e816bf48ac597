#pragma once

#include <string>
#include <vector>

#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Utils {

// Met for the players in a list. Not met until the player's ID is known.
class PlayerIdRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<PlayerIdRequirement>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    std::vector<std::string> _playerIds;
};

}  // namespace Entities::Utils
