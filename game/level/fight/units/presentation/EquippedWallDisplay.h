#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Entities::Level {

// Stands in a level where the wall does, and shows the one that the player has chosen.
class EquippedWallDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EquippedWallDisplay>& type);

protected:
    void OnEnable() override;

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
};

}  // namespace Entities::Level
