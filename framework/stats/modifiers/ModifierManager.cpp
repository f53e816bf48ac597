#include "framework/stats/modifiers/ModifierManager.h"

#include "engine/types/Type.h"

namespace Orvo::Modifiers {

void ModifierManager::Describe(Engine::TypeBuilder<ModifierManager>& type) { type.Base<ABaseServiceManager>(); }
static const Engine::Described<ModifierManager> described;

}  // namespace Orvo::Modifiers
