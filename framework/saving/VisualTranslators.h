#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::VisualPresets {

// Allow saves to refer to visual IDs and VisualPresetDefinitions.
class VisualIDsTranslator : public Saving::DefinitionsTranslator<ABaseVisualID, VisualIDsTranslator> {};
class VisualPresetDefinitionsTranslator : public Saving::DefinitionsTranslator<VisualPresetDefinition, VisualPresetDefinitionsTranslator> {};

}  // namespace Orvo::VisualPresets
