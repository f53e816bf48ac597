#include "game/level/fight/units/presentation/EquippedWallDisplay.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/level/fight/units/IEquippedSkins.h"

namespace Entities::Level {

void EquippedWallDisplay::OnEnable() {
    if (auto* skins = Orvo::Core::AGame::Service<IEquippedSkins>()) _visual.ApplyPresets(skins->WallVisuals());
}

void EquippedWallDisplay::Describe(Engine::TypeBuilder<EquippedWallDisplay>& type) { type.Field<&EquippedWallDisplay::_visual>(); }
static const Engine::Described<EquippedWallDisplay> described;

}  // namespace Entities::Level
