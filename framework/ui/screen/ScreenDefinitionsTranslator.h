#pragma once

#include "framework/saving/DefinitionsTranslator.h"
#include "framework/ui/screen/ScreenDefinition.h"

namespace Orvo::View {

// All screens of the game, by ID.
class ScreenDefinitionsTranslator : public Saving::DefinitionsTranslator<ScreenDefinition, ScreenDefinitionsTranslator, FetchableScreenDefinition> {};

}  // namespace Orvo::View
