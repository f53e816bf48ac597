/*
 * Keeps the cells in one list, row by row, and converts between coordinates, list indexes and
 * positions in the scene. A cell announces a change of its lock through its signal.
 */
#include "game/level/fight/towers/grid/Grid.h"

#include "engine/types/Type.h"

namespace Entities::Level {

void Cell::SetUnlocked(bool isUnlocked) {
    // Setting the same value again sends no signal.
    if (std::exchange(_isUnlocked, isUnlocked) != isUnlocked) _onStateChanged->Dispatch();
}

Grid::Grid(int width, int height) : _size(width, height) {
    for (int i = 0; i < width * height; ++i) _cells.emplace_back(IndexToCoords(i), true);
}

std::optional<int> Grid::TryCoordsToIndex(Coords coords) const {
    bool isInside = coords.x >= 0 && coords.x < _size.x && coords.y >= 0 && coords.y < _size.y;
    // With a width of 5, (2, 1) has index 2 + 1 * 5 = 7.
    return isInside ? std::optional(coords.x + coords.y * _size.x) : std::nullopt;
}

Cell* Grid::TryGetCell(Coords coords) {
    std::optional<int> index = TryCoordsToIndex(coords);
    return index ? &_cells[*index] : nullptr;
}

Engine::Vector3 HexagonalGridLayoutHandler::CalculatePosition(Coords coords, Coords gridSize) const {
    // For odd widths the middle column gets a shift of 0.5 and its neighbours 0. Width 5:
    // halfWidth 2, even columns 0.5, odd ones 0. Width 7: halfWidth 3, even columns 0, odd ones
    // 0.5.
    int halfWidth = gridSize.x / 2;
    bool isConcave = halfWidth % 2 == 1;
    float shift = isConcave ? 0 : 0.5f;
    if (coords.x % 2 == 1) shift += isConcave ? 0.5f : -0.5f;
    return {CellSize.x * coords.x - PerCellOffset.x * halfWidth, 0, CellSize.y * (coords.y + shift) + FixedOffset.y};
}

void Cell::Describe(Engine::TypeBuilder<Cell>& type) {
    type.Saved("unlocked", &Cell::_isUnlocked);
    type.Saved<&Cell::_coords>();
}
void Grid::Describe(Engine::TypeBuilder<Grid>& type) {
    type.Saved<&Grid::_cells>().Replace();
    type.Saved<&Grid::_size>();
}
void HexagonalGridLayoutHandler::Describe(Engine::TypeBuilder<HexagonalGridLayoutHandler>& type) {
    type.Fields<&HexagonalGridLayoutHandler::CellSize, &HexagonalGridLayoutHandler::FixedOffset, &HexagonalGridLayoutHandler::PerCellOffset>();
}

}  // namespace Entities::Level
