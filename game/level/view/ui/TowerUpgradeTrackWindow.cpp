/*
 * Lists the loadout levels of a tower in a scrolling track and sells the next one. The track
 * window hands its tower to the scroller, which turns the upgrade track into rows and fills
 * recycled cells with them. A click on a cell opens the step window for that level, and the
 * purchase is made there through the loadout service. The way back is a signal of that service:
 * the scroller notes the new level, rebuilds its rows, moves the bar and plays the cell's
 * animation, or puts the last two off until it is visible.
 */
#include "game/level/view/ui/TowerUpgradeTrackWindow.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/common/Messages.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/progression/TowerLevelOverrides.h"
#include "game/level/fight/towers/progression/TowerUpgradeTrack.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "game/level/view/ui/TowerInfo.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// The price is that of the tower's next level, so callers must first make sure that they are
// dealing with this level. A missing service counts as not being able to pay.
static bool HasCurrencyForNextUpgrade(const ATowerDefinition& tower) {
    auto* loadout = AGame::Service<ILoadout>();
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    return loadout && currencies && currencies->HasEnoughCurrencyTotal(loadout->GetNextUpgradePrices(tower));
}

static bool HasMaterialForNextUpgrade(const ATowerDefinition& tower) {
    auto* loadout = AGame::Service<ILoadout>();
    return loadout && loadout->HasEnoughMaterialForNextUpgrade(tower);
}

// Depends only on the order of levels, not on what the player can pay. At current level 4, levels
// up to 4 are Unlocked, 5 is Purchasable and 6 is Locked. The highest level of the tower isn't
// checked here.
TowerUpgradeStepState TowerUpgradeStepDisplay::GetState(const ATowerDefinition& tower, int level) {
    int current = tower.CurrentLoadoutLevel();
    if (level <= current) return TowerUpgradeStepState::Unlocked;
    return level == current + 1 ? TowerUpgradeStepState::Purchasable : TowerUpgradeStepState::Locked;
}

bool TowerUpgradeStepDisplay::CanPurchase(const ATowerDefinition& tower, int level) {
    // The state must be part of the test, because the two helpers know nothing of the level.
    // Without it, every cell would light up as soon as the next level can be paid for.
    return GetState(tower, level) == TowerUpgradeStepState::Purchasable && HasCurrencyForNextUpgrade(tower) && HasMaterialForNextUpgrade(tower);
}

void TowerUpgradeStepDisplay::SetData(const ATowerDefinition& tower, int level, const TowerUpgradeStepPreset* step) {
    _level = level;
    SetNumber(_levelText, level);
    // The step is null if the track has no preset for the level. The number, the state and the
    // toggle don't depend on it and are set in either case.
    if (step) {
        Orvo::VisualPresets::VisualPresetDefinedBundle visual = step->GetVisualFor(tower, level);
        _visual.ApplyPresets(&visual);
        if (_bonusBehaviour) _bonusBehaviour->ApplyState(step->Bonus);
    }
    if (_stateBehaviour) _stateBehaviour->ApplyState(GetState(tower, level));
    SetToggle(_canPurchaseToggle, CanPurchase(tower, level));
}

void TowerUpgradeTrackCellView::OnCreate() {
    // Passes the cell itself instead of a level. Cells are reused for other rows, so the listener
    // has to read the level at the moment of the click.
    if (_button) _button->Clicked.AddListener({this, [this] { _clicked.Dispatch(*this); }});
}
// Shows a level of the tower. Ends a running animation first, because it belongs to the level that this view showed before.
void TowerUpgradeTrackCellView::Show(const ATowerDefinition& tower, int level, const TowerUpgradeStepPreset* step) {
    if (_upgradeAnimation) _upgradeAnimation->Complete();
    if (_display) _display->SetData(tower, level, step);
}

void TowerUpgradeTrackCellView::PlayUpgradeAnimation() {
    if (_upgradeAnimation) _upgradeAnimation->Play();
}

void TowerUpgradeTrackScrollerController::OnCreate() {
    if (_scroller) _scroller->SetSource(this);
    // Listens from creation on and not just while shown, so that an upgrade made while the list is
    // hidden is noted and can be animated later.
    if (auto* loadout = AGame::Service<ILoadout>())
        loadout->TowerUpgradedSignal().AddListener({this, &TowerUpgradeTrackScrollerController::OnTowerUpgraded});
    AViewBehaviour::OnCreate();
}

