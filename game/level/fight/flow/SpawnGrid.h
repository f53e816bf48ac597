#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"

namespace Entities::Level {

// Chooses the positions at which enemies spawn.
class ASpawnPointController : public Engine::Component {
public:
    // Returns the lowest and the highest x coordinate, or nullopt if there are no bounds.
    virtual std::optional<std::pair<float, float>> HorizontalWorldBounds() const { return std::nullopt; }
    // Fills results with exactly request.Count positions.
    virtual void GetSpawnPositions(const SpawnRequest& request, std::vector<Engine::Vector3>& results) = 0;
};

// The spawn grid in the scene of a level. Can override single cells, and stores when each cell was last used.
class SpawnGrid : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SpawnGrid>& type);
    SpawnGridDefinition* Definition() const;

    int CellCount() const { return Definition() ? Definition()->CellCount() : 0; }
    std::pair<float, float> HorizontalWorldBounds() const;
    bool Matches(const SpawnZoneSelection* selection, int index) const;
    float WeightOf(int index) const;
    float LastUse(int index);
    void MarkCellUsed(int index);
    Engine::Vector3 GetCellPosition(int index) const;
    // Returns a random position in the cell.
    Engine::Vector3 GetSpawnPosition(int index) const;

private:
    struct CellOverride {
        static void Describe(Engine::TypeBuilder<CellOverride>& type);
        glm::ivec2 cell{0, 0};
        bool disabled = false;
        float weight = 1;
        // Position at which the enemies of this cell spawn, for example a tunnel; if null, they spawn inside the cell.
        Engine::Ref<Engine::Transform> origin;
    };
    const CellOverride* GetOverride(int index) const;

    std::vector<CellOverride> _overrides;
    std::vector<float> _lastUses;
};

// Chooses the cells that have been unused for the longest time, or a row of cells for enemies that spawn in line.
class SpawnGridController : public ASpawnPointController {
public:
    static void Describe(Engine::TypeBuilder<SpawnGridController>& type);
    std::optional<std::pair<float, float>> HorizontalWorldBounds() const override;
    void GetSpawnPositions(const SpawnRequest& request, std::vector<Engine::Vector3>& results) override;

private:
    void FindMatching(const SpawnZoneSelection* zones);
    int PickLeastRecentCell();
    void PickRow(int count);
    void FillLine(const SpawnRequest& request, std::vector<Engine::Vector3>& results);
    void UseCell(int cell, std::vector<Engine::Vector3>& results, bool exact);

    Engine::Ref<SpawnGrid> _grid;
    int _lineCellStep = 0;  // free cells between two enemies of a line
    std::vector<int> _matching;
    std::vector<int> _row;
    bool _loggedNoCells = false;
};

}  // namespace Entities::Level
