/*
 * Wires a scrolling row of hero cards to the detail view of a window. A click on a card travels
 * from the scroller to SelectSkin of the detail controller, whose SkinSelectedSignal comes back to
 * SetHighlightedHero, so the detail controller decides what is highlighted. The highlight itself
 * only sets a flag. OnFrame picks it up, updates the rows and scrolls to the hero.
 */
#include "game/meta/skins/heroes/HeroViews.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "framework/ui/window/WindowController.h"

namespace Entities::Skins {

// A scrolling row of all heroes with two arrow buttons. Scrolls to a hero when it is selected.
class HeroesSimpleScrollerDisplay : public ASkinModuleController, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<HeroesSimpleScrollerDisplay>& type) {
        type.Base<ASkinModuleController>();
        type.Field<&HeroesSimpleScrollerDisplay::_scroller>().Needed();
        // Unlike the scroller, the arrows aren't marked as needed, so their uses are guarded by
        // null checks.
        type.Fields<&HeroesSimpleScrollerDisplay::_prevArrow, &HeroesSimpleScrollerDisplay::_nextArrow>();
        type.Field<&HeroesSimpleScrollerDisplay::_scrollTweenDuration>().AtLeast(0);
    }
    // Selects the equipped hero if hero is null.
    void SetHighlightedHero(ABaseSkinDefinition* hero) {
        // The result is still null if there is no module to ask for the equipped hero. Then no
        // card is highlighted.
        _highlightedHero = hero ? hero : Module() ? Module()->EquippedSkin() : nullptr;
        if (_highlightedHero) _highlightedHero->SetNew(false);
        Refresh();
    }
    Engine::Signal<ABaseSkinDefinition*> SignalHeroClicked;

    int RowCount() const override { return Module() ? static_cast<int>(Module()->AvailableSkins().size()) : 0; }
    // Uses Module() and the index unchecked. It relies on RowCount, which is 0 without a module,
    // as the limit for index.
    void ShowRow(int index, Engine::StageObject& row) override {
        auto* entry = row.GetComponent<SkinSelectorEntryView>();
        if (!entry) return;
        ABaseSkinDefinition* hero = Module()->AvailableSkins()[index].Get();
        entry->DisplaySkin(hero);
        entry->SetSelected(hero == _highlightedHero);
        entry->SkinSelectedSignal.AddListener({this, &HeroesSimpleScrollerDisplay::OnHeroSelected});
    }

protected:
    void OnCreate() override {
        ASkinModuleController::OnCreate();
        // Without the lower limit, a click at the first hero would ask for row -1.
        if (_prevArrow) _prevArrow->Clicked.AddListener({this, [this] { _scroller->JumpTo(std::max(FirstVisible() - 1, 0), _scrollTweenDuration); }});
        if (_nextArrow) _nextArrow->Clicked.AddListener({this, &HeroesSimpleScrollerDisplay::OnNext});
    }
    void OnShow() override {
        // Makes the first update after showing set the source again instead of refreshing rows. It
        // is reset before the base class runs, so that it is already false if showing triggers a
        // refresh.
        _isShown = false;
        ASkinModuleController::OnShow();
    }
    // Updates the cards one frame later, because they are views, which can't be created while others are being shown.
    void OnFrame() override {
        if (!_scroller) return;
        // Reads and clears the flag in one step, so several calls of Refresh within a frame cost
        // one update.
        if (std::exchange(_isChanged, false)) {
            if (std::exchange(_isShown, true)) _scroller->RefreshRows();
            else _scroller->SetSource(this);
            const auto& heroes = Module()->AvailableSkins();
            auto found = std::ranges::find(heroes, _highlightedHero);
            // A hero that isn't in the list leaves the scroll position as it is.
            if (found != heroes.end()) BringIntoView(static_cast<int>(found - heroes.begin()));
        }
        // The margin of 1 treats a position almost at an edge as being at the edge. With a content
        // size of 1000, a view of 300 and an offset of 699.5, the next arrow is off, because 999.5
        // is not below 999.
        if (_prevArrow) _prevArrow->SetInteractable(_scroller->Offset() > 1);
        if (_nextArrow) _nextArrow->SetInteractable(_scroller->Offset() + _scroller->ViewSize() < _scroller->ContentSize() - 1);
    }
    void Refresh() override { _isChanged = true; }

private:
    // Returns the index of the first hero that is completely visible.
    int FirstVisible() const {
        // Skips rows that start before the offset, with a tolerance of 1. With rows of 100 and an
        // offset of 150, rows 0 and 1 are skipped and the result is 2. The search stops at the
        // last row, and an empty list gives 0.
        int index = 0;
        while (index + 1 < RowCount() && _scroller->RowStart(index) < _scroller->Offset() - 1) ++index;
        return index;
    }
    // Scrolls as little as whole rows allow. A row that starts before the view becomes the first
    // one, and a row that is completely visible causes no movement. For a row beyond the end,
    // first moves back while the rows from it to index still fit. With rows of 100, a view of 250
    // and index 4, rows 3 and 4 take 200 and fit, but row 2 would make it 300, so the list jumps
    // to row 3.
    void BringIntoView(int index) {
        int first = index;
        if (_scroller->RowStart(index) >= _scroller->Offset()) {
            if (_scroller->RowEnd(index) <= _scroller->Offset() + _scroller->ViewSize()) return;
            while (first > 0 && _scroller->RowEnd(index) - _scroller->RowStart(first - 1) <= _scroller->ViewSize()) --first;
        }
        _scroller->JumpTo(first, _scrollTweenDuration);
    }
    void OnHeroSelected(ABaseSkinDefinition* hero) { SignalHeroClicked.Dispatch(hero); }
    void OnNext() { _scroller->JumpTo(std::min(FirstVisible() + 1, RowCount() - 1), _scrollTweenDuration); }

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Engine::Ref<Engine::Button> _prevArrow, _nextArrow;
    float _scrollTweenDuration = 0.3f;
    Engine::Ref<ABaseSkinDefinition> _highlightedHero;
    bool _isShown = false, _isChanged = false;
};

// Shows all heroes and the details of one.
class HeroDetailWindowController : public Orvo::View::WindowController<HeroDetailWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<HeroDetailWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Fields<&HeroDetailWindowController::_heroes, &HeroDetailWindowController::_heroesScroller>();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        if (!_heroes || !_heroesScroller) return;
        // These two connections form the round trip of a selection. With either view missing,
        // neither is made.
        _heroesScroller->SignalHeroClicked.AddListener({_heroes.Get(), &SkinPreviewSelectorController::SelectSkin});
        _heroes->SkinSelectedSignal.AddListener({_heroesScroller.Get(), &HeroesSimpleScrollerDisplay::SetHighlightedHero});
    }
    Orvo::Core::Param DefaultContext() const override { return HeroDetailWindowContext(); }
    void PrepareToOpenWindow(const HeroDetailWindowContext& context) override {
        if (_heroes) _heroes->SelectSkin(context.Hero.Get());
    }

private:
    Engine::Ref<SkinPreviewSelectorController> _heroes;
    Engine::Ref<HeroesSimpleScrollerDisplay> _heroesScroller;
};

}  // namespace Entities::Skins
