#pragma once

#include "engine/objects/DataSheet.h"

namespace Entities::Level {

// How often a fallen hero may rise again in a run, and with how much of his health.
class ReviveConfig : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<ReviveConfig>& type);

    int MaxRevivesCount = 1;  // no limit below 0
    float ReviveHealthFraction = 1;
    std::string ReviveAdPlacement;  // none where it is empty
};

// The run fails when the window gives none.
struct ReviveWindowResult {
    bool Revive = false;
};

}  // namespace Entities::Level
