#pragma once

namespace Entities::Level {

class EnemyDefinition;

// Whether one like the dead would come back in the end, once all whom he leaves have died too. Then the night would never end.
bool WouldComeBack(const EnemyDefinition& dead, const EnemyDefinition& left);

}  // namespace Entities::Level
