#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/level/fight/units/HeroOnPaper.h"

namespace Entities::Skins {

// How much the player's hero stands, with all bonuses that count now.
class PlayerMaxHealthDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayerMaxHealthDisplay>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void Refresh();
    Orvo::View::TextRef _hpDisplay;
    std::optional<Level::HeroOnPaper> _hero;  // while it is visible
};

}  // namespace Entities::Skins
