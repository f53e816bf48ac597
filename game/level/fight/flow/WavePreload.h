#pragma once

#include <memory>
#include <vector>

#include "engine/tasks/Task.h"

namespace Entities::Level {

class EnemyDefinition;
class EnemyID;
class LevelPools;
class RunInstance;

// Whom the waves of a run mean by an ID; none where they have no such enemy yet.
EnemyDefinition* EnemyBehind(const EnemyID* id, const RunInstance& run);
std::vector<EnemyDefinition*> EnemiesInWaves(const RunInstance& run);
// Has as many of them ready as one wave may bring, with whoever comes out of them and what is seen of them.
Engine::Task<> PreloadWaves(LevelPools& pools, std::shared_ptr<RunInstance> run);

}  // namespace Entities::Level
