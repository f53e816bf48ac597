/*
 * Names the preset classes that are described to the type system, both those that hold their
 * values directly and the async ones that hold asset references; there is no other logic here.
 */
#include "framework/core/presentation/visuals/VisualPresets.h"

#include "engine/draw/Material.h"
#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::VisualPresets {

using Engine::Described;

static const Described<StringVisualPreset, LocalizedStringVisualPreset, LocalizedParamLocStringVisualPreset, LocalizedParamStringVisualPreset,
                       ColorVisualPreset, GradientVisualPreset, SpriteVisualPreset, AsyncSpriteVisualPreset, MaterialVisualPreset,
                       AsyncMaterialVisualPreset, PrefabVisualPreset, AsyncPrefabVisualPreset>
    described;

}  // namespace Orvo::VisualPresets
