/*
 * Builds a live ranking of towers by damage, from the statistics of the whole run or of the
 * current wave. A damage signal only marks the list as outdated; OnFrame later updates it at a
 * limited rate, sorting the statistics, reusing one row for each tower and giving each row its
 * share of the total. Rows live until the tab changes, a run is linked or, on the tab of the
 * current wave, a new wave starts. DamageMeterPanel adds opening and tabs on top and calls
 * UpdateDisplays directly where the player should see a result at once.
 */
#include "game/level/view/ui/DamageMeter.h"

#include "engine/Time.h"
#include "engine/objects/Instantiate.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/scene/TransformExtensions.h"
#include "framework/core/text/FormatHelper.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

// UpdateDisplays passes the total damage as maxDamage, so the bar shows a share of the total and
// not a comparison with the best tower. A damage of 250 out of 1000 moves the slider to 0.25 and
// gives 25 to the percent text.
void DamageMeterItemDisplay::SetData(const ATowerDefinition& tower, int tier, float damage, float maxDamage) {
    float fraction = SafeRatio(damage, maxDamage);
    if (_slider) {
        // New values can come before the half second has passed, so the running animation is
        // stopped first. Otherwise two animations would write to the same slider.
        Engine::Tweens::KillTarget(this);
        Engine::Animate(*_slider, &Engine::Slider::Value, &Engine::Slider::SetValue, fraction, 0.5f).SetEase(Engine::Ease::OutCubic).SetTarget(this);
    }
    SetText(_damageValue, Orvo::Utils::FormatHelper::FormatLargeNumber(std::llround(damage)));
    SetText(_percentageValue, Orvo::Utils::FormatHelper::FormatPercent(std::lrint(fraction * 100)));
    // Stores the new tier and compares it with the old one. The tower isn't compared, so a display
    // must stay with one tower, as UpdateDisplays ensures through its rows.
    if (tier == std::exchange(_shownTier, tier)) return;
    _towerVisual.ApplyPresets(tower.GetVisuals(tier));
    if (_towerTierState) _towerTierState->ApplyState(fmt::format("Tier{}", tier));
}

void BaseDamageMeterPanel::OnShow() {
    if (!_analyticsController) _analyticsController = Orvo::Core::AGame::Service<LevelAnalyticsController>();
    if (_analyticsController) ListenWhileShown(_analyticsController->TowerDamageUpdated(), {this, &BaseDamageMeterPanel::OnTowerDamageUpdated});
    ALevelViewBehaviour::OnShow();
    _isOutdated = true;  // updates in a later frame, because an opening window can't add views yet
}

void BaseDamageMeterPanel::OnRunInstanceLinked(RunInstance& run) {
    CleanDisplays();
    _runSubscriptions.Listen(run.WaveStarted(), {this, &BaseDamageMeterPanel::OnWaveStarted});
}

void BaseDamageMeterPanel::OnWaveStarted() {
    // Rows are otherwise kept, so towers that dealt damage only in an earlier wave would stay in
    // the list. The rows of the whole run remain valid.
    if (_currentTab == DamageMeterPanelTab::CurrentWave) CleanDisplays();
}

// Limits the update rate, because hundreds of hits can occur in a second.
void BaseDamageMeterPanel::OnFrame() {
    constexpr double Interval = 0.2;
    // _isOutdated stays set while the panel is closed or the interval runs, so a skipped update is
    // made up for later. Unscaled time keeps this path at no more than five updates a second at
    // any game speed.
    if (!_isOutdated || !IsOpen() || Engine::Time::UnscaledNow() - _lastUpdate < Interval) return;
    UpdateDisplays();
}

void BaseDamageMeterPanel::UpdateDisplays() {
    _isOutdated = false;
    _lastUpdate = Engine::Time::UnscaledNow();
    if (!_analyticsController || !_prefab || !_content) return;
    const ITowerDamageAggregator* stats = _analyticsController->LevelAggregativeStats().get();
    if (_currentTab == DamageMeterPanelTab::CurrentWave) stats = _analyticsController->CurrentWaveStats().get();
    if (!stats) return;
    GridController* grid = CurrentLevel::Get<GridController>();
    auto towers = stats->DamageDealtPerTower();
    std::ranges::stable_sort(towers, std::greater<>(), &ITowerDamageAggregator::TowerDamage::Damage);
    float totalDamage = stats->TotalDamageDealt();
    int rank = 0;
    for (const auto& [tower, damage] : towers) {
        if (!tower) continue;
        auto row = std::ranges::find(_rows, tower, &Row::tower);
        if (row == _rows.end()) row = _rows.insert(_rows.end(), {tower, &Engine::Instantiate(*_prefab, _content.Get())});
        // Rows past the limit are hidden but kept, so they can return when their tower climbs.
        // With _maxRows 3, ranks 0 to 2 are shown and rank 3 is hidden.
        row->display->GetObject().SetActive(_maxRows <= 0 || rank < _maxRows);
        row->display->GetObject().SetSiblingIndex(rank++);
        row->display->SetData(*tower, grid ? grid->GetHighestTowerTierOnGrid(*tower) : 1, damage, totalDamage);
    }
    SetToggle(_hasRowsToggle, !_rows.empty());
}

