#pragma once

#include "framework/core/game/AServiceManager.h"
#include "game/level/fight/units/IEquippedSkins.h"

namespace Entities::Skins {

class SkinManager;

// Provides levels with the player's equipped hero and wall.
class EquippedSkins : public Orvo::Core::AServiceManager<Level::IEquippedSkins>, public Level::IEquippedSkins {
public:
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> HeroVisuals() const override;
    std::vector<const Orvo::VisualPresets::VisualPresetBundle*> WallVisuals() const override;
    std::vector<Level::AActiveAbilityDefinition*> ActiveAbilities() const override;
    Engine::DataSheet* Hero() const override;

protected:
    void OnLoaded() override;

private:
    void OnSkinManager(SkinManager& skins);
    void OnSkinChanged();
    Engine::Ref<Engine::DataSheet> _hero;  // the hero that was reported by the last HeroChangedSignal
};

}  // namespace Entities::Skins
