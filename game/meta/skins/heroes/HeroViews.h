#pragma once

#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "game/meta/skins/SkinViews.h"
#include "game/meta/skins/heroes/HeroSkins.h"

namespace Entities::Skins {

// A scrolling row of all heroes with two arrow buttons. Scrolls to a hero when it is selected.
class HeroesSimpleScrollerDisplay : public ASkinModuleController, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<HeroesSimpleScrollerDisplay>& type);
    // Selects the equipped hero if hero is null.
    void SetHighlightedHero(ABaseSkinDefinition* hero);
    Engine::Signal<ABaseSkinDefinition*> SignalHeroClicked;

    int RowCount() const override;
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnFrame() override;
    void Refresh() override { _isChanged = true; }

private:
    // Returns the index of the first hero that is completely visible.
    int FirstVisible() const;
    void BringIntoView(int index);
    void OnHeroSelected(ABaseSkinDefinition* hero) { SignalHeroClicked.Dispatch(hero); }
    void OnNext() { _scroller->JumpTo(std::min(FirstVisible() + 1, RowCount() - 1), _scrollTweenDuration); }

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Engine::Ref<Engine::Button> _prevArrow, _nextArrow;
    float _scrollTweenDuration = 0.3f;
    Engine::Ref<ABaseSkinDefinition> _highlighted;
    bool _isShown = false, _isChanged = false;
};

struct HeroDetailWindowContext {
    Engine::Ref<HeroDefinition> Hero;  // the hero whose details are shown first; if null, the equipped hero
};

// Shows all heroes and the details of one.
class HeroDetailWindowController : public Orvo::View::WindowController<HeroDetailWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<HeroDetailWindowController>& type);

protected:
    void OnCreate() override;
    Orvo::Core::Param DefaultContext() const override { return HeroDetailWindowContext(); }
    void PrepareToOpenWindow(const HeroDetailWindowContext& context) override { SetHighlightedHero(context.Hero.Get()); }

private:
    void SetHighlightedHero(ABaseSkinDefinition* hero);
    Engine::Ref<SkinPreviewSelectorController> _heroes;
    Engine::Ref<HeroesSimpleScrollerDisplay> _heroesScroller;
};

}  // namespace Entities::Skins
