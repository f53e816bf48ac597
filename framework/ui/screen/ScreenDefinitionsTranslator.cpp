/*
 * Registers the translator of screen definitions with the engine's type system.
 */
#include "framework/ui/screen/ScreenDefinitionsTranslator.h"

#include "engine/types/Type.h"

namespace Orvo::View {

static const Engine::Described<ScreenDefinitionsTranslator> described;

}  // namespace Orvo::View