// Refreshes the list while it is visible, because the player can get cards of the tower or coins in other windows.
void TowerUpgradeTrackScrollerController::OnShow() {
    if (auto* loadout = AGame::Service<ILoadout>())
        ListenWhileShown(loadout->StateChangedSignal, {this, &TowerUpgradeTrackScrollerController::Refresh});
    // Also catches up on the bar movement and the upgrade animation that were put off while the
    // view was hidden.
    Refresh();
}

void TowerUpgradeTrackScrollerController::SetTower(ATowerDefinition* tower) {
    bool isSame = _tower == tower;
    _tower = tower;
    // Drops an animation that is still waiting, since it belongs to a purchase made before the
    // window was opened again.
    _upgradeAnimationLevel = -1;
    // With -1, UpdateProgress sets the bar at once. Otherwise it would slide from the level of the
    // previous tower to that of the new one.
    if (!isSame) _progressLevel = -1;
    // Must come before scrolling, because ScrollTo looks up the level in the rows that are built
    // here.
    Refresh();
    if (!tower || !_scroller || (isSame && _keepScrollPositionOnReopen)) return;
    if (_jumpToCurrentLevel) ScrollTo(tower->CurrentLoadoutLevel());
    else _scroller->ScrollTo(0);
}

void TowerUpgradeTrackScrollerController::Refresh() {
    if (!_scroller) return;
    const TowerUpgradeTrack* track = _tower ? _tower->UpgradeTrack() : nullptr;
    _rows.clear();
    // Runs downwards, so that index 0 is the highest level. With a start level of 2 and a maximum
    // of 5, the rows are 5, 4, 3, 2. Without a tower or a track there are no rows.
    for (int level = _tower ? _tower->MaxLoadoutLevel() : 0; track && level >= track->StartLevel(); --level) {
        // A level without a step gets no row. An index therefore can't be calculated from a level,
        // and the other methods search _rows instead.
        if (const TowerUpgradeStepPreset* step = track->GetStepForLevel(level)) _rows.push_back({level, step});
    }
    // The list reads its rows from this object, so it reloads after _rows is complete. The bar
    // comes next, because its fill is derived from the positions of the rows.
    _scroller->Reload();
    UpdateProgress();
    // While the view is hidden, the level stays noted for the next refresh.
    if (!IsVisible() || _upgradeAnimationLevel < 0) return;
    // Clears the noted level even if its cell isn't found, so that the animation isn't played
    // late, after the player has scrolled there.
    if (TowerUpgradeTrackCellView* cell = FindCell(std::exchange(_upgradeAnimationLevel, -1))) cell->PlayUpgradeAnimation();
}

void TowerUpgradeTrackScrollerController::ShowRow(int index, Engine::StageObject& row) {
    auto* cell = row.GetComponent<TowerUpgradeTrackCellView>();
    if (!cell) return;
    cell->OnClickedSignal().AddListener({this, &TowerUpgradeTrackScrollerController::OnCellClicked});
    // Rows exist only if a tower is set, because Refresh clears them otherwise. That is why the
    // tower isn't tested here.
    cell->Show(*_tower, _rows[index].level, _rows[index].step);
}

void TowerUpgradeTrackScrollerController::OnTowerUpgraded(ATowerDefinition& tower) {
    if (&tower != _tower.Get()) return;
    // Relies on the signal being sent after the tower's level has been raised.
    _upgradeAnimationLevel = tower.CurrentLoadoutLevel();
    Refresh();
}

// Returns the view of a level, or null if it isn't visible.
TowerUpgradeTrackCellView* TowerUpgradeTrackScrollerController::FindCell(int level) const {
    auto row = std::ranges::find(_rows, level, &Row::level);
    return row == _rows.end() ? nullptr : _scroller->ActiveRow<TowerUpgradeTrackCellView>(static_cast<int>(row - _rows.begin()));
}

