/*
 * Describes both translator classes to the engine through one static object.
 */
#include "framework/saving/VisualTranslators.h"

#include "engine/types/Type.h"

namespace Orvo::VisualPresets {

static const Engine::Described<VisualIDsTranslator, VisualPresetDefinitionsTranslator> described;

}  // namespace Orvo::VisualPresets
