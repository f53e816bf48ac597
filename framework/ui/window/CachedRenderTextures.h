#pragma once

#include "framework/core/events/SafeSignal.h"

namespace Engine {
class RenderTexture;
class Texture;
}  // namespace Engine

namespace Orvo::View {

enum class BlurKernelSize { Small = 0, Medium = 1, Big = 2 };

struct BlurSettings {
    int downsample = 2;  // how often the size of the screen is halved
    int iterations = 2;
    BlurKernelSize kernelSize = BlurKernelSize::Medium;
    float interpolation = 1;  // how much further each iteration reaches
    bool operator==(const BlurSettings&) const = default;
};

// Pictures of what is on the screen now: plain ones for a change of screens, blurred ones for what lies behind a window. They show
// what stands on the given layers, one bit for each. Whoever takes one gives it back.
class CachedRenderTextures {
public:
    static Engine::RenderTexture& CreateScreenshot(int downsample, std::uint32_t layers = ~0u);
    static void ReleaseScreenshot(Engine::Texture* picture);

    static Engine::RenderTexture& CreateBackground(const BlurSettings& settings, std::uint32_t layers = ~0u);
    static void UpdateBackground(Engine::RenderTexture& picture, const BlurSettings& settings, std::uint32_t layers = ~0u);
    static void ReleaseBackground(Engine::Texture* picture) { ReleaseScreenshot(picture); }

    // How many are out.
    static int ActiveCount();

    // Around the moment in which any background is drawn, for what must look different in it.
    static Utils::SafeSignal<> SignalWillRenderBlurredBackground;
    static Utils::SafeSignal<> SignalBlurredBackgroundRenderingFinished;
};

}  // namespace Orvo::View
