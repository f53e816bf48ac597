#include "framework/saving/VisualTranslators.h"

#include "engine/types/Type.h"

namespace Orvo::VisualPresets {

static const Engine::Described<VisualIDsTranslator> describedIDs;
static const Engine::Described<VisualPresetDefinitionsTranslator> describedDefinitions;

}  // namespace Orvo::VisualPresets
