#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Entities::Level {

// Shows the equipped skin of the wall in a level.
class EquippedWallDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<EquippedWallDisplay>& type);

protected:
    void OnEnable() override;

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
};

}  // namespace Entities::Level
