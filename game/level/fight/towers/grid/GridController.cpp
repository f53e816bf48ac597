/*
 * Connects the cells on screen with the grid of a run and keeps track of the towers in them.
 * Initialize links the cells and places saved towers; Terminate has to run before the next
 * Initialize, because a linked grid is not replaced. The cells hold the truth about occupation:
 * after a change, RebuildCurrentTowers derives the list of towers from them, hands it to the run
 * and notifies listeners. Lookups go through CellControllers, which leaves out cells beyond the
 * tower limit of the level.
 */
#include "game/level/fight/towers/grid/GridController.h"

#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/pace/PowerMonitors.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

void GridController::OnCreate() {
    // Other methods use the entries without a null test, so empty ones are dropped first. Cells
    // from the scene take precedence over the prefab.
    std::erase_if(_cellControllers, [](const auto& cell) { return !cell; });
    if (!_cellControllers.empty() || !_cellControllerPrefab) return;
    Coords size(RunInstance::MaxGridWidth, RunInstance::MaxGridHeight);
    for (int i = 0; i < size.x * size.y; ++i) {
        CellController& cell = Engine::Instantiate(*_cellControllerPrefab, &GetObject());
        // Row by row, like Grid::IndexToCoords, because cells and controllers are matched by
        // index.
        cell.GetTransform().SetLocalPosition(_layoutHandler.CalculatePosition({i % size.x, i / size.x}, size));
        _cellControllers.emplace_back(&cell);
    }
}

void GridController::Initialize(RunInstance& run, LevelScene& scene) {
    // Must be set before LinkData, which reads the tower limit of the run through CellControllers.
    _currentRun = &run;
    LinkData(run.Grid());
    // Passes a copy, because Restore ends by replacing the run's own list.
    if (!run.GridTowers().empty()) Restore(RunInstance::Towers(run.GridTowers()), *scene.Get<TowersManager>());
}

// Places the towers of a saved run. The run's list of towers doesn't change until all towers have been placed, even if one of them fails.
void GridController::Restore(const std::vector<std::shared_ptr<TowerInstance>>& towers, TowersManager& manager) {
    // While this is set, RebuildCurrentTowers doesn't write to the run. Otherwise the first placed
    // tower would shrink the saved list to one entry.
    _isRestoring = true;
    for (const std::shared_ptr<TowerInstance>& tower : towers) {
        bool isRestored = false;
        Engine::Guarded("Restoring a tower of a continued run", [&] {
            CellController* cell = tower && tower->Definition() ? TryGetCellController(tower->SlotCoords()) : nullptr;
            isRestored = cell && manager.TryInstantiateTowerController(tower, *cell, TowerPlacementSource::Restore);
        });
        if (!isRestored) Debug::LogError("A tower of the continued run could not be placed and is removed", this);
    }
    _isRestoring = false;
    // Now writes the towers that were really placed to the run, which drops the failed ones.
    RebuildCurrentTowers();
}

void GridController::Terminate() {
    // Notifies the listeners of the cells, because the next floor of a challenge uses the same cells and displays.
    for (const auto& cell : _cellControllers) {
        // Sets the cell directly instead of through SetCellOccupied, which would write the emptied
        // list of towers to the run.
        if (cell && cell->OccupiedTower()) cell->SetOccupiedTower(nullptr);
    }
    UnlinkData();
    _currentRun = nullptr;
    _currentTowers.clear();
}

void GridController::LinkData(Level::Grid& grid) {
    if (_grid) return Debug::LogError("You are trying to link data to GridController that already has data linked", this);
    _grid = &grid;
    auto cells = CellControllers();
    // The cells receive pointers into the grid's vector, so it must not be resized while they are
    // linked. Controllers beyond the end of the grid stay without data and are never free.
    for (std::size_t i = 0; i < std::min(cells.size(), grid.Cells().size()); ++i) cells[i]->LinkData(&grid.Cells()[i]);
    // Hides cells that can't be used in this level.
    for (std::size_t i = 0; i < _cellControllers.size(); ++i) _cellControllers[i]->GetObject().SetActive(i < cells.size());
}

void GridController::UnlinkData() {
    // Covers all controllers, including those beyond the tower limit.
    for (const auto& cell : _cellControllers) {
        if (cell) cell->UnlinkData();
    }
    _grid = nullptr;
}

std::span<const Engine::Ref<CellController>> GridController::CellControllers() const {
    // A limit below 1 means that all cells can be used. With 15 controllers, a limit of 7 gives
    // the first 7 and a limit of 20 gives all 15.
    int limit = _currentRun ? _currentRun->LevelContext().TowerCountLimit() : 0;
    std::span cells(_cellControllers);
    return limit >= 1 ? cells.first(std::min<std::size_t>(limit, cells.size())) : cells;
}

CellController* GridController::TryGetFreeCell() const {
    auto cells = CellControllers();
    // The first free cell in list order wins. The projection turns each reference into the
    // controller on which IsFree is called.
    auto freeCell = std::ranges::find_if(cells, &CellController::IsFree, [](const auto& cell) -> const CellController& { return *cell; });
    return freeCell == cells.end() ? nullptr : freeCell->Get();
}

int GridController::GetFreeCellCount() const {
    return static_cast<int>(std::ranges::count_if(CellControllers(), [](const auto& cell) { return cell->IsFree(); }));
}

bool GridController::HasLockedCell() const {
    // Cells without data also report that they are not unlocked, so they are excluded by the first
    // test.
    return std::ranges::any_of(CellControllers(), [](const auto& cell) { return cell->Cell() && !cell->IsUnlocked(); });
}

