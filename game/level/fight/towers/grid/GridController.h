#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/stats/modifiers/ModifiableVariable.h"
#include "game/level/fight/Fwd.h"
#include "game/level/fight/towers/grid/CellController.h"

namespace Entities::Level {

enum class TowerPlacementSource { Default = 0, Restore = 1, InitialSpawn = 2, Upgrade = 3 };

struct TowerPlacedEvent : Orvo::Core::IEvent {
    TowerPlacedEvent(Level::TowerController& tower, Level::CellController& cell, TowerPlacementSource source)
        : TowerController(&tower), CellController(&cell), Source(source) {}
    Engine::Ref<Level::TowerController> TowerController;
    Engine::Ref<Level::CellController> CellController;
    TowerPlacementSource Source;
};

// The grid on which towers are built. Controls which cells can be used, which tower is in which cell, and which range is shown.
class GridController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GridController>& type);

    void Initialize(RunInstance& run, LevelScene& scene);
    void Terminate();

    Level::Grid* Grid() const { return _grid.Get(); }
    // Returns the cells that the level allows, in the order in which they are filled.
    std::span<const Engine::Ref<CellController>> CellControllers() const;
    const std::vector<Engine::Ref<TowerController>>& CurrentTowers() const { return _currentTowers; }
    Engine::Signal<>& CellContentChanged() { return _cellContentChanged; }

    bool HasAnyFreeCell() const { return TryGetFreeCell(); }
    int GetFreeCellCount() const;
    bool HasLockedCell() const;  // a locked cell is covered by rubble
    CellController* TryGetFreeCell() const;
    CellController* TryGetSlotCell(int slotIndex) const;
    CellController* TryGetCellController(Coords coords) const;

    // Places the tower in the cell. Returns false if the cell is occupied by another tower.
    bool TryPlaceTower(TowerController& tower, CellController& cell, TowerPlacementSource source);
    void SetCellOccupied(CellController& cell, TowerController* tower);
    static bool IsHeroTower(const TowerController& tower);
    int GetHighestTowerTierOnGrid(const ATowerDefinition& definition) const;

    void ShowRangeVisualizer(TowerController* tower);
    void HideRangeVisualizers(const IWeaponWithRangeVisualizer* except = nullptr);

protected:
    void OnCreate() override;
    void OnDestroy() override { UnlinkData(); }

private:
    void Restore(const std::vector<std::shared_ptr<TowerInstance>>& towers, TowersManager& manager);
    void LinkData(Level::Grid& grid);
    void UnlinkData();
    void ReportPlacedTower(const TowerController& tower) const;
    void RebuildCurrentTowers();

    std::vector<Engine::Ref<CellController>> _cellControllers;
    HexagonalGridLayoutHandler _layoutHandler;
    Engine::Ref<CellController> _cellControllerPrefab;  // template for the cells, if the scene has none
    Engine::Ref<Level::Grid> _grid;
    Engine::Ref<RunInstance> _currentRun;
    std::vector<Engine::Ref<TowerController>> _currentTowers;
    bool _isRestoring = false;
    Engine::Signal<> _cellContentChanged;
};

}  // namespace Entities::Level
