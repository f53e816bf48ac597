/*
 * Runs a merge as a chain of coroutines: TryMerge finds a partner and starts Merge, which
 * highlights both towers, waits, and lets Fly carry the newer one over in the preview slot, until
 * FinishMerge removes it and raises the other's tier. Merges run one at a time, guarded by
 * _isMerging. Towers can change or vanish during each wait, so the coroutines hold instances, look
 * up their controllers again with OnField, and repeat the check with CanStillMerge.
 */
#include "game/level/fight/towers/TowerMerger.h"

#include "engine/callbacks/Busy.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/PreviewSlot.h"
#include "game/level/fight/towers/TowersManager.h"

namespace Entities::Level {

GridController* TowerMerger::Cells() { return CurrentLevel::Get<GridController>(); }

// Returns the current controller of the tower, which changes with each tier, or null after the end of the level.
TowerController* TowerMerger::OnField(const TowerInstance& tower) {
    if (!Cells()) return nullptr;
    auto& towers = Cells()->CurrentTowers();
    auto found = std::ranges::find_if(towers, [&](const auto& candidate) { return candidate && candidate->Instance().get() == &tower; });
    return found == towers.end() ? nullptr : found->Get();
}

bool TowerMerger::CanStillMerge(const TowerInstance& newer, const TowerInstance& other) {
    return OnField(newer) && OnField(other) && newer.CanMergeWith(other);
}

void TowerMerger::ShowMatch(const TowerInstance& tower, bool isShown) {
    if (TowerController* controller = OnField(tower)) controller->SetMergePossibleEffectActive(isShown);
}

// Picks the first match in the order of CurrentTowers, whose entries can be null. Returning true
// means that a merge was started, not that it will succeed, as Merge isn't awaited.
bool TowerMerger::TryMerge(TowerController& tower) {
    if (!Cells() || !_previewSlot) return false;
    for (const auto& other : Cells()->CurrentTowers()) {
        if (!other || other == &tower || !other->CanMergeWith(tower)) continue;
        Merge(tower.Instance(), other->Instance());
        return true;
    }
    return false;
}

// Takes the pointers by value, because the coroutine outlives the call in TryMerge and must keep
// both instances alive.
Engine::Task<> TowerMerger::Merge(Tower newer, Tower other) {
    co_await Engine::While([this] { return _isMerging; });
    Engine::Busy busy(_isMerging);
    ShowMatch(*newer, true);
    ShowMatch(*other, true);
    co_await Engine::Seconds(_showDuration);
    if (CanStillMerge(*newer, *other)) co_await Fly(newer, other);
    ShowMatch(*newer, false);
    ShowMatch(*other, false);
}

// Both towers must be on the field, which Merge checks right before. The reference newTower is
// used only before the first wait, as the controller may be gone afterwards.
Engine::Task<> TowerMerger::Fly(Tower newer, Tower other) {
    TowerController& newTower = *OnField(*newer);
    newTower.DisableBehaviour();
    // Puts the preview slot where the tower stands before the tower becomes its child, so that the
    // tower doesn't jump.
    _previewSlot->PlaceAt(newTower.CurrentSlot()->SnapPosition());
    _previewSlot->SetOccupiedTower(&newTower);
    _previewSlot->SetTargetPosition(OnField(*other)->CurrentSlot()->SnapPosition());
    newTower.UpdateSlot(*_previewSlot);
    co_await Engine::Seconds(_flightDuration);
    // The flag is shared with the callback, which may run after this coroutine has ended. It
    // starts as true if the towers can't merge any more, and then there is no animation to wait
    // for.
    auto isGone = std::make_shared<bool>(!CanStillMerge(*newer, *other));
    if (!*isGone) OnField(*newer)->PlayMergeDisappearAnimation([isGone] { *isGone = true; });
    // Also stops when the newer tower has left the field, so that the wait doesn't depend on the
    // animation's callback alone.
    co_await Engine::While([&] { return !*isGone && OnField(*newer); });
    _previewSlot->SetOccupiedTower(nullptr);
    FinishMerge(newer, other);
}

// Merges the towers. If a card has changed the tier of one tower in the meantime, they can't merge, and the newer tower returns to its cell.
void TowerMerger::FinishMerge(const Tower& newer, const Tower& other) {
    TowerController* newTower = OnField(*newer);
    CellController* cellOfNewer = newTower ? Cells()->TryGetCellController(newer->SlotCoords()) : nullptr;
    if (!cellOfNewer) return;
    if (!CanStillMerge(*newer, *other)) {
        newTower->UpdateSlot(*cellOfNewer);
        return newTower->EnableBehaviour();
    }
    // Frees the cell before its tower is destroyed, and raises the other tower last. Two towers of
    // tier 2 become one of tier 3 and an empty cell, and the statistics record tier 3, because
    // they read it after the change.
    Cells()->SetCellOccupied(*cellOfNewer, nullptr);
    TowerFactory::DestroyTowerController(newTower);
    other->IncrementTier();
    auto* analytics = Orvo::Core::AGame::Service<LevelAnalyticsController>();
    if (analytics) analytics->CurrentWaveStats()->MergedTowers.push_back({other->Definition(), other->Tier()});
}

void TowerMerger::Describe(Engine::TypeBuilder<TowerMerger>& type) {
    type.Field<&TowerMerger::_previewSlot>();
    type.Field<&TowerMerger::_showDuration>().AtLeast(0);
    type.Field<&TowerMerger::_flightDuration>().AtLeast(0);
}

}  // namespace Entities::Level
