#pragma once

#include "game/level/fight/run/EnemyField.h"

namespace Entities::Level {

class EnemyUpdateLoop;
class PlayerController;

// The units of a run and the size of the arena. A small base class, so that most code doesn't have to include RunInstance.h.
class Battlefield {
public:
    PlayerController* Player() const { return _player.Get(); }
    EnemyField& Enemies() { return _enemies; }
    const EnemyField& Enemies() const { return _enemies; }
    std::shared_ptr<Level::EnemyUpdateLoop> EnemyUpdateLoop;  // calls all enemies in each step; created when the first enemy acts
    float ArenaSize = 10;                                     // depth of the arena; relative ranges are fractions of it
    float ManualAimMinZ = 0;

protected:
    Engine::Ref<PlayerController> _player;
    EnemyField _enemies;
};

}  // namespace Entities::Level
