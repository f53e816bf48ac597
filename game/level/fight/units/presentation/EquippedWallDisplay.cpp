/*
 * Each time the component is enabled, it takes the wall visuals from the equipped skins service
 * and applies them to its switcher bundle.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "game/level/fight/units/IEquippedSkins.h"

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

void EquippedWallDisplay::OnEnable() {
    // Without the service, the visual stays as it is. The skins are read here only, not while the
    // component stays enabled.
    if (auto* skins = Orvo::Core::AGame::Service<IEquippedSkins>()) _visual.ApplyPresets(skins->WallVisuals());
}

void EquippedWallDisplay::Describe(Engine::TypeBuilder<EquippedWallDisplay>& type) { type.Field<&EquippedWallDisplay::_visual>(); }

}  // namespace Entities::Level
