#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"

namespace Entities::Level {

// Finds places for enemies.
class ASpawnPointController : public Engine::Component {
public:
    // The smallest and the largest x.
    virtual std::optional<std::pair<float, float>> HorizontalWorldBounds() const { return std::nullopt; }
    // Exactly as many as are asked for.
    virtual void GetSpawnPositions(const SpawnRequest& request, std::vector<Engine::Vector3>& results) = 0;
};

// The spawn grid in one level: where it lies, what is special about its cells, and when each was last used.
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
    // Somewhere in the cell.
    Engine::Vector3 GetSpawnPosition(int index) const;

private:
    struct CellOverride {
        static void Describe(Engine::TypeBuilder<CellOverride>& type);
        glm::ivec2 cell{0, 0};
        bool disabled = false;
        float weight = 1;
        Engine::Ref<Engine::Transform> origin;  // in place of the cell, such as the mouth of a tunnel
    };
    const CellOverride* GetOverride(int index) const;

    std::vector<CellOverride> _overrides;
    std::vector<float> _lastUses;
};

// Spreads enemies over the cells that have been idle longest, or lays them out in a row.
class SpawnGridController : public ASpawnPointController {
public:
    static void Describe(Engine::TypeBuilder<SpawnGridController>& type);
    std::optional<std::pair<float, float>> HorizontalWorldBounds() const override;
    void GetSpawnPositions(const SpawnRequest& request, std::vector<Engine::Vector3>& results) override;

private:
    void FindMatching(const SpawnZoneSelection* zones);
    int PickIdlest();
    void PickRow(int count);
    void FillLine(const SpawnRequest& request, std::vector<Engine::Vector3>& results);
    void Take(int cell, std::vector<Engine::Vector3>& results, bool exact);

    Engine::Ref<SpawnGrid> _grid;
    int _lineCellStep = 0;  // cells left out between two of a line
    std::vector<int> _matching;
    std::vector<int> _row;
    bool _loggedNoCells = false;
};

}  // namespace Entities::Level
