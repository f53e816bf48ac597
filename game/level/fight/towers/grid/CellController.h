#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "engine/input/Pointer.h"
#include "framework/core/Fwd.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/grid/Grid.h"

namespace Entities::Level {

// Shows a cell of the grid and holds its tower. Pressing it selects the tower. Tapping a locked cell requests to unlock it.
class CellController : public Engine::Component,
                       public ISlot,
                       public Engine::IPointerDownHandler,
                       public Engine::IPointerUpHandler,
                       public Engine::IPointerClickHandler {
public:
    static constexpr const char* STATE_LOCKED = "Locked";
    static constexpr const char* STATE_UNLOCKED = "Unlocked";
    static void Describe(Engine::TypeBuilder<CellController>& type);

    void LinkData(Cell* cell);
    void UnlinkData();
    Level::Cell* Cell() const { return _cell; }
    bool IsUnlocked() const { return _cell && _cell->IsUnlocked(); }
    bool IsOccupied() const { return static_cast<bool>(_occupiedTower); }
    bool IsFree() const { return IsUnlocked() && !IsOccupied(); }

    Level::Coords Coords() const override { return _cell ? _cell->Coords() : Level::Coords(0, 0); }
    Engine::Transform& ContentParent() const override;
    Orvo::VisualPresets::PrefabVisualID* TowerVisualID() const override { return _towerVisualID.Get(); }
    Engine::Vector3 SnapPosition() const override { return GetTransform().Position(); }
    TowerController* OccupiedTower() const override { return _occupiedTower.Get(); }
    void SetOccupiedTower(TowerController* tower) override;
    Engine::Signal<>& SignalOccupiedTowerChanged() { return _occupiedTowerChanged; }

    // Highlights the cell, or ends a highlight. Each call with true needs its own call with false: the cell stays highlighted until all highlights
    // have ended.
    void SetHighlightActive(bool active);
    void PlayMergeAnimation(int level);
    void PlayArrivalAnimation();  // played when a new tower is placed in the cell

    // Shows whether the player can unlock this locked cell now.
    void SetUnlockAvailable(bool available);
    Engine::Transform& UnlockCostPosition() const { return _unlockCostPosition ? *_unlockCostPosition : GetTransform(); }
    Engine::Signal<CellController&>& UnlockWanted() { return _unlockWanted; }

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnPointerClick(Engine::PointerEvent& event) override;

protected:
    void OnCreate() override { SetHighlightActive(false); }

private:
    void ShowState();

    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _state;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _highlightToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _towerSpawnedToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _unlockAvailableToggle;
    Engine::Ref<Engine::Transform> _unlockCostPosition;
    Engine::Ref<Engine::Transform> _contentParent;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _arrivalAnimation;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _mergeAnimationToLevel2;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _mergeAnimationToLevel3;
    Engine::Ref<Orvo::VisualPresets::PrefabVisualID> _towerVisualID;
    Level::Cell* _cell = nullptr;  // null if no grid is linked
    Engine::Ref<TowerController> _occupiedTower;
    Engine::Ref<TowerController> _pressedTower;
    int _highlightCount = 0;
    Engine::Subscriptions _subscriptions;
    Engine::Signal<> _occupiedTowerChanged;
    Engine::Signal<CellController&> _unlockWanted;
};

}  // namespace Entities::Level
