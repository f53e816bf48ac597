#pragma once

#include "engine/math/Vector.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Entities::Level {

class EnemyDefinition;
class EnemyDispersion;

// Where in the arena something lies. A band or a selection may join several.
enum class SpawnVerticalZone { Top = 1, Center = 2, Bottom = 4 };
enum class SpawnHorizontalZone { Left = 1, Center = 2, Right = 4 };
enum class SpawnDepthZone { Inner = 1, Outer = 2 };

// Which cells of the grid a spawn may use: by zones, or each by itself.
class SpawnZoneSelection {
public:
    static void Describe(Engine::TypeBuilder<SpawnZoneSelection>& type);

    bool HasExplicitCells() const { return _useSpecificCells && !_cells.empty(); }
    const std::vector<glm::ivec2>& Cells() const { return _cells; }
    // One that leaves a kind of zone open fits everywhere.
    bool IsComplete() const { return _vertical && _horizontal && _depth; }
    bool Matches(int vertical, int horizontal, int depth) const {
        if (!IsComplete()) return true;
        return vertical & _vertical && horizontal & _horizontal && depth & _depth;
    }

private:
    bool _useSpecificCells = false;
    int _vertical = static_cast<int>(SpawnVerticalZone::Top);
    int _horizontal = 7;
    int _depth = 3;
    std::vector<glm::ivec2> _cells;  // column and row
};

// Some rows or columns of the grid that belong to zones.
struct SpawnBand {
    static void Describe(Engine::TypeBuilder<SpawnBand>& type);
    bool Contains(int index) const { return From <= index && index < From + Count; }
    int Band = 0;  // the zones, added up
    int From = 0;
    int Count = 1;
};

// The cells of the arena's far part, on which all levels lay out their enemies. They are numbered row by row; row 0 is
// nearest to the player.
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
    // How far a spawn may lie from the middle of its cell, from side to side.
    Engine::Vector3 GetTravel() const;

private:
    Engine::Vector2 _size{11, 19};
    glm::ivec2 _cells{8, 6};
    std::vector<SpawnBand> _vertical;    // by row
    std::vector<SpawnBand> _horizontal;  // by column
    std::vector<SpawnBand> _depth;       // by column
    Engine::Vector2 _fill{1, 1};         // the part of its cell in which a spawn can lie
    float _slotClearance = 0;            // what a body needs at the edges
};

enum class SpawnFormation { Random = 0, Line = 1 };

// So many places, where and how.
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
    int SlotStepOverride = -1;  // cells left out between two of a line
};

}  // namespace Entities::Level
