#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "game/level/fight/towers/grid/GridController.h"

namespace Entities::Level {

class LevelStateController;

// Makes towers out of what the run says of them, and takes them away.
class TowerFactory : public Engine::Component {
public:
    // None, and an error in the log, where the tower has no template for its tier.
    TowerController* CreateTowerController(const std::shared_ptr<TowerInstance>& instance);
    static void DestroyTowerController(TowerController* tower);
};

// Brings towers into a level, and makes them anew when their tier changes.
class TowersManager : public Engine::Component {
public:
    void Initialize(LevelScene& handler);
    void Terminate();

    // Into the first free cell, or into this one. None when there is no room.
    TowerController* TrySpawnTower(ATowerDefinition& definition, CellController* cell = nullptr);
    TowerController* TryInstantiateTowerController(const std::shared_ptr<TowerInstance>& instance, CellController& cell, TowerPlacementSource source);

private:
    bool TryPlace(TowerController& tower, CellController& cell, TowerPlacementSource source);
    void Follow(const std::shared_ptr<TowerInstance>& instance);
    void OnTierChanged(const std::shared_ptr<TowerInstance>& instance);

    Engine::Ref<LevelScene> _handler;
    std::vector<std::shared_ptr<TowerInstance>> _followed;
    Engine::Subscriptions _tierChanges;
};

}  // namespace Entities::Level
