#pragma once

#include "engine/Fwd.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

namespace Entities::Level {

// Appends all enemies that this enemy can spawn, by its modules or by the brain on its template.
void AddOffspring(const EnemyDefinition& parent, const Engine::StageObject* prefab, std::vector<Offspring>& into);
// Returns whether killed enemies would spawn each other without end. `spawned` is an enemy that spawns when `dead` dies. Returns true if the
// death of `spawned`, and of all enemies that it spawns, leads to another enemy of the same kind as `dead`. Such a night could never be won.
bool IsEndlessDescent(const EnemyDefinition& dead, const EnemyDefinition& spawned);

}  // namespace Entities::Level