CellController* GridController::TryGetSlotCell(int slotIndex) const {
    auto cells = CellControllers();
    if (slotIndex >= 0 && slotIndex < static_cast<int>(cells.size())) return cells[slotIndex].Get();
    // With 15 controllers and a limit of 7, slot 3 returns a cell, slot 9 returns null silently
    // because the level doesn't use it, and slot 15 also logs an error.
    bool isUnusedInLevel = slotIndex >= 0 && slotIndex < static_cast<int>(_cellControllers.size());
    if (!isUnusedInLevel) Debug::LogError(fmt::format("Tower slot index out of range ({} >= {})", slotIndex, _cellControllers.size()), this);
    return nullptr;
}

CellController* GridController::TryGetCellController(Coords coords) const {
    // The index in the grid is also the index of the controller. In a grid of width 5, (1, 2) is
    // index 11, which gives null if the limit is 7.
    std::optional<int> index = _grid ? _grid->TryCoordsToIndex(coords) : std::nullopt;
    auto cells = CellControllers();
    return index && *index < static_cast<int>(cells.size()) ? cells[*index].Get() : nullptr;
}

bool GridController::TryPlaceTower(TowerController& tower, CellController& cell, TowerPlacementSource source) {
    // A tower that is already in this cell may be placed again.
    if (cell.IsOccupied() && cell.OccupiedTower() != &tower) return false;
    for (const auto& otherCell : CellControllers()) {
        // Moving a tower empties its previous cell first, so that it never stands in two cells.
        // The list is rebuilt only once, by SetCellOccupied below.
        if (otherCell != &cell && otherCell->OccupiedTower() == &tower) otherCell->SetOccupiedTower(nullptr);
    }
    tower.UpdateSlot(cell);
    SetCellOccupied(cell, &tower);
    // Restored and upgraded towers are not reported as newly placed.
    if (source == TowerPlacementSource::Default || source == TowerPlacementSource::InitialSpawn) ReportPlacedTower(tower);
    // Comes after the slot, the cell and the list are updated, so that listeners see the finished
    // placement.
    Engine::Guarded("A listener of a placed tower",
                    [&] { Orvo::Core::AGame::GlobalEventAggregator().Trigger(TowerPlacedEvent(tower, cell, source)); });
    if (source == TowerPlacementSource::Default && !IsHeroTower(tower)) ShowRangeVisualizer(&tower);
    return true;
}

void GridController::ReportPlacedTower(const TowerController& tower) const {
    auto weakness = _currentRun ? _currentRun->MostSignificantWeakness() : std::nullopt;
    // Without a known weakness or a definition, the tower counts with the plain factor of 1.
    bool isStrong = weakness && tower.Definition() && weakness->DamageType == tower.Definition()->DamageType();
    RuntimePlayerPowerMonitor::NotifyTowerPlaced(tower.Definition(), isStrong ? RuntimePlayerPowerMonitor::ELEMENTAL_WEAKNESS_MULT : 1);
}

void GridController::SetCellOccupied(CellController& cell, TowerController* tower) {
    // Has to come before the rebuild, which reads the cells. Null empties the cell.
    cell.SetOccupiedTower(tower);
    RebuildCurrentTowers();
}

void GridController::RebuildCurrentTowers() {
    _currentTowers.clear();
    RunInstance::Towers instances;
    for (const auto& cell : CellControllers()) {
        TowerController* tower = cell->OccupiedTower();
        // A tower found in several cells is listed once, at its first cell.
        if (!tower || std::ranges::find(_currentTowers, tower) != _currentTowers.end()) continue;
        _currentTowers.emplace_back(tower);
        instances.push_back(tower->Instance());
    }
    if (_currentRun && !_isRestoring) _currentRun->SetGridTowers(std::move(instances));
    _cellContentChanged.Dispatch();
}

bool GridController::IsHeroTower(const TowerController& tower) {
    auto* categories = TowerCategoryDefinitionTranslator::Instance();
    TowerCategoryDefinition* heroTowers = categories ? categories->HeroTower() : nullptr;
    // The test of heroTowers keeps towers without a category from matching a missing hero
    // category.
    return heroTowers && tower.Definition() && tower.Definition()->Category() == heroTowers;
}

int GridController::GetHighestTowerTierOnGrid(const ATowerDefinition& definition) const {
    // Stays 0 if no such tower is on the grid.
    int highest = 0;
    for (const auto& cell : CellControllers()) {
        TowerController* tower = cell->OccupiedTower();
        if (tower && tower->Definition() == &definition) highest = std::max(highest, tower->Instance()->Tier());
    }
    return highest;
}

void GridController::ShowRangeVisualizer(TowerController* tower) {
    auto* weapon = tower ? Engine::As<IWeaponWithRangeVisualizer>(tower->Attachment()) : nullptr;
    // A tower without a range display leaves the ranges of the others as they are.
    if (!weapon) return;
    HideRangeVisualizers(weapon);
    weapon->SetRangeVisualizerActive(true);
}

void GridController::HideRangeVisualizers(const IWeaponWithRangeVisualizer* except) {
    // Reaches only towers in the current list. Without an exception, all their ranges are hidden.
    for (const auto& tower : _currentTowers) {
        auto* weapon = tower ? Engine::As<IWeaponWithRangeVisualizer>(tower->Attachment()) : nullptr;
        if (weapon && weapon != except) weapon->SetRangeVisualizerActive(false);
    }
}

void GridController::Describe(Engine::TypeBuilder<GridController>& type) {
    type.Fields<&GridController::_cellControllers, &GridController::_layoutHandler, &GridController::_cellControllerPrefab>();
}

}  // namespace Entities::Level
