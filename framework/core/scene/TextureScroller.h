#pragma once

#include "engine/draw/Material.h"
#include "engine/objects/StageObject.h"

namespace Entities::Utils {

// Defines how one texture of a material scrolls.
struct TextureScrollerLayer {
    static void Describe(Engine::TypeBuilder<TextureScrollerLayer>& type);
    float SpeedAt(float speed) const { return multiplier * speed + additionalSpeed; }

    std::string textureProperty = "_MainTex_ST";  // the material property that contains the texture's tiling and offset
    float multiplier = 1;
    float additionalSpeed = 0;
    Engine::Vector2 direction{1, 0};
};

// The scrolling textures in the background of a stage.
class TextureScrollerPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<TextureScrollerPreset>& type);
    const std::vector<TextureScrollerLayer>& Layers() const { return _layers; }

private:
    std::vector<TextureScrollerLayer> _layers;
};

// Scrolls the textures of the Renderer on the same object. The shared material doesn't change.
class TextureScroller : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TextureScroller>& type);

    float Speed() const { return _speed; }
    void SetSpeed(float speed) { _speed = speed; }
    TextureScrollerPreset* CurrentPreset() const { return _presetOverride ? _presetOverride.Get() : _defaultPreset.Get(); }
    // Resets all offsets. If preset is null, the default preset is used.
    void SetCurrentPreset(TextureScrollerPreset* preset);

protected:
    void OnCreate() override { SetCurrentPreset(nullptr); }
    void OnFrame() override;

private:
    struct ScrollingTexture {
        Engine::Property texture;
        float offset = 0;
    };

    float _speed = 1;
    Engine::Ref<TextureScrollerPreset> _defaultPreset;
    Engine::Ref<TextureScrollerPreset> _presetOverride;
    std::vector<ScrollingTexture> _scrollingTextures;  // one for each layer
};

}  // namespace Entities::Utils
