#pragma once

#include "game/meta/skins/SkinViews.h"
#include "game/meta/skins/heroes/HeroSkins.h"

namespace Entities::Skins {

struct HeroDetailWindowContext {
    Engine::Ref<HeroDefinition> Hero;  // none for the one that the player wears
};

// All heroes, with one of them in full.
class HeroDetailWindowController : public Orvo::View::WindowController<HeroDetailWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<HeroDetailWindowController>& type);

protected:
    Orvo::Core::Param DefaultContext() const override { return HeroDetailWindowContext(); }
    void PrepareToOpenWindow(const HeroDetailWindowContext& context) override;

private:
    Engine::Ref<SkinPreviewSelectorController> _heroes;
};

}  // namespace Entities::Skins
