#pragma once

#include "engine/math/Color.h"
#include "engine/objects/DataSheet.h"

namespace Engine {
class Sprite;
}

namespace Orvo::VisualPresets {

// One colour for all that should look alike, so that designers change it in one place.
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
