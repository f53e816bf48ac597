/*
 * Lets the player browse the unlocked stages of a mode and pick one for the campaign. ShowMode
 * turns the stages of WorldManager into cell data, the grid passes each entry to the view of its
 * row, and a tap returns through the grid's signal to Select. The window keeps its own mode and
 * selection, which reach WorldManager only in OnChooseClicked. PrepareToOpenWindow has to run
 * before OnShow, because the buttons, texts and chest arrivals are worked out from the list that
 * it fills.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/features/FeatureWindowController.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "game/meta/world/StageDiffModeSwitcher.h"
#include "game/meta/world/StageDisplay.h"
#include "game/meta/world/StageInstance.h"
#include "game/meta/world/StageSelectorController.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

using Orvo::Core::AGame;

// The state of one row. The grid owns the entries, and a view only gets a copy, so a change must
// be made in the grid's data and then passed on by a refresh.
struct StageRollgridCellViewData {
    std::shared_ptr<Level::StageInstance> StageInstance;
    StageDiffMode Mode = StageDiffMode::Normal;
    bool IsSelected = false;
    // Stays empty until SetData connects it to the signal of the grid.
    Engine::Action<const StageRollgridCellViewData&> OnStageSelected;
};

class StageRollgridCellView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<StageRollgridCellView>& type) {
        type.Field<&StageRollgridCellView::_stageDisplay>().FormerName("worldDisplay").Needed();
        type.Fields<&StageRollgridCellView::_selectionButton, &StageRollgridCellView::_selectionToggle>();
    }
    void SetStage(const StageRollgridCellViewData& data) {
        // Kept for OnClicked, which has to report the stage that this view shows at that moment.
        _data = data;
        if (_stageDisplay) _stageDisplay->SetStage(data.StageInstance, data.Mode);
        if (_selectionToggle) _selectionToggle->SetState(data.IsSelected);
    }
    Engine::Task<> TryPlayChestArrivalAnimations(std::stop_token cancellation) {
        if (_stageDisplay) co_await _stageDisplay->TryPlayChestArrivalAnimations(cancellation);
    }

protected:
    void OnCreate() override {
        if (_selectionButton) _selectionButton->Clicked.AddListener({this, &StageRollgridCellView::OnClicked});
    }

private:
    void OnClicked() {
        // Uses a local copy, because the selection refreshes the rows. This can call SetStage on
        // this view and replace _data, including the action that is still running.
        StageRollgridCellViewData data = _data;
        data.OnStageSelected(data);
    }

    Engine::Ref<StageDisplay> _stageDisplay;
    Engine::Ref<Engine::Button> _selectionButton;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _selectionToggle;
    StageRollgridCellViewData _data;
};

// A scrolling list of any number of stages.
class StageRollgridController : public Engine::Component, public Orvo::CustomUI::IRecyclingListSource {
public:
    using Cells = std::vector<StageRollgridCellViewData>;
    static void Describe(Engine::TypeBuilder<StageRollgridController>& type) { type.Field<&StageRollgridController::_list>().Needed(); }

    const Cells& Data() const { return _data; }
    void SetData(Cells data, int scrollToIndex) {
        _data = std::move(data);
        for (StageRollgridCellViewData& cell : _data) {
            // Connects the entries after they were moved into _data. They point to the signal of
            // this grid, so a copy of an entry must not be used after the grid is gone.
            cell.OnStageSelected = {&OnStageSelected, &Engine::Signal<const StageRollgridCellViewData&>::Dispatch};
        }
        int last = RowCount() - 1;
        _list->SetSource(this);
        // Converts the index to a position from 0 to 1: with 11 rows, index 5 gives 5 / 10 = 0.5.
        // A single row would divide by zero, so it starts at 0, as does an index outside the list,
        // such as -1 for no selection.
        _list->Reload(last > 0 && scrollToIndex >= 0 && scrollToIndex <= last ? static_cast<float>(scrollToIndex) / static_cast<float>(last) : 0);
    }
    void SetSelected(const StageInstance* stage) {
        // Compares identity, not stage numbers. Null deselects all rows.
        for (StageRollgridCellViewData& cell : _data) cell.IsSelected = cell.StageInstance.get() == stage;
        RefreshViews();
    }
    void RefreshViews() { _list->RefreshRows(); }
    void ScrollToItem(int index, float tweenTime) { _list->JumpTo(index, tweenTime); }
    StageRollgridCellView* TryGetActiveCellView(int index) const { return _list->ActiveRow<StageRollgridCellView>(index); }
    Engine::Signal<const StageRollgridCellViewData&> OnStageSelected;

    int RowCount() const override { return static_cast<int>(_data.size()); }
    // The index must be below RowCount, since it isn't tested here.
    void ShowRow(int index, Engine::StageObject& row) override {
        if (auto* view = row.GetComponent<StageRollgridCellView>()) view->SetStage(_data[index]);
    }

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
    // Stops the arrivals, so that they don't go on scrolling and marking chests in a hidden
    // window.
    void OnHide() override { _arrivalAnimations.Cancel(); }

private:
    using Stage = std::shared_ptr<Level::StageInstance>;

    void ShowMode(StageDiffMode mode);
    void RefreshUI();
    void Select(const Stage& stage);
    bool IsCurrent() const;
    // Returns the lowest stage with a chest that can be opened. If there is none, returns the lowest one with a missing star, or -1.
    int IndexOfLowestNonCompleteStage() const;
    // Returns where the button leads: to the lowest non-complete stage, or to the highest stage if the player is already there.
    int IndexOfShortcut(int lowestNonComplete) const;
    void OnCellSelected(const StageRollgridCellViewData& cell) { Select(cell.StageInstance); }
    // A claim can change which stage is the lowest with an open chest, so the shortcut has to be
    // worked out again.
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
    Engine::Color _hardModeLockedMessageColor{1, 1, 1, 1};
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _nextStageLock;

    // The mode being browsed, which can differ from that of the campaign until the player
    // confirms.
    StageDiffMode _mode = StageDiffMode::Normal;
    Stage _selected;
    // Held so that a newer run, or hiding the window, can cancel the current one.
    Engine::Task<> _arrivalAnimations;
};

void StageSelectionWindowController::OnCreate() {
    WindowController::OnCreate();
    if (_selectCurrentStageButton) _selectCurrentStageButton->Clicked.AddListener({this, &StageSelectionWindowController::OnChooseClicked});
    if (_selectLowestNonCompleteStageButton) {
        _selectLowestNonCompleteStageButton->Clicked.AddListener({this, &StageSelectionWindowController::OnLowestClicked});
    }
    if (_scrollerController) _scrollerController->OnStageSelected.AddListener({this, &StageSelectionWindowController::OnCellSelected});
    // Chests are claimed inside the rows or elsewhere, so the window learns of it through the
    // global event instead of from its cells.
    AGame::GlobalEventAggregator().Register<EventStarChestClaimed>({this, &StageSelectionWindowController::OnChestClaimed});
}

void StageSelectionWindowController::PrepareToOpenWindow() {
    FeatureWindowController::PrepareToOpenWindow();
    if (_stageModeSwitcher) {
        // The context refers to this window for the mode, the setter and the signal, and must not
        // be used after the window is gone.
        _stageModeSwitcher->Context = std::make_shared<StageScrollerContext>(
            StageScrollerContext{[this] { return _mode; }, {this, &StageSelectionWindowController::SetStageMode}, &StageModeChangedSignal});
    }
    // Opens in the mode of the campaign, whatever was browsed last time. The buttons and texts
    // follow in OnShow.
    ShowMode(AGame::Service<WorldManager>()->CurrentStageDiffMode());
}

void StageSelectionWindowController::ShowMode(StageDiffMode mode) {
    WorldManager& world = *AGame::Service<WorldManager>();
    _mode = mode;
    int highest = world.GetHighestUnlockedStageIndex(mode);
    // In the campaign's mode the current stage is preselected. In the other mode there is no
    // current stage, so the highest unlocked one is taken.
    _selected = mode == world.CurrentStageDiffMode() ? world.GetCurrentStage() : world.GetStageInstance(highest);
    StageRollgridController::Cells cells;
    int selected = -1;
    for (const Stage& stage : world.StageInstances()) {
        // Relies on the stages being sorted by index. With 4 as the highest index, the list gets
        // the five stages 0 to 4.
        if (stage->StageIndex() > highest) break;
        // Read before the stage is added, so the size is the position that it will get. If the
        // selected stage isn't listed, the value stays -1 and the list starts at the top.
        if (stage == _selected) selected = static_cast<int>(cells.size());
        cells.push_back({stage, _mode, stage == _selected, {}});
    }
    _scrollerController->SetData(std::move(cells), selected);
}

void StageSelectionWindowController::OnShow() {
    if (_stageModeSwitcher) {
        // Hard mode as a whole counts as locked as long as its first stage is locked.
        bool isHardLocked = !AGame::Service<WorldManager>()->IsStageDiffModeUnlocked(StageDiffMode::Hard, 0);
        _stageModeSwitcher->Refresh();
        _stageModeSwitcher->SetLockStates({{StageDiffMode::Normal, false}, {StageDiffMode::Hard, isHardLocked}});
    }
    _scrollerController->RefreshViews();
    RefreshUI();
    ShowNewChests();
}

// Derives the buttons and texts from the list, the mode and the selection. It must run after each
// change of these, because ShowMode and the grid don't update them.
void StageSelectionWindowController::RefreshUI() {
    const WorldManager& world = *AGame::Service<WorldManager>();
    ShowLockOfNextStage(_nextStageLock, world, world.GetHighestUnlockedStageIndex(_mode), _mode);
    int lowest = IndexOfLowestNonCompleteStage(), index = IndexOfShortcut(lowest);
    // The index is -1 only for an empty list. Then the goal is null, its text is a dash and its
    // button is disabled.
    Stage goal = index >= 0 ? _scrollerController->Data()[index].StageInstance : nullptr;
    auto numberOf = [](const Stage& stage) { return stage ? std::to_string(stage->StageNumber()) : "-"; };
    if (_selectCurrentStageButton) _selectCurrentStageButton->SetInteractable(_selected && !IsCurrent());
    // Disabled if the goal is already selected, for example when the highest stage is selected and
    // also the lowest non-complete one.
    if (_selectLowestNonCompleteStageButton) _selectLowestNonCompleteStageButton->SetInteractable(goal && goal != _selected);
    // The two differ if the shortcut falls back to the highest stage. With ten rows and 3 as the
    // lowest, selecting row 3 gives 9 and turns this on, while selecting row 5 gives 3 and turns
    // it off.
    if (_leadsBackToggle) _leadsBackToggle->SetState(index != lowest);
    if (_selectedStageNumberText) _selectedStageNumberText->SetText(numberOf(_selected));
    if (_lowestNonCompleteStageNumberText) _lowestNonCompleteStageNumberText->SetText(numberOf(goal));
}

// The same stage in the other mode isn't current, so the player can confirm a change of mode
// alone.
bool StageSelectionWindowController::IsCurrent() const {
    auto* world = AGame::Service<WorldManager>();
    return _selected == world->GetCurrentStage() && _mode == world->CurrentStageDiffMode();
}

void StageSelectionWindowController::Select(const Stage& stage) {
    // Stored first, because RefreshUI compares the goal and the current stage with it.
    _selected = stage;
    _scrollerController->SetSelected(stage.get());
    RefreshUI();
}

int StageSelectionWindowController::IndexOfLowestNonCompleteStage() const {
    const auto& cells = _scrollerController->Data();
    auto modeOf = [&](const StageRollgridCellViewData& cell) -> const Level::StageModeWrapper& { return cell.StageInstance->GetModeInstance(_mode); };
    // Chests that can be opened take priority over missing stars: a claimable chest in row 7 wins
    // over an unfinished stage in row 2.
    auto lowest = std::ranges::find_if(cells, [&](const auto& cell) { return modeOf(cell).ClaimableRewardsCount() > 0; });
    if (lowest == cells.end()) {
        // Compares claimed with total stars, so a star that isn't unlocked yet also counts as
        // missing. Stages without stars are passed over, as 0 is not less than 0.
        lowest =
            std::ranges::find_if(cells, [&](const auto& cell) { return modeOf(cell).ClaimedStarRewardsCount() < modeOf(cell).GetTotalStarCount(); });
    }
    return lowest == cells.end() ? -1 : static_cast<int>(lowest - cells.begin());
}

int StageSelectionWindowController::IndexOfShortcut(int lowestNonComplete) const {
    // The test for a negative value must come first, because it protects the access to the list.
    // Having no such stage is treated like already being there.
    bool isAlreadySelected = lowestNonComplete < 0 || _scrollerController->Data()[lowestNonComplete].StageInstance == _selected;
    // Returns -1 if the list is empty, which callers have to check.
    return isAlreadySelected ? _scrollerController->RowCount() - 1 : lowestNonComplete;
}

void StageSelectionWindowController::OnChooseClicked() {
    if (!_selected) return;
    AGame::Service<WorldManager>()->SetCurrentStage(_selected, _mode);
    CloseWindow();
}

void StageSelectionWindowController::OnLowestClicked() {
    // Worked out before Select, which changes the selection and with it the goal of the shortcut.
    int goal = IndexOfShortcut(IndexOfLowestNonCompleteStage());
    if (goal < 0) return;
    _scrollerController->ScrollToItem(goal, _jumpTweenTime);
    Select(_scrollerController->Data()[goal].StageInstance);
}

void StageSelectionWindowController::SetStageMode(StageDiffMode mode) {
    // Leaves before anything has changed, so a locked mode keeps the list, the selection and the
    // switcher as they were.
    if (!CheckModeUnlocked(*AGame::Service<WorldManager>(), mode, _hardModeLockedMessage, _hardModeLockedMessageColor, GetObject())) return;
    ShowMode(mode);
    RefreshUI();
    // Sent after the list was rebuilt, so that listeners who read the mode or the selection
    // through this window find the new state.
    StageModeChangedSignal.Dispatch(mode);
    if (_stageModeSwitcher) _stageModeSwitcher->Refresh();
    ShowNewChests();
}

// Shows the arrival of new chests only directly after a victory. Otherwise marks them as seen.
void StageSelectionWindowController::ShowNewChests() {
    // An earlier run may still be scrolling through the list of the previous mode, so it has to
    // end before a new one starts.
    _arrivalAnimations.Cancel();
    if (HasReturnedFromVictory()) {
        _arrivalAnimations = PlayChestArrivals();
        return;
    }
    // Covers only the browsed mode. New chests of the other mode stay unseen until the player
    // switches to it.
    for (const StageRollgridCellViewData& cell : _scrollerController->Data()) cell.StageInstance->GetModeInstance(_mode).SetAllStarRewardsSeen();
    // A chest looks locked while its arrival is unseen, so the rows must be drawn again after the
    // marks were set.
    _scrollerController->RefreshViews();
}

Engine::Task<> StageSelectionWindowController::PlayChestArrivals() {
    // Waits in unscaled time, so that the arrivals also play while the game time is slowed or
    // paused.
    co_await Engine::UnscaledSeconds(_delayBeforeChestArrivals);
    for (int i = 0; i < _scrollerController->RowCount(); ++i) {
        // Tested when the loop reaches the row, not in advance, so a chest that was claimed during
        // the earlier waits causes no jump.
        if (!_scrollerController->Data()[i].StageInstance->GetModeInstance(_mode).HasUnseenStarReward()) continue;
        _scrollerController->ScrollToItem(i, _jumpTweenTime);
        // Waits as long as the scrolling takes, because only then can the row be expected to have
        // a view.
        co_await Engine::UnscaledSeconds(_jumpTweenTime);
        // A row without an active view is skipped, and its chests aren't marked by this loop.
        if (auto* cell = _scrollerController->TryGetActiveCellView(i)) co_await cell->TryPlayChestArrivalAnimations({});
    }
}

void StageSelectionWindowController::Describe(Engine::TypeBuilder<StageSelectionWindowController>& type) {
    using Self = StageSelectionWindowController;
    // Lists only widgets and settings. The mode, the selection and the running arrivals are left
    // out, because they are set anew while the window is used.
    type.Base<FeatureWindowController>();
    type.Fields<&Self::_scrollerController, &Self::_selectCurrentStageButton, &Self::_selectLowestNonCompleteStageButton,
                &Self::_lowestNonCompleteStageNumberText, &Self::_leadsBackToggle, &Self::_selectedStageNumberText, &Self::_stageModeSwitcher>();
    // Both durations may be 0. The time of a jump is also the wait before the arrival, so changing
    // it moves both together.
    type.Field<&Self::_jumpTweenTime>().AtLeast(0);
    type.Field<&Self::_delayBeforeChestArrivals>().AtLeast(0);
    type.Field<&Self::_nextStageLock>().Placeholders({"STAGE"});
    type.Field<&Self::_hardModeLockedMessage>().Placeholders({"STAGE"});
    type.Field<&Self::_hardModeLockedMessageColor>();
}

}  // namespace Entities::WorldProgress
