#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/level/fight/units/HeroOnPaper.h"

namespace Entities::Skins {

// Shows the maximum health of the player's hero with all current modifiers.
class PlayerMaxHealthDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayerMaxHealthDisplay>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void Refresh();
    Orvo::View::TextRef _hpDisplay;
    std::optional<Level::HeroOnPaper> _hero;  // exists while the display is visible
};

}  // namespace Entities::Skins
