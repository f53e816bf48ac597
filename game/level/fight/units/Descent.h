#pragma once

#include "engine/Fwd.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

namespace Entities::Level {

// Appends all enemies that this enemy can spawn, by its modules or by the brain on its template.
void AddOffspring(const EnemyDefinition& parent, const Engine::StageObject* prefab, std::vector<Offspring>& into);
// Returns whether an enemy of the same kind as dead would spawn again, if left and everything that it leaves behind dies. The night would
// never end then.
bool WouldComeBack(const EnemyDefinition& dead, const EnemyDefinition& left);

}  // namespace Entities::Level
