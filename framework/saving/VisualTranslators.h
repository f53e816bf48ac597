#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::VisualPresets {

// Let saves refer to visual IDs and shared looks.
class VisualIDsTranslator : public Saving::DefinitionsTranslator<ABaseVisualID, VisualIDsTranslator> {};
class VisualPresetDefinitionsTranslator : public Saving::DefinitionsTranslator<VisualPresetDefinition, VisualPresetDefinitionsTranslator> {};

}  // namespace Orvo::VisualPresets
