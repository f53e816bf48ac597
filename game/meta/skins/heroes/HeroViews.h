#pragma once

#include "game/meta/skins/SkinViews.h"
#include "game/meta/skins/heroes/HeroSkins.h"

namespace Entities::Skins {

struct HeroDetailWindowContext {
    Engine::Ref<HeroDefinition> Hero;  // the hero whose details are shown first; if null, a hero with a badge, or the equipped one
};

}  // namespace Entities::Skins
