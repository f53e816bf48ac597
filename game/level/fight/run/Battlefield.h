#pragma once

#include "game/level/fight/run/EnemyField.h"

namespace Entities::Level {

class EnemyTurns;
class PlayerController;

// Who fights in a run, and how much room there is. For all who don't ask what is played, or for what.
class Battlefield {
public:
    PlayerController* Player() const { return _player.Get(); }
    EnemyField& Enemies() { return _enemies; }
    const EnemyField& Enemies() const { return _enemies; }
    std::shared_ptr<Level::EnemyTurns> EnemyTurns;  // since one of them has begun to act
    float ArenaSize = 10;                           // how deep the arena is; relative ranges are parts of it
    float ManualAimMinZ = 0;

protected:
    Engine::Ref<PlayerController> _player;
    EnemyField _enemies;
};

}  // namespace Entities::Level
