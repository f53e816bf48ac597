#pragma once

#include "engine/Fwd.h"
#include "engine/callbacks/Signal.h"
#include "game/level/fight/towers/ISlot.h"

namespace Entities::Level {

// A cell of the grid.
class Cell {
public:
    static void Describe(Engine::TypeBuilder<Cell>& type);
    explicit Cell(Level::Coords coords = {0, 0}, bool isUnlocked = false) : _isUnlocked(isUnlocked), _coords(coords) {}

    bool IsUnlocked() const { return _isUnlocked; }
    void SetUnlocked(bool isUnlocked);
    Level::Coords Coords() const { return _coords; }
    Engine::Signal<>& OnStateChanged() { return *_onStateChanged; }

private:
    bool _isUnlocked;
    Level::Coords _coords;
    std::unique_ptr<Engine::Signal<>> _onStateChanged = std::make_unique<Engine::Signal<>>();
};

// The cells of a run, row by row. Saved with the run.
class Grid : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<Grid>& type);
    explicit Grid(int width = 0, int height = 0);

    Coords Size() const { return _size; }
    std::vector<Cell>& Cells() { return _cells; }
    // Returns the index of the cell, or nullopt for coordinates outside of the grid.
    std::optional<int> TryCoordsToIndex(Coords coords) const;
    Coords IndexToCoords(int index) const { return {index % _size.x, index / _size.x}; }
    Cell* TryGetCell(Coords coords);

private:
    std::vector<Cell> _cells;
    Coords _size;
};

// Calculates the positions of hexagonal cells. Every other column is shifted by half a cell.
struct HexagonalGridLayoutHandler {
    static void Describe(Engine::TypeBuilder<HexagonalGridLayoutHandler>& type);
    Engine::Vector3 CalculatePosition(Coords coords, Coords gridSize) const;

    Engine::Vector2 CellSize{0, 0};
    Engine::Vector2 FixedOffset{0, 0};
    Engine::Vector2 PerCellOffset{0, 0};
};

}  // namespace Entities::Level
