#pragma once

#include <memory>
#include <vector>

#include "engine/tasks/Task.h"

namespace Entities::Level {

class EnemyDefinition;
class EnemyID;
class LevelPools;
class RunInstance;

// Returns the enemy that the run uses for this ID, or null if it has none.
EnemyDefinition* EnemyBehind(const EnemyID* id, const RunInstance& run);
std::vector<EnemyDefinition*> EnemiesInWaves(const RunInstance& run);
// Creates copies of the enemies of the largest wave, of enemies that they spawn, and of their effects, up to a limit for each template.
Engine::Task<> PreloadWaves(LevelPools& pools, std::shared_ptr<RunInstance> run);

}  // namespace Entities::Level
