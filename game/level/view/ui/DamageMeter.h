/*
 * Declares a list of towers ranked by damage and its rows; derived panels steer it through the
 * current tab and IsOpen, while the refresh state stays private to the base.
 */
#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "game/level/view/ui/LevelView.h"

namespace Entities::Level {

class ATowerDefinition;
class LevelAnalyticsController;

// A row of the list: a tower and its share of the damage.
class DamageMeterItemDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<DamageMeterItemDisplay>& type);
    void SetData(const ATowerDefinition& tower, int tier, float damage, float maxDamage);

private:
    Engine::Ref<Engine::Slider> _slider;
    Engine::Ref<Engine::Text> _damageValue;
    Engine::Ref<Engine::Text> _percentageValue;
    Orvo::VisualPresets::VisualSwitcherBundle _towerVisual;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _towerTierState;
    // Starts at -1 so that the first SetData call finds a different tier and applies the visuals.
    int _shownTier = -1;
};

enum class DamageMeterPanelTab { CurrentWave = 0, Total = 1 };

// Lists the towers of the run by their damage, the highest first.
class BaseDamageMeterPanel : public ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BaseDamageMeterPanel>& type);

protected:
    void OnShow() override;
    void OnRunInstanceLinked(RunInstance& run) override;
    void OnFrame() override;

    // While this is false, OnFrame holds updates back but keeps _isOutdated set. Direct calls of
    // UpdateDisplays don't check it.
    virtual bool IsOpen() const { return true; }
    void UpdateDisplays();
    void CleanDisplays();
    DamageMeterPanelTab CurrentTab() const { return _currentTab; }
    // Changes only the value; the caller must also clean and update the rows.
    void SetCurrentTab(DamageMeterPanelTab tab) { _currentTab = tab; }

private:
    // The arguments are ignored, because UpdateDisplays reads the full statistics again.
    void OnTowerDamageUpdated(ATowerDefinition&, float) { _isOutdated = true; }
    void OnWaveStarted();

    Engine::Ref<DamageMeterItemDisplay> _prefab;
    Engine::Ref<Engine::StageObject> _content;
    DamageMeterPanelTab _currentTab = DamageMeterPanelTab::Total;
    int _maxRows = 0;  // no limit if 0
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasRowsToggle;
    Engine::Ref<LevelAnalyticsController> _analyticsController;

    // Ties one display to one tower, so that a later update finds and reuses it.
    struct Row {
        Engine::Ref<ATowerDefinition> tower;
        Engine::Ref<DamageMeterItemDisplay> display;
    };
    std::vector<Row> _rows;
    bool _isOutdated = false;
    // In unscaled time. Direct calls of UpdateDisplays set it too, which delays the next update
    // from OnFrame.
    double _lastUpdate = 0;
};

}  // namespace Entities::Level
