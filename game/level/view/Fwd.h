#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "game/level/draft/Fwd.h"

namespace Entities::Level {
class CellUnlockCostDisplay;
class LevelableModifierValueDisplay;
class PlayerHealthBarDisplay;
class SkillDisplay;
class SkillTierProgressView;
}  // namespace Entities::Level
