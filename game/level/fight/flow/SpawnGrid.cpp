/*
 * Turns a request for a number of enemies into world positions on a grid of cells. The controller
 * first collects the cells that match the request, then either picks the least recently used ones
 * or lays a line through one row. The definition holds the shared geometry and zones, while the
 * grid in the scene adds overrides for single cells and the time of each cell's last use. Those
 * times persist between requests, so later spawns spread to cells that have rested. The lists of
 * matching cells and of the row are scratch data, refilled when needed.
 */
#include "game/level/fight/flow/SpawnGrid.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/pace/Clock.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/units/EnemyDefinition.h"

namespace Entities::Level {

using Engine::Random;
using Engine::Vector3;

namespace {

// Combines the flags of the bands that contain the index. If bands with zones 1 and 2 overlap
// there, the result is 3. An index outside the bands gets 0, which no complete selection matches.
int ZonesOf(const auto& bands, int index) {
    int zones = 0;
    for (const SpawnBand& band : bands) zones |= band.Contains(index) ? band.Band : 0;
    return zones;
}

float HalfRange(float width) { return width > 0 ? Random::Range(-width / 2, width / 2) : 0; }

}  // namespace

// Rows decide the vertical zone, whereas the column decides both the horizontal and the depth
// zone. Without a selection, every cell matches.
bool SpawnGridDefinition::Matches(const SpawnZoneSelection* selection, int index) const {
    if (!selection) return true;
    int column = ColumnOf(index);
    return selection->Matches(ZonesOf(_vertical, RowOf(index)), ZonesOf(_horizontal, column), ZonesOf(_depth, column));
}

// Returns the centre of the cell relative to the middle of the grid. With a size of 11 x 19 and 8
// x 6 cells, index 9 is column 1, row 1: x = 1.375 * 1.5 - 5.5 = -3.4375, and z is about 3.167 *
// 1.5 - 9.5 = -4.75.
Vector3 SpawnGridDefinition::GetLocalCellPosition(int index) const {
    Vector3 cell = CellSize();
    return {cell.x * (static_cast<float>(ColumnOf(index)) + 0.5f) - _size.x / 2, 0, cell.z * (static_cast<float>(RowOf(index)) + 0.5f) - _size.y / 2};
}

Vector3 SpawnGridDefinition::GetTravel() const {
    // Taking the clearance off the cell size keeps enemies of neighbouring cells that far apart,
    // even at facing edges. A clearance larger than the cell leaves no travel, so enemies spawn at
    // the centre.
    Vector3 maxTravel = glm::max(CellSize() - Vector3(_slotClearance), Vector3(0));
    return {std::clamp(_fill.x, 0.0f, 1.0f) * maxTravel.x, 0, std::clamp(_fill.y, 0.0f, 1.0f) * maxTravel.z};
}

SpawnRequest SpawnRequest::Create(const EnemyDefinition& definition, int count) {
    // The request only points to the zones, so they must outlive it.
    return {.Zones = &definition.SpawnZones(), .Count = std::max(count, 1)};
}

SpawnRequest SpawnRequest::Create(const EnemyDefinition& definition, const EnemyDispersion& dispersion, int count) {
    return {.Zones = dispersion.OverrideSpawnPointType ? &dispersion.SpawnZones : &definition.SpawnZones(),
            .Formation = dispersion.SpawnInLine ? SpawnFormation::Line : SpawnFormation::Random,
            .Count = std::max(count, 1),
            .SlotStepOverride = dispersion.OverrideSpawnInLinePointOffset ? dispersion.SpawnInLinePointOffset : -1};
}

SpawnGridDefinition* SpawnGrid::Definition() const {
    return GameplayGlobalData::Instance() ? GameplayGlobalData::Instance()->SpawnGrid.Get() : nullptr;
}

std::pair<float, float> SpawnGrid::HorizontalWorldBounds() const {
    float half = Definition() ? Definition()->Size().x / 2 : 0, middle = GetTransform().Position().x;
    return {middle - half, middle + half};
}

const SpawnGrid::CellOverride* SpawnGrid::GetOverride(int index) const {
    const SpawnGridDefinition* grid = Definition();
    if (!grid) return nullptr;
    // If several overrides name the same cell, the first one counts.
    auto found = std::ranges::find(_overrides, glm::ivec2(grid->ColumnOf(index), grid->RowOf(index)), &CellOverride::cell);
    return found == _overrides.end() ? nullptr : &*found;
}

bool SpawnGrid::Matches(const SpawnZoneSelection* selection, int index) const {
    const CellOverride* cell = GetOverride(index);
    return Definition() && !(cell && cell->disabled) && Definition()->Matches(selection, index);
}

float SpawnGrid::WeightOf(int index) const {
    const CellOverride* cell = GetOverride(index);
    return cell ? std::max(cell->weight, 0.0f) : 1;
}

float SpawnGrid::LastUse(int index) {
    auto count = static_cast<std::size_t>(std::max(CellCount(), 1));
    // A changed cell count makes the old indices meaningless, so the history starts again. The
    // lowest float makes unused cells older than any used one.
    if (_lastUses.size() != count) _lastUses.assign(count, std::numeric_limits<float>::lowest());
    return _lastUses[index];
}

void SpawnGrid::MarkCellUsed(int index) {
    // Called only to give the list its proper size before the write below.
    LastUse(index);
    _lastUses[index] = Now();
}

Vector3 SpawnGrid::GetCellPosition(int index) const {
    const CellOverride* cell = GetOverride(index);
    return cell && cell->origin ? cell->origin->Position() : GetTransform().TransformPoint(Definition()->GetLocalCellPosition(index));
}

Vector3 SpawnGrid::GetSpawnPosition(int index) const {
    const CellOverride* cell = GetOverride(index);
    Vector3 travel = Definition()->GetTravel();
    // An origin is an exact point, so it gets no random offset.
    if ((cell && cell->origin) || glm::dot(travel, travel) < 1e-10f) return GetCellPosition(index);
    float offsetX = HalfRange(travel.x), offsetZ = HalfRange(travel.z);
    // The offset is computed along the grid's own axes and must be turned with the grid.
    return GetCellPosition(index) + GetTransform().Rotation() * Vector3(offsetX, 0, offsetZ);
}

std::optional<std::pair<float, float>> SpawnGridController::HorizontalWorldBounds() const {
    return _grid ? std::optional(_grid->HorizontalWorldBounds()) : std::nullopt;
}

void SpawnGridController::GetSpawnPositions(const SpawnRequest& request, std::vector<Vector3>& results) {
    results.clear();
    FindMatching(request.Zones);
    if (_matching.empty()) {
        if (!std::exchange(_loggedNoCells, true)) {
            Debug::LogError(
                "[SpawnGridController] No grid cell matches the request — spawning at the grid origin. Further occurrences are not logged.", this);
        }
        // Keeps the promise of exactly Count positions, though they all coincide.
        results.assign(request.Count, _grid ? _grid->GetTransform().Position() : GetTransform().Position());
    } else if (request.Formation == SpawnFormation::Line) {
        FillLine(request, results);
    } else {
        // Each pick marks its cell as used, so the next pick prefers cells with an older use.
        for (int i = 0; i < request.Count; ++i) UseCell(PickLeastRecentCell(), results, false);
    }
}

void SpawnGridController::FindMatching(const SpawnZoneSelection* zones) {
    _matching.clear();
    const SpawnGridDefinition* grid = _grid ? _grid->Definition() : nullptr;
    if (!grid) return;
    if (zones && zones->HasExplicitCells()) {
        for (const glm::ivec2& cell : zones->Cells()) {
            bool isInside = cell.x >= 0 && cell.y >= 0 && cell.x < grid->Columns() && cell.y < grid->Rows();
            if (isInside && _grid->Matches(nullptr, grid->ToIndex(cell.x, cell.y))) _matching.push_back(grid->ToIndex(cell.x, cell.y));
        }
        // Listed cells that are disabled or outside the grid are dropped. If none is left, the
        // search falls through to the zones.
        if (!_matching.empty()) return;
    }
    for (int i = 0; i < grid->CellCount(); ++i) {
        if (_grid->Matches(zones, i)) _matching.push_back(i);
    }
}

// Returns the matching cell that has been unused for the longest time. If several cells were last used at the same time, draws one of them by weight.
int SpawnGridController::PickLeastRecentCell() {
    // Needs at least one matching cell, which GetSpawnPositions ensures.
    int chosenCell = _matching.front();
    float earliestUse = std::numeric_limits<float>::max(), totalWeight = 0;
    for (int cell : _matching) {
        float lastUse = _grid->LastUse(cell);
        if (lastUse > earliestUse) continue;
        // An older cell discards the earlier candidates, so their weights must no longer count.
        if (lastUse < earliestUse) totalWeight = 0;
        earliestUse = lastUse;
        float weight = _grid->WeightOf(cell);
        totalWeight += weight;
        // Draws in a single pass. For equally old cells with weights 1, 1 and 2, the chances to
        // replace the choice are 1, 1/2 and 2/4, which gives final chances of 1/4, 1/4 and 1/2.
        // While the total is 0, the cell is taken anyway, so a cell of weight 0 can still be
        // chosen.
        if (totalWeight <= 0 || Random::Value() < weight / totalWeight) chosenCell = cell;
    }
    return chosenCell;
}

void SpawnGridController::UseCell(int cell, std::vector<Vector3>& results, bool exact) {
    _grid->MarkCellUsed(cell);
    results.push_back(exact ? _grid->GetCellPosition(cell) : _grid->GetSpawnPosition(cell));
}

// Selects a random row in which at least count cells match the request. If there is no such row, selects any row with a matching cell.
void SpawnGridController::PickRow(int count) {
    const SpawnGridDefinition& grid = *_grid->Definition();
    int chosenRow = -1, candidateCount = 0;
    // The second pass runs only if no row has enough room.
    for (bool needsRoom : {true, false}) {
        for (int row = 0; row < grid.Rows(); ++row) {
            auto cells = std::ranges::count_if(_matching, [&](int cell) { return grid.RowOf(cell) == row; });
            if (cells == 0 || (needsRoom && cells < count)) continue;
            // The third candidate, for example, replaces the choice with a chance of 1/3, so all
            // candidates end up equally likely.
            if (Random::Range(0, ++candidateCount) == 0) chosenRow = row;
        }
        if (chosenRow >= 0) break;
    }
    _row.clear();
    std::ranges::copy_if(_matching, std::back_inserter(_row), [&](int cell) { return grid.RowOf(cell) == chosenRow; });
    // Explicit cells arrive in the order of their list; a line needs them by column.
    std::ranges::sort(_row);
}

void SpawnGridController::FillLine(const SpawnRequest& request, std::vector<Vector3>& results) {
    int count = request.Count;
    PickRow(count);
    int size = static_cast<int>(_row.size());
    // Turns free cells between enemies into a distance: 2 free cells give a step of 3. An override
    // of 0 is valid and means adjacent cells.
    int step = std::max((request.SlotStepOverride >= 0 ? request.SlotStepOverride : _lineCellStep) + 1, 1);
    // Narrows a line that is too long. Three enemies with step 4 span 8, too much for 8 cells, so
    // the step becomes 7 / 2 = 3.
    if ((count - 1) * step >= size && count > 1) step = std::max((size - 1) / (count - 1), 1);
    int span = (count - 1) * step;
    // Picks a random start that still leaves room for the line. Three enemies with step 3 span 6,
    // so in 8 cells they start at 0 or 1.
    int index = span < size ? Random::Range(0, size - span) : 0;
    // The remainder matters only if there are more enemies than cells: with 10 enemies in 8 cells,
    // the last two reuse cells 0 and 1. Exact positions keep the line straight.
    for (int i = 0; i < count; ++i, index += step) UseCell(_row[index % size], results, true);
}

void SpawnZoneSelection::Describe(Engine::TypeBuilder<SpawnZoneSelection>& type) {
    using Self = SpawnZoneSelection;
    type.Fields<&Self::_useSpecificCells, &Self::_cells>();
    type.Field<&Self::_vertical>().Between(0, 7);
    type.Field<&Self::_horizontal>().Between(0, 7);
    // Depth has only two flags, so their sum ends at 3 instead of 7.
    type.Field<&Self::_depth>().Between(0, 3);
    type.Saved("PickCells", &Self::_useSpecificCells);
    type.Saved("V", &Self::_vertical);
    type.Saved("H", &Self::_horizontal);
    type.Saved("D", &Self::_depth);
    type.Saved("Cells", &Self::_cells);
}

void SpawnBand::Describe(Engine::TypeBuilder<SpawnBand>& type) {
    type.Field<&SpawnBand::Band>().Between(0, 7);
    type.Field<&SpawnBand::From>().AtLeast(0);
    type.Field<&SpawnBand::Count>().AtLeast(1);
}

// Returns a message if a band has more rows or columns than the grid.
static std::string FindWideBand(const auto& bands, int cells, std::string_view kind) {
    for (const SpawnBand& band : bands) {
        // In a grid with 6 rows, a band from 4 with 2 rows just fits, since 4 + 2 = 6; with 3 rows
        // it gets the message.
        if (band.From + band.Count > cells)
            return fmt::format("The grid has {} {}, so a band from {} can't have {}.", cells, kind, band.From, band.Count);
    }
    return "";
}

void SpawnGridDefinition::Describe(Engine::TypeBuilder<SpawnGridDefinition>& type) {
    using Self = SpawnGridDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_size, &Self::_cells, &Self::_vertical, &Self::_horizontal, &Self::_depth, &Self::_fill, &Self::_slotClearance>();
    type.Check([](const Self& grid) { return FindWideBand(grid._vertical, grid.Rows(), "rows"); });
    type.Check([](const Self& grid) { return FindWideBand(grid._horizontal, grid.Columns(), "columns"); });
    // Depth bands are checked against the columns because Matches looks them up by column.
    type.Check([](const Self& grid) { return FindWideBand(grid._depth, grid.Columns(), "columns"); });
}

void SpawnGrid::CellOverride::Describe(Engine::TypeBuilder<CellOverride>& type) {
    type.Fields<&CellOverride::cell, &CellOverride::disabled, &CellOverride::weight, &CellOverride::origin>();
}

void SpawnGrid::Describe(Engine::TypeBuilder<SpawnGrid>& type) { type.Field<&SpawnGrid::_overrides>(); }

void SpawnGridController::Describe(Engine::TypeBuilder<SpawnGridController>& type) {
    type.Fields<&SpawnGridController::_grid, &SpawnGridController::_lineCellStep>();
}

}  // namespace Entities::Level
