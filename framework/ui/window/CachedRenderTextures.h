#pragma once

#include "engine/Fwd.h"
#include "framework/core/events/SafeSignal.h"

namespace Orvo::View {

enum class BlurKernelSize { Small = 0, Medium = 1, Big = 2 };

struct BlurSettings {
    int downsample = 2;  // how many times the screen size is halved
    int iterations = 2;
    BlurKernelSize kernelSize = BlurKernelSize::Medium;
    float interpolation = 1;  // how much the radius grows with each iteration
    bool operator==(const BlurSettings&) const = default;
};

// Creates images of the current screen: screenshots for a change of screens, and blurred backgrounds for windows. layers is a bit mask of the
// layers to include. The caller must release each image.
namespace CachedRenderTextures {

Engine::RenderTexture& CreateScreenshot(int downsample, std::uint32_t layers = ~0u);
void ReleaseScreenshot(Engine::Texture* picture);

Engine::RenderTexture& CreateBackground(const BlurSettings& settings, std::uint32_t layers = ~0u);
void UpdateBackground(Engine::RenderTexture& picture, const BlurSettings& settings, std::uint32_t layers = ~0u);
inline void ReleaseBackground(Engine::Texture* picture) { ReleaseScreenshot(picture); }

// The number of images that aren't released yet.
int ActiveCount();

// Sent before and after any blurred background is rendered, for objects that must look different in it.
extern Utils::SafeSignal<> SignalWillRenderBlurredBackground;
extern Utils::SafeSignal<> SignalBlurredBackgroundRenderingFinished;

}  // namespace CachedRenderTextures

}  // namespace Orvo::View
