#pragma once

#include <string>
#include <vector>

#include "framework/stats/unlockables/ARequirement.h"

namespace Entities::Utils {

// For the players of a list, once the game knows who plays.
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
