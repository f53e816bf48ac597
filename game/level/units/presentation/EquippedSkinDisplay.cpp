/*
 * Each time it is enabled, gives its visual the presets of the hero or of the wall from the
 * IEquippedSkins service, and leaves the visual as it is when there is no such service.
 */
#include "game/level/units/presentation/EquippedSkinDisplay.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "game/level/units/IEquippedSkins.h"

namespace Entities::Level {

void EquippedSkinDisplay::OnEnable() {
    auto* skins = Orvo::Core::AGame::Service<IEquippedSkins>();
    if (skins) _visual.ApplyPresets(_skin == Skin::Hero ? skins->HeroVisuals() : skins->WallVisuals());
}

void EquippedSkinDisplay::Describe(Engine::TypeBuilder<EquippedSkinDisplay>& type) {
    type.Field("skin", &EquippedSkinDisplay::_skin);
    type.Field("visual", &EquippedSkinDisplay::_visual);
}
static const Engine::Described<EquippedSkinDisplay> described;

}  // namespace Entities::Level
