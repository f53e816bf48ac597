#include "framework/core/presentation/StylePresets.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::VisualPresets {

void ColorStylePreset::Describe(Engine::TypeBuilder<ColorStylePreset>& type) { type.Field("color", &ColorStylePreset::Color); }
static const Engine::Described<ColorStylePreset> describedColor;

void SpriteStylePreset::Describe(Engine::TypeBuilder<SpriteStylePreset>& type) { type.Field("sprite", &SpriteStylePreset::Sprite); }
static const Engine::Described<SpriteStylePreset> describedSprite;

}  // namespace Orvo::VisualPresets
