#pragma once

#include "engine/objects/DataSheet.h"

namespace Entities::Level {

// Defines how many times the hero can be revived in a run, and with which fraction of the maximum health.
class ReviveConfig : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<ReviveConfig>& type);

    int MaxRevivesCount = 1;  // unlimited if below 0
    float ReviveHealthFraction = 1;
    std::string ReviveAdPlacement;  // the hero can't be revived if it is empty
};

// The player's answer in the window that offers a revive. If the window closes without an answer, the run is lost.
struct ReviveWindowResult {
    bool Revive = false;
};

}  // namespace Entities::Level
