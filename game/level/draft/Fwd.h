#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "game/level/fight/Fwd.h"

namespace Entities::Level {
class AActiveAbilityDefinition;
class AForcedSkillRequest;
class ActiveAbilityManager;
class ISkillGenerationModifier;
class InGameLevelDefinition;
class PlayerLevelController;
class SkillConfig;
struct SkillGenerationContext;
class SkillManager;
}  // namespace Entities::Level
