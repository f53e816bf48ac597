/*
 * Draws the current screen into textures that callers keep until they release them. Screenshots
 * and blurred backgrounds start in the same helper, which notes the picture in one file-wide list;
 * releasing takes it off that list and destroys it, and the count reads the same list. A
 * background is created at its reduced size and then filled by the update function, which can also
 * redraw an existing picture.
 */
#include "framework/ui/window/CachedRenderTextures.h"

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/draw/Blur.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/Viewers.h"
#include "engine/ui/ScreenDrawing.h"

namespace Orvo::View {

static std::vector<Engine::Ref<Engine::Texture>> active;

Utils::SafeSignal<> CachedRenderTextures::SignalWillRenderBlurredBackground;
Utils::SafeSignal<> CachedRenderTextures::SignalBlurredBackgroundRenderingFinished;

// Halves the resolution and limits the number of iterations on the lowest quality level.
static BlurSettings Affordable(BlurSettings settings) {
    if (Engine::Application::QualityLevel > 0) return settings;
    // With downsample 2, a 1920 x 1080 screen now gives 240 x 135 pixels instead of 480 x 270.
    ++settings.downsample;
    settings.iterations = std::min(settings.iterations, 1);
    return settings;
}

static Engine::RenderTexture& MakePicture(int downsample) {
    auto& picture = Engine::RenderTexture::Create(Engine::Screen::Width() >> downsample, Engine::Screen::Height() >> downsample);
    picture.IsSolid = true;  // the screen has no transparent pixels
    active.emplace_back(&picture);
    return picture;
}

Engine::RenderTexture& CachedRenderTextures::CreateScreenshot(int downsample, std::uint32_t layers) {
    Engine::RenderTexture& picture = MakePicture(downsample);
    Engine::DrawScreen(picture.Target(), layers);
    return picture;
}

void CachedRenderTextures::ReleaseScreenshot(Engine::Texture* picture) {
    if (!picture) return;
    std::erase_if(active, [&](const Engine::Ref<Engine::Texture>& texture) { return !texture || texture == picture; });
    Engine::Destroy(picture);
}

Engine::RenderTexture& CachedRenderTextures::CreateBackground(const BlurSettings& settings, std::uint32_t layers) {
    // UpdateBackground gets the unadjusted settings because it calls Affordable itself; passing
    // the adjusted ones would halve the size twice.
    Engine::RenderTexture& picture = MakePicture(Affordable(settings).downsample);
    UpdateBackground(picture, settings, layers);
    return picture;
}

void CachedRenderTextures::UpdateBackground(Engine::RenderTexture& picture, const BlurSettings& wantedBlur, std::uint32_t layers) {
    BlurSettings settings = Affordable(wantedBlur);
    picture.SetSize(Engine::Screen::Width() >> settings.downsample, Engine::Screen::Height() >> settings.downsample);
    if (!Engine::HasViewers) return;
    SignalWillRenderBlurredBackground.Dispatch();
    Engine::DrawScreen(picture.Target(), layers, Engine::PictureUse::Backdrop);
    // The blur works on the finished drawing, so listeners can restore their look before it
    // starts.
    SignalBlurredBackgroundRenderingFinished.Dispatch();
    // Small gives 2, Medium 4 and Big 6. With an interpolation of 0.5, two iterations pass 0.5 and
    // then 1 to the blur.
    int neighbours = 2 * (static_cast<int>(settings.kernelSize) + 1);
    for (int i = 1; i <= settings.iterations; ++i) Engine::Blur(picture.Target(), neighbours, static_cast<float>(i) * settings.interpolation);
}

int CachedRenderTextures::ActiveCount() {
    return static_cast<int>(std::ranges::count_if(active, [](const Engine::Ref<Engine::Texture>& texture) { return static_cast<bool>(texture); }));
}

}  // namespace Orvo::View