// Scrolls so that the current level is a little above the lower edge and the next level is visible.
void TowerUpgradeTrackScrollerController::ScrollTo(int level) {
    // The row before the first lower level is that of the level itself, or of the nearest higher
    // one if the level has no row. With rows 5, 4, 3, 2 and level 3, the lower row has index 3, so
    // the result is 2. If no level is lower, the last row is taken; a level above all rows gives
    // -1, which is raised to 0.
    auto lowerRow = std::ranges::find_if(_rows, [&](const Row& row) { return row.level < level; });
    if (_rows.empty()) return;
    int index = std::max(0, static_cast<int>(lowerRow - _rows.begin()) - 1);
    // Places the lower edge of the row at the offset above the lower edge of the view. If the row
    // ends at 1200, with an offset of 440 and a view of 1000, the position is 640, and the row
    // ends 560 below the top of the view.
    _scroller->ScrollTo(_scroller->RowEnd(index) + _scrollOffsetBelowCurrentLevel - _scroller->ViewSize());
}

TowerUpgradeTrackCellView* TowerUpgradeTrackScrollerController::TryGetNextLevelCellView() {
    if (!_tower || !_scroller) return nullptr;
    int nextLevel = _tower->CurrentLoadoutLevel() + 1;
    // A cell exists only while its row is visible, so the list scrolls and the cell is looked up
    // again. At the highest level no row matches: the list moves towards its top row and the
    // result is null.
    if (!FindCell(nextLevel)) ScrollTo(nextLevel);
    return FindCell(nextLevel);
}

// Returns the fill of the bar (0 to 1) up to the middle of the level's row. Returns 0 for a level below the first.
float TowerUpgradeTrackScrollerController::ProgressOf(int level) const {
    auto row = std::ranges::find_if(_rows, [&](const Row& candidate) { return candidate.level <= level; });
    if (row == _rows.end()) return 0;
    int index = static_cast<int>(row - _rows.begin());
    // Rows are measured from the top, but the bar fills from the bottom, hence the subtraction.
    // With four rows of 100 each, the row at index 2 has its middle at 250, which gives 1 - 250 /
    // 400 = 0.375.
    return 1 - SafeRatio((_scroller->RowStart(index) + _scroller->RowEnd(index)) / 2, _scroller->ContentSize());
}

void TowerUpgradeTrackScrollerController::UpdateProgress() {
    // A hidden bar keeps its old level, so that the player sees it move once the view is shown.
    // The first fill for a tower isn't put off.
    if (!_progressBar || !_tower || (!IsVisible() && _progressLevel >= 0)) return;
    int level = _tower->CurrentLoadoutLevel(), before = std::exchange(_progressLevel, level);
    if (_progressTween && before == level) return;  // the bar is already moving to this level
    // Two tweens must not drive the same bar, so the old one ends before the bar gets a new
    // target.
    if (_progressTween) _progressTween->Kill();
    float progress = ProgressOf(level);
    // Only a real change of level is animated, such as from 4 to 5. The first fill and a refresh
    // at the same level set the value directly; the latter follows rows whose positions have
    // changed.
    if (before < 0 || before == level || _progressAnimationDuration <= 0) return _progressBar->SetNormalizedValue(progress);
    _progressTween =
        &Engine::Animate(*_progressBar, &Engine::Slider::NormalizedValue, &Engine::Slider::SetNormalizedValue, progress, _progressAnimationDuration)
             .SetEase(Engine::Ease::OutCubic);
}

void TowerUpgradeTrackScrollerController::OnCellClicked(TowerUpgradeTrackCellView& cell) {
    // Opens for locked and unlocked levels too. The step window itself decides whether the level
    // is for sale.
    if (_stepWindow && _tower) _stepWindow->OpenWindow(TowerUpgradeStepWindowContext{_tower, cell.Level()});
}

class TowerUpgradeTrackWindowController : public Orvo::View::WindowController<TowerUpgradeTrackWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackWindowController>& type) {
        using Self = TowerUpgradeTrackWindowController;
        type.Base<BaseWindowController>();
        type.Fields<&Self::_trackScroller, &Self::_towerVisual, &Self::_statsButton, &Self::_statsWindow, &Self::_defaultContext>();
    }

