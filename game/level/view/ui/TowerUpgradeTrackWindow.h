#pragma once

#include "engine/tween/Tween.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "game/level/fight/Fwd.h"

// Shows what the levels of a tower unlock, and lets the player buy the next one.
namespace Entities::Level {

class TowerUpgradeStepPreset;

enum class TowerUpgradeStepState { Locked = 0, Purchasable = 1, Unlocked = 2 };

class TowerUpgradeStepDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeStepDisplay>& type);
    static TowerUpgradeStepState GetState(const ATowerDefinition& tower, int level);
    // Returns whether level is the next one and the player can pay for it.
    static bool CanPurchase(const ATowerDefinition& tower, int level);

    void SetData(const ATowerDefinition& tower, int level, const TowerUpgradeStepPreset* step);
    int Level() const { return _level; }

private:
    Engine::Ref<Engine::Text> _levelText;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateBehaviour;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _bonusBehaviour;  // its state shows the kind of bonus
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _canPurchaseToggle;
    int _level = 0;
};

class TowerUpgradeTrackCellView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackCellView>& type);
    Engine::Signal<TowerUpgradeTrackCellView&>& OnClickedSignal() { return _clicked; }
    void Show(const ATowerDefinition& tower, int level, const TowerUpgradeStepPreset* step);
    int Level() const { return _display ? _display->Level() : 0; }
    void PlayUpgradeAnimation();

protected:
    void OnCreate() override;

private:
    Engine::Ref<TowerUpgradeStepDisplay> _display;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _upgradeAnimation;
    Engine::Signal<TowerUpgradeTrackCellView&> _clicked;
};

// The levels of a tower, the highest on top, with a bar that is filled up to the current level. The bar is part of the list's content, so that it
// scrolls with the levels.
class TowerUpgradeTrackScrollerController : public Orvo::View::AViewBehaviour, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackScrollerController>& type);

    // Shows the levels of the tower, beginning at the current one. Keeps the scroll position if the tower is the same as before.
    void SetTower(ATowerDefinition* tower);
    void Refresh();
    ATowerDefinition* Tower() const { return _tower.Get(); }
    // Returns the cell of the next level, and scrolls to it if needed. Returns null at the highest level.
    TowerUpgradeTrackCellView* TryGetNextLevelCellView();

    int RowCount() const override { return static_cast<int>(_rows.size()); }
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    struct Row {
        int level;
        const TowerUpgradeStepPreset* step;
    };
    void OnCellClicked(TowerUpgradeTrackCellView& cell);
    void OnTowerUpgraded(ATowerDefinition& tower);
    TowerUpgradeTrackCellView* FindCell(int level) const;
    void ScrollTo(int level);
    void UpdateProgress();
    float ProgressOf(int level) const;

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Engine::Ref<Orvo::View::WindowDefinition> _stepWindow;
    Engine::Ref<Engine::Slider> _progressBar;
    float _progressAnimationDuration = 0.6f;
    float _scrollOffsetBelowCurrentLevel = 440;
    bool _jumpToCurrentLevel = true;          // if false, the list begins at the highest level
    bool _keepScrollPositionOnReopen = true;  // if false, the list also scrolls if it shows the same tower again

    Engine::Ref<ATowerDefinition> _tower;
    std::vector<Row> _rows;
    int _progressLevel = -1;          // the level up to which the bar is filled; -1 before the tower is first shown
    int _upgradeAnimationLevel = -1;  // the level that the player has just bought; its animation starts when the view is visible; -1 if there is none
    Engine::Ref<Engine::Tween> _progressTween;
};

struct TowerUpgradeTrackWindowContext {
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackWindowContext>& type);
    Engine::Ref<ATowerDefinition> Tower;
};

// Shows how many materials for a tower the player has, and how many the next level costs. Players call them cards of the tower.
class ITowerMaterialDisplay {
public:
    virtual ~ITowerMaterialDisplay() = default;
    virtual void ShowTotalAmount(ATowerDefinition* tower) = 0;
};

struct TowerUpgradeStepWindowContext {
    static void Describe(Engine::TypeBuilder<TowerUpgradeStepWindowContext>& type);
    Engine::Ref<ATowerDefinition> Tower;
    int Level = 0;
};

}  // namespace Entities::Level
