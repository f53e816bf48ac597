#pragma once

#include "engine/math/Color.h"
#include "engine/objects/DataSheet.h"

namespace Orvo::VisualPresets {

// A shared colour, so that designers can change it in one place.
class ColorStylePreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<ColorStylePreset>& type);

    Engine::Color Color;
};

class SpriteStylePreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<SpriteStylePreset>& type);

    Engine::Ref<Engine::Sprite> Sprite;
};

}  // namespace Orvo::VisualPresets