protected:
    void OnCreate() override {
        if (_statsButton) _statsButton->Clicked.AddListener({this, &TowerUpgradeTrackWindowController::OnStatsClicked});
        WindowController::OnCreate();
    }
    void PrepareToOpenWindow(Context& context) override {
        // A null tower is passed on as well, because it empties the list.
        if (_trackScroller) _trackScroller->SetTower(context.Tower.Get());
        if (context.Tower) _towerVisual.ApplyPresets(context.Tower->GetVisuals(1));
    }
    Orvo::Core::Param DefaultContext() const override { return _defaultContext; }

private:
    void OnStatsClicked() {
        if (_statsWindow && CurrentContext().Tower) _statsWindow->OpenWindow(CurrentContext().Tower);
    }

    Engine::Ref<TowerUpgradeTrackScrollerController> _trackScroller;
    Orvo::VisualPresets::VisualSwitcherBundle _towerVisual;
    Engine::Ref<Engine::Button> _statsButton;
    Engine::Ref<Orvo::View::WindowDefinition> _statsWindow;
    TowerUpgradeTrackWindowContext _defaultContext;
};

// Shows a single level and sells it if it is the next one. What depends on the chosen level is set
// once before opening; whether the player can pay is checked again whenever the loadout changes
// while the window is shown.
class TowerUpgradeStepWindowController : public Orvo::View::WindowController<TowerUpgradeStepWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeStepWindowController>& type) {
        using Self = TowerUpgradeStepWindowController;
        type.Base<BaseWindowController>();
        type.Fields<&Self::_stepDisplay, &Self::_skillUnlocksList, &Self::_purchasableToggle, &Self::_canAffordToggle,
                    &Self::_hasEnoughMaterialToggle, &Self::_priceDisplays, &Self::_materialsDisplay, &Self::_purchaseButton,
                    &Self::_tooFewCardsMessage>();
    }

protected:
    void OnCreate() override {
        if (_purchaseButton) _purchaseButton->Clicked.AddListener({this, &TowerUpgradeStepWindowController::OnPurchaseClicked});
        WindowController::OnCreate();
    }
    void PrepareToOpenWindow(Context& context) override {
        ATowerDefinition& tower = *context.Tower;
        const TowerUpgradeTrack* track = tower.UpgradeTrack();
        if (_stepDisplay) _stepDisplay->SetData(tower, context.Level, track ? track->GetStepForLevel(context.Level) : nullptr);
        const auto& perks = tower.LoadoutLevelOverrides();
        // Searches by level, because the position of an override in the list says nothing about
        // its level. The list of unlocks gets null if the level has none.
        auto perk = std::ranges::find_if(perks, [&](const auto& candidate) { return candidate->Level == context.Level; });
        if (_skillUnlocksList.Template()) ShowSkillUnlocks(_skillUnlocksList, perk == perks.end() ? nullptr : perk->get(), tower);

        bool isNext = TowerUpgradeStepDisplay::GetState(tower, context.Level) == TowerUpgradeStepState::Purchasable;
        SetToggle(_purchasableToggle, isNext);
        // Reads CurrentContext() and not the parameter, so the context must already be the current
        // one at this point.
        ShowWhetherPayable();
        // Stays null for levels that aren't for sale. The prices are then empty, and the loop
        // below hides all price displays.
        auto* loadout = isNext ? AGame::Service<ILoadout>() : nullptr;
        std::vector<Orvo::Currencies::CurrencyAmount> prices;
        if (loadout) prices = loadout->GetNextUpgradePrices(tower);
        for (std::size_t i = 0; i < _priceDisplays.size(); ++i) {
            if (!_priceDisplays[i]) continue;
            // Switches displays on as well as off, because the window may have hidden them for
            // another level. With three displays and one price, the first is shown and the other
            // two are hidden.
            _priceDisplays[i]->GetObject().SetActive(i < prices.size());
            if (i < prices.size()) _priceDisplays[i]->SetAmount(prices[i]);
        }
    }
    void OnShow() override {
        if (auto* loadout = AGame::Service<ILoadout>())
            ListenWhileShown(loadout->StateChangedSignal, {this, &TowerUpgradeStepWindowController::ShowWhetherPayable});
    }

