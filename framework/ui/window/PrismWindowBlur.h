#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/ui/window/AWindowBlurredBackground.h"
#include "framework/ui/window/CachedRenderTextures.h"

namespace Orvo::View {

class HiddenWindow;
using WindowBlurPromise = Engine::Promise<Engine::Ref<Engine::RenderTexture>>;

// Creates blurred images of the screen at the end of the frame in which they are requested, when all objects have moved. The receiver must release
// each image with CachedRenderTextures.
class PrismBlurScreenShotService : public Core::AServiceManager<PrismBlurScreenShotService> {
public:
    static void Describe(Engine::TypeBuilder<PrismBlurScreenShotService>& type);

    // Requests a blurred image, and returns a promise that is fulfilled at the end of the frame. Returns null if blurred backgrounds are disabled.
    std::shared_ptr<WindowBlurPromise> WhenBlurRTReady();
    void EnqueueBlur() { WhenBlurRTReady(); }
    const std::vector<std::shared_ptr<WindowBlurPromise>>& BlurPromises() const { return _blurPromises; }

private:
    void TakePictures();

    bool _turnOffBlurredBackgrounds = false;
    std::vector<std::shared_ptr<WindowBlurPromise>> _blurPromises;
};

// Shows a blurred image of the screen behind a window. The window opens without waiting for the image.
class PrismWindowBlurController : public AWindowBlurredBackground {
public:
    void CreateBackground(std::uint32_t visibleLayers) override;
    void ReleaseBackground() override;

private:
    void OnBackgroundReady(Engine::RenderTexture* picture);
    void StopWaiting();
    void HideWindow();
    void ShowWindow();

    std::shared_ptr<WindowBlurPromise> _awaited;
    Engine::Subscriptions _subscriptions;   // listeners that exist only while an image is awaited
    std::shared_ptr<HiddenWindow> _hidden;  // exists while blurred images are rendered
};

}  // namespace Orvo::View