void BaseDamageMeterPanel::CleanDisplays() {
    // Drops the references before their objects are destroyed. The children of _content are all
    // removed, so it must hold nothing but rows.
    _rows.clear();
    if (_content) Orvo::Core::TransformExtensions::DestroyChildren(*_content);
}

// Adds a button that opens the list, and tabs for the current wave and the whole run.
class DamageMeterPanel : public BaseDamageMeterPanel {
public:
    static void Describe(Engine::TypeBuilder<DamageMeterPanel>& type) {
        using Self = DamageMeterPanel;
        type.Base<BaseDamageMeterPanel>();
        type.Fields<&Self::_openButton, &Self::_currentWaveTabButton, &Self::_totalTabButton, &Self::_openedToggle>();
        type.Field<&Self::_tabState>().Shows<DamageMeterPanelTab>();
    }

protected:
    void OnCreate() override {
        if (_openButton) _openButton->Clicked.AddListener({this, &DamageMeterPanel::OnOpenButtonClicked});
        if (_currentWaveTabButton) _currentWaveTabButton->Clicked.AddListener({this, &DamageMeterPanel::OnCurrentWaveTabClicked});
        if (_totalTabButton) _totalTabButton->Clicked.AddListener({this, &DamageMeterPanel::OnTotalTabClicked});
        SetToggle(_openedToggle, false, true);
        if (_tabState) _tabState->ApplyState(CurrentTab());
        BaseDamageMeterPanel::OnCreate();
    }
    void OnRunInstanceLinked(RunInstance& run) override {
        BaseDamageMeterPanel::OnRunInstanceLinked(run);
        if (auto* spawner = CurrentLevel::Get<EnemySpawnerController>())
            _runSubscriptions.Listen(spawner->WarningShown(), {this, &DamageMeterPanel::OnWarningShown});
    }
    bool IsOpen() const override { return _isOpen; }

private:
    void OnOpenButtonClicked() { SetOpen(!_isOpen); }
    void OnWarningShown() { SetOpen(false); }  // because the panel would lie behind the warning
    void SetOpen(bool isOpen) {
        _isOpen = isOpen;
        SetToggle(_openedToggle, _isOpen);
        // Damage that came in while the panel was closed is shown at once, without waiting for
        // OnFrame.
        if (_isOpen) UpdateDisplays();
    }
    void OnCurrentWaveTabClicked() { ChangeTab(DamageMeterPanelTab::CurrentWave); }
    void OnTotalTabClicked() { ChangeTab(DamageMeterPanelTab::Total); }
    void ChangeTab(DamageMeterPanelTab tab) {
        // UpdateDisplays reads the current tab, so it has to be set first. The rows are removed
        // because the statistics of the other tab may lack some of their towers.
        SetCurrentTab(tab);
        if (_tabState) _tabState->ApplyState(tab);
        CleanDisplays();
        UpdateDisplays();
    }

    Engine::Ref<Engine::Button> _openButton;
    Engine::Ref<Engine::Button> _currentWaveTabButton;
    Engine::Ref<Engine::Button> _totalTabButton;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _tabState;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _openedToggle;
    bool _isOpen = false;
};

void DamageMeterItemDisplay::Describe(Engine::TypeBuilder<DamageMeterItemDisplay>& type) {
    using Self = DamageMeterItemDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_slider, &Self::_damageValue, &Self::_percentageValue, &Self::_towerVisual, &Self::_towerTierState>();
}
void BaseDamageMeterPanel::Describe(Engine::TypeBuilder<BaseDamageMeterPanel>& type) {
    using Self = BaseDamageMeterPanel;
    type.Base<AViewBehaviour>();
    type.Field<&Self::_prefab>().Needed();
    type.Field<&Self::_content>().Needed();
    type.Fields<&Self::_currentTab, &Self::_maxRows, &Self::_hasRowsToggle, &Self::_analyticsController>();
}

}  // namespace Entities::Level
