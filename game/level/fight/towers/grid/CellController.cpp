/*
 * Mirrors one cell of the grid on screen and turns pointer input on it into selection, highlights
 * and unlock requests. LinkData connects the cell's data, and UnlinkData must run before other
 * data can be linked. Without data the cell counts as locked but sends no unlock request. The
 * displays and animations are optional, so each use tests for null first.
 */
#include "game/level/fight/towers/grid/CellController.h"

#include "engine/input/EventSystem.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/presentation/visuals/VisualIDs.h"
#include "framework/core/text/Debug.h"

namespace Entities::Level {

void CellController::LinkData(Level::Cell* cell) {
    if (!cell) return Debug::LogError("You are trying to link null data to CellController", this);
    if (_cell) return Debug::LogError("You are trying to link data to CellController that already has data linked", this);
    _cell = cell;
    _subscriptions.Listen(cell->OnStateChanged(), {this, &CellController::ShowState});
    // The signal reports only later changes, so the current state has to be shown here once.
    ShowState();
}

void CellController::UnlinkData() {
    _subscriptions.End();
    _cell = nullptr;
}

void CellController::ShowState() {
    if (_state) _state->ApplyState(IsUnlocked() ? STATE_UNLOCKED : STATE_LOCKED);
}

Engine::Transform& CellController::ContentParent() const { return _contentParent ? *_contentParent : GetTransform(); }

void CellController::SetOccupiedTower(TowerController* tower) {
    _occupiedTower = tower;
    // The pointer serves as a flag: null switches the display off.
    if (_towerSpawnedToggle) _towerSpawnedToggle->SetState(tower);
    _occupiedTowerChanged.Dispatch();
}

void CellController::SetHighlightActive(bool active) {
    // The count never drops below zero, so OnCreate can pass false to switch the display off
    // without spoiling later counts. Calls with true, true, false leave 1 and the highlight stays;
    // one more false gives 0 and ends it.
    _highlightCount = std::max(_highlightCount + (active ? 1 : -1), 0);
    if (_highlightToggle && (active || _highlightCount == 0)) _highlightToggle->SetState(active);
}

void CellController::PlayArrivalAnimation() {
    if (_arrivalAnimation) _arrivalAnimation->Play();
}

void CellController::PlayMergeAnimation(int level) {
    if (level == 2 && _mergeAnimationToLevel2) _mergeAnimationToLevel2->Play();
    if (level == 3 && _mergeAnimationToLevel3) _mergeAnimationToLevel3->Play();
}

void CellController::SetUnlockAvailable(bool available) {
    if (_unlockAvailableToggle) _unlockAvailableToggle->SetState(available);
}

void CellController::OnPointerClick(Engine::PointerEvent&) {
    // IsUnlocked is also false without data, hence the separate test of _cell.
    if (_cell && !IsUnlocked()) _unlockWanted.Dispatch(*this);
}

void CellController::OnPointerDown(Engine::PointerEvent&) {
    TowerController* tower = OccupiedTower();
    if (!tower || _pressedTower.WasSet()) return;  // a second finger changes nothing
    // Remembers the tower, so that OnPointerUp ends the preview on this one even if the cell holds
    // another by then.
    _pressedTower = tower;
    tower->SetReplacePreviewActive(true);
    SetHighlightActive(true);
    Engine::EventSystem::Select(&tower->GetObject());
}

void CellController::OnPointerUp(Engine::PointerEvent&) {
    if (_pressedTower) _pressedTower->SetReplacePreviewActive(false);
    if (_pressedTower.WasSet()) SetHighlightActive(false);  // also if the tower was replaced while it was pressed
    _pressedTower = nullptr;
    if (IsOccupied()) Engine::EventSystem::Select(nullptr);
}

void CellController::Describe(Engine::TypeBuilder<CellController>& type) {
    using Self = CellController;
    type.Fields<&Self::_state, &Self::_highlightToggle, &Self::_towerSpawnedToggle, &Self::_unlockAvailableToggle, &Self::_unlockCostPosition,
                &Self::_contentParent, &Self::_arrivalAnimation, &Self::_mergeAnimationToLevel2, &Self::_mergeAnimationToLevel3,
                &Self::_towerVisualID>();
}

}  // namespace Entities::Level
