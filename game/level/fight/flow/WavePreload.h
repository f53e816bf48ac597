#pragma once

#include <memory>
#include <vector>

#include "engine/tasks/Task.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// Returns the enemy that the run uses for this ID, or null if it has none.
EnemyDefinition* FindEnemy(const EnemyID* id, const RunInstance& run);
std::vector<EnemyDefinition*> EnemiesInWaves(const RunInstance& run);
// Creates as many copies of each enemy as one wave contains at most. Also creates copies of enemies that they spawn, and of their effects. There
// is a limit for each template.
Engine::Task<> PreloadWaves(LevelPools& pools, std::shared_ptr<RunInstance> run);

}  // namespace Entities::Level
