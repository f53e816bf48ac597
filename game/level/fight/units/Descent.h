#pragma once

#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

namespace Engine {
class StageObject;
}

namespace Entities::Level {

// Whom an enemy brings by his modules, and by the brain on his template.
void AddOffspring(const EnemyDefinition& parent, const Engine::StageObject* prefab, std::vector<Offspring>& into);
// Whether one like the dead would come back in the end, once all whom he leaves have died too. Then the night would never end.
bool WouldComeBack(const EnemyDefinition& dead, const EnemyDefinition& left);

}  // namespace Entities::Level
