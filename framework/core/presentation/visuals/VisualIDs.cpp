/*
 * Adds the parameter key to the description of LocalizedParamVisualID, on top of what visual IDs
 * share, and lists the plain ID classes, which need no description of their own.
 */
#include "framework/core/presentation/visuals/VisualIDs.h"

#include "engine/types/Type.h"

namespace Orvo::VisualPresets {

using Engine::Described;

void LocalizedParamVisualID::Describe(Engine::TypeBuilder<LocalizedParamVisualID>& type) {
    ABaseVisualID::Describe(type);
    type.Field<&LocalizedParamVisualID::_paramKey>().Needed().Names("placeholder");
}

static const Described<ABaseVisualID, ColorVisualID, GradientVisualID, MaterialVisualID, PrefabVisualID, SpriteNameVisualID, SpriteSheetVisualID,
                       SpriteVisualID, StringVisualID>
    described;

}  // namespace Orvo::VisualPresets
