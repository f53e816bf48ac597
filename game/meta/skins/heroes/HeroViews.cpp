#include "game/meta/skins/heroes/HeroViews.h"

#include "engine/types/Type.h"

namespace Entities::Skins {

void HeroDetailWindowController::PrepareToOpenWindow(const HeroDetailWindowContext& context) {
    if (_heroes) _heroes->SelectSkin(context.Hero.Get());
}

void HeroDetailWindowController::Describe(Engine::TypeBuilder<HeroDetailWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field("heroes", &HeroDetailWindowController::_heroes);
}
static const Engine::Described<HeroDetailWindowController> window;

}  // namespace Entities::Skins
