#include "game/meta/skins/heroes/HeroViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"

namespace Entities::Skins {

// HeroesSimpleScrollerDisplay

void HeroesSimpleScrollerDisplay::OnCreate() {
    ASkinModuleController::OnCreate();
    if (_prevArrow) _prevArrow->Clicked.AddListener({this, [this] { _scroller->JumpTo(std::max(FirstVisible() - 1, 0), _scrollTweenDuration); }});
    if (_nextArrow) _nextArrow->Clicked.AddListener({this, &HeroesSimpleScrollerDisplay::OnNext});
}

void HeroesSimpleScrollerDisplay::OnShow() {
    _isShown = false;
    ASkinModuleController::OnShow();
}

void HeroesSimpleScrollerDisplay::SetHighlightedHero(ABaseSkinDefinition* hero) {
    _highlighted = hero ? hero : Module() ? Module()->EquippedSkin() : nullptr;
    if (_highlighted) _highlighted->SetNew(false);
    Refresh();
}

int HeroesSimpleScrollerDisplay::RowCount() const { return Module() ? static_cast<int>(Module()->AvailableSkins().size()) : 0; }

void HeroesSimpleScrollerDisplay::ShowRow(int index, Engine::StageObject& row) {
    auto* entry = row.GetComponent<SkinSelectorEntryView>();
    if (!entry) return;
    ABaseSkinDefinition* hero = Module()->AvailableSkins()[index].Get();
    entry->DisplaySkin(hero);
    entry->SetSelected(hero == _highlighted);
    entry->SkinSelectedSignal.AddListener({this, &HeroesSimpleScrollerDisplay::OnHeroSelected});
}

// Updates the cards one frame later, because they are views, which can't be created while others are being shown.
void HeroesSimpleScrollerDisplay::OnFrame() {
    if (!_scroller) return;
    if (std::exchange(_isChanged, false)) {
        if (std::exchange(_isShown, true)) _scroller->RefreshRows();
        else _scroller->SetSource(this);
        const auto& heroes = Module()->AvailableSkins();
        auto found = std::ranges::find(heroes, _highlighted);
        if (found != heroes.end()) BringIntoView(static_cast<int>(found - heroes.begin()));
    }
    if (_prevArrow) _prevArrow->SetInteractable(_scroller->Offset() > 1);
    if (_nextArrow) _nextArrow->SetInteractable(_scroller->Offset() + _scroller->ViewSize() < _scroller->ContentSize() - 1);
}

int HeroesSimpleScrollerDisplay::FirstVisible() const {
    int index = 0;
    while (index + 1 < RowCount() && _scroller->RowStart(index) < _scroller->Offset() - 1) ++index;
    return index;
}

void HeroesSimpleScrollerDisplay::BringIntoView(int index) {
    int first = index;
    if (_scroller->RowStart(index) >= _scroller->Offset()) {
        if (_scroller->RowEnd(index) <= _scroller->Offset() + _scroller->ViewSize()) return;
        while (first > 0 && _scroller->RowEnd(index) - _scroller->RowStart(first - 1) <= _scroller->ViewSize()) --first;
    }
    _scroller->JumpTo(first, _scrollTweenDuration);
}

// HeroDetailWindowController

void HeroDetailWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_heroesScroller) _heroesScroller->SignalHeroClicked.AddListener({this, &HeroDetailWindowController::SetHighlightedHero});
}

void HeroDetailWindowController::SetHighlightedHero(ABaseSkinDefinition* hero) {
    if (_heroes) _heroes->SelectSkin(hero);
    if (_heroesScroller) _heroesScroller->SetHighlightedHero(hero);
}

void HeroesSimpleScrollerDisplay::Describe(Engine::TypeBuilder<HeroesSimpleScrollerDisplay>& type) {
    type.Base<ASkinModuleController>();
    type.Field<&HeroesSimpleScrollerDisplay::_scroller>().Needed();
    type.Fields<&HeroesSimpleScrollerDisplay::_prevArrow, &HeroesSimpleScrollerDisplay::_nextArrow>();
    type.Field<&HeroesSimpleScrollerDisplay::_scrollTweenDuration>().AtLeast(0);
}
void HeroDetailWindowController::Describe(Engine::TypeBuilder<HeroDetailWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Fields<&HeroDetailWindowController::_heroes, &HeroDetailWindowController::_heroesScroller>();
}

}  // namespace Entities::Skins