private:
    // Changes nothing for levels that aren't for sale. So the button keeps its look while the window closes after a purchase.
    void ShowWhetherPayable() {
        const auto& [tower, level] = CurrentContext();
        if (TowerUpgradeStepDisplay::GetState(*tower, level) != TowerUpgradeStepState::Purchasable) return;
        SetToggle(_canAffordToggle, HasCurrencyForNextUpgrade(*tower));
        SetToggle(_hasEnoughMaterialToggle, HasMaterialForNextUpgrade(*tower));
        if (_materialsDisplay) _materialsDisplay->ShowTotalAmount(tower.Get());
    }
    void OnPurchaseClicked() {
        const auto& [tower, level] = CurrentContext();
        auto* loadout = AGame::Service<ILoadout>();
        // UpgradeTower takes no level, so the state is tested again at each click. If level 5 has
        // just been bought, a second click while the window closes finds it Unlocked and doesn't
        // buy level 6.
        if (!loadout || !tower || TowerUpgradeStepDisplay::GetState(*tower, level) != TowerUpgradeStepState::Purchasable) return;
        // If the upgrade fails although there are enough cards, the currency is taken to be what
        // is missing, and the shop opens for the prices. If cards are missing, only the message
        // appears, even if currency is missing too.
        if (loadout->UpgradeTower(*tower)) CloseWindow();
        else if (HasMaterialForNextUpgrade(*tower)) Orvo::Currencies::IShopping::TryOpenShopForMissing(loadout->GetNextUpgradePrices(*tower));
        else Global::MessagesManager::Show(_tooFewCardsMessage, _purchaseButton->GetObject());
    }

    Engine::Ref<TowerUpgradeStepDisplay> _stepDisplay;
    SkillUnlockList _skillUnlocksList;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _purchasableToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _canAffordToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasEnoughMaterialToggle;
    std::vector<Engine::Ref<Orvo::Currencies::CurrencyDisplay>> _priceDisplays;
    Engine::Ref<ITowerMaterialDisplay> _materialsDisplay;
    Engine::Ref<Engine::Button> _purchaseButton;
    Orvo::Localization::EngineLocalizedString _tooFewCardsMessage;
};

void TowerUpgradeStepDisplay::Describe(Engine::TypeBuilder<TowerUpgradeStepDisplay>& type) {
    using Self = TowerUpgradeStepDisplay;
    type.Fields<&Self::_levelText, &Self::_visual, &Self::_stateBehaviour, &Self::_bonusBehaviour, &Self::_canPurchaseToggle>();
}
void TowerUpgradeTrackCellView::Describe(Engine::TypeBuilder<TowerUpgradeTrackCellView>& type) {
    type.Fields<&TowerUpgradeTrackCellView::_display, &TowerUpgradeTrackCellView::_button, &TowerUpgradeTrackCellView::_upgradeAnimation>();
}
void TowerUpgradeTrackScrollerController::Describe(Engine::TypeBuilder<TowerUpgradeTrackScrollerController>& type) {
    using Self = TowerUpgradeTrackScrollerController;
    type.Base<AViewBehaviour>();
    type.Field<&Self::_scroller>().Needed();
    type.Fields<&Self::_stepWindow, &Self::_progressBar, &Self::_progressAnimationDuration, &Self::_scrollOffsetBelowCurrentLevel,
                &Self::_jumpToCurrentLevel, &Self::_keepScrollPositionOnReopen>();
}
void TowerUpgradeStepWindowContext::Describe(Engine::TypeBuilder<TowerUpgradeStepWindowContext>& type) {
    // PrepareToOpenWindow of the step window dereferences the tower without a test, so it has to
    // be set.
    type.Field<&TowerUpgradeStepWindowContext::Tower>().Needed();
    // The default of 0 in the struct is therefore not a valid level.
    type.Field<&TowerUpgradeStepWindowContext::Level>().AtLeast(1);
}
void TowerUpgradeTrackWindowContext::Describe(Engine::TypeBuilder<TowerUpgradeTrackWindowContext>& type) {
    // Unlike in the step context, the tower may be missing here, and the track window tests for
    // it.
    type.Field<&TowerUpgradeTrackWindowContext::Tower>();
}

}  // namespace Entities::Level
