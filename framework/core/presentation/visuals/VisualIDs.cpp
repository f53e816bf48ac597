#include "framework/core/presentation/visuals/VisualIDs.h"

#include "engine/types/Type.h"

namespace Orvo::VisualPresets {

using Engine::Described;

void LocalizedParamVisualID::Describe(Engine::TypeBuilder<LocalizedParamVisualID>& type) {
    ABaseVisualID::Describe(type);
    type.Field<&LocalizedParamVisualID::_paramKey>();
}

static const std::tuple<Described<ABaseVisualID>, Described<ColorVisualID>, Described<GradientVisualID>, Described<MaterialVisualID>,
                        Described<PrefabVisualID>, Described<SpriteNameVisualID>, Described<SpriteSheetVisualID>, Described<SpriteVisualID>,
                        Described<StringVisualID>, Described<LocalizedParamVisualID>>
    described;

}  // namespace Orvo::VisualPresets
