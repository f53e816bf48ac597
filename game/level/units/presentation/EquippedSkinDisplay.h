#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Entities::Level {

// Stands in a level where the player's hero or his wall is seen, and shows the one that he has on.
class EquippedSkinDisplay : public Engine::Component {
public:
    enum class Skin { Hero = 0, Wall = 1 };
    static void Describe(Engine::TypeBuilder<EquippedSkinDisplay>& type);

protected:
    void OnEnable() override;

private:
    Skin _skin = Skin::Hero;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
};

}  // namespace Entities::Level
