#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/features/FeatureWindowController.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "game/meta/world/StageDiffModeSwitcher.h"
#include "game/meta/world/StageInstance.h"

namespace Entities::WorldProgress {

class StageDisplay;

struct StageRollgridCellViewData {
    std::shared_ptr<Level::StageInstance> StageInstance;
    StageDiffMode Mode = StageDiffMode::Normal;
    bool IsSelected = false;
    Engine::Action<const StageRollgridCellViewData&> OnStageSelected;
};

class StageRollgridCellView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<StageRollgridCellView>& type);
    void SetStage(const StageRollgridCellViewData& data);
    Engine::Task<> TryPlayChestArrivalAnimations(std::stop_token cancellation);

protected:
    void OnCreate() override;

private:
    void OnClicked();

    Engine::Ref<StageDisplay> _stageDisplay;
    Engine::Ref<Engine::Button> _selectionButton;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _selectionToggle;
    StageRollgridCellViewData _data;
};

// A scrolling list of any number of stages.
class StageRollgridController : public Engine::Component, public Orvo::CustomUI::IRecyclingListSource {
public:
    using Cells = std::vector<StageRollgridCellViewData>;
    static void Describe(Engine::TypeBuilder<StageRollgridController>& type);

    const Cells& Data() const { return _data; }
    void SetData(Cells data, int scrollToIndex);
    void SetSelected(const Level::StageInstance* stage);
    void RefreshViews() { _list->RefreshRows(); }
    void ScrollToItem(int index, float tweenTime) { _list->JumpTo(index, tweenTime); }
    StageRollgridCellView* TryGetActiveCellView(int index) const { return _list->ActiveRow<StageRollgridCellView>(index); }
    Engine::Signal<const StageRollgridCellViewData&> OnStageSelected;

    int RowCount() const override { return static_cast<int>(_data.size()); }
    void ShowRow(int index, Engine::StageObject& row) override;

private:
    Engine::Ref<Orvo::CustomUI::RecyclingList> _list;
    Cells _data;
};

// Lists all unlocked stages of one mode. The player can look at both modes, select a stage, and jump to the lowest one with unclaimed chests. The
// campaign changes only when the player confirms the selection.
class StageSelectionWindowController : public Features::FeatureWindowController<> {
public:
    static void Describe(Engine::TypeBuilder<StageSelectionWindowController>& type);
    void SetStageMode(StageDiffMode mode);
    Engine::Signal<StageDiffMode> StageModeChangedSignal;

protected:
    void OnCreate() override;
    void PrepareToOpenWindow() override;
    void OnShow() override;
    void OnHide() override { _arrivals.Cancel(); }

private:
    using Stage = std::shared_ptr<Level::StageInstance>;

    void ShowMode(StageDiffMode mode);
    void RefreshUI();
    void Select(const Stage& stage);
    bool IsCurrent() const;
    // Returns the lowest stage with a chest that can be opened. If there is none, returns the lowest one with a missing star, or -1.
    int IndexOfLowestNonCompleteStage() const;
    // Returns where the button leads: to the lowest non-complete stage, or to the highest stage if the player is already there.
    int IndexOfShortcut() const;
    void OnCellSelected(const StageRollgridCellViewData& cell) { Select(cell.StageInstance); }
    void OnChestClaimed(const EventStarChestClaimed&) { RefreshUI(); }
    void OnChooseClicked();
    void OnLowestClicked();
    void ShowNewChests();
    Engine::Task<> PlayChestArrivals();

    Engine::Ref<StageRollgridController> _scrollerController;
    Engine::Ref<Engine::Button> _selectCurrentStageButton;
    Engine::Ref<Engine::Button> _selectLowestNonCompleteStageButton;
    Engine::Ref<Engine::Text> _lowestNonCompleteStageNumberText;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _leadsBackToggle;  // on if that button leads to the highest stage
    Engine::Ref<Engine::Text> _selectedStageNumberText;
    Engine::Ref<StageDiffModeSwitcher> _stageModeSwitcher;
    float _jumpTweenTime = 0.5f;
    float _delayBeforeChestArrivals = 0.3f;
    Orvo::Localization::EngineLocalizedString _hardModeLockedMessage;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _nextStageLock;

    StageDiffMode _mode = StageDiffMode::Normal;
    Stage _selected;
    Engine::Task<> _arrivals;
};

}  // namespace Entities::WorldProgress
