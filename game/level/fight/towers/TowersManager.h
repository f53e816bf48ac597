#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "game/level/fight/towers/grid/GridController.h"

namespace Entities::Level {

// Creates the controllers of towers and destroys them.
class TowerFactory : public Engine::Component {
public:
    // Creates the tower from the template for its tier. Logs an error and returns null if there is no such template.
    TowerController* CreateTowerController(const std::shared_ptr<TowerInstance>& instance);
    static void DestroyTowerController(TowerController* tower);
};

// Places towers in a level, and replaces them when their tier changes.
class TowersManager : public Engine::Component {
public:
    void Initialize(LevelScene& scene);
    void Terminate();

    // Places a new tower in cell, or in the first free cell if cell is null. Returns null if there is no free cell.
    TowerController* TrySpawnTower(ATowerDefinition& definition, CellController* cell = nullptr);
    TowerController* TryInstantiateTowerController(const std::shared_ptr<TowerInstance>& instance, CellController& cell, TowerPlacementSource source);

private:
    bool TryPlace(TowerController& tower, CellController& cell, TowerPlacementSource source);
    void ListenTo(const std::shared_ptr<TowerInstance>& instance);
    void OnTierChanged(const std::shared_ptr<TowerInstance>& instance);

    Engine::Ref<LevelScene> _scene;
    std::vector<std::shared_ptr<TowerInstance>> _observedTowers;
    Engine::Subscriptions _tierChanges;
};

}  // namespace Entities::Level
