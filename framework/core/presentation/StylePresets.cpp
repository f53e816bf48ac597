/*
 * Describes two data sheets that each hold one shared value, a colour or a sprite, for presets to
 * read when they are applied.
 */
#include "framework/core/presentation/StylePresets.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::VisualPresets {

void ColorStylePreset::Describe(Engine::TypeBuilder<ColorStylePreset>& type) { type.Field<&ColorStylePreset::Color>(); }

void SpriteStylePreset::Describe(Engine::TypeBuilder<SpriteStylePreset>& type) { type.Field<&SpriteStylePreset::Sprite>(); }

}  // namespace Orvo::VisualPresets
