/*
 * Shows the stages as a carousel and keeps the index of the one in the middle. UpdateData replaces
 * the items, and ShowItem hands one of them to a cell, which fills its stage display and mode
 * switcher from it. When the carousel moves, OnScrolled turns the position into an index, and
 * CurrentStageChanged fires if that index is a new one. A change of mode doesn't pass through the
 * carousel: the cells listen to the signal in their item's context.
 */
#include "game/meta/world/StageSelectorScrollView.h"

#include "engine/animation/AnimationClip.h"
#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "game/meta/world/StageDisplay.h"

namespace Entities::WorldProgress {

void StageSelectorItemDisplay::OnCreate() {
    if (_stageDisplay) _stageDisplay->ClaimableRewardsChanged.AddListener({this, &StageSelectorItemDisplay::ShowChestNotifications});
}

// Can be called again for the same cell with another item. The old subscription ends first, or the
// cell would react twice to one change of mode.
void StageSelectorItemDisplay::UpdateContent(const StageScrollerItemData& item) {
    _item = item;
    _itemSubscriptions.End();
    if (_item.Context && _item.Context->StageModeChangedSignal)
        _itemSubscriptions.Listen(*_item.Context->StageModeChangedSignal, {this, &StageSelectorItemDisplay::OnStageModeChanged});
    if (_stageModeSwitcher && _item.Context) _stageModeSwitcher->Context = _item.Context;
    if (_unknownToggle) _unknownToggle->SetState(!_item.Stage);
    // Without a stage there are no chests or locks to read, so the cell for the unknown stage is
    // finished here.
    if (!_item.Stage) {
        if (_stageDisplay) _stageDisplay->ClearClaimAllState();
        return;
    }

    if (_stageDisplay) {
        _stageDisplay->SetOnlyShowsChests(_item.Context && _item.Context->OnlyShowsChests);
        _stageDisplay->SetStage(_item.Stage, _item.Context ? _item.Context->Mode() : StageDiffMode::Normal);
    }
    if (!_stageModeSwitcher) return;
    _stageModeSwitcher->Refresh();
    ShowChestNotifications();
    _stageModeSwitcher->SetLockStates({{StageDiffMode::Normal, false}, {StageDiffMode::Hard, !_item.IsHardModeUnlocked}});
}

// Shows in which modes a chest can be claimed.
void StageSelectorItemDisplay::ShowChestNotifications() {
    if (!_stageModeSwitcher || !_item.Stage) return;
    StageDiffModeSwitcher::ModeStates hasNotification;
    // Asks every mode, not just the selected one, so OnStageModeChanged needn't repeat this.
    for (StageDiffMode mode : Engine::EnumValues<StageDiffMode>())
        hasNotification[mode] = _item.Stage->GetModeInstance(mode).ClaimableRewardsCount() > 0;
    _stageModeSwitcher->SetNotificationStates(hasNotification);
}

void StageSelectorItemDisplay::OnStageModeChanged(StageDiffMode mode) {
    if (!_item.Stage) return;
    _item.Stage->SetSelectedDiffMode(mode);
    if (_stageDisplay) _stageDisplay->SetStage(_item.Stage, mode);
    if (_stageModeSwitcher) _stageModeSwitcher->Refresh();
}

// Keeps the position even without an animation, because DistanceFromCenter needs it and OnEnable
// applies it again. 0.5 is the middle.
void StageSelectorItemDisplay::UpdatePosition(float position) {
    _position = position;
    if (_animation) _animation->Sample(GetObject(), position);
}

Engine::Task<> StageSelectorItemDisplay::TryPlayChestArrivalAnimations(std::stop_token cancellation) {
    if (_stageDisplay) co_await _stageDisplay->TryPlayChestArrivalAnimations(cancellation);
}

int StageSelectorItemDisplay::ClaimableChestAt(const Engine::Vector2& screenPoint) const {
    return _stageDisplay ? _stageDisplay->ClaimableChestAt(screenPoint) : -1;
}

Engine::RectTransform* StageSelectorItemDisplay::HardModeFeatureTarget() const {
    return _stageModeSwitcher ? _stageModeSwitcher->GetModeButtonTransform(StageDiffMode::Hard) : nullptr;
}

void StageSelectorItemDisplay::Describe(Engine::TypeBuilder<StageSelectorItemDisplay>& type) {
    type.Field<&StageSelectorItemDisplay::_stageDisplay>().FormerName("worldDisplay").Needed();
    type.Fields<&StageSelectorItemDisplay::_animation, &StageSelectorItemDisplay::_unknownToggle, &StageSelectorItemDisplay::_stageModeSwitcher>();
}

void StageSelectorScrollView::OnCreate() {
    ACarouselView::OnCreate();
    // Counts from the nearest stage at the time of the click, even during a scroll. On the way
    // from stage 2 to 3, a click at position 2.3 aims at 3 again, and one at 2.6 aims at 4.
    if (_previousButton) _previousButton->Clicked.AddListener({this, [this] { ScrollToIndex(_currentCellIndex - 1); }});
    if (_nextButton) _nextButton->Clicked.AddListener({this, [this] { ScrollToIndex(_currentCellIndex + 1); }});
}

void StageSelectorScrollView::ShowItem(int index, Engine::StageObject& cell) {
    if (auto* display = cell.GetComponent<StageSelectorItemDisplay>()) display->UpdateContent(_items[index]);
}

void StageSelectorScrollView::UpdateData(Items items, Stage scrollTo) {
    _items = std::move(items);
    Scroller().SetTotalCount(ItemCount());
    if (int index = IndexOf(scrollTo); index >= 0) {
        // Set directly and before SetPosition. If the scroller then reports the new position,
        // SetCurrentCellIndex finds the same index and doesn't notify anyone.
        _currentCellIndex = index;
        Scroller().StopScrolling();
        Scroller().SetPosition(static_cast<float>(index));
    }
    RefreshCells();
    // Needed even if the index is unchanged, because the new number of items decides whether there
    // is a next stage.
    RefreshButtons();
}

// Unlike UpdateData, notifies the listeners if the index changes.
void StageSelectorScrollView::SetStage(const Stage& stage) {
    int index = IndexOf(stage);
    if (index < 0) return;
    Scroller().StopScrolling();
    Scroller().SetPosition(static_cast<float>(index));
    SetCurrentCellIndex(index);
}

// Compares pointers, so the caller must pass the same instance that the items hold. Null must give
// -1: the unknown last cell also has a null stage, and the search would find it.
int StageSelectorScrollView::IndexOf(const Stage& stage) const {
    auto found = std::ranges::find(_items, stage, &StageScrollerItemData::Stage);
    return !stage || found == _items.end() ? -1 : static_cast<int>(found - _items.begin());
}

void StageSelectorScrollView::OnScrolled(float position) {
    UpdatePosition(position);
    // Selects the nearest stage. Exactly between two stages, selects the one with the even index.
    float nearest = std::nearbyint(position);
    // Keeps the index in range if the position lies beyond an end: with 4 items, 3.7 rounds to 4
    // and becomes 3. Without items, the inner max keeps the upper limit at 0, since std::clamp
    // needs limits in order.
    SetCurrentCellIndex(static_cast<int>(std::clamp(nearest, 0.0f, std::max(0.0f, static_cast<float>(ItemCount() - 1)))));
}

// Stores the index before it notifies, because listeners read CurrentCellIndex.
void StageSelectorScrollView::SetCurrentCellIndex(int index) {
    if (index == _currentCellIndex) return;
    _currentCellIndex = index;
    CurrentStageChanged.Dispatch(CurrentStage());
    RefreshButtons();
}

// The pointer leads into _items, so it mustn't be kept beyond the next UpdateData. The index can
// be out of range after the list has become shorter, which gives null.
const StageScrollerItemData* StageSelectorScrollView::CurrentStage() const {
    return _currentCellIndex >= 0 && _currentCellIndex < ItemCount() ? &_items[_currentCellIndex] : nullptr;
}

StageSelectorItemDisplay* StageSelectorScrollView::TryGetCurrentCellDisplay() const {
    Engine::StageObject* cell = CellOf(_currentCellIndex);
    return cell ? cell->GetComponent<StageSelectorItemDisplay>() : nullptr;
}

// Only starts the movement. The current index follows in OnScrolled as the stages pass the middle.
// The outer max turns the -1 of an empty list into 0.
Engine::Tween& StageSelectorScrollView::ScrollToIndex(int index) {
    index = std::max(0, std::min(index, ItemCount() - 1));  // the requested stage may be missing in Hard mode, which has fewer unlocked stages
    return Scroller().ScrollTo(static_cast<float>(index), _scrollToTweenTime, _scrollToEase);
}

void StageSelectorScrollView::RefreshButtons() {
    if (_nextButton) _nextButton->SetInteractable(_currentCellIndex < ItemCount() - 1);
    if (_previousButton) _previousButton->SetInteractable(_currentCellIndex > 0);
}

void StageSelectorScrollView::Describe(Engine::TypeBuilder<StageSelectorScrollView>& type) {
    type.Base<ACarouselView>();
    type.Fields<&StageSelectorScrollView::_previousButton, &StageSelectorScrollView::_nextButton>();
    type.Field<&StageSelectorScrollView::_scrollToTweenTime>().AtLeast(0);
    type.Field<&StageSelectorScrollView::_scrollToEase>();
}

// Finds the button for Hard mode of the stage in the middle, for tutorials.
class ActiveStageHardModeTargetReference : public Orvo::Tutorials::ATutorialSceneObjectReference {
public:
    Engine::StageObject* GetValue() const override {
        StageSelectorItemDisplay* nearest = nullptr;
        // Skips cells without a button for Hard mode. Cells at 0.2, 0.5 and 0.8 have distances of
        // 0.3, 0 and 0.3, so the second one wins. If two are equally near, the first one found
        // stays.
        auto compare = [&](StageSelectorItemDisplay& cell) {
            if (cell.HardModeFeatureTarget() && (!nearest || cell.DistanceFromCenter() < nearest->DistanceFromCenter())) nearest = &cell;
        };
        for (const auto& scene : Engine::Scene::All()) {
            for (const auto& root : scene->Roots()) root->ForEachInChildren<StageSelectorItemDisplay>(false, compare);
        }
        return nearest ? &nearest->HardModeFeatureTarget()->GetObject() : nullptr;
    }
};

static const Engine::Described<ActiveStageHardModeTargetReference> described;

}  // namespace Entities::WorldProgress
