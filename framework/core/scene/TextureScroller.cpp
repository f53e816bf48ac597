/*
 * Moves texture offsets forward in each frame, at a speed that each layer derives from the
 * scroller's own speed. SetCurrentPreset builds one entry per layer of the current preset, and
 * OnFrame advances these entries and writes the result to the renderer's own values.
 */
#include "framework/core/scene/TextureScroller.h"

#include "engine/Time.h"
#include "engine/content/AssetReview.h"
#include "engine/draw/Renderer.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/tweens/APropertyTweenAction.h"

namespace Entities::Utils {

using Engine::Vector4;

void TextureScroller::SetCurrentPreset(TextureScrollerPreset* preset) {
    _presetOverride = preset;
    _scrollingTextures.clear();
    if (!CurrentPreset()) return;
    for (const TextureScrollerLayer& layer : CurrentPreset()->Layers()) _scrollingTextures.push_back({layer.textureProperty});
}

void TextureScroller::OnFrame() {
    auto* renderer = GetComponent<Engine::Renderer>();
    const Engine::Material* material = renderer ? renderer->GetMaterial() : nullptr;
    if (!material || !CurrentPreset()) return;
    const std::vector<TextureScrollerLayer>& layers = CurrentPreset()->Layers();
    // Rebuilds the entries so that index i is valid in both lists. Passing the same override back
    // leaves the current preset, and so the layers reference, as it was.
    if (_scrollingTextures.size() != layers.size()) SetCurrentPreset(_presetOverride.Get());  // the preset was destroyed or replaced
    for (std::size_t i = 0; i < _scrollingTextures.size(); ++i) {
        ScrollingTexture& scrolling = _scrollingTextures[i];
        // With a speed of 1, a multiplier of 2 and an additional speed of 0.5, a layer moves 2.5
        // per second, so 0.05 in a frame of 0.02 seconds.
        scrolling.offset += static_cast<float>(Engine::Time::Delta()) * layers[i].SpeedAt(_speed);
        // Starts from the material's value in each frame and adds the total offset to z and w. The
        // tiling in x and y stays as it is.
        Vector4 place = material->Values.GetVector(scrolling.texture, {1, 1, 0, 0});
        renderer->OwnValues.SetVector(scrolling.texture, place + Vector4(0, 0, layers[i].direction * scrolling.offset));
    }
}

void TextureScrollerLayer::Describe(Engine::TypeBuilder<TextureScrollerLayer>& type) {
    type.Field<&TextureScrollerLayer::textureProperty>().Names("shader property");
    type.Fields<&TextureScrollerLayer::multiplier, &TextureScrollerLayer::additionalSpeed, &TextureScrollerLayer::direction>();
}

void TextureScrollerPreset::Describe(Engine::TypeBuilder<TextureScrollerPreset>& type) { type.Field<&TextureScrollerPreset::_layers>().Needed(); }

void TextureScroller::Describe(Engine::TypeBuilder<TextureScroller>& type) {
    type.Fields<&TextureScroller::_speed, &TextureScroller::_defaultPreset>();
}

// Lets a tween change the speed through its getter and setter.
class TextureScrollerSpeedTweenAction : public Orvo::Tweening::APropertyTweenAction<&TextureScroller::Speed, &TextureScroller::SetSpeed> {};
static const Engine::Described<TextureScrollerSpeedTweenAction> described;
static const Engine::NeedsComponent<TextureScroller, Engine::Renderer> scrollerNeedsRenderer;

}  // namespace Entities::Utils
