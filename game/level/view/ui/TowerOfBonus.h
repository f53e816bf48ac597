#pragma once

#include "engine/objects/Ref.h"
#include "framework/stats/Fwd.h"

namespace Entities::Level {

// Shows the tower that a bonus is limited to. Base of components that show bonuses.
class TowerOfBonus {
protected:
    void ShowTowerOf(const Orvo::Modifiers::ILevelableModifierTemplate& bonus) const;
    static void DescribeTower(auto& type) { type.template Fields<&TowerOfBonus::_towerDisplay, &TowerOfBonus::_toggleTowerDisplayActive>(); }

private:
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _towerDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleTowerDisplayActive;  // off if the bonus isn't limited to one tower
};

}  // namespace Entities::Level
