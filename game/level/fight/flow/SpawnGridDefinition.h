#pragma once

#include "engine/math/Vector.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// Zones of the arena. They are flags: a band or a selection may combine several.
enum class SpawnVerticalZone { Top = 1, Center = 2, Bottom = 4 };
enum class SpawnHorizontalZone { Left = 1, Center = 2, Right = 4 };
enum class SpawnDepthZone { Inner = 1, Outer = 2 };

// Selects the cells of the spawn grid that may be used, by zones or one by one.
class SpawnZoneSelection {
public:
    static void Describe(Engine::TypeBuilder<SpawnZoneSelection>& type);

    bool HasExplicitCells() const { return _useSpecificCells && !_cells.empty(); }
    const std::vector<glm::ivec2>& Cells() const { return _cells; }
    // Returns false if no zone is selected in one of the three directions. Such a selection allows all cells.
    bool IsComplete() const { return _vertical && _horizontal && _depth; }
    bool Matches(int vertical, int horizontal, int depth) const {
        if (!IsComplete()) return true;
        return vertical & _vertical && horizontal & _horizontal && depth & _depth;
    }

private:
    bool _useSpecificCells = false;                            // if true, cells selects the cells, and the zones below are ignored
    int _vertical = static_cast<int>(SpawnVerticalZone::Top);  // sum of the allowed zones: 1 far from the hero, 2 in the middle, 4 near the hero
    int _horizontal = 7;                                       // sum of the allowed zones: 1 left, 2 middle, 4 right
    int _depth = 3;                                            // sum of the allowed zones: 1 for the inner columns, 2 for the outer ones
    std::vector<glm::ivec2> _cells;                            // column and row of single cells, from 0
};

// Assigns some rows or columns of the grid to zones.
struct SpawnBand {
    static void Describe(Engine::TypeBuilder<SpawnBand>& type);
    bool Contains(int index) const { return From <= index && index < From + Count; }
    int Band = 2;  // sum of the zones to which these rows or columns belong
    int From = 0;  // index of the first row or column
    int Count = 1;
};
struct SpawnDepthBand : SpawnBand {
    SpawnDepthBand() { Band = static_cast<int>(SpawnDepthZone::Inner); }
};

// The grid of cells in which enemies spawn, in all levels. Cells are numbered row by row. Row 0 is nearest to the player.
class SpawnGridDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<SpawnGridDefinition>& type);

    const Engine::Vector2& Size() const { return _size; }
    int Columns() const { return std::max(_cells.x, 1); }
    int Rows() const { return std::max(_cells.y, 1); }
    int CellCount() const { return Columns() * Rows(); }
    int ColumnOf(int index) const { return index % Columns(); }
    int RowOf(int index) const { return index / Columns(); }
    int ToIndex(int column, int row) const { return column + row * Columns(); }
    Engine::Vector3 CellSize() const { return {_size.x / static_cast<float>(Columns()), 0, _size.y / static_cast<float>(Rows())}; }

    bool Matches(const SpawnZoneSelection* selection, int index) const;
    Engine::Vector3 GetLocalCellPosition(int index) const;
    // Returns the size of the area inside a cell in which an enemy can spawn.
    Engine::Vector3 GetTravel() const;

private:
    Engine::Vector2 _size{11, 19};       // width and depth of the whole grid
    glm::ivec2 _cells{8, 6};             // number of columns and rows
    std::vector<SpawnBand> _vertical;    // zones of rows
    std::vector<SpawnBand> _horizontal;  // zones of columns from left to right
    std::vector<SpawnDepthBand> _depth;  // inner and outer columns
    Engine::Vector2 _fill{1, 1};         // fraction of the cell in which an enemy can spawn, 0 to 1
    float _slotClearance = 0;            // smallest distance between enemies of two neighbouring cells, in world units
};

enum class SpawnFormation { Random = 0, Line = 1 };

// Asks for count spawn positions in some zones.
struct SpawnRequest {
    static SpawnRequest Create(const EnemyDefinition& definition, int count = 1);
    static SpawnRequest Create(const EnemyDefinition& definition, const EnemyDispersion& dispersion, int count = 1);
    SpawnRequest WithCount(int count) const {
        SpawnRequest copy = *this;
        copy.Count = std::max(count, 1);
        return copy;
    }

    const SpawnZoneSelection* Zones = nullptr;
    SpawnFormation Formation = SpawnFormation::Random;
    int Count = 1;
    int SlotStepOverride = -1;  // free cells between two enemies of a line; -1 uses the setting of the level
};

}  // namespace Entities::Level
