#pragma once

#include "framework/saving/DefinitionsTranslator.h"
#include "framework/ui/screen/ScreenManager.h"

namespace Orvo::View {

// All screens of the game, by their IDs.
class ScreenDefinitionsTranslator
    : public Saving::DefinitionsTranslator<ScreenDefinition, ScreenDefinitionsTranslator> {};

}  // namespace Orvo::View
