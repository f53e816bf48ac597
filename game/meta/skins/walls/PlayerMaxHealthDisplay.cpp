#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/level/fight/units/HeroOnPaper.h"

namespace Entities::Skins {

using Orvo::Core::AGame;
using Orvo::Modifiers::ModifierManager;

// Shows the maximum health of the player's hero with all current modifiers.
class PlayerMaxHealthDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayerMaxHealthDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&PlayerMaxHealthDisplay::_hpDisplay>();
    }

protected:
    void OnShow() override {
        _hero.emplace();
        if (auto* manager = AGame::Service<ModifierManager>()) manager->AddReceiver(*_hero);
        _hero->MaxHealth().ValueChanged().AddEOFListener({this, &PlayerMaxHealthDisplay::Refresh});
        Refresh();
    }
    void OnHide() override {
        if (auto* manager = AGame::Service<ModifierManager>(); manager && _hero) manager->RemoveReceiver(*_hero);
        _hero.reset();
    }

private:
    // Rounds down as the health bar in a battle does, so that both show the same number.
    void Refresh() {
        if (_hero) Orvo::View::SetNumber(_hpDisplay, static_cast<long>(std::floor(_hero->MaxHealth().CurrentValue())));
    }
    Orvo::View::TextRef _hpDisplay;
    std::optional<Level::HeroOnPaper> _hero;  // exists while the display is visible
};

}  // namespace Entities::Skins
