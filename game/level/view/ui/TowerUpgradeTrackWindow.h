#pragma once

#include "engine/tween/Tween.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/view/ui/TowerInfo.h"

namespace Engine {
class Button;
class Slider;
}  // namespace Engine
namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::Tweening {
class TweenAnimationController;
}

// What the levels of a tower bring, and where the player buys the next.
namespace Entities::Level {

class TowerUpgradeStepPreset;

enum class TowerUpgradeStepState { Locked = 0, Purchasable = 1, Unlocked = 2 };

class TowerUpgradeStepDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeStepDisplay>& type);
    static TowerUpgradeStepState GetState(const ATowerDefinition& tower, int level);
    // It is the next one, and he can pay for it.
    static bool CanPurchase(const ATowerDefinition& tower, int level);

    void SetData(const ATowerDefinition& tower, int level, const TowerUpgradeStepPreset* step);
    int Level() const { return _level; }

private:
    Engine::Ref<Engine::Text> _levelText;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateBehaviour;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _bonusBehaviour;  // by the kind of the bonus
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
    void OnButtonClicked() { _clicked.Dispatch(*this); }

    Engine::Ref<TowerUpgradeStepDisplay> _display;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _upgradeAnimation;
    Engine::Signal<TowerUpgradeTrackCellView&> _clicked;
};

// The levels of a tower, the highest on top, with a bar beside them that is filled up to where the tower stands. It lies in the
// content of the list, so that it moves with them.
class TowerUpgradeTrackScrollerController : public Orvo::View::AViewBehaviour, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackScrollerController>& type);

    // Opened again for the same tower, it stands where the player left it.
    void SetTower(ATowerDefinition* tower);
    void Refresh();
    ATowerDefinition* Tower() const { return _tower.Get(); }
    // Brings it into view. None at the highest level.
    TowerUpgradeTrackCellView* TryGetNextLevelCellView();

    int RowCount() const override { return static_cast<int>(_rows.size()); }
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnDestroy() override;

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

    Engine::Ref<ATowerDefinition> _tower;
    std::vector<Row> _rows;
    int _progressLevel = -1;          // that the bar shows
    int _upgradeAnimationLevel = -1;  // bought while nobody looked
    Engine::Ref<Engine::Tween> _progressTween;
};

struct TowerUpgradeTrackWindowContext {
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackWindowContext>& type);
    Engine::Ref<ATowerDefinition> Tower;
};
class TowerUpgradeTrackWindowController : public Orvo::View::WindowController<TowerUpgradeTrackWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeTrackWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(Context& context) override;
    Orvo::Core::Param DefaultContext() const override { return _defaultContext; }

private:
    void OnStatsClicked();

    Engine::Ref<TowerUpgradeTrackScrollerController> _trackScroller;
    Orvo::VisualPresets::VisualSwitcherBundle _towerVisual;
    Engine::Ref<Engine::Button> _statsButton;
    Engine::Ref<Orvo::View::WindowDefinition> _statsWindow;
    TowerUpgradeTrackWindowContext _defaultContext;
};

// How many cards of a tower the player has, beside those that its next level costs.
class ITowerMaterialDisplay {
public:
    virtual ~ITowerMaterialDisplay() = default;
    virtual void ShowTotalAmount(ATowerDefinition* tower) = 0;
};

struct TowerUpgradeStepWindowContext {
    Engine::Ref<ATowerDefinition> Tower;
    int Level = 0;
};
class TowerUpgradeStepWindowController : public Orvo::View::WindowController<TowerUpgradeStepWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<TowerUpgradeStepWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(Context& context) override;

private:
    void OnPurchaseClicked();

    Engine::Ref<TowerUpgradeStepDisplay> _stepDisplay;
    SkillUnlockList _skillUnlocksList;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _purchasableToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _canAffordToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasEnoughMaterialToggle;
    std::vector<Engine::Ref<Orvo::Currencies::CurrencyDisplay>> _priceDisplays;
    Engine::Ref<ITowerMaterialDisplay> _materialsDisplay;
    Engine::Ref<Engine::Button> _purchaseButton;
};

}  // namespace Entities::Level
