/*
 * Finds the tower named by the constraint of a bonus, switches the tower display on or off
 * accordingly, and applies that tower's visuals.
 */
#include "game/level/view/ui/TowerOfBonus.h"

#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "game/level/fight/attributes/ModifierConstraints.h"

namespace Entities::Level {

void TowerOfBonus::ShowTowerOf(const Orvo::Modifiers::ILevelableModifierTemplate& bonus) const {
    auto* constraint = Engine::As<const ITowerModifierConstraint>(bonus.Constraint().get());
    const ATowerDefinition* tower = constraint ? constraint->TowerDefinition() : nullptr;
    if (_toggleTowerDisplayActive) _toggleTowerDisplayActive->SetState(tower);
    // Shows the visuals of tier 0, since the constraint names a definition and not a tower
    // instance with a tier.
    if (tower && _towerDisplay) _towerDisplay->ApplyPresets(tower->GetVisuals(0));
}

}  // namespace Entities::Level
