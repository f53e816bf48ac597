#include "framework/core/presentation/visuals/VisualPresets.h"

#include "engine/draw/Material.h"
#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::VisualPresets {

using Engine::Described;

static const std::tuple<Described<StringVisualPreset>, Described<LocalizedStringVisualPreset>, Described<LocalizedParamLocStringVisualPreset>,
                        Described<LocalizedParamStringVisualPreset>, Described<ColorVisualPreset>, Described<GradientVisualPreset>,
                        Described<SpriteVisualPreset>, Described<AsyncSpriteVisualPreset>, Described<MaterialVisualPreset>,
                        Described<AsyncMaterialVisualPreset>, Described<PrefabVisualPreset>, Described<AsyncPrefabVisualPreset>>
    described;

}  // namespace Orvo::VisualPresets
