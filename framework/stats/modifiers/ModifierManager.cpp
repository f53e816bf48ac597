#include "framework/stats/modifiers/ModifierManager.h"

#include "engine/types/Type.h"

namespace Orvo::Modifiers {

static const Engine::Described<ModifierManager> described;

}  // namespace Orvo::Modifiers
